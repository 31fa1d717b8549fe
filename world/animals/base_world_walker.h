#pragma once
#include "core/engine.h"

class AnimalBase;
namespace engine {
class Walker;
}

// A small creature that lives in a part of the land: it rests for a while, goes somewhere, and rests again.
//     frog->SetWalkZone("Pond");
//     frog->SetSpeed(1.5f);
//     frog->Init();
class BaseWorldWalker : public Component {
public:
    ENGINE_INNER_ENUM(WorldWalkerState, IDLE, WALKING)

    // These count from the next start on. The zone is one of tiles, or the name of a tile.
    void SetAnims(std::string_view idle, std::string_view walk);
    void SetSpeed(float speed) { _speed = speed; }
    void SetWalkZone(std::string_view zone) { _currentZone = zone; }

    // Puts it into its zone.
    virtual void Init();

    void OnUpdate() override;

protected:
    virtual void Idle();
    virtual void playIdle();
    virtual void Wander();
    virtual void playWalk();
    virtual void nextAction();

    // None when there is no room for it. It then stays where it is, and tries again later.
    virtual std::optional<Vector3> GetNewPosition();

    Ref<engine::Walker> NavAgent;
    std::string _currentZone;
    std::string _idleAnim = "CS_Happy_Idle_01", _walkAnim = "W_Excited_Walk_01";
    float _speed = 3;

private:
    WorldWalkerState _state = WorldWalkerState::IDLE;
    Ref<AnimalBase> _animalBase;

    // Seconds until it sets out again.
    float _pause = 0;

    // Its scene may be there before the world, which knows the zones.
    bool _awaitsWorld = false;
};

// One that belongs to the scene, and lives around the place where it was put.
class HomeWalker : public BaseWorldWalker {
public:
    // How far it goes from there.
    float Radius = 2;

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;

protected:
    std::optional<Vector3> GetNewPosition() override;

private:
    Vector3 _home;
};
