#pragma once
#include <memory>
#include <vector>

class LevelDefinition;

// The steps of the level editor that can be undone and done again. Each entry is a whole level, copied by the caller;
// the last one is the level as it is.
class UndoManager {
public:
    using Entry = std::shared_ptr<const LevelDefinition>;
    static constexpr std::size_t MAX_HISTORY = 50;

    void Reset();
    void AddStartingPoint(Entry level);

    // All edits of one press make one step, so each but the first takes the place of the one before.
    void AddUndoState(Entry level, int dragCount);
    void AddRedoState(Entry level, int dragCount);

    // The level to go back or forward to. None at the end.
    Entry GetUndoState();
    Entry GetRedoState();

    bool CanUndo() const { return _history.size() > 1; }
    bool CanRedo() const { return !_redoHistory.empty(); }

private:
    using History = std::vector<Entry>;
    static void Add(History& history, Entry level, int dragCount);
    History _history, _redoHistory;
};
