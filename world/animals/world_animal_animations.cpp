/*
 * Decides what an animal does in the world: stroll, rest where a story put it, walk to such a
 * place or answer a tap. One state drives it: a timer or the end of a walk calls nextAction, which
 * picks the next step, so strolling alternates between Idle and wander. Places given by a story
 * are kept in PlayerState, from where ResumeLast takes them up after an interruption. Init must
 * come first, as it provides the walker. Fading is separate: two factors, _alpha for FadeTo and
 * _presence for PutTo, are multiplied into every renderer.
 */
#include "world/world_animal_animations.h"
#include "app/config/animals/animal_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "effects/standing_picture.h"
#include "engine/base/text.h"
#include "engine/navigation/navigation_mesh.h"
#include "engine/render/renderer.h"
#include "ui/camera_manager.h"
#include "ui/transition_manager.h"
#include "world/stream_loader.h"
#include "world/world_manager.h"

static const Register<WorldAnimalAnimations> registered("WorldAnimalAnimations");

namespace {
constexpr auto USUAL_IDLE = "W_Idle_Default_01", WALK = "W_Walk_01", RUN = "W_Walk_Excited_01";

const WorldAnimalsConfig& Settings() {
    // Static, so that the returned reference stays valid when there is no config and these
    // defaults have to do.
    static const WorldAnimalsConfig usual;
    auto config = AnimalConfig::instance();
    return config && config->WorldAnimalConfig ? *config->WorldAnimalConfig : usual;
}
// Whether the fog is so far away. Animals keep a unit.
bool IsClear(Vector2 place, float distance = 1) {
    auto world = GameManager->CurrentWorld;
    return !world || world->Render.IsClear({place.x, 0, place.y}, distance);
}
// Tests a place every half unit and then the end itself: for a length of 1.2 at 0, 0.5, 1 and 1.2.
// With no length only the end is tested. The places come in order from start to end, which
// IsWayClear relies on.
template <class IsFine> bool IsWholeLine(Vector2 from, Vector2 to, IsFine&& isFine) {
    for (float done = 0, length = Distance(from, to); done < length; done += 0.5f)
        if (!isFine(from + (to - from) * (done / length))) return false;
    return isFine(to);
}
bool IsLineClear(Vector2 from, Vector2 to) {
    return IsWholeLine(from, to, [](Vector2 place) { return IsClear(place); });
}

// Whether a way never goes through fog. Who stands beside it first walks away from it, and who stands in it may leave it
// anyhow.
bool IsWayClear(Vector3 from, const std::vector<Vector2>& corners) {
    Vector2 last(from.x, from.z);
    if (!IsClear(last, 0)) return true;
    bool isAway = false;
    // Until a place with a whole unit of distance has been met, being just outside the fog is
    // enough. From then on each place must keep the unit, so the way may leave the fog's edge but
    // not return to it.
    auto isFine = [&](Vector2 place) {
        isAway = isAway || IsClear(place);
        return IsClear(place, isAway ? 1 : 0);
    };
    // The exchange yields the previous corner as the start of the line and keeps this one for the
    // next. A way without corners counts as clear.
    return std::ranges::all_of(
        corners, [&](Vector2 corner) { return IsWholeLine(std::exchange(last, corner), corner, isFine); });
}
Vector3 RandomPointAround(Vector3 middle, float radius) {
    // The square root spreads the places evenly over the circle: a share of 0.25 lies at half the
    // radius.
    float angle = engine::Chance->Range(0.f, 360.f), away = radius * std::sqrt(engine::Chance->Share());
    return middle + engine::AngleAxis(angle, {0, 1, 0}) * Vector3(away, 0, 0);
}
}

std::string WorldAnimalAnimations::Name() {
    auto* data = Animal() ? Animal()->Data() : nullptr;
    return data ? data->Name : "";
}

