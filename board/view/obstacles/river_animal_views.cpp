/*
 * Shows river animals as loaded figures that rise out of the water, carry frogs and sink with the
 * last hit. InitFromBlockModel lays out a flat picture, hides it and starts loading the animal and
 * its frogs, which may arrive in any order. The animal's arrival leads to Emerge, and
 * CheckAnimalsLoaded lets the frogs out once all have come. ShowHit sends frogs off, then shakes
 * the animal or hands over to Submerge. The subclasses supply only a Kind, which the shared code
 * reads through MyKind. OnDespawned clears what loading and hits have left, so that the view can
 * be set up again.
 */
#include "board/view/obstacles/river_animal_views.h"
#include "app/config/animals/animal_config.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/obstacles/large_obstacles.h"
#include "board/view/board_scene.h"
#include "board/view/creatures/river_animals.h"
#include "board/view/tile_view.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"
#include "engine/render/tweens.h"
#include "services/assets/asset_loader.h"
#include "services/sound_manager.h"

static const Register<HippoView> hippo("HippoView");
static const Register<CrocView> croc("CrocView");
static const Register<CrocMirrorView> crocMirror("CrocMirrorView");
static const Register<SmallSnakeView> smallSnake("SmallSnakeView");
static const Register<LargeSnakeView> largeSnake("LargeSnakeView");

// ---------------------------------------------------------------------- The kinds

const HippoView::Kind& HippoView::MyKind() const {
    using enum EffectId;
    static const Kind kind{"hippo",          {0.5f, 0.5f},        0,
                           HippoIdleEffect,  HippoEmergeEffect,   HippoUnderwaterEffect,
                           HippoShakeEffect, HippoSubmergeEffect, false};
    return kind;
}
const HippoView::Kind& CrocView::MyKind() const {
    using enum EffectId;
    static const Kind kind{"crocodile_board", {0, 0.5f},          0,
                           CrocIdleEffect,    CrocEmergeEffect,   CrocUnderwaterEffect,
                           CrocShakeEffect,   CrocSubmergeEffect, true};
    return kind;
}
const HippoView::Kind& CrocMirrorView::MyKind() const {
    using enum EffectId;
    static const Kind kind{"crocodile_mirror",
                           {0, 0.5f},
                           0,
                           CrocMirrorIdleEffect,
                           CrocMirrorEmergeEffect,
                           CrocMirrorUnderwaterEffect,
                           CrocMirrorShakeEffect,
                           CrocMirrorSubmergeEffect,
                           true};
    return kind;
}

// Snakes are drawn lying to the left, and their water is that of the hippo.
const HippoView::Kind& SmallSnakeView::MyKind() const {
    static const Kind kind = [this] {
        // The class name is needed: a plain MyKind() would be the virtual one, and would come back
        // into this function while its static is still being set up. The copy takes over the
        // hippo's effects, and the lines below change the rest.
        Kind snake = HippoView::MyKind();
        snake.AnimalName = "ssnake";
        snake.Place = {0, 1};
        snake.Angle = 90;
        snake.EffectSize = 0.45f;
        return snake;
    }();
    return kind;
}
const HippoView::Kind& LargeSnakeView::MyKind() const {
    static const Kind kind = [this] {
        Kind snake = HippoView::MyKind();
        snake.AnimalName = "lsnake";
        // Half a unit further than the small snake: looking down, it lies at (-0.5, 1), the small
        // one at (-0.5, 0.5).
        snake.Place = {0, 1.5f};
        snake.Angle = 90;
        snake.EffectSize = 0.45f;
        return snake;
    }();
    return kind;
}

// ---------------------------------------------------------------------- Where it lies

// Against the clock, from looking down.
static float TurnOf(Direction facing) {
    switch (facing) {
    case Direction::UP: return 180;
    case Direction::LEFT: return 270;
    case Direction::RIGHT: return 90;
    // DOWN is how the places and angles of a Kind are given, so it needs no turn. NONE ends here
    // too.
    default: return 0;
    }
}

// From the middle of its square.
static Vector3 PlaceOf(Vector2 placeLookingDown, Direction facing) {
    // The turn comes first, about the anchor, and the half cell is taken off after it, unturned.
    // For a crocodile's {0, 0.5}, looking down gives (-0.5, 0), looking right (-1, -0.5), and
    // looking up (-0.5, -1).
    return engine::FromAngles({0, 0, TurnOf(facing)}) * Vector3(placeLookingDown) - Vector3(0.5f, 0.5f, 0);
}

