/*
 * Runs the common part of the booster shows: it borrows the animal from the level menu, hangs it
 * under a carrier, moves that carrier through a chain of timed steps and gives the animal back.
 * Begin fills the shared state and calls start, which queues the steps; from then on a step has to
 * call _nextSequence or NextAfter, or the show stands still. Tweens move the carrier and record
 * its lift in _height, from which the late update keeps the shadow on the ground. ReturnAnimal
 * works once, whether the last step or the destruction of the show gets there first.
 */
#include "board/powers/boosters/booster_sequence.h"
#include "app/config/animals/animal_config.h"
#include "app/config/quality_config.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/level_menu.h"
#include "board/view/tile_view.h"
#include "core/constants/layers.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/util/board_cameras.h"
#include "core/util/display.h"
#include "core/util/objects.h"
#include "effects/camera_shake.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/camera.h"
#include "engine/render/line.h"
#include "engine/render/tweens.h"
#include "services/sound_manager.h"
#include <cmath>

static const Register<BoosterSingleSequence> single("BoosterSingleSequence");
static const Register<BoosterBombSequence> bomb("BoosterBombSequence");

constexpr auto jumpAnimation = "FTUE_BuyBreaker_Jump_01";

void BoosterSequence::Describe(Fields& fields) {
    ENGINE_FIELDS(AnimalRoot, BoosterSprite, Reach, AnimalRotationOffset);
}

// ---------------------------------------------------------------------- The animal is borrowed

void BoosterSequence::Begin(const Ref<TileView>& target) {
    _targetTile = target;
    if (target) _targetPosition = target->Object().Position();
    _targetPosition.z = BoosterDepth();
    // The full size has to be read before start, because FetchBooster shrinks the picture to 0 and
    // both it and ShowBooster scale back up to this value.
    if (BoosterSprite) _boosterSize = BoosterSprite->Object().LocalScale();
    _inGameMenu = LevelMenu::instance();
    if (_inGameMenu && AnimalRoot) TakeAnimal();
    start();
}

void BoosterSequence::TakeAnimal() {
    _animal = _inGameMenu->GetBoardAnimal();
    if (!_animal) return;
    // It may be hidden by a menu.
    if (auto moves = _animal->FindBelow<BoardAnimalAnimations>(Self::Include, Hidden::Include))
        moves->SetUsingBooster(true);
    // Movements that the animal was still making would pull it away from the carrier.
    engine::CancelTweens(_animal);
    _thisAnimation = _animal->FindBelow<engine::Animator>(Self::Include, Hidden::Include);
    _shadow = CGUtil::FindChildRecursive(_animal, "Shadow");
    AnimalRoot->SetParent(BoardUtil::BoardRoot());
    // The carrier goes to where the animal stands before the animal is hung under it, so that the
    // two start from the same point.
    AnimalRoot->SetPosition(_animal->Position());
    AnimalRoot->SetAngles(_animal->Angles() + AnimalRotationOffset);
    CGUtil::SetLayerAll(_animal, GameConst::UL_UI);
    _animal->SetParent(AnimalRoot);
}

// Whoever waits for the animal hears of it in any case.
void BoosterSequence::ReturnAnimal() {
    // Both end and OnDestroyed come here, and the flag lets the first of them through.
    if (std::exchange(_hasReturned, true)) return;
    if (_shadow) {
        // Undoes what the show did to the shadow: OnLateUpdate moved it down and LeapAway switched
        // it off.
        _shadow->SetLocalPosition({});
        _shadow->SetActive(true);
    }
    // _animal is cleared before the animal is handed over, so OnLateUpdate no longer touches its
    // shadow.
    auto animal = std::exchange(_animal, nullptr);
    if (animal && _inGameMenu) return _inGameMenu->LoadBoardAnimal(animal, false);
    if (BoardUtil::BoardRoot()) GlobalEvent->BoardAnimalReturned.Invoke();
}

void BoosterSequence::OnDestroyed() {
    // A show that reached its end has returned the animal, and the backer is then left as it is.
    // This has to be asked before ReturnAnimal sets the flag.
    if (!_hasReturned) HideBacker();
    ReturnAnimal();
    Destroy(_boosterTrail);
    Destroy(_chargeEffect);
    // The animal hangs under the carrier, so it must be given back first or it would be destroyed
    // along with it.
    if (AnimalRoot) engine::Destroy(AnimalRoot);
}