void WorldAnimalAnimations::Init() {
    _navAgent = Object().Find<engine::Walker>();
    if (!_navAgent) _navAgent = Object().Add<engine::Walker>();
    _navAgent->Radius = Settings().AnimalRadius;
    _navAgent->TurnSpeed = 1000;
    _navAgent->Acceleration = 10;
    _navAgent->StoppingDistance = 0.1f;
    _navAgent->MayStray = &IsLineClear;
    if (auto place = engine::Navigation->Nearest(Object().Position(), 9)) Object().SetPosition(*place);
    if (IsIdle()) Idle();
    // Unregistered only when destroyed and not when hidden, since the handler hides the object
    // itself and must still be called to bring it back.
    GlobalEvent->GameStateChanged.Register(this, &WorldAnimalAnimations::handleGameStateChanged);
}
void WorldAnimalAnimations::OnDestroyed() {
    GlobalEvent->GameStateChanged.UnRegister(this, &WorldAnimalAnimations::handleGameStateChanged);
}

void WorldAnimalAnimations::OnUpdate() {
    bool isOnItsWay = _state == AnimalWorldState::WANDER || _state == AnimalWorldState::GO_AND_STAY;
    // That the walker stands still is the only sign of arrival. A walk to a staying place that
    // could not begin looks the same, so it too goes on to stay(), which moves the animal there.
    if (isOnItsWay && _navAgent && !_navAgent->IsWalking()) nextAction();
}

void WorldAnimalAnimations::handleGameStateChanged() {
    switch (GameManager->State()) {
    case GameState::BOARD:
    case GameState::ANIMAL_INTERACT:
    case GameState::COLLECTIONS: return Object().SetActive(false);
    case GameState::WORLD:
        // One that was never hidden goes on with what it is doing.
        if (Object().Active()) return;
        Object().SetActive(true);
        // In the middle of a story, such as after a visit, it is where that has put it.
        if (IsIdle() && !_isStrolling && GameManager->StoryFSM && !GameManager->StoryFSM->IsEmpty())
            return Rest(IsStaying() ? PlayerState::GetAnimalWorldAnimIdle(Name()) : "", 0);
        return ResumeLast();
    default: return;
    }
}

void WorldAnimalAnimations::nextAction() {
    // While nobody sees it, it waits for the world to be there again.
    if (!Object().ActiveInTree()) return;
    // Being called while hidden is not remembered. Once the object is shown,
    // handleGameStateChanged starts it afresh.
    switch (_state) {
    case AnimalWorldState::IDLE: return wander();
    case AnimalWorldState::WANDER: return Idle();
    case AnimalWorldState::GO_AND_STAY: return stay();
    case AnimalWorldState::BUSY: return ResumeLast();
    }
}

// ---------------------------------------------------------------------- Strolling

void WorldAnimalAnimations::Halt() {
    // This leaves _state as it is and clears _isStrolling, so callers set both afterwards.
    engine::CancelTweens(&Object());
    if (_navAgent) _navAgent->Stop();
    _isStrolling = false;
}

bool WorldAnimalAnimations::WalkTo(Vector3 destination, float speed) {
    if (!_navAgent || !Object().ActiveInTree()) return false;
    _navAgent->Speed = speed;
    return _navAgent->GoTo(destination);
}

void WorldAnimalAnimations::Idle() {
    Halt();
    _state = AnimalWorldState::IDLE;
    _isStrolling = true;
    PlayAnim(USUAL_IDLE, 0.4f, true);
    Vector2 pause = Settings().IdleTimeRange;
    After(engine::Chance->Range(pause.x, pause.y), [this] { nextAction(); });
}

void WorldAnimalAnimations::wander() {
    // Where nothing can be reached it rests, and tries again.
    if (!SetOut()) return Idle();
    // Not Halt, which would also stop the walk that SetOut has just begun.
    engine::CancelTweens(&Object());
    PlayAnim(WALK, 0.1f);
    _state = AnimalWorldState::WANDER;
    _isStrolling = true;
}

bool WorldAnimalAnimations::SetOut() {
    auto* data = Animal() ? Animal()->Data() : nullptr;
    // Nearly always the first place will do, and where none does, many searches would hold up the frame.
    for (int i = 0; i < 3; i++) {
        auto place = getNewPosition();
        // The order matters: Way() belongs to the walk that WalkTo has just started. If the last
        // try is refused because of fog, the walker is still on its way, and the Idle that follows
        // in wander() stops it.
        if (place && WalkTo(*place, data ? data->WalkSpeed : 1) && IsWayClear(Object().Position(), _navAgent->Way()))
            return true;
    }
    return false;
}

