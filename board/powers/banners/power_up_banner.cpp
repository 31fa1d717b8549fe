/*
 * Loads the player's animal, places it under AnimalRoot and repeats a show with it. A show is
 * planned all at once: each step is told at which second it starts and returns how long it takes,
 * and PlaySequence adds these up to place the next step. The base class supplies the loading, the
 * repetition and the background, the jumping class adds leaps with trails, and the single and bomb
 * banners differ in which pieces break and whether there is a burst. The shows rely on the animal,
 * its animator and its figure, which AnimalLoaded sets before the first one starts.
 */
#include "board/powers/banners/power_up_banner.h"
#include "animals/animal_base.h"
#include "animals/animal_dirty_controller.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "board/powers/banners/purchase_menu_game_piece.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "core/util/display.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "effects/standing_picture.h"
#include "engine/render/line.h"
#include "engine/render/tweens.h"
#include "engine/ui/image.h"
#include "services/assets/asset_loader.h"
#include "services/sound_manager.h"
#include <cmath>

static const Register<MeterPowerUpBannerController> meter("MeterPowerUpBannerController");
static const Register<SinglePowerUpBannerController> single("SinglePowerUpBannerController");
static const Register<BombPowerUpBannerController> bomb("BombPowerUpBannerController");

constexpr auto jumpAnimation = "FTUE_BuyBreaker_Jump_01";

// ---------------------------------------------------------------------- The animal comes

void PowerUpBannerController::Describe(Fields& fields) {
    ENGINE_FIELDS(AnimalRoot, DefaultAnimalName, Background, BackgroundTint);
}

// Tries the player's animal first and then the default one. If the configuration knows neither,
// nothing is loaded and no show starts.
void PowerUpBannerController::Init() {
    auto config = AnimalConfig::instance();
    if (!config) return;
    auto* data = config->GetAnimal(PlayerState::GetCurrentAnimal());
    if (!data) data = config->GetAnimal(DefaultAnimalName);
    if (!data) return;
    // The callback keeps a bare pointer to the configuration's entry, which therefore has to
    // outlive the loading.
    AssetLoader::Spawn<BoardAnimalLoader>(&Object(), data->GetPrefabName(PrefabType::LoRes),
                                          [this, data](Ref<SceneObject> animal) { AnimalLoaded(animal, data); });
}

void PowerUpBannerController::AnimalLoaded(const Ref<SceneObject>& animal, const AnimalData* data) {
    if (!animal || !AnimalRoot) return;
    // Stays hidden until a show, or an override of PlayAnimation, switches it on.
    animal->SetActive(false);
    _animal = animal;
    CGUtil::SetLayerAll(animal, Object().Layer());
    animal->SetParent(AnimalRoot);
    // Has to follow the change of parent, because local values are measured from the parent.
    CGUtil::ResetTransformLocal(animal);
    if (auto figure = animal->Find<AnimalBase>()) {
        // With the hat that it wears.
        figure->Init(data);
        figure->AssignOrthographicMaterials();
        if (auto dirt = figure->DirtyController()) dirt->SetUIAnimal();
        _thisAnimation = figure->Anim();
    }
    // The animal was switched off above, so the search has to take in hidden objects as well.
    _figure = animal->FindBelow<StandingPicture>(Self::Include, Hidden::Include);
    if (_figure) _figure->HasSides = true;
    PlayAnimation();
}

// The period is measured once, from the first show, so later shows should not take longer. If the
// first returns 2.2 s, the period is 5.2 s and shows begin 1, 6.2 and 11.4 s after the animal has
// come.
void PowerUpBannerController::PlayAnimation() {
    constexpr float untilTheFirst = 1, pause = 3;
    After(untilTheFirst, [this] {
        float period = PlaySequence() + pause;
        engine::Every(this, period, period, [this] { PlaySequence(); });
    });
}

void PowerUpBannerController::TintBackground(Color color1, Color color2, float delay) {
    constexpr float seconds = 0.5f;
    engine::Schedule
        ->Value(this, color1, color2, seconds,
                [this](Color color) {
                    if (Background) Background->SetTint(color);
                })
        .Delay(delay);
}

// Returns an empty reference if there is no animal or the effect could not be made, so callers
// have to check it. The effect is attached to the animal before its local place is set, and it
// moves along with the animal until someone gives it another parent.
Ref<EffectController> PowerUpBannerController::SpawnBehindAnimal(EffectId id, Vector3 place) const {
    auto made = _animal ? ParticleManager::Play(id, _animal->Position()) : nullptr;
    if (!made) return {};
    auto& effect = made->Object();
    CGUtil::SetLayerAll(&effect, Object().Layer());
    effect.SetParent(_animal);
    effect.SetLocalPosition(place);
    effect.SetLocalRotation({});
    for (auto& part : effect.FindAllBelow<engine::Renderer>()) {
        part->SetSortingLayer("Default");
        part->SetSortingOrder(-1);
    }
    return made;
}

