#pragma once
#include "tools/editors/panels/block_values.h"

class SpawnerModel;

// A row of weights for colours, and the SWITCH from which on they hold: a number of moves, or a progress.
class ColorRatioSet : public Component {
public:
    static constexpr auto SPAWNER_COLOR_TRIGGER = "SWITCH";
    void Describe(Fields& fields) override;

    // None where a field can't be read. It is red.
    std::optional<ColorRatio> RatioData() const;

    // The same in the order of the level, and without the colours that it leaves out, as long as they are 0.
    std::optional<ColorRatio> RatioForLevel() const;

    // Shows weights of the level. Colours that it leaves out are 0.
    void ShowFromLevel(const ColorRatio& weights);

    // Begins like the row above. What can't be read there is 0.
    void BeginLike(const ColorRatioSet& above);

    // "5" for "05" and "5.0" alike.
    std::optional<std::string> MoveCountTarget() const;
    static std::optional<std::string> SwitchIn(const Ref<engine::TextField>& field);

    // Colours that aren't named keep their weights.
    void PopulateColorValues(const ColorRatio& weights);

    // Its buttons. There are two places to copy to.
    void RevertToDefault();
    void Copy(int place);
    void Paste(int place);

    Ref<engine::TextField> MoveInput;

    // Each is named after its colour.
    std::vector<Ref<engine::TextField>> ColorInputs;

private:
    // What the level has in this row. None while there is no level to go by.
    std::optional<ColorRatio> _ofLevel;
};

// The form for one spawner. It changes nothing itself: whoever opened it hears what was saved.
class SpawnerMaker : public Component {
public:
    static constexpr int SPAWN_TABLES = 3;

    // What a spawner is made from. The keys are SWITCH values.
    struct Form {
        ColorRatioTable Colors;
        BlockTable SpawnTable;
        BlockQueue ForcedQueue, RestrictedList;
        engine::OrderedMap<std::shared_ptr<BlockTable>> DynamicSpawnTable;
        int MaxDropsPerColumn = 100, MaxDropsPerBoard = 100;
        std::shared_ptr<SpawnerModel> Spawner(const std::string& name) const;
    };
    OzmEvent<const Form&> SpawnerSaved;

    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void InitWithSpawner(const SpawnerModel& spawner);
    void InitWithData(const Form& form);

    // The board's own spawner keeps neither what never comes nor what comes later.
    void ShowForBoard(bool isBoard);

    // With a mistake nothing is handed over, and the form stays open.
    void OnSave();
    void Close();

    // Whether it says something else than when it was filled.
    bool IsChanged() const;

    // Saves a form that somebody has changed. False, with a message: it can't be read, and stays open.
    bool SaveChanges();

    void OnAddRatio();
    void OnSubtractRatio();

    // 0 is the table proper, the others follow at a SWITCH.
    void OnSelectDynamicSpawnTable(int table);

    // What was copied from a row. It is still there when the form shows another spawner.
    std::array<ColorRatio, 2> Copies;

    std::vector<Ref<ColorRatioSet>> Ratios;
    std::shared_ptr<Template> RatioTemplate;
    Ref<SceneObject> ColorBalancePanel;
    std::vector<Ref<BlockValueListPanel>> SpawnTablePanels;
    Ref<BlockValueListPanel> ForcedQueuePanel, RestrictedPanel;
    Ref<engine::TextField> DropBlocksColumnLimit, DropBlocksBoardLimit;

    // The first one is never used.
    std::vector<Ref<engine::TextField>> DynamicSpawnTableKeys;
    std::vector<Ref<engine::Button>> DynamicSpawnTableBtns;
    std::vector<Ref<SceneObject>> NotForBoard;

private:
    std::optional<ColorRatioTable> ReadColors() const;
    std::optional<BlockTable> ReadTable(int table) const;
    std::optional<Form> Read() const;

    // Those for which the form has no room. They are handed back as they came.
    engine::OrderedMap<std::shared_ptr<BlockTable>> _moreTables;

    // As a level would have kept it when it was filled.
    std::string _filled;
};
