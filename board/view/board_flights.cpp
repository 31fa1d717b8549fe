/*
 * Flies objects over the board by tweens, each of which belongs to the object it moves. A flight
 * gets its object by name or from the caller, lifts it to a sorting layer and a depth in front of
 * the board, and then moves it. Flights to a cell may keep their object and give it back its old
 * sorting. Flights to a goal use copies of their own, often with a dark shadow beside them, and
 * destroy them at the end.
 */
#include "board/view/board_flights.h"
#include "app/game/current_level.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/layered_blocks.h"
#include "board/view/layered_block_view.h"
#include "core/constants/board_words.h"
#include "core/constants/layers.h"
#include "core/constants/sprite_names.h"
#include "core/util/board_cameras.h"
#include "core/util/display.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include <cmath>

static Ref<SceneObject> Spawn(std::string_view name) {
    auto* manager = GameResourceManager::instance();
    return manager && !name.empty() ? manager->SpawnGameObject(name) : nullptr;
}

// What stands on boards knows which of its pictures is seen. Anything else shows its first one.
static void Sort(const Ref<SceneObject>& object, std::string_view layer, int order) {
    if (auto view = object->Find<SpriteObject>()) {
        view->SetSpriteSortingOrder(order);
        view->SetSpriteSortingLayer(layer);
        // Pieces may be visible only inside the mask of a large board, and a flight would vanish
        // at its edge.
        view->SetSpriteMaskInteraction(engine::MaskMode::None);
    } else if (auto sprite = object->FindBelow<engine::Sprite>()) {
        sprite->SetSortingOrder(order);
        sprite->SetSortingLayer(layer);
        sprite->Masking = engine::MaskMode::None;
    }
}

static void PlaceOnRoot(const Ref<SceneObject>& object, Vector3 place) {
    object->SetParent(BoardUtil::BoardRoot());
    // A place in the world, set after the parent, so that it holds wherever the root stands.
    object->SetPosition(place + BoardFlights::FlyingBlockOffset);
}

// ---------------------------------------------------------------------- Across the board

void BoardFlights::FlyBlockOnBoard(const Ref<SceneObject>& flyingBlock, Vector3 startPos, Vector3 endPos,
                                   float endScale, float duration, Ease ease, std::function<void()> cb,
                                   bool destroyOnArrival) {
    if (CGUtil::IsNullOrDestroyed(flyingBlock)) return;
    struct Arrival {
        Ref<BlockView> view;
        int order = 0;
        std::string layer;
        bool destroys;
        std::function<void()> done;
    };
    // Shared with the end of the flight, which needs the sorting that is read here before it is
    // overwritten.
    auto arrival = std::make_shared<Arrival>();
    arrival->destroys = destroyOnArrival;
    arrival->done = std::move(cb);
    CGUtil::SetLayerAll(flyingBlock, GameConst::UL_UI);
    if (auto view = arrival->view = flyingBlock->Find<BlockView>()) {
        arrival->order = view->GetSpriteSortingOrder();
        arrival->layer = view->GetSpriteSortingLayer();
        // Animals in the water only dive.
        if (view->Model() && BlockModel::IsAnimalType(view->Model()->Type())) {
            // The flight stays where it began and shrinks to nothing in half a second, whatever
            // the caller asked for.
            endPos = startPos;
            duration = 0.5f;
            endScale = 0;
        }
    }
    Sort(flyingBlock, "Foreground", 11);
    PlaceOnRoot(flyingBlock, startPos);
    if (endScale != 1) engine::Scale(flyingBlock, endScale, duration).With(Ease::InBack);
    // The start has got the same offset, so the depth changes only as much as the two places
    // differ.
    Vector3 destination = endPos + FlyingBlockOffset;
    auto flight = arrival->view ? arrival->view->SlideTo(destination, duration)
                                : engine::Move(flyingBlock, destination, duration);
    auto& curve = BoardConfig::instance().PandaBambooMoveCurve;
    // An empty curve can't lead a flight, so it stays linear then.
    if (ease == Ease::Linear && !curve.Empty())
        flight.With(curve);
    else
        flight.With(ease);
    flight.Then(flyingBlock, [flyingBlock, arrival] {
        // The old sorting and layer are put back before the piece returns to its pool, or whoever
        // takes it next would get it with those of a flight.
        if (auto& view = arrival->view) {
            view->SetSpriteSortingOrder(arrival->order);
            view->SetSpriteSortingLayer(arrival->layer);
            CGUtil::SetLayerAll(flyingBlock, GameConst::UL_BOARD);
            if (arrival->destroys) view->DespawnBlock();
        } else if (arrival->destroys) {
            engine::Destroy(flyingBlock);
        }
        if (arrival->done) arrival->done();
    });
}

