/*
 * Lifts parts of a screen onto canvases of their own, which sort above the tutorial's dark, and
 * later hangs them back where they were. One table links the items to the fields with their
 * rectangles, and serves both the description and the lookup. A lift records place and visibility
 * in _movedItems. A restore hands these records to _returningItems and works them off after a
 * short delay. The next lift or restore first finishes a return that still waits, so that places
 * are counted in a settled hierarchy.
 */
#include "ui/foreground_manipulator.h"
#include "core/log/assert.h"
#include "core/util/objects.h"
#include "engine/render/layers.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include <ranges>

static const Register<ForegroundManipulator> registered("ForegroundManipulator");

using Item = ForegroundManipulator::MoveableTutorialItem;

namespace {
// Joins an item to the member that holds its rectangle. The pointer to member lets the same
// constant table serve any instance.
struct Part {
    Item item;
    const char* name;
    Ref<engine::UIRect> ForegroundManipulator::*rect;
};
// The field's own name becomes the key in Describe, so renaming a field also changes the key. Item
// and field may differ: BoosterMeter is held by AnimalBoosterMeter.
#define PART(item, field)                                                                                              \
    { Item::item, #field, &ForegroundManipulator::field }
// A new item needs a line here besides its value in the enumeration. Without one it is neither
// described nor found. Invalid has none.
constexpr Part parts[] = {PART(RocketBooster, RocketBooster),
                          PART(LineBooster, LineBooster),
                          PART(RainbowBooster, RainbowBooster),
                          PART(BoosterMeter, AnimalBoosterMeter),
                          PART(AnimalSelectButton, AnimalSelectButton),
                          PART(MapPlayButton, MapPlayButton),
                          PART(AnimalSwapAnimalEntry, AnimalSwapAnimalEntry),
                          PART(PregamePlayButton, PregamePlayButton),
                          PART(FoodStoreButton, FoodStoreButton),
                          PART(InteractButton, InteractButton),
                          PART(PregameAltPlayButton, PregameAltButton),
                          PART(AnimalInfoPanel, AnimalInfoButton),
                          PART(ZoomAnimalButton, ZoomButton),
                          PART(AdventureGuide, GuideButton),
                          PART(FoodMainButton, FoodButton),
                          PART(RoarburstBooster, RoarburstBooster),
                          PART(SwapAnimalBooster, SwapAnimalBooster),
                          PART(FashionRewards, FashionRewards),
                          PART(FashionBar, FashionBar),
                          PART(FashionStyleButton, FashionStyleButton),
                          PART(QuestButton, QuestButton),
                          PART(QuestDailyIcon, QuestDailyIcon),
                          PART(QuestFeatIcon, QuestFeatIcon),
                          PART(MovesPanel, MovesPanel),
                          PART(GoalsPanel, GoalsPanel),
                          PART(BombBooster, BombBooster),
                          PART(FirstTaskButton, FirstTaskButton),
                          PART(PregameRainbow, PregameRainbow),
                          PART(PregameBomb, PregameBomb),
                          PART(PregameButterfly, PregameButterfly),
                          PART(LiamCard, LiamCard),
                          PART(SpiritChestButton, SpiritChestButton),
                          PART(CustomizeButton, CustomizeButton),
                          PART(AnimalProfile, ProfileDetails),
                          PART(HatButton, HatButton),
                          PART(LeavesUI, LeavesUI)};
#undef PART
}

void ForegroundManipulator::Describe(Fields& fields) {
    for (auto& part : parts) fields(part.name, this->*part.rect);
    ENGINE_FIELDS(ArrowPrefab);
}

// An empty answer has two causes: the field isn't set on this screen, which is silent, or the item
// has no line in the table, which is logged.
Ref<engine::UIRect> ForegroundManipulator::GetGameObject(MoveableTutorialItem item) const {
    auto part = std::ranges::find(parts, item, &Part::item);
    if (part != std::end(parts)) return this->*part->rect;
    Log::Error(this, "Invalid moveableobject: {0}", engine::NameOf(item));
    return {};
}
Ref<SceneObject> ForegroundManipulator::GetTransform(MoveableTutorialItem item) const {
    auto rect = GetGameObject(item);
    return rect ? Ref<SceneObject>(&rect->Object()) : nullptr;
}

// Takes the first part in the order of the table that is set and has a canvas. The others aren't
// compared with it.
Ref<engine::Camera> ForegroundManipulator::SeenBy() const {
    for (auto& part : parts)
        if (auto canvas = this->*part.rect ? (this->*part.rect)->GetCanvas() : nullptr) return canvas->SeenBy();
    return {};
}

// Items that wait in _returningItems no longer count, though they may still hang on their canvas.
// So they can be lifted again during the delay.
bool ForegroundManipulator::IsOnForegroundLayer(MoveableTutorialItem item) const {
    return std::ranges::find(_movedItems, item, &ForegroundValueLinker::Item) != _movedItems.end();
}

// ---------------------------------------------------------------------- Up

void ForegroundManipulator::MoveToForegroundCanvas(MoveableTutorialItem item) {
    constexpr Item boosters[] = {Item::RocketBooster, Item::LineBooster, Item::RainbowBooster, Item::RoarburstBooster,
                                 Item::BombBooster};
    MoveToForegroundCanvas(item, std::ranges::find(boosters, item) != std::end(boosters));
}

void ForegroundManipulator::MoveToForegroundCanvas(MoveableTutorialItem item, bool hasArrow) {
    bool isLifted = IsOnForegroundLayer(item);
    Assert::That(!isLifted, "The canvas manipulator is trying to move an already moved object!");
    if (isLifted) return;
    // Must come before parent and place are read. An item that still waits for its return would
    // otherwise take its old foreground canvas for its parent.
    PutBack(_returningItems);
    auto rect = GetGameObject(item);
    auto object = rect ? Ref<SceneObject>(&rect->Object()) : nullptr;
    auto parent = object ? object->Parent() : nullptr;
    // Without a rectangle or a parent nothing has been recorded or changed yet, so there is
    // nothing to undo later.
    if (!parent) return;
    // Read before the gap is made. An item at 2 keeps 2 in its record, though the gap then takes 2
    // and pushes it to 3.
    int index = object->SiblingIndex();
    ForegroundValueLinker moved{
        item, MakeCanvas(parent), object, LeaveGap(*rect), index, object->Active(), object->ActiveInTree(), false};
    // The new canvas covers the whole parent, so the same local values put the item on the same
    // spot.
    object->SetParent(moved.ItemCanvas, Keep::LocalValues);
    // An item that is switched on below a hidden ancestor is switched off here. WasActive still
    // holds its own state for the way back.
    object->SetActive(moved.WasSeen);
    // The image of the moves panel is switched on while it is lifted. HadImage keeps what it was
    // and means nothing for other items.
    if (auto image = item == Item::MovesPanel ? object->Find<engine::Image>() : nullptr) {
        moved.HadImage = image->Enabled();
        image->SetEnabled(true);
    }
    _movedItems.push_back(moved);
    if (hasArrow) ShowArrow(object);
}

Ref<SceneObject> ForegroundManipulator::MakeCanvas(const Ref<SceneObject>& parent) {
    auto object = parent->AddChild("ForegroundCanvas");
    object->SetLayer(engine::Layers->Object("UI"));
    // The canvas makes none before it is seen.
    auto rect = object->Add<engine::UIRect>();
    auto canvas = object->Add<engine::Canvas>();
    canvas->OwnSorting = true;
    canvas->SortingLayer = "AboveFTUE";
    canvas->SortingOrder = 20;
    canvas->ShowAtOnce();
    // Keeps the canvas itself from taking a place when the parent lays out its children.
    object->Add<engine::LayoutSize>()->Ignored = true;
    // Anchors at both corners with offsets of zero stretch the canvas over its parent, also when
    // that changes its size.
    rect->SetAnchors({0, 0}, {1, 1});
    rect->SetOffsetMin({0, 0});
    rect->SetOffsetMax({0, 0});
    return object;
}

// Only an active item in a parent with a layout leaves a gap. The empty rectangle takes the item's
// size and index, so that the neighbours don't close up when it goes.
Ref<SceneObject> ForegroundManipulator::LeaveGap(const engine::UIRect& item) {
    auto row = item.Object().Parent();
    if (!row->Find<engine::Layout>() || !item.Object().Active()) return {};
    auto gap = row->AddChild("Gap");
    gap->Add<engine::UIRect>()->SetSize(item.Size());
    gap->SetSiblingIndex(item.Object().SiblingIndex());
    return gap;
}

// There is one arrow for all items, made on first use. When two items ask for it in turn, it moves
// to the second.
void ForegroundManipulator::ShowArrow(const Ref<SceneObject>& item) {
    if (!_arrow && ArrowPrefab) _arrow = engine::Instantiate(ArrowPrefab);
    if (!_arrow) return;
    _arrow->SetActive(true);
    _arrow->SetParent(item, Keep::LocalValues);
    if (auto rect = _arrow->Find<engine::UIRect>()) rect->SetPosition({0, 0});
}

// ---------------------------------------------------------------------- And back

void ForegroundManipulator::RestoreAllItemsToOriginalHierarchy() {
    constexpr float untilTheDarkIsGone = 0.1f;
    if (_movedItems.empty()) return;
    // An earlier batch has to be finished first, since the assignment below would drop its records
    // and leave its items on their canvases.
    PutBack(_returningItems);
    // From here on HasItems and IsOnForegroundLayer answer no, although the items still stand
    // above the dark until the delay is over.
    _returningItems = std::exchange(_movedItems, {});
    // The panel still shows while it fades. What lay below its dark by then would go dark for a moment. The screen itself may
    // be hidden meanwhile.
    After(untilTheDarkIsGone, [this] { PutBack(_returningItems); });
}

// At most one of the two lists holds anything: a lift empties the waiting one before it records,
// and a restore empties the other. So their order doesn't matter here.
void ForegroundManipulator::OnDestroyed() {
    PutBack(_returningItems);
    PutBack(_movedItems);
}

// Take A, B, C without a layout: B is lifted from 1, then C, which has moved up, also from 1.
// Backwards, C returns to 1 and B to 1 before it, which gives A, B, C again. Forwards it would be
// A, C, B. The list is emptied before the work, so no record is used twice.
void ForegroundManipulator::PutBack(std::vector<ForegroundValueLinker>& items) {
    // The last one first: its place was counted when the others had left theirs.
    for (auto& moved : std::exchange(items, {}) | std::views::reverse) PutBack(moved);
}

void ForegroundManipulator::PutBack(const ForegroundValueLinker& moved) {
    // Goes even if the canvas is gone already, for it hangs on the parent and not on the canvas.
    if (moved.Gap) engine::Destroy(moved.Gap);
    if (CGUtil::IsNullOrDestroyed(moved.ItemCanvas)) return;
    if (auto item = moved.MovedObject; !CGUtil::IsNullOrDestroyed(item)) {
        // The original parent isn't recorded. It is the one on which the canvas was made, so the
        // canvas must still exist here.
        item->SetParent(moved.ItemCanvas->Parent(), Keep::LocalValues);
        item->SetSiblingIndex(moved.ChildIndex);
        // What the screen has shown or hidden meanwhile stays so.
        if (item->Active() == moved.WasSeen) item->SetActive(moved.WasActive);
        if (moved.Item == Item::MovesPanel)
            if (auto image = item->Find<engine::Image>()) image->SetEnabled(moved.HadImage);
        // Fetches the arrow back, hidden, for the next use. It would otherwise stay on the item in
        // the ordinary screen.
        if (_arrow && _arrow->Parent() == item) {
            _arrow->SetParent(&Object(), Keep::LocalValues);
            _arrow->SetActive(false);
        }
    }
    // Last, when the item has left it, as the canvas would take its children with it.
    engine::Destroy(moved.ItemCanvas);
}