// Its shadow stays on the ground while it is in the air.
void BoosterSequence::OnLateUpdate() {
    if (!_shadow || !_animal || !AnimalRoot) return;
    // Adds the lift of the carrier and whatever height the animal has within it. The shadow is
    // placed in local units, hence the division by the scale of its parent: at a height of 2 and a
    // scale of 0.5 it goes to -4, which is 2 in the world. The lower bound keeps a scale of 0 from
    // dividing by zero.
    float height = _height + _animal->Position().y - AnimalRoot->Position().y;
    float scale = _shadow->Parent() ? _shadow->Parent()->WorldScale().y : 1;
    _shadow->SetLocalPosition({0, -height / std::max(scale, 0.01f), 0});
}

// ---------------------------------------------------------------------- Helpers of all shows

void BoosterSequence::Play(BoosterType type, std::initializer_list<Step> steps) {
    // Looked up before the steps begin, as FetchBooster in the first step starts from this icon.
    _boosterIcon = _inGameMenu ? _inGameMenu->GetBoosterFXLoc(type) : nullptr;
    Play(steps);
}
void BoosterSequence::Play(std::initializer_list<Step> steps) {
    // The steps are queued as member pointers and called on this object, so overridden steps run
    // in their derived form.
    for (auto step : steps) _actionSequence.Add([this, step] { (this->*step)(); });
    _nextSequence();
}

float BoosterSequence::BoosterDepth() {
    constexpr float inFront = -75;
    return BoardScene::GetSpriteLayerOffset("Booster") + inFront;
}

constexpr float untilTheMane = 2.6f, untilOverIt = 3.4f;

float BoosterSequence::Highest() {
    auto* camera = BoardCameras::Board();
    // The upper edge of the view is the camera's height plus its Size. With an edge at 10 the feet
    // may rise to 6.6; without a camera the limit is the height of WayHome.
    return camera ? camera->Object().Position().y + camera->Size - untilOverIt : WayHome.y;
}

Vector3 BoosterSequence::Standing(Vector3 cell) {
    constexpr float belowTheMiddle = 0.4f, highestRow = 1.5f;
    auto* camera = BoardCameras::Board();
    float feet = cell.y - belowTheMiddle;
    if (!camera) return {cell.x, feet, cell.z};
    float top = camera->Object().Position().y + camera->Size;
    bool isHighest = top - cell.y < highestRow;
    // With the upper edge at 10, a cell at 5 gives feet at 4.6. A cell at 8 would give 7.6 but is
    // held down to 10 - 2.6 = 7.4. A cell at 9 is less than 1.5 below the edge, so it counts as
    // the highest row and gives 10 - 3.4 = 6.6.
    return {cell.x, std::min(feet, top - (isHighest ? untilOverIt : untilTheMane)), cell.z};
}

void BoosterSequence::playAnimation(std::string_view name, float duration) {
    CGUtil::PlayAnimScaled(_thisAnimation, name, duration);
    // From its start, also when it plays already.
    if (_thisAnimation) _thisAnimation->Play(name, 0, 0);
}
float BoosterSequence::getAnimDuration(std::string_view name) const {
    return CGUtil::GetAnimDuration(_thisAnimation, name);
}
float BoosterSequence::Anticipation(float duration) const {
    auto config = AnimalConfig::instance();
    float length = config ? getAnimDuration(config->BreakerJumpLoop) : 0;
    // The configured offset is a time within the clip, scaled as the clip is when it is squeezed
    // into the duration. With an offset of 0.3 in a clip of 2 s, a jump of 1 s crouches for 0.15
    // s. A missing clip or config gives 0 and avoids the division.
    return length > 0 ? duration * BoardConfig::instance().BoosterRainbowAnticipationOffset / length : 0;
}

static void Sort(const Ref<EffectController>& effect, std::string_view layer, int order) {
    for (auto& part : effect->Object().FindAllBelow<engine::Renderer>()) {
        part->SetSortingLayer(layer);
        part->SetSortingOrder(order);
    }
}
BoosterSequence::Effect BoosterSequence::SpawnBehind(EffectId id, const Ref<SceneObject>& figure) {
    constexpr float longest = 10;
    auto effect = figure ? ParticleManager::Play(id, figure->Position(), {}, longest, figure) : nullptr;
    if (!effect) return {};
    CGUtil::SetLayerAll(&effect->Object(), figure->Layer());
    // Puts the effect exactly onto the figure it hangs from, whatever place it was started at.
    CGUtil::ResetTransformLocal(&effect->Object());
    Sort(effect, "Default", -1);
    return effect;
}
void BoosterSequence::LeaveBehind(const Effect& effect, const Ref<SceneObject>& to, int order) {
    if (!effect || !to) return;
    Sort(effect, "Foreground", order);
    effect->Object().SetParent(to);
}

