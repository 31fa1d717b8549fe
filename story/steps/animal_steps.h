#pragma once
#include "core/engine.h"
#include "ui/steps/common_steps.h"

class WorldAnimalAnimations;
struct AnimalData;

// Steps that bring animals into the world and direct them there. They go by their names in AnimalConfig.

// The player has the animal from now on. It appears at a locator, or at home where there is no such place. With `stay`
// the place is its own.
class ActionAnimalUnlock : public FSMBase {
public:
    ActionAnimalUnlock(std::string animalName, std::string locator, bool stay, bool reload)
        : _animalName(std::move(animalName)), _locator(std::move(locator)), _stay(stay), _reload(reload) {}
    void OnEnter() override;
    void OnExit() override;

private:
    std::string _animalName, _locator;
    bool _stay, _reload;
};

// The player has it no longer.
class ActionRemoveAnimal : public FSMBase {
public:
    explicit ActionRemoveAnimal(std::string animalName) : _animalName(std::move(animalName)) {}
    void OnEnter() override;

private:
    std::string _animalName;
};

// A step for an animal that is in the world. All of these end at once; the animal goes on by itself.
class WorldAnimalAction : public FSMBase {
public:
    void OnEnter() override;

protected:
    explicit WorldAnimalAction(std::string animalName) : _animalName(std::move(animalName)) {}

    // What it does, and what happens when the animal isn't there.
    virtual void Direct(WorldAnimalAnimations& animal) = 0;
    virtual void DoWithout() {}

    std::string _animalName;
};

// Is there at once, and stays or strolls on. An animal that isn't there yet comes.
class ActionPositionWorldAnimal : public WorldAnimalAction {
public:
    ActionPositionWorldAnimal(std::string animalName, std::string locator, bool stay, std::string idleAnim)
        : WorldAnimalAction(std::move(animalName)), _locator(std::move(locator)), _stay(stay),
          _idleAnim(std::move(idleAnim)) {}

protected:
    void Direct(WorldAnimalAnimations& animal) override;
    void DoWithout() override;

private:
    std::string _locator;
    bool _stay;
    std::string _idleAnim;
};

// Walks or runs to a place and stays there. The player's state remembers that only with `saveLocation`.
class ActionWalkAnimalToPosition : public WorldAnimalAction {
public:
    ActionWalkAnimalToPosition(std::string animalName, std::string locator, bool run, bool saveLocation)
        : WorldAnimalAction(std::move(animalName)), _locator(std::move(locator)), _run(run),
          _saveLocation(saveLocation) {}

protected:
    void Direct(WorldAnimalAnimations& animal) override;

private:
    std::string _locator;
    bool _run, _saveLocation;
};

// Strolls around a place only. An empty zone sets it free.
class ActionMoveAnimalToZone : public WorldAnimalAction {
public:
    ActionMoveAnimalToZone(std::string animalName, std::string zoneName, float radius)
        : WorldAnimalAction(std::move(animalName)), _zoneName(std::move(zoneName)), _radius(radius) {}

protected:
    void Direct(WorldAnimalAnimations& animal) override;

private:
    std::string _zoneName;
    float _radius;
};

// With "idle" in its name it is what the animal does from now on.
class ActionAnimateAnimal : public WorldAnimalAction {
public:
    ActionAnimateAnimal(std::string animalName, std::string animationName)
        : WorldAnimalAction(std::move(animalName)), _animationName(std::move(animationName)) {}

protected:
    void Direct(WorldAnimalAnimations& animal) override;

private:
    std::string _animationName;
};

// All animals are exchanged for their closely drawn models, or back.
class ActionChangeAnimalRes : public ActionSkippable {
public:
    explicit ActionChangeAnimalRes(bool hiRes) : _hiRes(hiRes) {}
    void OnEnter() override;
    void OnExit() override;

private:
    bool _hiRes;
};

// Puts an outfit on, or takes it off, and waits for some seconds at most until the animal shows it.
class ActionSetOutfit : public FSMBase {
public:
    ActionSetOutfit(std::string_view animalName, int outfitID, bool addOutfit);
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

private:
    int _outfitID;
    bool _addOutfit;

    // None for an animal that nobody knows.
    const AnimalData* _data;

    double _startTime = 0;
};

// The camera goes with an animal, or with the next one where no name is given.
class ActionFollowAnimal : public FSMBase {
public:
    explicit ActionFollowAnimal(std::string animal) : _animal(std::move(animal)) {}
    void OnEnter() override;

private:
    std::string _animal;
};
