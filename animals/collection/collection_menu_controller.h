#pragma once
#include "core/engine.h"
#include "core/events/event.h"

class CollectionAnimalEntryController;
namespace engine {
class Animator;
class Canvas;
class ScrollView;
class UIRect;
}

// The menu "CollectionsMenu": a card for each animal, in the order of the story. An animal that is new here turns its
// card over before the player's eyes, once.
class CollectionMenuController : public Component {
public:
    // The one that was opened last. None when that is closed.
    static Ref<CollectionMenuController> instance();

    void Describe(Fields& fields) override;
    void OnStart() override;

    // The name of the animal that was pressed.
    OzmEvent<std::string> AnimalSelectedEvent;
    OzmEvent<> ClosePressedEvent;

    void AnimalPressed(const std::string& animalName);
    void HandleClosedPressed() { ClosePressedEvent.Invoke(); }

    // Leads back to the world by itself.
    void ClosePanel();

    void ShowCloseButton();

    // Which animals have something new to wear, and which is the favourite.
    void SetNotices();

    Ref<engine::Canvas> MainCanvas;
    Ref<engine::Animator> MainAnim;
    Ref<SceneObject> CloseButton;
    Ref<engine::ScrollView> AnimalScrollView;
    Ref<engine::UIRect> AnimalScrollParent;
    std::shared_ptr<Template> AnimalEntryPrefab;

private:
    void LoadAnimals();
    void AddCard(const struct AnimalData* animal, bool isEarned);
    void ShowTurningCard();
    std::vector<Ref<CollectionAnimalEntryController>> _animalCards;
    std::shared_ptr<engine::Pending> _drawn;
};