void WorldAnimalAnimations::Stop() {
    Halt();
    // In this state OnUpdate leaves it alone, and the next nextAction leads to ResumeLast.
    _state = AnimalWorldState::BUSY;
}

std::optional<Vector3> WorldAnimalAnimations::getNewPosition() {
    if (!_currentZone.empty()) return getPositionInZone();
    auto world = GameManager->CurrentWorld;
    auto tiles = world ? world->State.GetWalkableTiles() : WorldTiles();
    // Without a world the list is empty as well, so below this line there is one.
    if (tiles.empty()) return {};
    auto& tile = tiles[std::size_t(engine::Chance->Range(0, int(tiles.size())))];
    return engine::Navigation->Nearest(world->GetRandomPositionInTile(tile->index), world->WorldData->TileSize);
}

// At the start of a world all of it still lies under fog. What lies outside of all tiles stays there.
static bool IsOnTile(Vector3 place) {
    auto world = GameManager->CurrentWorld;
    auto tile = world ? world->UI.GetNearestTile(place) : nullptr;
    // For a tile of size 10 the place must be less than 4 from its middle.
    return !tile || std::hypot(tile->position().x - place.x, tile->position().z - place.z) < tile->size / 2 - 1;
}

std::optional<Vector3> WorldAnimalAnimations::getPositionInZone(bool teleport) {
    if (!StreamLoader::HasLocator(_currentZone, true)) {
        // A zone whose locator is gone is forgotten, so the next try chooses among the walkable
        // tiles.
        _currentZone.clear();
        _zoneRadius = 0;
        return {};
    }
    Vector3 middle = StreamLoader::GetLocator(_currentZone, true).pos;
    for (int i = 0; i < 30; i++) {
        auto place = engine::Navigation->Nearest(RandomPointAround(middle, _zoneRadius), 5);
        if (!place) continue;
        if (teleport ? IsOnTile(*place) : IsClear({place->x, place->z})) return place;
    }
    return {};
}

void WorldAnimalAnimations::WanderOnZone(std::string_view zoneName, float zoneRadius, bool teleport) {
    Halt();
    // The zone has to be set before getPositionInZone reads it. If that finds no place, the animal
    // begins from where it stands.
    _currentZone = zoneName;
    _zoneRadius = zoneRadius;
    if (auto place = teleport ? getPositionInZone(true) : std::nullopt) Object().SetPosition(*place);
    Object().SetParent({});
    Idle();
    PlayerState::SetAnimalWorldZone(Name(), zoneName, zoneRadius);
}
void WorldAnimalAnimations::ReleaseFromZone() {
    PlayerState::SetAnimalWorldZone(Name(), "", 0);
    // A walk under way is finished. Only the next one chooses its goal among the tiles.
    _currentZone.clear();
}

// ---------------------------------------------------------------------- Staying

static bool IsSeen(Vector3 place) {
    auto camera = CameraManager->GetCamera();
    auto* transition = TransitionManager::GetTransitionInfo();
    if (!camera || (transition && transition->isCovered)) return false;
    constexpr float beside = 0.1f;
    // The picture spans 0 to 1 in both directions, so with the allowance anything from -0.1 to 1.1
    // counts as seen, provided it is in front of the camera.
    Vector3 point = camera->WorldToViewport(place);
    return point.z > 0 && std::abs(point.x - 0.5f) < 0.5f + beside && std::abs(point.y - 0.5f) < 0.5f + beside;
}