void BoosterSequence::Destroy(Effect& effect) {
    // The reference is emptied before the object goes, so destroying an effect twice, or one that
    // never existed, does nothing.
    if (auto gone = std::exchange(effect, nullptr)) engine::Destroy(&gone->Object());
}

void BoosterSequence::HideBacker() {
    if (auto* screen = LevelMenu::instance()) screen->ShowPowerupBacker(false, false);
}

void BoosterSequence::SetTrailPlaying(bool isPlaying) {
    if (!_boosterTrail) return;
    isPlaying ? _boosterTrail->PlayEffect() : _boosterTrail->StopEffect();
    // The trails are switched one by one, in addition to the effect itself.
    for (auto& trail : _boosterTrail->Object().FindAllBelow<engine::Trail>()) trail->Emitting = isPlaying;
}

void BoosterSequence::CreateLandingImpactEffect(EffectId landing, Vector3 place, float intensityFactor,
                                                float durationFactor, bool cameraShake) {
    auto& config = BoardConfig::instance();
    ParticleManager::Play(landing, place);
    // Light and distortion need the manager instance. The distortion is a warp where post screen
    // effects are disabled and a ripple otherwise; intensityFactor applies to both, durationFactor
    // to the light and the warp.
    if (auto effects = ParticleManager::instance()) {
        effects->SetUpLightFX(place, config.LineBreakerLightIntensity * intensityFactor, config.LineBreakerLightRange,
                              config.LineBreakerLightDuration * durationFactor);
        if (QualityConfig::Current().DisablePostScreenEffects)
            effects->SetUpWarpFX(place, config.LineBreakerWarpIntensity * intensityFactor, config.LineBreakerWarpRange,
                                 config.LineBreakerWarpDuration * durationFactor);
        else
            effects->SetUpRippleFX(place, intensityFactor);
    }
    auto* camera = BoardScene::BoardCameraShake();
    if (!cameraShake || !camera) return;
    constexpr float most = 0.1f, roll = 1.5f, seconds = 0.5f;
    float up = engine::Chance->Range(-most, most), aside = engine::Chance->Range(-most, most);
    camera->ShakeTumble(up, aside, roll, seconds, config.MediumCameraShakeCurve, 0);
}

// ---------------------------------------------------------------------- What it brings

// Its picture flies from its button to the animal, which has it when it leaps.
void BoosterSequence::FetchBooster() {
    constexpr float height = 1.5f;
    if (!BoosterSprite || !_boosterIcon || !_animal) return;
    Ref<SceneObject> picture = &BoosterSprite->Object();
    Vector3 from = _boosterIcon->Position(), to = _animal->Position() + Vector3(0, height, 0);
    from.z = to.z = BoosterDepth();
    picture->SetPosition(from);
    picture->SetLocalScale(0);
    picture->SetActive(true);
    auto& config = BoardConfig::instance();
    // The flight spans the first two steps, so it is over when jumpTo begins. Of a whole of 1 s,
    // 0.2 go to popping up, 0.6 to flying and 0.2 to shrinking away.
    float whole = config.BoosterSequenceStartEffectDuration + config.BoosterSequenceAnticipationDuration;
    float popUp = 0.2f * whole, seconds = whole - 2 * popUp;
    engine::Scale(picture, _boosterSize, popUp).With(Ease::OutBack);
    auto fly = [=](float time) {
        // The sine is 0 at both ends and 1 halfway, so the path starts at the button, ends at the
        // animal and bulges upwards by height in between.
        picture->SetPosition(Lerp(from, to, time) + Vector3(0, height * std::sin(engine::Pi * time), 0));
    };
    engine::Schedule->Value(picture, 0.f, 1.f, seconds, fly)
        .With(Ease::InOutQuad)
        .Delay(popUp)
        .Then(picture, [picture, popUp] { engine::Scale(picture, 0, popUp).With(Ease::InBack); });
}

void BoosterSequence::ShowBooster() {
    constexpr float depth = -20, seconds = 0.3f;
    if (!BoosterSprite || !_targetTile) return;
    Ref<SceneObject> picture = &BoosterSprite->Object();
    // Stops what is left of the flight from FetchBooster, whose shrinking would fight the growth
    // started below.
    engine::CancelTweens(picture);
    Vector3 place = _targetTile->Object().Position();
    picture->SetPosition({place.x, place.y, depth});
    picture->SetActive(true);
    CGUtil::SetActive(Reach, true);
    picture->SetLocalScale(0);
    engine::Scale(picture, _boosterSize, seconds).With(Ease::OutBack);
}
void BoosterSequence::HideBooster() {
    constexpr float seconds = 0.12f;
    if (BoosterSprite) engine::Fade(Ref<SceneObject>(&BoosterSprite->Object()), 0, seconds);
}