// A show has to read this before it starts its own tint, and after the previous one has blended
// back. Read in the middle of a blend, the mixed colour would be taken for the original and
// restored as such.
Color PowerUpBannerController::BackgroundNow() const { return Background ? Background->Tint() : Color(); }

// ---------------------------------------------------------------------- Leaps

void SinglePowerupBannerJumpData::Describe(Fields& fields) {
    ENGINE_FIELDS(jumpDuration, jumpHeight, startScale, endScale, trailWidth);
}

// Without a clip it has nothing to gather itself with.
float JumpingPowerUpBanner::ShareOnTheGround() const {
    constexpr float secondsOfTheClip = 0.05f;
    float length = CGUtil::GetAnimDuration(_thisAnimation, jumpAnimation);
    return length > 0 ? secondsOfTheClip / length : 0;
}

// Splits the leap in two: AnimalRoot travels straight to the goal while the animal rises and falls
// inside it. With a delay of 2 s, a duration of 1 s and a share of 0.1, the clip starts at 2 s,
// the flight lasts from 2.1 to 2.9 s, and the top is reached at 2.5 s. If the animal lacks the
// clip, it does not move at all, though the callers still count the time.
void JumpingPowerUpBanner::JumpAnimal(Vector3 destPos, float duration, float height, float delay, bool renderTrail,
                                      float trailEndWidth) {
    if (!_thisAnimation || !_animal || !AnimalRoot) return;
    if (!_thisAnimation->HasState(jumpAnimation)) return Log::Error(this, "Animation not found {0}", jumpAnimation);
    float onTheGround = ShareOnTheGround() * duration, inTheAir = duration - 2 * onTheGround;
    After(delay, [this, duration] {
        SoundManager::PlaySFX(SFXNames::RAINBOW_BOOSTER_JUMP);
        CGUtil::PlayAnimScaled(_thisAnimation, jumpAnimation, duration);
        _thisAnimation->Play(jumpAnimation, 0, 0);
    });
    if (renderTrail) CreateTrailEffect(delay + onTheGround, inTheAir, trailEndWidth);
    engine::Move(AnimalRoot, destPos, inTheAir).Delay(delay + onTheGround);
    // Each half takes half of the flight: up once and back once, so that it lands as the root
    // arrives.
    engine::MoveLocalY(_animal, height, inTheAir / 2).With(Ease::OutQuad).PingPong(2).Delay(delay + onTheGround);
}

// The trail is made only when the flight begins, because it has to start where the animal is then.
// The end width multiplies the band's own width: a band of 0.5 with an end width of 2 grows from 0
// to 1.
void JumpingPowerUpBanner::CreateTrailEffect(float delay, float duration, float trailEndWidth) {
    After(delay, [=, this] {
        auto trail = SpawnBehindAnimal(TrailEffect(), {0, 0.25f, 0});
        if (!trail) return;
        _trailEffects.push_back(trail);
        // It widens on the way.
        for (auto& band : trail->Object().FindAllBelow<engine::Trail>())
            engine::Schedule->Value(&band->Object(), 0.f, trailEndWidth * band->WidthScale, duration,
                                    [band](float width) { band->WidthScale = width; });
        // It stays where the leap has ended.
        After(duration, [this, trail] {
            // Left on the animal, the trail would be carried along by the next leap and hidden
            // together with the animal.
            if (trail) trail->Object().SetParent(&Object());
        });
    });
}

// Empties the list before destroying anything. Shows call it first, so the trails of one show
// remain until the next begins.
void JumpingPowerUpBanner::DestroyTrailEffects() {
    for (auto& trail : std::exchange(_trailEffects, {}))
        if (trail) engine::Destroy(&trail->Object());
}

// ---------------------------------------------------------------------- One piece

void SinglePowerUpBannerController::Describe(Fields& fields) {
    PowerUpBannerController::Describe(fields);
    ENGINE_FIELDS(LeftRotation, StartLocator, EndLocator, GamePieceLocator, JumpToData, JumpOffData,
                  CelebrationDuration, CelebrationJumpHeight, GamePiece);
}

SinglePowerUpBannerController::Pieces SinglePowerUpBannerController::FindPieces() const {
    return GamePiece ? Pieces{GamePiece} : Pieces{};
}

