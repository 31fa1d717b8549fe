#pragma once
#include "core/engine.h"

class PettingDripController;

// Which way the coin goes next. None while it is on its way.
ENGINE_ENUM(PettingDripsCoinAnimationType, Up, Down, None)

// A place of the world that can have a present for the player once it is mended. One of them has it at a time: then a coin
// floats over it, as soon as the pause after the last present is over. Where the place is touched says its collider.
class PettingDripLocation : public Component {
public:
    // From the upper end of the collider.
    Vector3 CoinOffset;
    Vector3 CoinScale{1, 1, 1};

    // The tutorial about places begins here.
    bool isTutorialNode = false;

    // What it shows above the dark, with the coin.
    std::vector<Ref<SceneObject>> targetList;

    // From now on this place has the present.
    void InitPettingDrip(bool tutorialInit);

    // Whether all that can be mended here is mended. Its tasks stand on the object or below it.
    bool IsComplete() const;

    // A finger lets go of the place.
    void OnTouchUp();

    // Takes the coin away and gives what it stands for.
    void PettingDrip();

    // Another place has the next present.
    void ClearLocation();

    void PlayTutorial();

    // None while there is nothing to see.
    Ref<SceneObject> Coin;

    void Describe(Fields& fields) override;
    void OnUpdate() override;

private:
    void AddEffects();
    void RemoveEffects();
    Ref<PettingDripController> _pettingDripController;
    Vector3 originalCoinLocalPosition, originalCoinWorldPosition;
    PettingDripsCoinAnimationType animationType = PettingDripsCoinAnimationType::Up;
    bool _isSeen = true;
};
