#pragma once
#include "tools/editors/panels/block_values.h"

namespace engine {
class DropDown;
}

// What draws from a loot pool of the level.
ENGINE_ENUM(LootPoolType, MYSTERY_REWARD, MYSTERY_PENALTY, DUAL_ALTERNATOR, LARGE_LOOT)

// Says from which pool one kind of piece draws.
class LootAssignmentItem : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;

    // Somebody chose another one.
    void UpdateValue() { Chosen.Invoke(this); }
    OzmEvent<Ref<LootAssignmentItem>> Chosen;

    // 0 is none, and 1 the first pool.
    int MyPoolId() const;
    LootPoolType MyLootObjectType = LootPoolType::MYSTERY_REWARD;
    Ref<engine::DropDown> Pools;
};

// The loot pools of the level: which pieces they hold, and who draws from them.
class LootEditorPanel : public EditorPanel {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void InitWithData() override;
    void AddPool();
    void RemovePool();
    void OnChangePoolSelection(int pool);

    // The pool that is shown.
    int Selection() const { return _curSelection; }

    Ref<engine::DropDown> PoolSelection;
    Ref<BlockValueListPanel> PoolDisplayPanel;

    // Its direct children are those who draw.
    Ref<SceneObject> LootablePanel;
    std::vector<Ref<LootAssignmentItem>> Lootables;

protected:
    void Write() override;

private:
    void ShowPools();
    void OnChosen(const Ref<LootAssignmentItem>& item);
    int _curSelection = 0;
};

// Two tables of chances that add up to 1: rewards and penalties. Levels hold pools instead, so no scene has this panel.
class LootDropPanel : public Component {
public:
    void Describe(Fields& fields) override;
    void InitWithData(const BlockTable& rewards, const BlockTable& penalties);

    // What is missing to 1 comes as any piece. None without rows, or when a chance can't be read.
    std::optional<BlockTable> GetLootSpawnTable(bool isReward) const;
    void OnAddSpawn(int isReward) { AddRow(isReward == 1); }

    std::shared_ptr<Template> EntryTemplate;
    Ref<SceneObject> RewardPanel, PenaltyPanel, BlockSelectorObj;
    std::vector<Ref<BlockValueEntry>> RewardObjects, PenaltyObjects;

private:
    static constexpr float STEP = 45;
    Ref<BlockValueEntry> AddRow(bool isReward);
    void OnRemove(const Ref<BlockValueEntry>& row);
    void OnChoose(const Ref<BlockValueEntry>& row);
    static void ShowBlock(BlockValueEntry& row, const BlockPtr& block);
    void Arrange() const;
};