// It is there from now on. Only its figure stays behind for a moment.
void WorldAnimalAnimations::PutTo(const PRTransform& pose) {
    constexpr float least = 0.5f, seconds = 0.4f;
    auto figure = Object().FindBelow<StandingPicture>();
    // While an earlier move is still fading, the figure may be apart from its object, and what the
    // player sees is the figure.
    Vector3 before = figure && _moving.Alive() ? figure->Object().Position() : Object().Position();
    Object().SetPosition(pose.pos);
    Object().SetRotation(pose.rot);
    bool isShown = _alpha > 0 && Object().ActiveInTree() && (IsSeen(before) || IsSeen(pose.pos));
    if (!figure || !isShown || Distance(before, pose.pos) < least) return;
    _moving.Cancel();
    auto show = [this, figure = Ref(&figure->Object()), before](float done) {
        // Meanwhile it may have got another one.
        if (figure && done < 0.5f)
            figure->SetPosition(before);
        else if (figure)
            figure->SetLocalPosition({});
        // It fades out at the old place and in at the new one: 1 at the start, 0.5 after a
        // quarter, 0 halfway, when the figure changes places, and 1 again at the end.
        _presence = std::abs(1 - 2 * done);
        ShowParts();
    };
    // Done at once, or the figure could be seen at the new place before the first step of the
    // fade.
    show(0);
    _moving = engine::Schedule->Value(_fader, 0.f, 1.f, seconds, show).Then(_fader, [this] { ForgetParts(); });
}

// A position of zero stands for no saved place, here as in GoToAndStay and ResumeLast.
bool WorldAnimalAnimations::IsStaying() { return PlayerState::GetAnimalWorldPos(Name()).pos != Vector3(); }

// Its picture faces the camera. At a place that is turned aside, its head and its eyes go there.
std::string_view WorldAnimalAnimations::LookFrom(engine::Quaternion rotation) {
    // This is the sine of the turn, so the look changes from 30 degrees on: at 20 degrees it is
    // 0.34 and the usual idle stays, at 45 it is 0.71.
    float toTheLeft = (rotation * Vector3(0, 0, 1)).x;
    if (std::abs(toTheLeft) < 0.5f) return USUAL_IDLE;
    std::string_view look = toTheLeft > 0 ? "W_Look_Left_01" : "W_Look_Right_01";
    return animCheck(look) ? look : USUAL_IDLE;
}

void WorldAnimalAnimations::Rest(std::string_view idleAnim, float fadeSeconds) {
    // The usual idle depends on the rotation, so callers must have turned the object before they
    // call this.
    bool isUsual = idleAnim.empty() || idleAnim == USUAL_IDLE;
    std::string_view anim = isUsual ? LookFrom(Object().Rotation()) : idleAnim;
    bool isFixed = engine::ToLower(anim).find("norandomize") != std::string::npos;
    PlayAnim(anim, fadeSeconds, !isFixed);
}

void WorldAnimalAnimations::SavePlace(std::string_view idleAnim) {
    PlayerState::SaveAnimalWorldPos(Name(), &Object());
    PlayerState::SetAnimalWorldIdleAnim(Name(), idleAnim);
}

void WorldAnimalAnimations::StayAtLocation(const PRTransform& pose, std::string_view idleAnim,
                                           bool writeToPlayerState) {
    Halt();
    // The object itself has its new pose when this returns, even if the figure is still fading, so
    // SavePlace below stores the new place.
    PutTo(pose);
    _state = AnimalWorldState::IDLE;
    Rest(idleAnim, 0);
    if (!writeToPlayerState) return;
    PlayerState::RemoveSavedAnimalParent(Name());
    SavePlace(idleAnim);
}

void WorldAnimalAnimations::StayAtLocation(const Ref<SceneObject>& locator, std::string_view idleAnim,
                                           bool parentToLocator, bool writeToPlayerState) {
    Halt();
    // Without a locator it rests where it is, and that place is saved if asked for.
    if (locator) {
        Object().SetParent({});
        Object().SetPosition(locator->Position());
        Object().SetRotation(locator->Rotation());
        if (parentToLocator) {
            Object().SetParent(locator);
            CGUtil::ResetTransformLocal(&Object());
        }
    }
    _state = AnimalWorldState::IDLE;
    Rest(idleAnim, 0);
    if (!writeToPlayerState) return;
    PlayerState::SaveAnimalParent(Name(), parentToLocator ? locator : nullptr);
    SavePlace(idleAnim);
}

