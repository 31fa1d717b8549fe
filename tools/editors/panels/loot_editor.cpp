/*
 * Edits the loot pools of a board, the choice of pool for each kind of loot, and tables of
 * chances. LootEditorPanel shows one pool at a time, and Write puts the rows into the pool at
 * _curSelection, so edits must be taken in before that index moves. The board keeps pools by index
 * from 0, while the drawers' dropdowns have "None" in front and so run one higher. LootDropPanel
 * works apart from this: it is handed two tables, shows them as rows and gives them back on
 * request.
 */
#include "tools/editors/panels/loot_editor.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/loot.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "engine/base/text.h"
#include "engine/ui/controls.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/block_selector.h"
#include "tools/editors/panels/loot_edits.h"

static const Register<LootAssignmentItem> item("LootAssignmentItem");
static const Register<LootEditorPanel> editor("LootEditorPanel");
static const Register<LootDropPanel> drops("LootDropPanel");

// ---------------------------------------------------------------------- Who draws

void LootAssignmentItem::Describe(Fields& fields) {
    ENGINE_FIELDS(MyLootObjectType, Pools);
    fields("UpdateValue", &LootAssignmentItem::UpdateValue);
}
void LootAssignmentItem::OnCreated() {
    Assert::That(bool(Pools), "LootAssignmentItem prefab is corrupted, please fix!");
}
// The index in the dropdown, not the board's number: 0 is "None" and 1 stands for pool 0.
int LootAssignmentItem::MyPoolId() const { return Pools ? Pools->Index() : 0; }

// Points into the loot of the current board, so that callers can both read and set the number. Use
// it at once, as another board has its own. Null for a type that isn't listed.
static int* PoolOf(LootPoolType type) {
    auto& loot = Editing->Board().Loot;
    switch (type) {
    case LootPoolType::MYSTERY_REWARD: return &loot.RewardPoolId;
    case LootPoolType::MYSTERY_PENALTY: return &loot.PenaltyPoolId;
    case LootPoolType::DUAL_ALTERNATOR: return &loot.DualAltLootPoolId;
    case LootPoolType::LARGE_LOOT: return &loot.LargeLootPoolId;
    }
    Log::Error("LootEditorPanel", "NOT recognized LootPoolType!");
    return nullptr;
}

// ---------------------------------------------------------------------- The pools

void LootEditorPanel::Describe(Fields& fields) {
    EditorPanel::Describe(fields);
    ENGINE_FIELDS(PoolSelection, PoolDisplayPanel, LootablePanel);
    fields("AddPool", &LootEditorPanel::AddPool);
    fields("RemovePool", &LootEditorPanel::RemovePool);
    fields("OnChangePoolSelection", &LootEditorPanel::OnChangePoolSelection);
}

void LootEditorPanel::OnStart() {
    Assert::That(bool(PoolDisplayPanel), "PoolDisplayPanel reference not set!");
    Assert::That(bool(PoolSelection), "Pool selection dropdown reference not set!");
    Assert::That(bool(LootablePanel), "Lootable panel not setup!");
    if (PoolDisplayPanel) PoolDisplayPanel->RowsChanged.Register(this, &LootEditorPanel::OnEdited);
    if (!LootablePanel) return;
    // Looks at direct children, once. A drawer added to the panel later would neither be filled
    // nor heard.
    for (auto& child : LootablePanel->Children())
        if (auto drawer = child->Find<LootAssignmentItem>()) {
            Lootables.push_back(drawer);
            drawer->Chosen.Register(this, &LootEditorPanel::OnChosen);
        }
}