// x and y come from the way it faces and are relative to the view, while z is set in world space,
// whatever the depth of the parent. Without a facing, x and y stay as they are.
void HippoView::setPos(float z) {
    if (!MyCreature || !LargeObstacle()) return;
    auto& creature = MyCreature->Object();
    auto facing = LargeObstacle()->Facing();
    if (facing != Direction::NONE) creature.SetLocalPosition(PlaceOf(MyKind().Place, facing));
    Vector3 place = creature.Position();
    creature.SetPosition({place.x, place.y, z});
}

void HippoView::setRotation() {
    if (!MyCreature || !LargeObstacle() || LargeObstacle()->Facing() == Direction::NONE) return;
    auto turn = engine::FromAngles({0, 0, TurnOf(LargeObstacle()->Facing()) + MyKind().Angle});
    MyCreature->Object().SetRotation(turn * engine::FromAngles({90, 180, 0}));
}

// ---------------------------------------------------------------------- It comes

void HippoView::InitFromBlockModel(BlockModel& model) {
    // Further calls do nothing until OnDespawned resets the flag; otherwise the figures would be
    // loaded twice.
    if (std::exchange(_initialized, true)) return;
    _initTime = engine::Time->GameTime();
    LargeObstacleView::InitFromBlockModel(model);
    if (!LargeObstacle()) return;
    ShowFlatPicture();
    if (IBoardGame::Get().IsLevelEditorActive()) return;
    _frogs.clear();
    _frogIndex = 0;
    // Not to be seen for the moment that the figure takes to come.
    SpriteObject::SetAlpha(0);
    Load(MyKind().AnimalName, &HippoView::OnCreatureLoaded);
    for (int i = 0; i < LargeObstacle()->Breaks; i++) Load("frog", &HippoView::OnFrogLoaded);
}

void HippoView::ShowFlatPicture() {
    if (!_childTransform) return;
    auto facing = LargeObstacle()->Facing();
    _childTransform->SetLocalPosition(PlaceOf(MyKind().Place, facing));
    _childTransform->SetLocalAngles({0, 0, TurnOf(facing) + MyKind().Angle});
    RefreshZDepth();
}

void HippoView::Load(std::string_view animal, void (HippoView::*loaded)(const Ref<SceneObject>&)) {
    auto config = AnimalConfig::instance();
    auto name = config ? config->GetAnimalPrefabName(animal, true) : std::string();
    AssetLoader::Spawn<BoardAnimalLoader>(&Object(), name, [this, loaded](auto copy) { (this->*loaded)(copy); });
}

// If nothing came, the flat picture is shown again and MyCreature stays empty, so
// CheckAnimalsLoaded does not let the frogs out either.
void HippoView::OnCreatureLoaded(const Ref<SceneObject>& object) {
    if (!object) return SpriteObject::SetAlpha(1);
    SetSprite(nullptr);
    MyCreature = object->Find<HippoCreature>();
    if (!MyCreature) MyCreature = object->Add<HippoCreature>();
    object->SetParent(&Object(), Keep::LocalValues);
    MyCreature->SetSortingLayer("Background", 1, 0);
    setPos(BoardScene::GetSpriteLayerOffset("Background") + 1);
    setRotation();
    for (auto& part : object->FindAllBelow<engine::Sprite>(Self::Include, Hidden::Include))
        part->Masking = BoardScene::GetSpriteMaskInteraction(engine::MaskMode::Inside);
    MyCreature->PlayAnimation(HippoCreature::CreatureAnimations::SubmergeIdle);
    // The underwater effect is made right away, in the capture, and is there while the animal
    // waits below. Emerge gets it in order to remove it.
    engine::After(&Object(), BoardConfig::instance().HippoEmergeDelay,
                  [this, underwater = CreateUnderwaterEffect()] { Emerge(underwater); });
    CheckAnimalsLoaded();
}

void HippoView::Emerge(const Effect& underwater) {
    if (!MyCreature) return;
    if (underwater)
        engine::After(&Object(), BoardConfig::instance().HippoEmergeBreakDelay, [this, underwater] {
            WarpBoard();
            if (underwater) engine::Destroy(&underwater->Object());
        });
    Ref<SceneObject> creature = MyCreature->Object();
    // The target is worked out from the present depth, so setPos must have run before: a local z
    // of 5 ends at -5. Smaller z is up; Submerge goes the other way, to 30.
    engine::MoveLocalZ(creature, creature->LocalPosition().z - 10, 1.5f).Delay(0.5f);
    engine::After(&Object(), 0.55f, [] { SoundManager::PlaySFX("hippo_emerge"); });
    MyCreature->PlayAnimation(HippoCreature::CreatureAnimations::Reveal);
    CreateAnimalEffect(MyKind().Emerge, -1.5f);
    _idleEffect = CreateAnimalEffect(MyKind().Idle, 0);
    // The board may move on to its next area.
    if (_idleEffect) _idleEffect->Object().SetParent(&Object());
}