void WorldAnimalAnimations::GoToAndStay(bool run) { GoToAndStay(PlayerState::GetAnimalWorldPos(Name()), run); }

void WorldAnimalAnimations::GoToAndStay(const PRTransform& pose, bool run) {
    if (pose.pos == Vector3()) return ResumeWander();
    // A story has just put it to the start of a way. Whom the player sees near the end sets out from there instead.
    constexpr float near = 11, there = 0.5f;
    auto figure = Object().FindBelow<StandingPicture>();
    Vector3 start = Object().Position(), seen = figure ? figure->Object().Position() : start;
    // A presence of 1 while the move is alive means that the fade has not progressed yet, so the
    // figure is still fully visible at its old place.
    bool hasJustMoved = _moving.Alive() && _presence == 1 && Distance(start, pose.pos) > there;
    if (_navAgent && hasJustMoved && IsSeen(seen)) {
        // A trial: the object stands where the figure is seen, so that the search begins there. If
        // the way is broken, foggy or 11 or longer, it goes back to its start.
        Object().SetPosition(seen);
        bool leadsThere = _navAgent->GoTo(pose.pos) && _navAgent->WayComplete() && IsWayClear(seen, _navAgent->Way());
        if (leadsThere && _navAgent->DistanceLeft() < near) {
            _moving.Cancel();
            figure->Object().SetLocalPosition({});
            ForgetParts();
        } else {
            Object().SetPosition(start);
        }
    }
    // This also ends the trial walk. The real one begins below with its proper speed.
    Halt();
    // Whoever is there already takes no step on the spot.
    if (Distance(Object().Position(), pose.pos) < 0.1f) {
        _state = AnimalWorldState::IDLE;
        Object().SetRotation(pose.rot);
        return Rest("", 0.25f);
    }
    _goToLoc = pose;
    _state = AnimalWorldState::GO_AND_STAY;
    PlayAnim(run ? RUN : WALK, 0);
    WalkTo(pose.pos, run ? Settings().RunSpeed : Settings().WalkSpeed);
}

void WorldAnimalAnimations::ResumeWander() {
    // Forgotten before anything else, because nextAction may lead to ResumeLast, which would
    // otherwise bring it back to the saved place instead of letting it stroll.
    PlayerState::RemoveSavedAnimalWorldPos(Name());
    PlayerState::RemoveSavedAnimalParent(Name());
    PlayerState::RemoveSavedAnimalWorldIdleAnim(Name());
    if (!IsIdle()) return nextAction();
    // A story lets many go at once, and each searches for a way. They set out one after the other.
    _isStrolling = true;
    After(engine::Chance->Share(), [this] { nextAction(); });
}

void WorldAnimalAnimations::TurnTo(engine::Quaternion rotation, float seconds, engine::Callback<void()> then) {
    engine::Turn(&Object(), engine::ToAngles(rotation), seconds).With(Ease::OutCubic).Then(this, std::move(then));
}

// The last step: exactly onto its place.
void WorldAnimalAnimations::stay() {
    Halt();
    _state = AnimalWorldState::IDLE;
    PlayAnim(WALK, 0.25f);
    engine::Move(&Object(), _goToLoc.pos, 0.5f).With(Ease::OutCubic);
    // Move and turn take equally long. When the turn ends, Halt drops whatever is left of the
    // move, and the exact pose is set by hand.
    TurnTo(_goToLoc.rot, 0.5f, [this] {
        Halt();
        Object().SetPosition(_goToLoc.pos);
        Object().SetRotation(_goToLoc.rot);
        Rest("", 0.5f);
    });
}

void WorldAnimalAnimations::ResumeLast() {
    PRTransform place = PlayerState::GetAnimalWorldPos(Name());
    if (place.pos == Vector3()) return Idle();
    Halt();
    _state = AnimalWorldState::IDLE;
    PlayAnim(WALK, 0.1f);
    // The place is the one saved when the turn began, but the idle animation is read at its end,
    // so a mood set in between is kept.
    TurnTo(place.rot, 0.25f, [this, place] {
        Halt();
        Object().SetPosition(place.pos);
        Object().SetRotation(place.rot);
        Rest(PlayerState::GetAnimalWorldAnimIdle(Name()), 0.25f);
    });
}

