#pragma once
#include "core/engine.h"

class AnimalBase;
class ClearPondController;

// A thing of the world that looks as far as the player has come with it: the progress that is stored under its object's
// name.
class WorldObjectVisual : public Component {
public:
    // One for each progress, from 0 on.
    std::vector<Ref<SceneObject>> ModelStates;

    void Describe(Fields& fields) override;
    void OnCreated() override { UpdateModelWithProgress(); }
    void UpdateModelWithProgress();

    // -1 shows nothing, and so does a progress beyond the last look.
    virtual void UpdateModel(int index);

    // Shows how it gets there.
    virtual void PlayStateSwitch(int /*progress*/) {}

protected:
    // What else belongs to a look.
    virtual void spawnSpecial(int /*progress*/) {}

private:
    void setStateActive(int progress);
};

// A place that is tidied up bit by bit: a torch is lit, a pond clears, a fountain flows, broken chairs are mended.
class ChallengeSiteVisual : public WorldObjectVisual {
public:
    Ref<SceneObject> Torch, Fountain, ChairsBroken, ChairsFixed;
    Ref<ClearPondController> Pond;

    // Where clouds hide the exchange of the chairs.
    std::vector<Ref<SceneObject>> ChairPoofs;

    void Describe(Fields& fields) override;
    void OnDestroyed() override { engine::CancelTweens(ChairsFixed); }
    void UpdateModel(int index) override;
    void PlayStateSwitch(int progress) override;

private:
    void ShrinkChairs();
    void ExchangeChairs();
};

// Two parakeets live there at the beginning and at the end.
class ParakeetChallengeVisual : public WorldObjectVisual {
public:
    Ref<SceneObject> Loc1, Loc2;
    void Describe(Fields& fields) override;

protected:
    void spawnSpecial(int progress) override;

private:
    void despawnParakeets();
    void spawnParakeet(Vector3 place, const char* state);

    // Their loads, which may not have answered yet.
    std::vector<std::uint32_t> _parakeets;
};
