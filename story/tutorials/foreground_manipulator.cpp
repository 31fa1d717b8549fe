/*
 * Takes single interface items out of their screen, puts them on a temporary canvas that sorts
 * above the tutorial, and later returns them. A table ties an item to the field with its
 * rectangle, and serves both Describe and the lookup. Lifting appends a record of the old state to
 * _movedItems; restoring empties that list and undoes the records in reverse. One arrow is shared
 * and moves to the latest item that asks for it.
 */
#include "story/tutorials/foreground_manipulator.h"
#include "core/log/assert.h"
#include "core/util/objects.h"
#include "engine/render/layers.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include <ranges>

static const Register<ForegroundManipulator> registered("ForegroundManipulator");

using Item = ForegroundManipulator::MoveableTutorialItem;

namespace {
// One row of the table: the item, the name under which its field is described, and a pointer to
// that member, which works on whichever instance it is applied to.
struct Part {
    Item item;
    const char* name;
    Ref<engine::UIRect> ForegroundManipulator::*rect;
};
// The field's own name is what Describe uses, so renaming a field changes that too. Item and field
// can differ: BoosterMeter leads to AnimalBoosterMeter.
#define PART(item, field)                                                                                              \
    { Item::item, #field, &ForegroundManipulator::field }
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
    fields("ArrowPrefab", ArrowPrefab);
}

// A linear search of the table. Invalid has no row, so it is logged and yields an empty reference;
// a row whose field is unset yields an empty one without a log entry.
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
    // A second lift would put a canvas inside the first one and take that for the item's home.
    if (isLifted) return;
    auto object = GetTransform(item);
    auto parent = object ? object->Parent() : nullptr;
    if (!parent) return;
    // Both are read before the item moves. An item that is active below a hidden parent gives true
    // and false: it stays off while lifted, and gets its own true back on return.
    bool wasActive = object->Active(), wasSeen = object->ActiveInTree();
    auto image = item == Item::MovesPanel ? object->Find<engine::Image>() : nullptr;
    bool hadImage = image && image->Enabled();
    // Counted before the canvas joins the siblings. With A, B and C, lifting A records 0, then B
    // also records 0; putting B back at 0 and then A at 0 gives A, B, C again.
    int index = object->SiblingIndex();
    // The canvas becomes a child of the old parent, so PutBack finds that parent through it and
    // the record needn't hold it.
    auto canvas = MakeCanvas(parent);
    object->SetParent(canvas, Keep::LocalValues);
    object->SetActive(wasSeen);
    if (image) image->SetEnabled(true);
    _movedItems.push_back({item, canvas, object, index, wasActive, hadImage});
    if (hasArrow) ShowArrow(object);
}

Ref<SceneObject> ForegroundManipulator::MakeCanvas(const Ref<SceneObject>& parent) {
    auto object = parent->AddChild("ForegroundCanvas");
    object->SetLayer(engine::Layers->Object("UI"));
    auto canvas = object->Add<engine::Canvas>();
    canvas->OwnSorting = true;
    canvas->SortingLayer = "AboveFTUE";
    canvas->SortingOrder = 20;
    auto rect = object->Find<engine::UIRect>();
    // Stretched over the whole parent without margins, so an item that keeps its local values lies
    // where it lay before.
    rect->SetAnchors({0, 0}, {1, 1});
    rect->SetOffsetMin({0, 0});
    rect->SetOffsetMax({0, 0});
    return object;
}

void ForegroundManipulator::ShowArrow(const Ref<SceneObject>& item) {
    if (!_arrow && ArrowPrefab) _arrow = engine::Instantiate(ArrowPrefab);
    if (!_arrow) return;
    _arrow->SetActive(true);
    _arrow->SetParent(item, Keep::LocalValues);
    if (auto rect = _arrow->Find<engine::UIRect>()) rect->SetPosition({0, 0});
}

// ---------------------------------------------------------------------- And back

void ForegroundManipulator::RestoreAllItemsToOriginalHierarchy() {
    // The last one first: its place was counted when the others had left theirs.
    for (auto& moved : std::exchange(_movedItems, {}) | std::views::reverse) PutBack(moved);
}

void ForegroundManipulator::PutBack(const ForegroundValueLinker& moved) {
    if (CGUtil::IsNullOrDestroyed(moved.ItemCanvas)) return;
    if (auto item = moved.MovedObject; !CGUtil::IsNullOrDestroyed(item)) {
        item->SetParent(moved.ItemCanvas->Parent(), Keep::LocalValues);
        item->SetSiblingIndex(moved.ChildIndex);
        item->SetActive(moved.WasActive);
        if (moved.Item == Item::MovesPanel)
            if (auto image = item->Find<engine::Image>()) image->SetEnabled(moved.HadImage);
        // The arrow may hang on another item by now, and then it stays there. Otherwise it goes
        // back below this component, hidden, ready for the next lift.
        if (_arrow && _arrow->Parent() == item) {
            _arrow->SetParent(&Object(), Keep::LocalValues);
            _arrow->SetActive(false);
        }
    }
    // Comes last, because the parent is read from the canvas and the item has to be out of it
    // first. If the item itself is gone, its canvas is still removed here.
    engine::Destroy(moved.ItemCanvas);
}
