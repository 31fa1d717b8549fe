#pragma once
#include "animals/care/interaction_state.h"

class AnimalHiRes;
class AnimalProfileMenuController;
class CollectionMenuController;

// The album of all animals: a list, and a page for each. Behind the page stands the animal itself, and can be stroked
// and poked. Who is chosen once stays for the rest of the visit.
class CollectionsInteractionState : public AnimalInteractInteractionState {
public:
    CollectionsInteractionState();
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

private:
    void handleAnimalSelected(const std::string& animalName);
    void openAnimalProfile();
    void showAnimalProfile();
    void handleOutfitUpdated(int animalId, int outfitId);
    void handleCloseProfile();
    void handleClosePressed();
    void StopListening();

    void refreshAnimal();
    void UpdateEyeTracking();
    void UpdateDetectPetting();
    void UpdateDetectPoke();
    bool IsTouched(const Ref<engine::Collider>& collider) const;
    void onAnimationExitEvent(const std::string& name);

    Ref<CollectionMenuController> _collectionMenuController;
    Ref<AnimalProfileMenuController> _profileMenu;
    const AnimalData* _animalData = nullptr;
    bool _animalLoaded = false;
    double _profileOpened = 0;
    std::shared_ptr<engine::Pending> _drawn;

    Ref<AnimalBase> _animal;
    Ref<InteractAnimalAnimations> _animalAnim;
    Ref<InteractAnimalParticles> _animalParticles;
    bool _pokingAnimal = false, _pettingAnimal = false;
    double _touchdownTime = 0;
};
