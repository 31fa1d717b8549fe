#pragma once
#include <memory>
#include <string>
#include <vector>

// The steps of the level editor that can be undone and done again. Each entry is the text of a whole level; the last one
// is the level as it is. Few are ever read again, so none is made into a level before.
class UndoManager {
public:
    using Entry = std::shared_ptr<const std::string>;
    static constexpr std::size_t MAX_HISTORY = 50;

    void Reset();
    void AddStartingPoint(Entry level);

    // All edits of one press make one step, so each but the first takes the place of the one before.
    void AddUndoState(Entry level, int dragCount);
    void AddRedoState(Entry level, int dragCount);

    // The level as it was when the last step was over.
    const Entry& Now() const { return _history.back(); }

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