Ref<SceneObject> BoardFlights::FlyBlockOnBoard(std::string_view blockName, Vector3 startPos, Vector3 endPos,
                                               float endScale, float duration, Ease ease, std::function<void()> cb,
                                               bool destroyOnArrival) {
    // For an unknown name this is none. The flight then returns at once, and the callback is never
    // called.
    auto made = Spawn(blockName);
    FlyBlockOnBoard(made, startPos, endPos, endScale, duration, ease, std::move(cb), destroyOnArrival);
    return made;
}

// ---------------------------------------------------------------------- To the counter of a goal

void BoardFlights::FlyBlockToGoal(std::string_view blockName, Vector3 startPos, Vector3 endPos, float duration,
                                  int goalSortingOrder) {
    // Two goals have flights of their own, under the name of another object. The rest fly as a
    // piece and a shadow, made apart from the same name.
    if (blockName == SpriteNames::FRUIT_BASKET)
        return FlyFruitBasketCanToGoal(SpriteNames::FRUIT_BASKET_CAN, startPos, endPos, duration, goalSortingOrder);
    if (blockName == GameConst::MAGIC_HAT)
        return FlyParakeetToGoal(GameConst::MAGIC_HAT_GOAL, startPos, endPos, duration, goalSortingOrder);
    auto name = blockName == "flower" ? "flower_goal" : blockName;
    FlyGamepieceToGoal(name, startPos, endPos, duration, goalSortingOrder);
    FlyShadowToGoal(name, startPos, endPos, duration);
}

// The first level is taught below a dark cover, which these have to pass.
static bool IsTaught() { return CurrentLevel::IsNumAndLocation(1, LevelLocation::MAIN); }
static std::string_view FlightLayer() { return IsTaught() ? "AboveFTUE" : "Foreground"; }

// As it looks when it is collected.
static Ref<SceneObject> SpawnCollected(std::string_view name) {
    auto made = Spawn(name);
    if (!made) return {};
    CGUtil::SetLayerAll(made, GameConst::UL_UI);
    auto view = made->Find<BlockView>();
    if (!view) return made;
    // Each later picture replaces the one before, so the one for collecting wins where there is
    // one.
    if (!view->SpritesFromAtlas.empty()) view->SetSprite(view->SpritesFromAtlas.front());
    if (auto* layered = dynamic_cast<LayeredBlockView*>(view.Get()))
        layered->SetSpriteForLayers(LayeredBlockModel::BreaksFromStringName(name) - 1);
    if (view->SpriteForCollection) view->SetSprite(view->SpriteForCollection);
    return made;
}

void BoardFlights::FlyGamepieceToGoal(std::string_view blockName, Vector3 startPos, Vector3 endPos, float duration,
                                      int goalSortingOrder) {
    auto piece = SpawnCollected(blockName);
    if (!piece) return;
    Sort(piece, FlightLayer(), goalSortingOrder);
    PlaceOnRoot(piece, startPos);
    // The arc is 3 units high, and 2 for the shadow. Both take the same time, so they part on the
    // way and meet at the counter.
    GoalFly(piece, duration, startPos, endPos, 3, false, 0);
}

