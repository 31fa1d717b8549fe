// The player's animal beside the board.
#include "app/config/animals/animal_config.h"
#include "app/game/current_level.h"
#include "app/player/player_animals.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/powers/pokes/animal_poke.h"
#include "board/screens/in_game_menu_controller.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/render/camera.h"
#include "services/assets/asset_loader.h"
#include "services/device_manager.h"

// A figure that is passed in is set up at once. Otherwise the current animal is spawned, and the
// rest waits for the loader's callback.
void InGameMenuController::LoadBoardAnimal(Ref<SceneObject> animal, bool animalSwap) {
    if (animal) return initBoardAnimal(animal, animalSwap);
    AssetLoader::SpawnCurrentAnimal<AssetLoader>(&Object(), false, [this, animalSwap](Ref<SceneObject> loaded) {
        // A plain load removes the figure that it replaces. In a swap that one is kept, as
        // doAnimalSwapAnims() lets it leave first and despawns it later.
        if (!animalSwap && _boardAnimal && loaded != _boardAnimal) AssetLoader::Despawn(&Object(), _boardAnimal);
        if (loaded) initBoardAnimal(loaded, animalSwap);
    });
}

void InGameMenuController::initBoardAnimal(Ref<SceneObject> animal, bool animalSwap) {
    auto figure = animal->Find<AnimalHiRes>();
    auto root = figure ? figure->Root() : nullptr;
    // The old figure has to be noted, and compared for isBack, before _boardAnimal is overwritten.
    if (animalSwap) _swappedOutAnimal = _boardAnimal;
    bool isBack = animal == _boardAnimal;
    _boardAnimal = animal;
    _animalController = figure;
    // Without a root the new figure is already remembered, but it is neither placed nor animated,
    // and BoardAnimalReturned isn't sent.
    if (!root) return;
    figure->Init(AnimalConfig::Find(PlayerState::GetCurrentAnimal()));
    _boardAnimalAnimations = root->Find<BoardAnimalAnimations>();
    if (!_boardAnimalAnimations) _boardAnimalAnimations = root->Add<BoardAnimalAnimations>();
    if (!figure->Object().Find<AnimalPoke>()) figure->Object().Add<AnimalPoke>();
    // Placing reads _boardAnimal and _boardAnimalAnimations without a check, so it has to come
    // after both are set.
    if (AnimalLocator) PlaceBoardAnimal();
    _boardAnimalAnimations->SetUsingBooster(false);
    // In the second level he still wants his bath.
    if (CurrentLevel::IsNumAndLocation(2, LevelLocation::MAIN))
        figure->PlayAnim("INT_Dirty_Idle_01");
    else if (animalSwap)
        doAnimalSwapAnims();
    else
        _boardAnimalAnimations->Intro(isBack);
    GlobalEvent->BoardAnimalReturned.Invoke();
}

void InGameMenuController::PlaceBoardAnimal() {
    // On phones he stands a little further out.
    float shape = DeviceManager::GetMagicNumberForAspectRatio();
    bool isUsualPhone = shape >= 0.3f && shape <= 0.4f;
    auto& animal = *_boardAnimal;
    animal.SetName("BoardAnimal");
    animal.SetTag("BoardAnimal");
    animal.SetParent(AnimalLocator, Keep::LocalValues);
    // A shape of 0.35 gives x = -25 and a scale of 83.5, a shape of 0.5 gives x = -5 and a scale
    // of 85. The values are relative to AnimalLocator, so the parent is set first.
    animal.SetLocalPosition({isUsualPhone ? -25 : -10 * shape, 0, 0});
    animal.SetLocalScale(80 + 10 * shape);
    animal.SetLocalAngles({0, 180, 0});
    CGUtil::SetLayerAll(_boardAnimal, "AnimalUI");
    // What he throws floats around his head, in front of the board.
    Vector3 head = _boardAnimalAnimations->Object().Position() + Vector3(0, 1.1f, 0);
    head.z = -10;
    _boardAnimalAnimations->BreakerSpawnPosition = head;
}

void InGameMenuController::SwapAnimal() {
    // The empty reference makes LoadBoardAnimal() spawn the current animal. With nobody on the
    // spot there is nothing to swap.
    if (_boardAnimal) LoadBoardAnimal({}, true);
}

void InGameMenuController::LetAnimalReact() {
    if (_boardAnimalAnimations) _boardAnimalAnimations->Passive1React(false);
}

void InGameMenuController::doAnimalSwapAnims() {
    constexpr float untilItHasLeft = 4.6f;
    if (auto leaving = _swappedOutAnimal ? _swappedOutAnimal->Find<AnimalHiRes>() : nullptr) {
        leaving->PlayAnim("GB_Swap_Exit_01");
        // The callback has its own reference to the leaving figure, so another swap in the
        // meantime doesn't change which one is despawned.
        engine::After(_swappedOutAnimal, untilItHasLeft,
                      [hud = Ref<SceneObject>(&Object()), leaving] { AssetLoader::Despawn(hud, &leaving->Object()); });
    }
    // By now initBoardAnimal() has put the new figure here.
    if (_animalController) _animalController->PlayAnim("GB_Swap_Enter_01", 0);
}

void InGameMenuController::AnimalPressed() {
    if (auto boosters = BoosterController::instance()) boosters->RoarburstMeterBoosterUsed();
}