// ---------------------------------------------------------------------- The steps

void BoosterSequence::beforeJump() {
    SoundManager::PlaySFX(SFXNames::STAR_FLY_LEVEL_NODE);
    if (_animal) ParticleManager::Play(EffectId::BoosterActivatedEffect, _animal->Position());
    FetchBooster();
    NextAfter(BoardConfig::instance().BoosterSequenceStartEffectDuration);
}

void BoosterSequence::anticipateJump() {
    float seconds = BoardConfig::instance().BoosterSequenceAnticipationDuration;
    if (auto config = AnimalConfig::instance()) playAnimation(config->BreakerJumpAnticipation, seconds);
    // Clears the animal's own turn under the carrier, so that from here on the carrier alone
    // decides where it faces.
    if (_animal) _animal->SetLocalRotation({});
    NextAfter(seconds);
}

void BoosterSequence::jumpTo() {
    auto& config = BoardConfig::instance();
    // A tenth of the time at either end is spent on the ground: of 1 s, the flight takes 0.8 s
    // after a wait of 0.1 s.
    float seconds = config.BoosterSequenceJumpDuration, still = 0.1f * seconds, flight = seconds - 2 * still;
    SoundManager::PlaySFX(SFXNames::RAINBOW_BOOSTER_JUMP);
    playAnimation(jumpAnimation, seconds);
    if (auto* animal = BoardScene::Animal(); animal && _animal && animal->Spine())
        _boosterTrail = SpawnBehind(EffectId::BoosterTrailEffect, animal->Spine());
    if (AnimalRoot) {
        Vector3 from = AnimalRoot->Position(), to = Standing(_targetPosition);
        // On a steep way up the arc is flat enough to end at its highest place.
        float room = std::max((to.y - from.y) / engine::Pi, Highest() - std::max(from.y, to.y));
        // The path is a straight line plus rise times a sine. Its slope at the end is the climb
        // minus pi times rise, so a rise of up to climb / pi never overshoots the target: climbing
        // 6.28 allows 2. Where Highest leaves more room above the higher end, that is used
        // instead, up to 4; a negative room gives a flat path.
        float rise = std::clamp(room, 0.f, 4.f);
        auto fly = [=, this](float time) {
            // Holds the arc without the climb, so the shadow travels along the straight line
            // between the two places.
            _height = rise * std::sin(engine::Pi * time);
            AnimalRoot->SetPosition({engine::Lerp(from.x, to.x, time), engine::Lerp(from.y, to.y, time) + _height,
                                     AnimalRoot->Position().z});
        };
        engine::Schedule->Value(this, 0.f, 1.f, flight, fly).Delay(still).Then(this, [] {
            SoundManager::PlaySFX(SFXNames::ANIMAL_BOOSTER_LAND);
        });
        engine::Scale(AnimalRoot, config.BoosterSequenceDefaultAnimalScale, seconds);
        engine::TurnLocal(AnimalRoot, {0, 90, 0}, flight).Delay(still);
    }
    NextAfter(seconds);
}

void BoosterSequence::followThrough() {
    float seconds = BoardConfig::instance().BoosterSequencFollowThroughDuration;
    SoundManager::PlaySFX(SFXNames::PARAKEET_LAND);
    SoundManager::PlaySFX(SFXNames::RAINBOW_BOOSTER_LAND1);
    playAnimation(jumpAnimation, seconds);
    if (AnimalRoot) engine::TurnLocal(AnimalRoot, {0, 230, 0}, 0.8f * seconds).Delay(0.1f * seconds);
    SetTrailPlaying(false);
    ShowBooster();
    if (auto* board = _targetTile ? _targetTile->Board() : nullptr)
        board->OnBoardImpact({float(_targetTile->X()), float(_targetTile->Y())},
                             {.amount = 0.25f, .duration = 0.6f, .range = 5, .cascade = 0.015f});
    CreateLandingImpactEffect(EffectId::BoosterSingleLandEffect, _targetPosition, 1, 1, true);
    NextAfter(seconds);
}

void BoosterSequence::celebrate() { CelebrateFor(BoardConfig::instance().BoosterSingleCelebrateDuration); }
void BoosterSequence::CelebrateFor(float seconds) {
    SoundManager::PlaySFX(SFXNames::ANIMAL_FOOTSTEPS);
    if (auto config = AnimalConfig::instance()) playAnimation(config->BreakerCelebrate, seconds);
    NextAfter(seconds);
}

