/*
 * Asks before a running level is left, and carries out the answer. On start it shows the text and
 * the goal pieces at stake, and hides the lion's board animation until the menu is destroyed.
 * Quitting can pass through two more questions, from _losses and from the social events, before
 * Leave chains its steps on the ActionFSM; continuing gives the board its swaps and its state
 * back. Leave and ContinuePressed share _pressedButton, so whichever comes first shuts out the
 * other.
 */
#include "board/screens/confirm_quit_game.h"
#include "app/config/animals/animal_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "board/level/board_util.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/powers/boosters/swap_controller.h"
#include "board/screens/in_game_view.h"
#include "board/screens/out_of_moves/oom_items.h"
#include "board/view/level_menu.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/menu_steps.h"
#include "ui/steps/transition_steps.h"
#include "ui/text_fixer.h"

static const Register<ConfirmQuitGame> registered("ConfirmQuitGame");

void ConfirmQuitGame::Describe(Fields& fields) {
    ENGINE_FIELDS(Description, OOMItems, MainAnim);
    _losses.Describe(fields);
    fields("QuitPressed", &ConfirmQuitGame::QuitPressed);
    fields("ContinuePressed", &ConfirmQuitGame::ContinuePressed);
}

void ConfirmQuitGame::OnStart() {
    constexpr float untilTheCrosses = 1;
    FixedText(Description, Localizer::Key(BoardUtil::IsInfinitePath() ? "quit_game_confirm_1" : "quit_app_body"));
    auto* level = BoardUtil::InGameModel();
    if (OOMItems && level && OOMItems->InitTopPanelItems(level->GoalTrackers, CurrentLevel::IsPathOrRace()))
        After(untilTheCrosses, [this] { OOMItems->ShowCross(true); });
    // There is one lion: it has come to the menu. Other animals wait beside the board.
    bool isLion = AnimalConfig::PlainName(PlayerState::GetCurrentAnimal()) == AnimalConfig::LION;
    // For other animals _boardAnimal stays null, so OnDestroyed brings back only what was hidden
    // here.
    if (auto* animal = isLion ? AnimalHiRes::OnBoard() : nullptr) _boardAnimal = animal->BoardAnimation();
    if (_boardAnimal) _boardAnimal->SetSeen(false);
}
void ConfirmQuitGame::OnDestroyed() {
    if (_boardAnimal) _boardAnimal->SetSeen(true);
}

void ConfirmQuitGame::QuitPressed() {
    // When Warn returns true this press ends without setting _pressedButton, so both buttons still
    // count afterwards.
    if (_pressedButton || _losses.Warn()) return;
    // Both callbacks hold a Ref and test it, because the answer may come after this menu has gone.
    auto resume = [menu = Ref(this)] {
        if (menu) menu->ContinuePressed();
    };
    auto leave = [menu = Ref(this)] {
        if (menu) menu->Leave();
    };
    if (!ServiceManager::SocialEventsManager().WarnOnGameEnd(resume, leave)) return Leave();
    // The next question takes its place.
    Object().Find<engine::Canvas>()->SetEnabled(false);
}

void ConfirmQuitGame::Leave() {
    auto machine = GameManager->ActionFSM;
    // The machine is tested before the flag is set: without one nothing is spent, and the player
    // can still continue.
    if (!machine || std::exchange(_pressedButton, true)) return;
    ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_QuitMenu, "quit");
    Ref<InGameView> level = InGameView::instance();
    if (level) level->IsQuitting = true;
    // After a test play nobody would open the leaves again. Its board stays in sight, and has its feast if it is won.
    bool isTest = GameManager->IsTestBoard;
    if (!isTest) machine->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
    machine->Chain(std::make_shared<ActionPopMenu>(&Object(), 0));
    // The step before pops this menu, so this one captures the view and the flag by value, and not
    // the menu. A test board that is already won is left alone here.
    machine->Chain(std::make_shared<ActionFunction>([level, isTest] {
        if (!level) return;
        if (!isTest) return level->QuitLevel();
        auto* model = BoardUtil::InGameModel();
        if (model && !model->IsWon()) level->onCloseOutOfMoves();
    }));
    machine->PushChain();
    MenuManager->PopNow(GameConst::Menu_InGameChatMenu);
}

void ConfirmQuitGame::ContinuePressed() {
    if (std::exchange(_pressedButton, true)) return;
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    SwapController::SetCanSwap(true);
    if (auto* menu = LevelMenu::instance()) menu->SetPauseButtonInteractable(true);
    if (MainAnim) MainAnim->Play("settingsout");
    GameManager->SetState(GameState::BOARD);
    MenuManager->PopMenu(&Object(), 0.25f);
    ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_QuitMenu, "close");
}
