#pragma once
#include "board/obstacles/conveyors.h"
#include "tools/editors/panels/block_values.h"

class BlanketModel;

// Where a link between two belts begins and ends.
class ConveyorLinkEntry : public Component {
public:
    void Describe(Fields& fields) override;
    void OnRemove() { Removed.Invoke(this); }
    void OnEdited() { Edited.Invoke(); }
    OzmEvent<Ref<ConveyorLinkEntry>> Removed;
    OzmEvent<> Edited;
    Ref<engine::TextField> fx, fy, tx, ty;

    // Whether the level has it. An empty row is no link yet.
    bool IsLink = false;
};

// The links between belts that aren't neighbours.
class ConveyorPanel : public EditorPanel {
public:
    void Describe(Fields& fields) override;
    void InitWithData() override;
    void OnPlusBtn();
    std::vector<Ref<ConveyorLinkEntry>> Rows;
    std::shared_ptr<Template> EntryTemplate;
    Ref<SceneObject> DataPanel;

protected:
    void Write() override;

private:
    void Resize(std::size_t count);
    void OnRemove(const Ref<ConveyorLinkEntry>& row);
};

// A blanket: its place, its size, and what lifts it.
class BlanketEditorObject : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEdited() { Edited.Invoke(); }
    void MoveLeft() { Moved.Invoke(this, -1); }
    void MoveRight() { Moved.Invoke(this, 1); }
    void RemoveBlanket() { Removed.Invoke(this); }
    OzmEvent<> Edited;
    OzmEvent<Ref<BlanketEditorObject>, int> Moved;
    OzmEvent<Ref<BlanketEditorObject>> Removed;
    Ref<engine::TextField> XInput, YInput, WInput, HInput;
    Ref<BlockValueEntry> GoalInput;
};

// The blankets on the board, in the order in which they take what breaks.
class BlanketPanel : public EditorPanel {
public:
    void Describe(Fields& fields) override;
    void InitWithData() override;
    void AddBlanketPressed();
    std::vector<Ref<BlanketEditorObject>> Rows;
    std::shared_ptr<Template> EntryTemplate;
    Ref<SceneObject> DataPanel;

protected:
    void Write() override;

private:
    using Blankets = std::vector<std::shared_ptr<BlanketModel>>;
    void Prepare(const Ref<BlanketEditorObject>& row);

    // Covers their cells and no others.
    void Replace(const Blankets& blankets);
    void OnMoved(const Ref<BlanketEditorObject>& row, int way);
    void OnRemoved(const Ref<BlanketEditorObject>& row);
    void OnChooseGoal(const Ref<BlockValueEntry>& entry);
    int PlaceOf(const Ref<BlanketEditorObject>& row) const;
};
