/*
 * Moves small creatures in a cycle of two states: a rest lasts for a random pause, a walk until
 * the navigation walker has stopped, and nextAction changes from one to the other. Init has to run
 * first, since OnUpdate does nothing without the NavAgent that it finds or adds. GetNewPosition
 * chooses the goals. HomeWalker replaces that choice with places around its start, and calls Init
 * itself once there is a navigation mesh.
 */
#include "world/animals/base_world_walker.h"
#include "animals/animal_base.h"
#include "app/game/game_manager.h"
#include "core/log/log.h"
#include "engine/navigation/walker.h"
#include "world/world_manager.h"

static const Register<BaseWorldWalker> registered("BaseWorldWalker");
static const Register<HomeWalker> homeWalker("HomeWalker");

void BaseWorldWalker::SetAnims(std::string_view idle, std::string_view walk) {
    _idleAnim = idle;
    _walkAnim = walk;
}

void BaseWorldWalker::Init() {
    NavAgent = Object().Find<engine::Walker>();
    // Init may run twice, so an agent that is there is used again.
    if (!NavAgent) NavAgent = Object().Add<engine::Walker>();
    NavAgent->Radius = 0.1f;
    NavAgent->TurnSpeed = 1000;
    NavAgent->Acceleration = 10;
    NavAgent->StoppingDistance = 0.2f;
    _animalBase = Object().FindBelow<AnimalBase>(Self::Include, Hidden::Include);
    if (auto place = GetNewPosition()) Object().SetPosition(*place);
    Idle();
}

void BaseWorldWalker::Idle() {
    _state = WorldWalkerState::IDLE;
    playIdle();
    NavAgent->Stop();
    _pause = engine::Chance->Range(2.f, 6.f);
}
void BaseWorldWalker::playIdle() {
    if (_animalBase) _animalBase->PlayAnim(_idleAnim);
}

void BaseWorldWalker::Wander() {
    auto place = GetNewPosition();
    NavAgent->Speed = _speed;
    // Without a place or a way there it rests for another 2 to 6 seconds, so a failed search isn't
    // repeated every frame.
    if (!place || !NavAgent->GoTo(*place)) return Idle();
    _state = WorldWalkerState::WALKING;
    playWalk();
}
void BaseWorldWalker::playWalk() {
    if (_animalBase) _animalBase->PlayAnim(_walkAnim);
}

void BaseWorldWalker::OnUpdate() {
    // While a level is played nobody sees it.
    if (!NavAgent || GameManager->State() == GameState::BOARD) return;
    // Init calls GetNewPosition, which clears the flag now that there is a world, so this happens
    // once.
    if (_awaitsWorld && GameManager->CurrentWorld) Init();
    _pause -= engine::Time->FrameTime();
    // The pause runs down during a walk as well, but counts only at rest, and Idle sets it anew.
    bool isDone = _state == WorldWalkerState::WALKING ? !NavAgent->IsWalking() : _pause <= 0;
    if (isDone) nextAction();
}
void BaseWorldWalker::nextAction() {
    if (_state == WorldWalkerState::WALKING)
        Idle();
    else
        Wander();
}

std::optional<Vector3> BaseWorldWalker::GetNewPosition() {
    constexpr int tries = 30;
    auto world = GameManager->CurrentWorld;
    _awaitsWorld = !world;
    if (!world) return {};
    auto tiles = world->State.GetWalkableTiles(_currentZone);
    // The name is tried as a single tile only if no walkable tiles belong to a zone of that name.
    auto named = tiles.empty() ? world->GetTile(_currentZone) : nullptr;
    if (named) tiles = {named};
    for (int i = 0; i < tries && !tiles.empty(); i++) {
        auto& tile = tiles[std::size_t(engine::Chance->Range(0, int(tiles.size())))];
        auto place = world->GetRandomPositionInTile(tile->index);
        // A place with no walkable ground within one tile's size is dropped, and the next try
        // draws a tile again.
        if (auto free = engine::Navigation->Nearest(place, world->WorldData->TileSize)) return free;
    }
    Log::Warning(this, "BaseWorldWalker: no position available for zone " + _currentZone);
    return {};
}

// ---------------------------------------------------------------------- At home in the scene

void HomeWalker::Describe(Fields& fields) {
    ENGINE_FIELDS(Radius);
    fields("Speed", _speed);
    fields("IdleAnim", _idleAnim);
    fields("WalkAnim", _walkAnim);
}

// Taken before Init moves the creature, so that all its walks stay around the same point.
void HomeWalker::OnStart() { _home = Object().Position(); }

// The scene is there before the land can be walked on.
void HomeWalker::OnUpdate() {
    if (NavAgent)
        BaseWorldWalker::OnUpdate();
    else if (engine::Navigation->Mesh)
        Init();
}

// Somewhere on dry land near where it was put.
std::optional<Vector3> HomeWalker::GetNewPosition() {
    constexpr float aside = 0.5f;
    // The root spreads the places evenly over the disc. With a radius of 2, a share of 0.25 gives
    // 1, and the circle within that holds a quarter of the area.
    float angle = engine::Chance->Range(0.f, 360.f), away = Radius * std::sqrt(engine::Chance->Share());
    return engine::Navigation->Nearest(_home + engine::AngleAxis(angle, {0, 1, 0}) * Vector3(away, 0, 0), aside);
}