static void Blacken(const Ref<SceneObject>& object) {
    constexpr Color shade(0, 0, 0, 0.2f);
    if (auto view = object->Find<SpriteObject>()) {
        if (auto* manager = GameResourceManager::instance()) view->SetSpriteMaterial(manager->TextMaterial);
        view->SetSpriteColor(shade);
        // The puffs of a cloud would keep their own colours.
        if (auto& picture = view->GetChildTransform())
            for (auto& part : picture->Children()) part->SetActive(false);
    } else if (auto sprite = object->FindBelow<engine::Sprite>()) {
        sprite->SetTint(shade);
    }
}

// It stays lower than its piece.
void BoardFlights::FlyShadowToGoal(std::string_view blockName, Vector3 startPos, Vector3 endPos, float duration) {
    auto shadow = SpawnCollected(blockName);
    if (!shadow) return;
    // Outside the first level, a piece with order 12 lies just above its shadow.
    Sort(shadow, FlightLayer(), IsTaught() ? 21 : 11);
    Blacken(shadow);
    PlaceOnRoot(shadow, startPos);
    GoalFly(shadow, duration, startPos, endPos, 2, false, 0);
}

// How much of its height an arc keeps, so that what comes from the upper rows stays on the screen. It is highest about a
// third of the way from its upper end.
static float ShareOfArc(Vector3 startPos, Vector3 endPos) {
    constexpr float highestArc = 3, margin = 0.7f;
    auto* camera = BoardCameras::UI();
    if (!camera) return 1;
    // The highest place that an arc may reach, a little below the upper edge of the view.
    float top = camera->Object().Position().y + camera->Size - margin;
    float upper = std::max(startPos.y, endPos.y), lower = std::min(startPos.y, endPos.y);
    // With a top of 4.3, a flight between the heights 1 and 4 has its peak near (2 * 4 + 1) / 3 =
    // 3. That leaves 1.3 of the 3 units, a share of 0.43. Without any room the share is 0 and the
    // arc is flat; with 3 units or more it is whole.
    return std::clamp((top - (2 * upper + lower) / 3) / highestArc, 0.f, 1.f);
}

// The copy is destroyed and not pooled: the next piece would wear its black.
void BoardFlights::GoalFly(const Ref<SceneObject>& flyingBlock, float duration, Vector3 startPos, Vector3 endPos,
                           float yAmount, bool spin, float delay) {
    constexpr float pi = engine::Pi;
    yAmount *= ShareOfArc(startPos, endPos);
    auto fly = [=](float time) {
        // One full wave over the flight. At a quarter it is 1, at half 0, at three quarters -1,
        // and at both ends 0, so the piece starts and lands upright and unstretched.
        float wobble = std::sin(2 * pi * time), stretch = std::abs(wobble);
        // Sideways it is fast at first and slows down, while the height grows evenly with the arc
        // on top. Halfway in time it has gone 0.71 of the width and half of the height, and the
        // arc is at its full amount. The depth is read from the object, since the places given
        // here lack the offset for flights.
        flyingBlock->SetPosition({startPos.x + std::sin(pi * time / 2) * (endPos.x - startPos.x),
                                  startPos.y + time * (endPos.y - startPos.y) + std::sin(pi * time) * yAmount,
                                  flyingBlock->Position().z});
        // Replaces whatever scale the object had. At its strongest it is 0.88 wide and 1.2 high.
        flyingBlock->SetLocalScale({1 - 0.12f * stretch, 1 + 0.2f * stretch, 1});
        // Spinning is one whole turn; otherwise it tilts by 8 degrees to one side and then to the
        // other.
        flyingBlock->SetAngles({2 * wobble, 0, spin ? 360 * time : 8 * wobble});
    };
    // Only three quarters of the duration are spent flying: 0.75 seconds of 1.
    engine::Schedule->Value(flyingBlock, 0.f, 1.f, 0.75f * duration, fly)
        .Delay(delay)
        .With(Ease::InQuad)
        .Then(flyingBlock, [flyingBlock] { engine::Destroy(flyingBlock); });
}

// ---------------------------------------------------------------------- Goals that fly in their own way

