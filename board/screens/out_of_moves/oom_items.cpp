/*
 * Fills the row that tells players what they still lack, and crosses it out when that would be
 * lost. InitTopPanelItems hands the piece items either the steps left on a path or one goal each;
 * the coin, collection and fashion items have an Init of their own that the row doesn't call. An
 * item's Init ends in PopUp, which writes the number and lets the item grow. ShowCross comes after
 * that, because it uses what Init stored to decide whether a checkmark may return.
 */
#include "board/screens/out_of_moves/oom_items.h"
#include "app/game/current_level.h"
#include "board/level/board_util.h"
#include "board/level/goal_tracker_model.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/block_view.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"

static const Register<OOMPieceItem> pieceItem("OOMPieceItem");
static const Register<OOMCoinItem> coinItem("OOMCoinItem");
static const Register<OOMCollectionItem> collectionItem("OOMCollectionItem");
static const Register<OOMFashionItem> fashionItem("OOMFashionItem");
static const Register<OOMItems> items("OOMItems");

// ---------------------------------------------------------------------- Any of them

void OOMItem::Describe(Fields& fields) { ENGINE_FIELDS(ThisRect, AmountLabel, Crossmark); }

// The scale drops to 0 at once, so the item stays unseen during the delay. OutBack then overshoots
// 1 a little before it settles.
void OOMItem::PopUp(int amount, float delay) {
    CGUtil::SetText(AmountLabel, std::to_string(amount));
    Object().SetLocalScale(0);
    engine::Scale(&Object(), 1, 0.5f).With(Ease::OutBack).Delay(delay);
}

void OOMItem::ShowCross(bool show) {
    if (Crossmark) Crossmark->SetBool("Show", show);
}

// ---------------------------------------------------------------------- One goal

void OOMPieceItem::Describe(Fields& fields) {
    OOMItem::Describe(fields);
    ENGINE_FIELDS(Icon, AmountLabelHard, AmountLabelSuperHard, Checkmark);
}

void OOMPieceItem::Init(std::shared_ptr<engine::Picture> icon, int amount, float delay) {
    // A null icon keeps the picture that is already there. FillPath relies on this.
    if (Icon && icon) Icon->SetPicture(std::move(icon));
    // Nothing left, or less than nothing, counts as met: the checkmark then takes the place of all
    // three labels. With 3 left, they read "3" and the checkmark is off.
    _isMet = amount < 1;
    CGUtil::SetActive(Checkmark, _isMet);
    for (auto& label : {AmountLabel, AmountLabelHard, AmountLabelSuperHard}) {
        CGUtil::SetActive(label, !_isMet);
        CGUtil::SetText(label, std::to_string(amount));
    }
    PopUp(amount, delay);
}
// What would be lost isn't done.
void OOMPieceItem::ShowCross(bool show) {
    OOMItem::ShowCross(show);
    // The checkmark gives way to the cross and comes back with it gone, but only for a goal that
    // Init found met.
    CGUtil::SetActive(Checkmark, !show && _isMet);
}

// ---------------------------------------------------------------------- What events collect

void OOMCollectionItem::Describe(Fields& fields) {
    OOMItem::Describe(fields);
    ENGINE_FIELDS(PieceIcon, Checkmark);
}
// The number is what the player has, not what is missing, and it stays beside the checkmark: 7 of
// 5 shows "7" and the checkmark.
void OOMCollectionItem::Init(int have, int needed, std::shared_ptr<engine::Picture> icon, float delay) {
    _haveAmount = have;
    _needed = needed;
    if (PieceIcon) PieceIcon->SetPicture(std::move(icon));
    CGUtil::SetActive(Checkmark, have >= needed);
    PopUp(have, delay);
}
void OOMCollectionItem::ShowCross(bool show) {
    OOMItem::ShowCross(show);
    CGUtil::SetActive(Checkmark, !show && _haveAmount >= _needed);
}

void OOMFashionItem::Describe(Fields& fields) {
    OOMItem::Describe(fields);
    ENGINE_FIELDS(Checkmark);
}
// There is no needed amount to compare with, so the checkmark stays off here and in ShowCross.
void OOMFashionItem::Init(int have, float delay) {
    CGUtil::SetActive(Checkmark, false);
    PopUp(have, delay);
}
void OOMFashionItem::ShowCross(bool show) {
    OOMItem::ShowCross(show);
    CGUtil::SetActive(Checkmark, false);
}

// ---------------------------------------------------------------------- The row

void OOMItems::Describe(Fields& fields) { ENGINE_FIELDS(TopPanel, PieceItems, CollectionItem, CoinItem, FashionItem); }

void OOMItems::Show(bool show) { CGUtil::SetActive(TopPanel, show); }

std::shared_ptr<engine::Picture> OOMItems::GetGoalSprite(const GoalTrackerModel* goal) {
    if (!goal) return nullptr;
    return BlockView::GetSpriteFromBlockTypeAndColor(goal->MyGoal.BlockType, goal->MyGoal.Color);
}

bool OOMItems::InitTopPanelItems(const std::vector<std::shared_ptr<GoalTrackerModel>>& goalTrackers,
                                 bool isPathOrRace) {
    if (BoardUtil::IsInfinitePath()) Show(false);
    int filled = 0;
    // A path without any piece items goes on to FillGoals, which then has no slots, returns 0 and
    // so gets the row hidden.
    if (isPathOrRace && !PieceItems.empty()) {
        FillPath();
        filled = 1;
    } else {
        filled = FillGoals(goalTrackers);
    }
    if (filled == 0) Object().SetActive(false);
    return filled > 0;
}

constexpr float untilTheFirst = 0.3f, apart = 0.2f;

void OOMItems::FillPath() {
    constexpr int usualSteps = 10;
    auto* board = BoardUtil::BoardModel();
    // A path has a single number, so the first item shows and the others are hidden.
    for (auto& item : PieceItems) CGUtil::SetActive(item, item == PieceItems.front());
    // No picture is passed, which keeps the item's own. Without a board the count falls back to
    // 10.
    if (PieceItems.front())
        PieceItems.front()->Init(nullptr, board ? board->Walkers.CompanionStepsFromGoal() : usualSteps, untilTheFirst);
}

int OOMItems::FillGoals(const std::vector<std::shared_ptr<GoalTrackerModel>>& goalTrackers) {
    int filled = 0;
    // Goals beyond the last slot aren't shown, and slots beyond the last goal are hidden: 2 goals
    // in 4 slots leave two visible and return 2.
    for (std::size_t i = 0; i < PieceItems.size(); i++) {
        auto* goal = i < goalTrackers.size() ? goalTrackers[i].get() : nullptr;
        CGUtil::SetActive(PieceItems[i], goal != nullptr);
        if (!goal || !PieceItems[i]) continue;
        // The delay grows with the items filled, not with the slot, so a skipped slot leaves no
        // pause. The third one filled waits 0.3 + 0.2 * 2 = 0.7.
        PieceItems[i]->Init(GetGoalSprite(goal), goal->GoalsRemaining(), untilTheFirst + apart * float(filled));
        filled++;
    }
    return filled;
}

void OOMItems::ShowCross(bool show) {
    // Generic, since the three items have different types. One that isn't active in the tree is
    // passed over.
    auto cross = [show](auto& item) {
        if (item && item->Object().ActiveInTree()) item->ShowCross(show);
    };
    cross(CoinItem);
    cross(CollectionItem);
    cross(FashionItem);
    for (auto& item : PieceItems)
        if (item) item->ShowCross(show);
}