void BoosterSequence::jumpAway() { LeapAway(BoardConfig::instance().BoosterSequenceJumpAwayDuration); }

void BoosterSequence::LeapAway(float seconds) {
    playAnimation(jumpAnimation, seconds);
    SetTrailPlaying(true);
    if (AnimalRoot) {
        // Starts from Standing, the same place at which jumpTo set the carrier down, so the figure
        // doesn't jump at take-off. FlyAway is virtual, so a kind of show can choose another path.
        auto fly = [this, from = Standing(_targetPosition)](float time) { FlyAway(from, time); };
        engine::Schedule->Value(this, 0.f, 1.f, seconds, fly).Then(this, [this] { SetTrailPlaying(false); });
        engine::Scale(AnimalRoot, BoardConfig::instance().BoosterSequenceJumpAwayAnimalScale, seconds);
        // Beside the board there is no ground.
        After(seconds / 3, [this] { CGUtil::SetActive(_shadow, false); });
    }
    NextAfter(seconds);
}

void BoosterSequence::FlyAway(Vector3 from, float time) {
    // The factor runs 0, 0.75 and 1 at the times 0, 0.5 and 1: quick at first, level at the end.
    // From feet at 2.6 with Highest at 6.6 the lift is 3 halfway and 4 at the end. If the feet are
    // already above Highest, the lift stays 0.
    _height = (1 - (time - 1) * (time - 1)) * std::max(Highest() - from.y, 0.f);
    AnimalRoot->SetPosition({engine::Lerp(from.x, WayHome.x, time), from.y + _height, AnimalRoot->Position().z});
}

void BoosterSequence::BurstAndLeapAway(float seconds) {
    // This already sets the timer for the next step, so callers must not add one of their own.
    LeapAway(seconds);
    SoundManager::PlaySFX(SFXNames::CAGE_BREAK);
    SoundManager::PlaySFX(SFXNames::RAINBOW_BOOSTER_JUMP);
    SoundManager::PlaySFX(SFXNames::SINGLEBLOCK_BOOSTER_OUT);
    ParticleManager::Play(EffectId::BoosterSingleLandEffect, _targetPosition);
    Destroy(_chargeEffect);
}

// The last step of the chain, so it asks for no other.
void BoosterSequence::end() { ReturnAnimal(); }

void BoosterSequence::Hop(float height, float seconds, float delay) {
    // The ground is taken at the time of the call, not after the delay, so the carrier must
    // already be at rest. AnimalRoot must exist, which callers check.
    auto rise = [this, ground = AnimalRoot->Position()](float up) {
        _height = up;
        AnimalRoot->SetPosition(ground + Vector3(0, up, 0));
    };
    // Each way takes half the time, and the second of the two passes leads back down, so the hop
    // lasts seconds in total.
    engine::Schedule->Value(this, 0.f, height, seconds / 2, rise).With(Ease::OutQuart).PingPong(2).Delay(delay);
}

// ---------------------------------------------------------------------- The two simplest kinds

void BoosterSingleSequence::start() {
    using Show = BoosterSequence;
    Play(BoosterType::ROCKET, {&Show::beforeJump, &Show::anticipateJump, &Show::jumpTo, &Show::followThrough,
                               &Show::celebrate, &Show::main, &Show::jumpAway, &Show::end});
}
void BoosterBombSequence::start() {
    using Show = BoosterSequence;
    // Without the celebrate step the charge effect comes right after followThrough. The steps
    // main, jumpAway and end are those of BoosterSingleSequence.
    Play(BoosterType::BOMB, {&Show::beforeJump, &Show::anticipateJump, &Show::jumpTo, &Show::followThrough, &Show::main,
                             &Show::jumpAway, &Show::end});
}

void BoosterSingleSequence::main() {
    // Kept in the member so that BurstAndLeapAway can remove it, or OnDestroyed if the show is cut
    // short.
    _chargeEffect = ParticleManager::Play(EffectId::BoosterSingleChargeEffect, _targetPosition);
    SoundManager::PlaySFX(SFXNames::SINGLEBLOCK_BOOSTER);
    // Takes no time of its own: the glow and the leap away begin together.
    _nextSequence();
}

void BoosterSingleSequence::jumpAway() {
    BurstAndLeapAway(BoardConfig::instance().BoosterSequenceJumpAwayDuration);
    HideBooster();
}

void BoosterSingleSequence::end() {
    // Has to be done here, because after the animal's return OnDestroyed no longer hides the
    // backer.
    HideBacker();
    BoosterSequence::end();
}
