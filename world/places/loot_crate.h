#pragma once
#include "core/engine.h"

class WorldAnimalAnimations;

// A crate that can be opened by a tap, once. The camera goes there with the
// lion; coins fly out, and the crate is gone.
class LootCrate : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void OnTouchUp();

private:
    void open();

    void ShowCoins();

    // Until the coins have been counted after so many seconds.
    void MoveCamera(float seconds);

    void finishCrate();
    Ref<WorldAnimalAnimations> _lion;
};
