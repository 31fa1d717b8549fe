/*
 * Edits the limits for shoes and wildboxes that drop onto the board. Both kinds have the same
 * three fields, which KindOn finds by name at each use, and a DropdownManager that is null while
 * the kind is off. Fill shows a manager, and TakeManager makes a changed one. Write stores the two
 * managers only if both could be read.
 */
#include "tools/editors/panels/drops_panel.h"
#include "board/model/dropdown_manager.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/loot_editor.h"

static const Register<SpecialDropPanel> registered("SpecialDropPanel");

static constexpr auto shoes = "shoesPanel", wildboxes = "wildboxPanel";
// Shown as 0 in the field, and a total below 1 is turned back into it.
static constexpr int noLimit = INT32_MAX;

// A panel or field that isn't found leaves its entry null.
SpecialDropPanel::Kind SpecialDropPanel::KindOn(const char* name) {
    auto panel = engine::FindObject(name);
    auto find = [&](const char* field) {
        auto object = panel ? panel->Child(field) : nullptr;
        return object ? object->Find<engine::TextField>() : nullptr;
    };
    return {find("MaxOnBoardInput"), find("MovesToSpawnInput"), find("TotalDrops")};
}

void SpecialDropPanel::InitWithData() {
    Assert::That(bool(engine::FindObject(shoes)), "Editor UI missing shoesPanel!");
    Assert::That(bool(engine::FindObject(wildboxes)), "Editor UI missing wildboxPanel!");
    auto ofShoes = KindOn(shoes), ofWildboxes = KindOn(wildboxes);
    Assert::That(bool(ofShoes.total), "Shoes panel does not have total drop input field! Please fix!");
    Assert::That(bool(ofWildboxes.total), "wildbox panel does not have total drop input field! Please fix!");
    Fill(ofShoes, Editing->Board().Spawners.ShoeMgr.get());
    Fill(ofWildboxes, Editing->Board().Spawners.WildboxMgr.get());
}
void SpecialDropPanel::Fill(const Kind& kind, const DropdownManager* manager) {
    Show(kind.most, manager ? manager->MaxDropdownsOnBoard : 0);
    Show(kind.moves, manager ? manager->MovesToSpawnDropdownAfterCollect : 0);
    Show(kind.total, manager && manager->TotalDropdowns != noLimit ? manager->TotalDropdowns : 0);
}

bool SpecialDropPanel::TakeManager(const Kind& kind, int onBoard, std::shared_ptr<DropdownManager>& manager) const {
    if (!IsEdited(kind.most) && !IsEdited(kind.moves) && !IsEdited(kind.total)) return true;
    // Works on a copy, or on a new manager if the kind was off, so a failed read leaves the old
    // one alone.
    auto made = manager ? std::make_shared<DropdownManager>(*manager) : std::make_shared<DropdownManager>();
    bool isRead = Take(kind.most, made->MaxDropdownsOnBoard);
    isRead &= Take(kind.moves, made->MovesToSpawnDropdownAfterCollect);
    isRead &= Take(kind.total, made->TotalDropdowns);
    if (!isRead) return false;
    if (made->TotalDropdowns < 1) made->TotalDropdowns = noLimit;
    made->OnBoard = onBoard;
    // What lies on the board already counts towards the total: of 10 with 3 on the board, 7 are
    // still to come.
    made->NotSpawned = made->TotalDropdowns - onBoard;
    // At most 0 on the board means that the kind is off, so its manager goes, whatever the other
    // two fields say.
    manager = made->MaxDropdownsOnBoard < 1 ? nullptr : made;
    return true;
}

void SpecialDropPanel::Write() {
    auto& board = Editing->Board();
    auto ofShoes = board.Spawners.ShoeMgr, ofWildboxes = board.Spawners.WildboxMgr;
    bool isRead = TakeManager(KindOn(shoes), board.Goals.NumShoesOnBoard(), ofShoes);
    // Runs even if the shoes failed, so the fields of both kinds are read.
    isRead &= TakeManager(KindOn(wildboxes), board.Goals.NumSwappableTypeOnBoard(BlockTypes::WILDBOX), ofWildboxes);
    if (!isRead) return;
    board.Spawners.ShoeMgr = ofShoes;
    board.Spawners.WildboxMgr = ofWildboxes;
}

void SpecialDropPanel::OnSave() {
    // Its own edits are handled before the loot panel saves. If the scene has no such panel, only
    // this part happens.
    OnEdited();
    auto object = engine::FindObject("lootPanel");
    if (auto loot = object ? object->Find<LootEditorPanel>() : nullptr) loot->OnSave();
}
