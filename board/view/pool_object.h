#pragma once
#include "core/engine.h"

namespace engine {
class Picture;
class Sprite;
}

// What comes from the pool of the board's objects and goes back to it: pieces, obstacles, markers, and what they carry.
// The pool calls PoolSpawnInit and OnDespawned by name.
class PoolObject : public Component {
public:
    void Describe(Fields& fields) override;

    // Every use begins here, with the values of the template.
    virtual void PoolSpawnInit();

    virtual void OnDespawned();
    void OnDisabled() override;

    // Gives the object back. A second call does nothing.
    virtual void DespawnBlock();

protected:
    Ref<engine::Sprite> _parentSprite;
    bool _despawned = false;
};

// The badge with the number of hits or moves that a piece stands for.
class CountObj : public Component {
public:
    void Describe(Fields& fields) override;

    // Below 2 the badge goes. Above the last picture it stays as it is; a new one begins with the last.
    void SetCount(int count);

    int Count = 0;

    // The first shows a 1.
    std::vector<std::shared_ptr<engine::Picture>> sprites;
};