// ---------------------------------------------------------------------- Its frogs

void HippoView::OnFrogLoaded(const Ref<SceneObject>& object) {
    if (!object) return;
    auto frog = object->Find<HippoFrogCreature>();
    if (!frog) frog = object->Add<HippoFrogCreature>();
    _frogs.push_back(frog);
    frog->LandingScale = BoardConfig::instance().FrogLandingScale;
    frog->WaterLevelY = 0;
    frog->WillAutoDestroy = true;
    object->SetLocalAngles({0, 180, 0});
    object->SetActive(false);
    CheckAnimalsLoaded();
}

// Called by both handlers, since either kind may come last. The call that finds everything there
// starts the frogs, and the flag keeps that to one time. Breaks is the present count, so hits
// taken during loading lower the number waited for.
void HippoView::CheckAnimalsLoaded() {
    if (_haveFrogsBeenSpawned || !MyCreature || !LargeObstacle() || int(_frogs.size()) < LargeObstacle()->Breaks)
        return;
    _haveFrogsBeenSpawned = true;
    auto passed = float(engine::Time->GameTime() - _initTime);
    // The delay counts from InitFromBlockModel, so loading time is taken off: with a delay of 2 s,
    // a load of 1.5 s leaves 0.5 s to wait, and one of 3 s leaves none.
    engine::After(&Object(), std::max(0.f, BoardConfig::instance().FrogDelaySeconds - passed),
                  [this] { spawnFrogs(); });
}

// The first locator is searched for at any depth, the others beside it under the same parent, up
// to the first gap in the numbers: 01, 02 and 04 give two places. Empty without a figure or
// without FrogLocator_01.
std::vector<Vector3> HippoView::GetSpawnLocations() const {
    std::vector<Vector3> places;
    auto first = MyCreature ? CGUtil::FindChildRecursive(&MyCreature->Object(), "FrogLocator_01") : nullptr;
    if (!first) return places;
    for (int number = 1;; number++) {
        auto place = first->Parent()->Child("FrogLocator_0" + std::to_string(number));
        if (!place) return places;
        places.push_back(place->Position());
    }
}

void HippoView::spawnFrogs() {
    auto starts = GetSpawnLocations();
    if (starts.empty()) return Log::Warning(this, "No spawns set up for frogs!  The hippo needs spawner locators.");
    auto seats = MyCreature->GetFrogDestinationPositions();
    for (std::size_t i = 0; i < _frogs.size(); i++) {
        auto frog = _frogs[i];
        if (!frog) continue;
        frog->Object().SetParent(&MyCreature->Object());
        // Starts are used in turn: with three of them, frogs 3 and 4 begin at 0 and 1 again.
        frog->Object().SetPosition(starts[i % starts.size()]);
        ParticleManager::Play(EffectId::HippoFrogRevealEffect, frog->Object().Position());
        // A frog without a seat stays inactive until ShowHit sends it off.
        if (i >= seats.size()) continue;
        engine::After(&Object(), 0.3f, [frog, seat = seats[i]] {
            // In these 0.3 s a hit may already have sent the frog to the goal. Being active tells
            // so, and it must not be called back to its seat.
            if (!frog || frog->Object().Active()) return;
            frog->Object().SetActive(true);
            frog->FlyToHippo(seat);
        });
    }
}

Vector3 HippoView::GetLilyPadDestination() { return BoardScene::GetGoalPos(BlockTypes::HIPPO) - Vector3(0, 0, 3); }

// ---------------------------------------------------------------------- It is hit

// The board gives the last hit a second more, for the animal to sink.
void HippoView::Break(float delay) {
    bool isLast = LargeObstacle() && LargeObstacle()->Breaks <= 0;
    // A last hit after 1.4 s is passed on with 0.4 s, one after 0.5 s unchanged, so taking the
    // second off does not give a negative delay.
    LargeObstacleView::Break(isLast && delay >= 1 ? delay - 1 : delay);
    if (isLast) LeaveCell();
}

