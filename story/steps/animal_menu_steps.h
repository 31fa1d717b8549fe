#pragma once
#include "animals/animal_visit.h"
#include "ui/steps/menu_steps.h"

// Steps that present an animal or lead to a screen of its own. Where there is no such screen the story goes on.

// Visits an animal. Leaves have closed over the screen before, and close over it again when the animal has waved. Outside
// of stories this step opens them, whatever comes next.
class ActionAnimalInteract : public ActionMenu {
public:
    using OpenType = AnimalInteractManager::OpenType;

    // Without a name it is the player's favourite.
    explicit ActionAnimalInteract(std::string animal, OpenType openType = OpenType::Washing);

    void OnEnter() override;
    void OnExit() override;
    std::string Name() const override { return std::string(ClassName()); }
    const std::string& AnimalToShow() const { return _animalToShow; }
    OpenType GetOpenType() const { return _openType; }

private:
    std::string _animalToShow;
    OpenType _openType;
};

// Presents an animal that was saved.
class ActionSaveAnimal : public ActionMenu {
public:
    explicit ActionSaveAnimal(std::string_view animalName);
    void OnEnter() override;

private:
    std::string _animalName;
};

class ActionFeedBaby : public ActionMenu {
public:
    ActionFeedBaby();
    void OnEnter() override;
};

// Tells the player about an animal that can be had now. It ends when that was seen.
class ActionAnimalUnlockNotification : public FSMBase {
public:
    explicit ActionAnimalUnlockNotification(std::string animalName) : _animalName(std::move(animalName)) {}
    void OnEnter() override;
    void OnUpdate() override;

private:
    std::string _animalName;
    engine::Ref<class WorldButtons> _hud;
};

// Explains the button behind which the player's animals are, until he has been there and the world is to be seen again.
class ActionRosterFTUE : public FSMBase {
public:
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

private:
    void Explain();
    void OnMenuPopped(const std::string& name);
    bool _isExplained = false, _wasThere = false;
};