// If both leaps take 0.6 s and the celebration 0.5 s, the animal lands at 0.6 s, leaves at 1.1 s
// and is gone at 1.7 s. The pieces break at 1.3 s and come back at 2.2 s, just as the background
// has its old colour again.
float SinglePowerUpBannerController::PlaySequence() {
    constexpr float untilThePiecesAreBack = 0.5f;
    DestroyTrailEffects();
    if (_animal) _animal->SetActive(true);
    Color background = BackgroundNow();
    TintBackground(background, BackgroundTint, 0);
    float time = jumpToPiece();
    time += celebrateOnPiece(CelebrationDuration, time);
    time += jumpOffScreen(time);
    TintBackground(BackgroundTint, background, time);
    time += untilThePiecesAreBack;
    for (auto& piece : FindPieces()) piece->SpawnGamePiece(time);
    return time;
}

float SinglePowerUpBannerController::jumpToPiece() {
    if (!AnimalRoot || !_animal || !StartLocator) return 0;
    AnimalRoot->SetPosition(StartLocator->Position());
    // Leaps lift the animal inside its root, so its own place is cleared as well as the root's.
    _animal->SetLocalPosition({});
    _animal->SetLocalScale(JumpToData.startScale);
    _animal->SetLocalAngles(LeftRotation);
    // Without a target the animal waits at the start and the celebration follows at once.
    if (!HasTarget()) return 0;
    float seconds = JumpToData.jumpDuration;
    JumpAnimal(GamePieceLocator->Position(), seconds, JumpToData.jumpHeight, 0, true, JumpToData.trailWidth);
    engine::Scale(_animal, JumpToData.endScale, seconds);
    for (auto& piece : FindPieces()) piece->ActivateGamePiece(seconds);
    return seconds;
}

float SinglePowerUpBannerController::celebrateOnPiece(float length, float delay) {
    constexpr float fullTurn = 360;
    // The goal is where the animal already stands, so only the height of this leap shows.
    if (GamePieceLocator) JumpAnimal(GamePieceLocator->Position(), length, CelebrationJumpHeight, delay, false, 0);
    if (_figure)
        engine::Schedule
            ->Value(this, 0.f, fullTurn, length,
                    [this](float degrees) {
                        // A drawn animal is never seen from its edge.
                        constexpr float least = 15;
                        // Measures how far the turn is from the nearest edge-on view, at 90 or 270
                        // degrees. At 85 it is -5, so the angle is pushed back to 75; at 95 it is
                        // 5, which gives 105. The figure thus skips from 75 to 105 and from 255 to
                        // 285.
                        float fromEdge = std::fmod(degrees, 180.f) - 90;
                        if (std::abs(fromEdge) < least) degrees += std::copysign(least, fromEdge) - fromEdge;
                        if (_figure) _figure->Turn = engine::FromAngles({0, degrees, 0});
                    })
            .With(Ease::InOutSine)
            .Delay(delay);
    for (auto& piece : FindPieces()) piece->ActivateGamePiece(length + delay);
    Burst(length + delay);
    return length;
}

float SinglePowerUpBannerController::jumpOffScreen(float delay) {
    constexpr float untilItBreaks = 0.2f;
    for (auto& piece : FindPieces()) piece->BreakGamePiece(delay + untilItBreaks);
    float seconds = JumpOffData.jumpDuration;
    if (_animal) engine::Scale(_animal, JumpOffData.endScale, seconds).Delay(delay);
    // Planned before the check for EndLocator, so the animal is hidden even when it has nowhere to
    // leap to.
    After(seconds + delay, [this] { CGUtil::SetActive(_animal, false); });
    if (!EndLocator) return 0;
    JumpAnimal(EndLocator->Position(), seconds, JumpOffData.jumpHeight, delay, true, JumpOffData.trailWidth);
    return seconds;
}

// ---------------------------------------------------------------------- Many pieces

void BombPowerUpBannerController::Describe(Fields& fields) {
    SinglePowerUpBannerController::Describe(fields);
    ENGINE_FIELDS(GamePieces, BombEffect);
}

// Searches the tree at each call, so pieces added or removed between two steps are taken into
// account.
SinglePowerUpBannerController::Pieces BombPowerUpBannerController::FindPieces() const {
    return GamePieces ? GamePieces->FindAllBelow<PurchaseMenuGamePieceController>() : Pieces{};
}

// Called with the end of the celebration, so the burst comes as the animal leaps off, 0.2 s before
// the pieces break.
void BombPowerUpBannerController::Burst(float delay) {
    if (!BombEffect) return;
    After(delay, [this] {
        if (BombEffect) BombEffect->PlayEffect();
    });
}