// ---------------------------------------------------------------------- Moods

static const char* IdleOf(DialogueAnimType mood) {
    switch (mood) {
    case DialogueAnimType::HAPPY: return "W_Idle_Happy_01";
    case DialogueAnimType::SAD: return "W_Idle_Sad_01";
    case DialogueAnimType::ANGRY: return "W_Idle_Angry_01";
    case DialogueAnimType::SURPRISED: return "W_Idle_Surprised_01";
    default: return USUAL_IDLE;
    }
}
void WorldAnimalAnimations::PlayAnimForState(DialogueAnimType mood) {
    // One that strolls stands still to say something.
    if (_state == AnimalWorldState::WANDER) Idle();
    std::string_view idle = IdleOf(mood);
    // The plain idle is saved and not the sideways look, since Rest works that out anew from the
    // rotation.
    PlayerState::SetAnimalWorldIdleAnim(Name(), idle);
    PlayAnim(idle == USUAL_IDLE && !_isStrolling ? LookFrom(Object().Rotation()) : idle, 0.15f, true);
}

// ---------------------------------------------------------------------- A tap

void WorldAnimalAnimations::FadeTo(float alpha, float seconds) {
    _fading.Cancel();
    _wantedAlpha = alpha;
    auto show = [this](float now) {
        _alpha = now;
        ShowParts();
    };
    // The next pass may come only after the next picture.
    if (seconds == 0) show(alpha);
    // It starts from the present alpha, so a fade turned round at 0.4 goes on from there without a
    // jump. It runs on _fader and not on the object, whose tweens Halt cancels.
    _fading = engine::Schedule->Value(_fader, _alpha, alpha, seconds, show).Then(_fader, [this] { ForgetParts(); });
}
void WorldAnimalAnimations::ForgetParts() {
    // Only when both factors are 1 do the parts have their own alpha again. Forgotten earlier,
    // they would be recorded anew with a dimmed value as their own.
    if (_alpha == 1 && _presence == 1) _parts.clear();
}

void WorldAnimalAnimations::ShowParts() {
    // Meanwhile it may have got another figure or a hat.
    std::erase_if(_parts, [](auto& known) { return !known.first; });
    for (auto& part : Object().FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include))
        if (std::ranges::find(_parts, part, [](auto& known) { return known.first; }) == _parts.end())
            _parts.emplace_back(part, part->Alpha());
    // The own alpha was recorded when the part was first met, so repeated passes do not add up:
    // 0.8 with factors of 0.5 and 0.5 is 0.2 each time.
    for (auto& [part, own] : _parts) part->SetAlpha(own * _alpha * _presence);
}

// Whatever its figure does meanwhile, it stays out of sight until it is shown again.
void WorldAnimalAnimations::OnLateUpdate() {
    if (_wantedAlpha == 1) return;
    // If the fade has ended or was cut short, the wanted value holds. Showing the parts each frame
    // also covers those that were added since.
    if (!_fading.Alive()) _alpha = _wantedAlpha;
    ShowParts();
}

void WorldAnimalAnimations::TapInteract(bool pettingDrips) {
    auto animal = Animal();
    if (!animal || !animal->Data() || !animal->Anim() || !animal->Data()->UseMasterAnimalMecanim) return;
    // A tap does not interrupt a walk ordered by a story. As Stop makes it busy, further taps are
    // ignored until this one is over.
    bool isTaken = _state == AnimalWorldState::GO_AND_STAY || IsBusy();
    if (isTaken || animal->Anim()->State() == "CS_PassOut_Idle_01") return;
    Stop();
    PlayAnim(WALK);
    TurnTo({}, 0.25f, [this, pettingDrips] {
        PlayAnim("W_Tap");
        After(2, [this, pettingDrips] {
            // With pettingDrips it stays busy until something else sends it on. Otherwise
            // nextAction takes it back to its saved place, or to strolling if there is none.
            if (pettingDrips)
                Stop();
            else
                nextAction();
        });
    });
}
