#pragma once
#include "board/level/spawner_model.h"
#include "tools/editors/panels/spawner_maker.h"

class PlacePanel;

// The spawners of the level. The chosen one is placed by clicks, and the form changes it or makes another.
class SpawnerPanel : public EditorPanel {
public:
    using Form = SpawnerMaker::Form;
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;
    void InitWithData() override;

    void OnSpawnerClicked(const std::string& name);
    void OnNew();
    void OnClone();
    void OnEdit();

    // Cells that had it get the spawner of the board, "default". That one can't be deleted.
    void OnDelete();
    void SelectTop() { SetDirection(SpawnerModel::SpawnerLocation::TOP); }
    void SelectBottom() { SetDirection(SpawnerModel::SpawnerLocation::BOTTOM); }
    void SelectLeft() { SetDirection(SpawnerModel::SpawnerLocation::LEFT); }
    void SelectRight() { SetDirection(SpawnerModel::SpawnerLocation::RIGHT); }

    // What the form calls.
    void OnSaveNew(const Form& form);
    void OnSaveEdit(const Form& form);

    std::vector<Ref<engine::Button>> SpawnerButtons;
    Ref<SpawnerMaker> Maker;
    Ref<PlacePanel> PlacePanelRef;
    Ref<SceneObject> SpawnerPickerPanel;
    std::shared_ptr<Template> ButtonTemplate;

    // Whether SWITCH counts moves or progress.
    Ref<engine::Label> DynamicBalanceText;

private:
    using Handler = void (SpawnerPanel::*)(const Form&);
    void PopulateSpawnerPicker();
    void Choose(std::shared_ptr<SpawnerModel> spawner);
    void Deselect();

    // The form is about to show another spawner. What was typed for this one counts. False: it can't be read.
    bool TakeOver();
    void Open(Handler whenSaved);
    void ChangeToPlacingSpawnerMode() const;
    void Keep(const std::string& name, const Form& form);
    void SetDirection(SpawnerModel::SpawnerLocation direction);
    void updateDynamicBalanceText();

    // The level that the form speaks of, as Editing counts them.
    int _filledFor = 0;
    SpawnerModel::SpawnerLocation currentDirection = SpawnerModel::SpawnerLocation::TOP;
};
