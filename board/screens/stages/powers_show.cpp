// The powers that no level gives to players, by the heads of their animals. For the scene "Powers".
#include "app/config/animals/animal_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/animal_power.h"
#include "board/rules/board_model.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/view/board_scene.h"
#include "board/view/board_startup_manager.h"
#include "board/view/board_view.h"
#include "engine/ui/pointer.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "services/service_manager.h"

namespace {
// Somebody whose choices last as long as the scene. His animals are clean.
class PassingPlayer : public Component, public QuboClientInterface {
public:
    void OnCreated() override {
        ServiceManager::SetQuboClient(Ref<PassingPlayer>(this));
        auto config = AnimalConfig::instance();
        for (auto* animals : {&config->AnimalList, &config->BoardAnimals})
            for (auto& animal : *animals) PlayerState::CleanAnimal(animal.Name, {}, true);
    }

    // Nobody wins here, so that all powers can be tried.
    void OnUpdate() override {
        auto* level = BoardStartupManager::IsPlayable() ? BoardUtil::InGameModel() : nullptr;
        if (!level) return;
        SetEnabled(false);
        // Pieces can be swapped only in a level.
        GameManager->SetState(GameState::BOARD);
        constexpr int neverMet = 9999;
        for (auto& goal : level->GoalTrackers) goal->MyGoal.Value = neverMet;
        for (auto& goal : level->FocalPointGoalTrackers) goal->MyGoal.Value = neverMet;
    }
    gs::data::Dictionary State() const override { return _state; }

private:
    gs::data::Dictionary _state = gs::data::Dictionary::New();
};
const Register<PassingPlayer> player("PassingPlayer");

// Whoever holds a head sees what the power reaches, with its animal beside the board. It begins when he lets go.
class PowerHead : public Component, public engine::PointerListener {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Animal); }
    void OnPointerDown(const engine::PointerEvent&) override {
        auto* screen = InGameMenuController::instance();
        if (!TakesAMove() || !screen) return;
        PlayerState::SetCurrentAnimal(Animal);
        if (!IsBesideTheBoard()) screen->LoadBoardAnimal({}, false);
        BoardScene::BoardView()->Show<AnimalPower>().DoRoarburstHint(Animal);
        _isHeld = true;
    }
    void OnPointerUp(const engine::PointerEvent&) override {
        if (!std::exchange(_isHeld, false)) return;
        constexpr float untilTheHintIsGone = 0.6f;
        if (auto* board = BoardScene::BoardView()) board->Show<AnimalPower>().StopRoarburstHint();
        After(untilTheHintIsGone, [this] { _isWanted = true; });
    }
    void OnUpdate() override {
        if (!_isWanted || !TakesAMove() || !IsBesideTheBoard()) return;
        _isWanted = false;
        BoardScene::BoardView()->Show<AnimalPower>().DoRoarburstAbility(Animal);
    }

    // By its name in AnimalConfig.
    std::string Animal;

private:
    static bool TakesAMove() {
        auto* board = BoardUtil::BoardModel();
        return BoardStartupManager::IsPlayable() && BoardScene::BoardView() && board && board->IsAtRest() &&
               board->TopState() == BoardModel::TopBoardState::PLAYABLE;
    }
    bool IsBesideTheBoard() const {
        auto* animal = BoardScene::Animal();
        return animal && animal->Data() && animal->Data()->Name == Animal;
    }
    bool _isHeld = false, _isWanted = false;
};
const Register<PowerHead> registered("PowerHead");
}
