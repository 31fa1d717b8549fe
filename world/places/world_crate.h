#pragma once
#include "core/engine.h"

class WorldAnimalAnimations;

// A crate in the world that can be opened by a tap, once. The camera goes there with the lion; coins fly out, and the
// crate is gone. The coins are the player's if a story has left it there for good. Others only show them.
class WorldCrate : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void OnTouchUp();

protected:
    // How many coins are in it.
    virtual int Coins() const = 0;

    // What the lion does once it is over.
    virtual void Release(WorldAnimalAnimations& lion) const = 0;

private:
    void open();
    void pay();
    void giveRewards();
    void moveCamera();
    void finishCrate();
    Ref<WorldAnimalAnimations> _animal;
};

// One that a story has left in the world. The lion goes back to his place.
class LootCrate : public WorldCrate {
    int Coins() const override { return 6; }
    void Release(WorldAnimalAnimations& lion) const override;
};

// A larger one. The lion goes on with his stroll.
class GenericCrate : public WorldCrate {
    int Coins() const override { return 25; }
    void Release(WorldAnimalAnimations& lion) const override;
};
