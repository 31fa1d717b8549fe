/*
 * Holds two lists of level texts, each with its newest entry last. Going back moves the present
 * level to the redo list and answers the one beneath it; going forward returns it.
 */
#include "tools/editors/level/undo_manager.h"

void UndoManager::Reset() {
    _history.clear();
    _redoHistory.clear();
}
void UndoManager::AddStartingPoint(Entry level) {
    Reset();
    AddUndoState(std::move(level), 0);
}

void UndoManager::Add(History& history, Entry level, int dragCount) {
    if (dragCount > 0 && !history.empty()) history.pop_back();
    history.push_back(std::move(level));
    // With a 51st entry the oldest goes. The last is the present level, so at most 49 steps back
    // remain.
    if (history.size() > MAX_HISTORY) history.erase(history.begin());
}
void UndoManager::AddUndoState(Entry level, int dragCount) { Add(_history, std::move(level), dragCount); }
void UndoManager::AddRedoState(Entry level, int dragCount) { Add(_redoHistory, std::move(level), dragCount); }

UndoManager::Entry UndoManager::GetUndoState() {
    if (!CanUndo()) return nullptr;
    AddRedoState(_history.back(), 0);
    _history.pop_back();
    return _history.back();
}
UndoManager::Entry UndoManager::GetRedoState() {
    if (!CanRedo()) return nullptr;
    AddUndoState(_redoHistory.back(), 0);
    _redoHistory.pop_back();
    return _history.back();
}