void LootEditorPanel::InitWithData() {
    // Starts at the first pool on opening. Later refreshes keep the one that somebody is working
    // on.
    if (IsJustOpened()) _curSelection = 0;
    ShowPools();
}
void LootEditorPanel::ShowPools() {
    auto& pools = Editing->Board().Loot.LootPools;
    // A level without pools shows an empty first one.
    int count = std::max(int(pools.size()), 1);
    // The list may have become shorter: with index 2 selected and two pools left, this gives 1. As
    // count is at least 1, the upper bound never falls below 0.
    _curSelection = std::clamp(_curSelection, 0, count - 1);
    std::vector<std::string> names;
    for (int i = 1; i <= count; i++) names.push_back("Pool_" + std::to_string(i));
    Show(PoolSelection, names, _curSelection);
    if (PoolDisplayPanel)
        PoolDisplayPanel->ShowPairs(pools.empty() ? BlockTable() : *pools[std::size_t(_curSelection)]);
    auto choices = names;
    choices.insert(choices.begin(), "None");
    for (auto& drawer : Lootables) {
        auto* pool = PoolOf(drawer->MyLootObjectType);
        // A pool that isn't there shows as none, and stays in the file until somebody chooses another.
        bool isKnown = pool && *pool >= 0 && *pool < int(pools.size());
        // Pool 0 is entry 1 of the choices, and a number such as -1 shows entry 0, "None".
        Show(drawer->Pools, choices, isKnown ? *pool + 1 : 0);
    }
}

// The first pool comes into the level when somebody uses it.
static std::vector<std::shared_ptr<BlockTable>>& PoolsToWrite() {
    auto& loot = Editing->Board().Loot;
    loot.HasLootPools = true;
    if (loot.LootPools.empty()) loot.LootPools.push_back(std::make_shared<BlockTable>());
    return loot.LootPools;
}

void LootEditorPanel::Write() {
    // No value means that a row can't be read, and the pool then stays as it was. Empty rows on a
    // level without pools are passed over as well, so that just looking at the panel doesn't
    // create one.
    auto pairs = PoolDisplayPanel ? PoolDisplayPanel->GetBlockValueData() : std::nullopt;
    if (!pairs || (pairs->empty() && Editing->Board().Loot.LootPools.empty())) return;
    *PoolsToWrite()[std::size_t(_curSelection)] = std::move(*pairs);
}

void LootEditorPanel::OnChosen(const Ref<LootAssignmentItem>& drawer) {
    Step([&] {
        // "Pool_1" is on offer even where the level has no pools, so it has to exist before a
        // drawer refers to it. "None" creates nothing and stores 0 - 1 = -1.
        if (drawer->MyPoolId() > 0) PoolsToWrite();
        if (auto* pool = PoolOf(drawer->MyLootObjectType)) *pool = drawer->MyPoolId() - 1;
    });
}

void LootEditorPanel::OnChangePoolSelection(int pool) {
    // The order matters: a pending choice of a piece is dropped while its rows are still there,
    // the edits are taken in under the old index, and then the selection moves.
    BlockSelector::DropAnyRequest();
    OnEdited();
    _curSelection = pool;
    ShowPools();
}
// On a level without pools PoolsToWrite first makes the empty one that was on show, so a single
// press leaves two, with the second selected.
void LootEditorPanel::AddPool() {
    OnEdited();
    Step([this] {
        auto& pools = PoolsToWrite();
        pools.push_back(std::make_shared<BlockTable>());
        _curSelection = int(pools.size()) - 1;
    });
}
void LootEditorPanel::RemovePool() {
    BlockSelector::DropAnyRequest();
    Step([this] {
        // Removes the selected pool and moves the selection one to the left: from 2 to 1, while 0
        // stays 0 and then means the pool that moved up.
        int removed = std::exchange(_curSelection, std::max(_curSelection - 1, 0));
        LootEdits::RemovePool(*Editing->LevelDef, removed);
    });
}

// ---------------------------------------------------------------------- Chances that add up

void LootDropPanel::Describe(Fields& fields) {
    ENGINE_FIELDS(EntryTemplate, RewardPanel, PenaltyPanel, BlockSelectorObj);
    fields("OnAddSpawn", &LootDropPanel::OnAddSpawn);
}

