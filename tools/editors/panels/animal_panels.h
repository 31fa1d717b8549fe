#pragma once
#include "core/constants/piece_kinds.h"
#include "core/events/event.h"
#include "tools/editors/editor_panel.h"

class HippoModeManager;
namespace engine {
class Toggle;
}

// The numbers for one kind of the large animals that emerge.
class AnimalSettingsPanel : public Component {
public:
    void Describe(Fields& fields) override;
    int GetMaxOnBoard() const { return NumberIn(MaxOnBoardInput); }
    int GetTotalSpawns() const { return NumberIn(TotalSpawnsInput); }
    int GetMaxBubblesOnBoard() const { return NumberIn(MaxBubblesOnBoardInput); }
    int GetTotalBubbles() const { return NumberIn(TotalBubblesInput); }
    bool IsValid() const { return GetMaxOnBoard() >= 1 && GetTotalSpawns() > 0; }

    // A row may do without those for bubbles.
    Ref<engine::TextField> MaxOnBoardInput, TotalSpawnsInput, MaxBubblesOnBoardInput, TotalBubblesInput;
    BlockTypes AnimalType = BlockTypes::HIPPO;

private:
    // 0 where there is no number.
    static int NumberIn(const Ref<engine::TextField>& field);
};

// Shows who emerges. The first row is for all animals together, each other one for a kind.
class AnimalRowsPanel : public EditorPanel {
public:
    void Describe(Fields& fields) override;
    std::vector<Ref<AnimalSettingsPanel>> AnimalManagers;

protected:
    void ShowManager(HippoModeManager* manager);

    // With what was edited. All that no row shows stays, such as the places where they emerge. None: a field can't be
    // read.
    std::optional<HippoModeManager> TakeManager(const HippoModeManager* from) const;
};

// Who emerges on the whole board.
class HippoModePanel : public AnimalRowsPanel {
public:
    void OnStart() override;
    void OnDestroyed() override;
    void InitWithData() override;

    // The first row shows how many come in all.
    void UpdateTotal();

    // How many hits one animal of each kind takes, together.
    int GetGoalCount() const;

protected:
    void Write() override;
};

// Who emerges in one area. The panel of the areas fills it, and takes what was edited.
class FocalHippoModePanel : public AnimalRowsPanel {
public:
    void Describe(Fields& fields) override;
    void InitWithData() override { Fill(_manager); }
    void Fill(std::shared_ptr<HippoModeManager> manager);

    // None: a field can't be read.
    std::optional<std::shared_ptr<HippoModeManager>> GetManager() const;

    // A field was left.
    void OnNumberEdited() { NumberEdited.Invoke(); }
    OzmEvent<> NumberEdited;

private:
    std::shared_ptr<HippoModeManager> _manager;
};

// Chooses which animal emerges where one clicks, and in which direction it looks.
class HippoSpawnerPickerPanel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void Open();

    // "hippo_down".
    void OnSelectSpawner(const std::string& spawner);

    // Whether these places are taken in turn.
    void OnSelectSpawnerType(bool isNumbered);
    bool NumberedSpawnerMode = false;
    Ref<engine::Toggle> NumberedToggle;
};