// As many frogs stay as it can take hits.
void HippoView::ShowHit(int left) {
    float seconds = BoardConfig::instance().FrogLandingSeconds, untilLanded = 0;
    // With five frogs and left at 4, only frog 0 goes; if left then falls to 2, frogs 1 and 2 go
    // together. _frogIndex is kept between hits, so none is sent twice, and untilLanded ends up as
    // the time of the last one sent.
    for (; _frogIndex + std::size_t(left) < _frogs.size(); _frogIndex++) {
        auto& frog = _frogs[_frogIndex];
        if (!frog) continue;
        frog->Object().SetActive(true);
        untilLanded = frog->FlyAway(GetLilyPadDestination(), seconds);
    }
    for (auto& frog : _frogs)
        if (frog) frog->Startle();
    if (left <= 0) return Submerge(untilLanded);
    if (!MyCreature) return;
    GlobalEvent->FrogCollected.Tell(_model);
    SoundManager::PlaySFX("hippo_match_against");
    MyCreature->PlayAnimation(HippoCreature::CreatureAnimations::Shake);
    // A hit within 1.5 s of the last shake effect gets no second one, though animation, sound and
    // warp are repeated.
    if (!std::exchange(_isShaking, true)) {
        CreateAnimalEffect(MyKind().Shake, 0);
        engine::After(&Object(), 1.5f, [this] { _isShaking = false; });
    }
    WarpBoard();
}

// Without a figure, only the frogs are waited for. Otherwise the longer of the two counts: a
// sinking of 1 s and frogs that land after 1.6 s make it 1.6 s.
void HippoView::Submerge(float untilTheFrogsLanded) {
    if (!MyCreature) return GoAfter(untilTheFrogsLanded);
    engine::MoveLocalZ(&MyCreature->Object(), 30, 0.5f);
    SoundManager::PlaySFX("hippo_submerge");
    float sinking = MyCreature->PlayAnimation(HippoCreature::CreatureAnimations::Submerge);
    engine::After(&Object(), 0.1f, [this] { CreateAnimalEffect(MyKind().Submerge, 0); });
    if (_idleEffect) _idleEffect->StopEffect();
    GoAfter(std::max(sinking, untilTheFrogsLanded));
}

// ---------------------------------------------------------------------- Around it

void HippoView::WarpBoard() const {
    auto& config = BoardConfig::instance();
    auto effects = ParticleManager::instance();
    if (effects && MyCreature)
        effects->SetUpBounceWarpFX(MyCreature->Object().Position(), config.HippoWarpIntensity, config.HippoWarpRange,
                                   config.HippoWarpDuration);
}

// Effects are flat, so they turn with the animal on the board only, not in depth.
HippoView::Effect HippoView::CreateAnimalEffect(EffectId id, float z) const {
    if (!MyCreature) return {};
    Vector3 place = MyCreature->Object().Position();
    auto effect = ParticleManager::Play(id, place + Vector3(0, 0, z));
    if (effect) effect->Object().SetLocalScale(effect->Object().LocalScale() * MyKind().EffectSize);
    if (!effect || !MyKind().TurnsEffects) return effect;
    // This puts back the plain place, so where effects turn, the z asked for does not count: the
    // -1.5 from Emerge applies to the hippo and the snakes only.
    effect->Object().SetPosition(place);
    effect->Object().SetAngles({0, 0, TurnOf(LargeObstacle()->Facing())});
    return effect;
}

HippoView::Effect HippoView::CreateUnderwaterEffect() const {
    auto effect = CreateAnimalEffect(MyKind().Underwater, 0);
    if (!effect) return {};
    effect->Object().SetParent(&MyCreature->Object());
    effect->Object().SetLocalPosition({});
    return effect;
}

void HippoView::SetAlpha(float alpha) {
    LargeObstacleView::SetAlpha(alpha);
    if (MyCreature) engine::Fade(Ref<SceneObject>(MyCreature->Object()), alpha, 0);
    // The effect is not faded but switched: at an alpha below 1 it is hidden.
    if (_idleEffect) _idleEffect->Object().SetActive(alpha == 1);
}

// ---------------------------------------------------------------------- It goes

void HippoView::DestroyIdleEffect() {
    if (_idleEffect) engine::Destroy(&_idleEffect->Object());
    _idleEffect = nullptr;
}

// Puts the state back to what InitFromBlockModel expects. The references are dropped before
// DespawnAll, so none is left to a figure that has been handed back. The idle effect does not come
// from that loader and is removed separately.
void HippoView::OnDespawned() {
    LargeObstacleView::OnDespawned();
    _frogs.clear();
    _frogIndex = 0;
    MyCreature = nullptr;
    AssetLoader::DespawnAll(&Object());
    DestroyIdleEffect();
    _initialized = _haveFrogsBeenSpawned = _isShaking = false;
}
void HippoView::OnDestroyed() {
    LargeObstacleView::OnDestroyed();
    DestroyIdleEffect();
}