// Null where the list is still empty afterwards, because no row could be made.
Ref<BlockValueEntry> LootDropPanel::AddRow(bool isReward) {
    auto& rows = isReward ? RewardObjects : PenaltyObjects;
    ResizeRows(rows, rows.size() + 1, EntryTemplate, isReward ? RewardPanel : PenaltyPanel, [this](auto& row) {
        row->Removed.Register(this, &LootDropPanel::OnRemove);
        row->Choosing.Register(this, &LootDropPanel::OnChoose);
    });
    Arrange();
    return rows.empty() ? nullptr : rows.back();
}

// The two lists have parents of their own, so both begin at 0 and run downwards.
void LootDropPanel::Arrange() const {
    for (auto* rows : {&RewardObjects, &PenaltyObjects})
        for (std::size_t i = 0; i < rows->size(); i++)
            if (auto rect = (*rows)[i]->Object().Find<engine::UIRect>()) rect->SetPosition({0, -STEP * float(i)});
}

void LootDropPanel::OnRemove(const Ref<BlockValueEntry>& row) {
    // A row is in one of the two lists. The penalties are searched when nothing was erased from
    // the rewards.
    if (!std::erase(RewardObjects, row)) std::erase(PenaltyObjects, row);
    engine::Destroy(&row->Object());
    Arrange();
}

// Without a block the row shows an empty name. For a piece such as "red_plus2" the name is also
// written out as text.
void LootDropPanel::ShowBlock(BlockValueEntry& row, const BlockPtr& block) {
    std::string name = block ? block->ToString() : "";
    row.SetMyBlock(block);
    row.ShowPiece(name);
    if (name.find("_plus2") != name.npos) row.SetTypeText(name);
}

void LootDropPanel::OnChoose(const Ref<BlockValueEntry>& row) {
    auto selector = BlockSelectorObj ? BlockSelectorObj->Find<BlockSelector>() : nullptr;
    if (!selector) return;
    selector->Ask("this row", Editing->EditorTemplate.SpawnableTypes, BlockSelectType::SPAWNABLE, this,
                  [row](const BlockPtr& block, const std::string&) {
                      Editing->MyState = LevelEditing::State::EDITING;
                      if (row) ShowBlock(*row, block);
                  });
}

// Replaces all rows. GetLootSpawnTable adds a MATCH entry for the rest, and leaving it out here
// lets a table go through both without gaining a row.
void LootDropPanel::InitWithData(const BlockTable& rewards, const BlockTable& penalties) {
    for (auto* rows : {&RewardObjects, &PenaltyObjects}) {
        for (auto& row : *rows) engine::Destroy(&row->Object());
        rows->clear();
    }
    for (bool isReward : {true, false})
        for (auto& pair : isReward ? rewards : penalties) {
            // What is left to 1 shows no row.
            if (!pair.Block || pair.Block->Type() == BlockTypes::MATCH) continue;
            auto row = AddRow(isReward);
            if (!row) return;
            ShowBlock(*row, pair.Block);
            row->SetInputText(engine::ToText(pair.Value));
        }
}

// Reads on after a bad row, so that each one is logged, and then gives no table at all. A list
// without rows gives none either.
std::optional<BlockTable> LootDropPanel::GetLootSpawnTable(bool isReward) const {
    BlockTable table;
    bool isRead = true;
    float sum = 0;
    for (auto& row : isReward ? RewardObjects : PenaltyObjects) {
        auto value = EditorFields::Decimal(row->MyValue);
        if (row->InputText().empty())
            Log::Error(this, "No value entered for loot spawn entry! Please fix!");
        else if (!value)
            Log::Error(this, "Loot spawn entry value has an invalid input! Only decimal numbers are allowed!");
        isRead &= value.has_value();
        sum += value.value_or(0);
        table.push_back({row->MyBlock(), value.value_or(0)});
    }
    if (!isRead || table.empty()) return std::nullopt;
    // Chances of 0.25 and 0.5 leave 0.25 for MATCH. The bound is WeightRest and not 0, since
    // decimal fractions seldom add up to exactly 1 as floats. A sum of 1 or more gets no such
    // entry, and the values aren't scaled down.
    if (float rest = 1 - sum; rest > WeightRest)
        table.push_back({std::make_shared<BlockModel>(BlockColors::NONE, BlockTypes::MATCH), rest});
    return table;
}