// The bird looks around first, then weaves to one side and the other.
void BoardFlights::FlyParakeetToGoal(std::string_view blockName, Vector3 startPos, Vector3 endPos, float duration,
                                     int goalSortingOrder) {
    auto bird = Spawn(blockName);
    if (!bird) return;
    CGUtil::SetLayerAll(bird, GameConst::UL_UI);
    for (auto& part : bird->FindAllBelow<engine::Sprite>(Self::Include, Hidden::Include)) {
        part->SetSortingLayer("Foreground");
        // Added to the order of each part, so that they keep their order among themselves: 1 and 2
        // become 13 and 14 for a goal order of 12.
        part->SetSortingOrder(part->SortingOrder() + goalSortingOrder);
        part->Masking = engine::MaskMode::None;
    }
    PlaceOnRoot(bird, startPos);
    auto animator = bird->FindBelow<engine::Animator>();
    // Without an animator the length of the intro is unknown, so the bird goes instead of staying
    // on the board.
    if (!animator) return engine::Destroy(bird);
    float intro = CGUtil::GetAnimDuration(animator, "ParakeetIntro");
    // The start is read back from the bird and so has the offset already; the way is the plain
    // difference of both places.
    Vector3 from = bird->Position(), way = endPos - startPos, ahead = Normalized(way);
    // At a right angle to the way, to a side left to chance. For a way straight up it is 0.2 to
    // the right or left, and the sine below swings it to the other side in the second half.
    Vector3 aside = Vector3(ahead.y, -ahead.x, 0) * (engine::Chance->Range(0, 2) ? 0.2f : -0.2f);
    auto fly = [=](float time) {
        bird->SetPosition(from + way * time + aside * std::sin(2 * engine::Pi * time));
        bird->SetLocalScale(1 - 0.5f * time);
    };
    // The intro is part of the duration: 0.5 seconds of 1.2 leave 0.7 for the flight. A longer
    // intro leaves none, never a negative time.
    engine::Schedule->Value(bird, 0.f, 1.f, std::max(0.f, duration - intro), fly)
        .Delay(intro)
        .With(Ease::InQuad)
        .Then(bird, [bird] { engine::Destroy(bird); });
}

// The can rises out of its basket and shakes. Its shadow appears when it takes off.
void BoardFlights::FlyFruitBasketCanToGoal(std::string_view blockName, Vector3 startPos, Vector3 endPos, float duration,
                                           int goalSortingOrder) {
    auto can = Spawn(blockName), shadow = Spawn(blockName);
    if (!can || !shadow) return;
    // While it rises the can still belongs to the board. It changes to the layer of the interface
    // when it takes off.
    for (auto& each : {can, shadow}) CGUtil::SetLayerAll(each, GameConst::UL_BOARD);
    Sort(can, "GamePieceOver", goalSortingOrder);
    Sort(shadow, FlightLayer(), goalSortingOrder - 1);
    Blacken(shadow);
    shadow->SetActive(false);
    PlaceOnRoot(can, startPos);
    // A quarter for the rise and the three quarters that the flight to the goal takes make up the
    // whole duration.
    float rise = duration / 4;
    Vector3 top = startPos + Vector3(0, 1, 0);
    engine::TurnAround(can, {0, 0, 1}, 15, rise).With(BoardConfig::instance().MediumCameraShakeCurve);
    // Changes the height only, which keeps the depth from the offset. The flight then starts from
    // this same top, so the can doesn't jump.
    engine::MoveY(can, top.y, rise).With(Ease::InOutQuad).Then(can, [=] {
        CGUtil::SetLayerAll(can, GameConst::UL_UI);
        Sort(can, FlightLayer(), 22);
        GoalFly(can, duration, top, endPos, 3, true, 0);
        // The rise belongs to the can alone, so the shadow may have been destroyed meanwhile.
        if (!shadow) return;
        shadow->SetActive(true);
        PlaceOnRoot(shadow, top);
        GoalFly(shadow, duration, top, endPos, 2, true, 0);
    });
}
