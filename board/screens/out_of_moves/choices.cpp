// What players do who have no moves left, and how the level goes on.
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/difficulty_aids.h"
#include "app/game/level_flow.h"
#include "app/game/play_test_metrics.h"
#include "app/player/player_state.h"
#include "app/store/player_rewards.h"
#include "app/store/reward_kinds.h"
#include "board/level/board_util.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/rules/pregame/pregame.h"
#include "board/screens/hud/moves_view.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/out_of_moves/oom_help.h"
#include "board/screens/out_of_moves/oom_items.h"
#include "board/screens/out_of_moves/oom_price.h"
#include "board/screens/out_of_moves_controller.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "effects/effect_catalogue.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/tweens.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/transition_steps.h"

// The squash time also paces the fade of the dark and the moment the animal sets off, so these
// stay in step. The fade time is how long the menu takes to go, and the board's wait includes it.
constexpr float squashSeconds = 0.2f, fadeSeconds = 0.25f;

// Answers 0 without a level or its moves model, so callers need no check of their own.
static int MovesLeft() {
    auto* level = BoardUtil::InGameModel();
    return level && level->MyMovesModel ? level->MyMovesModel->MovesLeft() : 0;
}

// This is static and looks the menu up in the scene. Help counts only once a choice has been made.
// Bought pieces count until ThrowBoughtPieces() empties the inventory, even when the menu is gone.
bool OutOfMovesController::WillAnimalThrow() {
    auto menu = engine::FindComponent<OutOfMovesController>();
    bool brings = menu && menu->_isDecided && menu->OOMHelp && menu->OOMHelp->Power();
    return brings || !GameManager->PlayOnInventory.empty();
}

// Writes true and answers the opposite of what was there, so the first call gets true and later
// ones false. Two quick presses therefore can't both take effect. Only a failed purchase takes the
// decision back.
bool OutOfMovesController::Decide() { return !std::exchange(_isDecided, true); }

// ---------------------------------------------------------------------- More moves

void OutOfMovesController::PlayOnPressed() {
    // Decide() comes last because it changes the flag. A press that fails an earlier check leaves
    // the other choices open.
    if (!_gameView || !_offer || !_offer->CanPay() || !Decide()) return;
    // Read before the purchase, which may change it. The counter later runs from this number.
    int previous = MovesLeft();
    // The counters wait for what flies to them.
    auto counter = _gameUI ? _gameUI->MovesPanelLandscape : nullptr;
    if (_gameUI) _gameUI->DisableMovesCounterAutoUpdate();
    auto boosters = BoosterController::instance();
    // Holds back or releases the counter of each booster in the offer. Other kinds of items are
    // passed over.
    auto wait = [&](bool waits) {
        for (auto& item : _offer->Items()) {
            auto* booster = dynamic_cast<const BoosterItem*>(item.get());
            if (booster && boosters) boosters->DisableUpdateOutOfMovesCounterReward(booster->Booster(), waits);
        }
    };
    wait(true);
    // When nothing was bought, the holds and the decision are undone, so the menu can be used
    // again.
    if (!_offer->Buy()) {
        wait(false);
        if (counter) counter->DisableAutoUpdate = false;
        _isDecided = false;
        return;
    }
    // OOMHelp derives its help from this count. A tier it has already worked out stays as it is,
    // so this menu doesn't change its mind halfway.
    PlayerState::SetValue(GameConst::CONSECUTIVE_REAL_LOSSES, 0);
    DesperationManager::SetMoreMovesCount(DesperationManager::MoreMovesCount() + 1);
    ServiceManager::Analytics().MovesPurchased(_offer->Moves());
    IPlayTestMetrics::Get().MovesPurchased(_offer->Moves());
    applyAddedMovesToBoard(previous, _offer->Moves(), OOMPrice ? OOMPrice->MovesIcon() : nullptr);
}

// Gives the regular exchange's items as a bonus, without asking for its price. The count of
// purchases in DesperationManager isn't raised here.
void OutOfMovesController::PlayOnFirstLevelPressed() {
    auto& exchange = GameConfig::instance().AddMovesExchange;
    // The exchange is checked before Decide(), so a press without one doesn't use up the decision.
    if (!_gameView || !exchange || !Decide()) return;
    int previous = MovesLeft();
    if (_gameUI) _gameUI->DisableMovesCounterAutoUpdate();
    auto items = RedeemableItem::Create(exchange->Items);
    PlayerState::SetValue(GameConst::CONSECUTIVE_REAL_LOSSES, 0);
    PlayerState::AddGameBonus(items, "FirstLevelBonusMoves", false);
    ServiceManager::Analytics().MovesPurchased(CountMoves(items));
    IPlayTestMetrics::Get().MovesPurchased(CountMoves(items));
    // The picture beside a price is hidden.
    auto icon = FirstLevelButtons ? FirstLevelButtons->FindBelow<engine::Image>() : nullptr;
    applyAddedMovesToBoard(previous, CountMoves(items), icon);
}

void OutOfMovesController::UnstuckerPressed() {
    auto* tier = OOMHelp ? OOMHelp->Tier() : nullptr;
    // Only logs when there is no tier. The decision stays open.
    if (!tier) return Log::Error(this, "Tried to use unstucker when not active!");
    if (!_gameView || !Decide()) return;
    int previous = MovesLeft();
    if (_gameUI) _gameUI->DisableMovesCounterAutoUpdate();
    // The moves of the tier go straight to the level, with no items and no payment.
    _gameView->AddMoreMoves(tier->ExtraMoves);
    applyAddedMovesToBoard(previous, tier->ExtraMoves, OOMHelp->HardlevelUnstuckerExtraMovesIcon);
    // A tier may come without a power for the current animal. Then there is nothing to glow for,
    // and GoOn() takes the ordinary way.
    if (OOMHelp->Power() && AnimalBoosterMeter::instance()) GlobalEvent->UnstuckerGlow.Tell();
}

// ---------------------------------------------------------------------- The level goes on

// The animal throws the pieces that came with the moves. Answers after how long they are all on the board.
static float ThrowBoughtPieces(BoardModel& board) {
    constexpr float untilTheyLand = 0.65f, untilTheyRest = 0.5f;
    // Taking the pieces out leaves the inventory empty, so they are thrown once and
    // WillAnimalThrow() stops counting them.
    auto pieces = std::exchange(GameManager->PlayOnInventory, {});
    if (pieces.empty()) return 0;
    auto placed = board.Pregame.CreatePregameActions(pieces, untilTheyLand);
    // When no piece found a place there is nothing to wait for, and the board goes on at once.
    if (placed.empty()) return 0;
    board.PregamePassiveEvent.Invoke(placed, 0, 0);
    // The last action sets the wait: with a delay of 0.65 the answer would be 1.15 seconds.
    return placed.back().Delay + untilTheyRest;
}

// With help the animal throws its pieces first, and hands the board over when it is done.
static void GoOn(BoardModel& board, const UnstuckerRoarburstReward* power) {
    auto* meter = AnimalBoosterMeter::instance();
    // Both are needed. Without the meter nobody could throw the pieces, so the board takes the
    // ordinary way below instead of waiting for it.
    if (power && meter) {
        GlobalEvent->UnstuckerTriggered.Tell();
        return meter->SpawnPowerUps(power->RoarburstReward, power->ExtraReward);
    }
    // The board becomes playable only after the pieces have come to rest. A wait of 0 stands for
    // no pieces.
    BoardUtil::After(board, ThrowBoughtPieces(board), [&board] {
        board.SetTopState(BoardModel::TopBoardState::PLAYABLE);
        board.SetMyState(BoardModel::BoardState::AWAITING_MOVE);
    });
}

// All three ways to play on end here. The moves are already in the level, so this only shows them:
// it starts the animation, lets the counter run from the previous number to the sum, and uses the
// animation's length to time the board's return to play.
void OutOfMovesController::applyAddedMovesToBoard(int previous, int added, const Ref<engine::Image>& origin) {
    // The counter is done before the next move is made.
    constexpr float untilTheFirstCounts = 0.4f;
    ResourcesHUD::ShowAll(false);
    SoundManager::PlaySFX(SFXNames::BUY_MOVES);
    SoundManager::PlaySFX(SFXNames::SPARKLE);
    float seconds = doContinueAnimation(origin);
    if (_gameUI) _gameUI->SetMovesCounters(previous, previous + added, untilTheFirstCounts);
    // It belongs to the board: this menu is gone by then.
    if (auto* board = BoardUtil::BoardModel())
        BoardUtil::After(
            *board, seconds,
            [board = Ref<BoardModel>(board), power = OOMHelp ? OOMHelp->Power() : nullptr] { GoOn(*board, power); });
    // Told while the animation is just starting, not when the board can be played. Help and the
    // free moves of the first level tell it as well.
    GlobalEvent->MovesPurchased.Tell();
}

// Lays everything out on one timeline and answers when the board may go on. The moves come first,
// then the gifts one after another, then the last flight and the fade. With 1 second for the
// moves, 0.5 for gifts and 0.3 for the flight, the menu leaves at 1.8 and the answer is 2.05.
float OutOfMovesController::doContinueAnimation(const Ref<engine::Image>& origin) {
    auto& times = *GameConfig::instance().UI;
    auto& level = GameManager->CurrentLevel;
    float seconds = 0;
    // A race skips this part and its time, so its gifts start at 0. A missing level is treated
    // like an ordinary one.
    if (!level || level->LevelType != "race") {
        if (auto icon = origin ? Ref<SceneObject>(&origin->Object()) : nullptr)
            engine::Scale(icon, Vector3(1.4f, 0.6f, 1), squashSeconds).With(Ease::InOutQuad).Then(this, [this, icon] {
                // The moves fly at the end of the first squash, 0.2 seconds in, while the icon
                // springs back.
                if (_gameUI) _gameUI->PlayMovesFlyEffect(icon->Position());
                engine::Scale(icon, 1, squashSeconds).With(Ease::OutBack);
            });
        // This time is taken even when there is no icon to squash.
        seconds = times.OutOfMovesPurchaseMovesDuration;
    }
    // Either the help's power or the offer's extras are handed out, not both. Each starts when the
    // moves are done and answers only its own length.
    float gifts = HasHelp() ? DistributePower(seconds) : DistributeExtraRewards(seconds);
    // The flight time is added even without gifts. The menu then leaves early, but the board still
    // waits the full time.
    seconds += gifts + times.ExtraRewardPlayOnIconMoveDuration;
    // Switched off at once, since the menu stays in sight while things fly out of it.
    for (auto& button : {CloseButton, ContinueButton})
        if (button) button->SetInteractable(false);
    if (auto group = Object().Find<engine::CanvasGroup>()) group->Interactable = false;
    // The animal stands before the dark, and goes when that is gone. In a race it leaps onto the hare soon after.
    FadeBacker();
    After(squashSeconds, [this] { SendAnimalHome(0.05f); });
    // Without anything else to give it leaves as soon as the moves fly.
    After(gifts > 0 ? seconds : squashSeconds, [this] { Leave(); });
    // Leave() starts the menu's fade at the latest at the end of the timeline, so the board waits
    // for that as well.
    return seconds + fadeSeconds;
}

void OutOfMovesController::FadeBacker() {
    auto dark = Backer ? Backer->FindBelow<engine::Image>() : nullptr;
    if (dark)
        engine::Fade(Ref<engine::Renderer>(dark), 0, squashSeconds).Then(this, [this] {
            // Switched off only after the fade, or the dark would vanish at a stroke.
            CGUtil::SetActive(Backer, false);
        });
}

void OutOfMovesController::Leave() {
    int moves = MovesLeft();
    auto* board = BoardUtil::BoardModel();
    // In a race the panel shows how many the hare has.
    bool isRace = board && board->Walkers.RivalModeActive;
    // The warning returns only when some moves are left, but few: from 1 up to FewMoves. With 0 it
    // stays off, as it does in a race.
    if (_gameUI) _gameUI->ShowLowMoves(!isRace && moves > 0 && moves <= InGameMenuController::FewMoves);
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), fadeSeconds);
}

// ---------------------------------------------------------------------- What flies out of the menu

static void Squash(const Ref<SceneObject>& object, float delay) {
    if (!object) return;
    // The object's own size is kept so that it can return to it. One of 0.5 goes to 0.7 by 0.3 and
    // back to 0.5.
    Vector3 size = object->LocalScale();
    engine::Scale(object, Vector3(size.x * 1.4f, size.y * 0.6f, size.z), squashSeconds)
        .With(Ease::InOutQuad)
        .Delay(delay)
        .Then(object, [object, size] { engine::Scale(object, size, squashSeconds).With(Ease::OutBack); });
}

float OutOfMovesController::DistributePower(float from) {
    constexpr int iconsForEach = 3;
    // OOMHelp must be set when this is called. Answering 0 for missing parts tells the caller that
    // there are no gifts to wait for.
    auto* power = OOMHelp->Power();
    auto source = OOMHelp->PowerPlace();
    auto& icon = OOMHelp->PowerIcon();
    if (!power || !source || !icon) return 0;
    Squash(source, from);
    After(from, [this, icon, source] {
        if (_gameUI && _gameUI->PowerupPanelLandscape)
            _gameUI->PlayExtraRewardToAnimalEffect(source, icon, Object().Find<engine::CanvasGroup>(), iconsForEach);
    });
    // Each piece of the reward takes a squash and a cascade. Two pieces with a cascade of 0.3 make
    // 1 second.
    return float(power->GetRewardAmount()) *
           (squashSeconds + GameConfig::instance().UI->ExtraRewardPlayOnRewardCascade);
}

float OutOfMovesController::DistributeExtraRewards(float from) {
    if (!OOMPrice) return 0;
    // Time runs on from reward to reward. With a start of 1 and two rewards with a cascade of 0.3,
    // the squashes begin at 1 and 1.5, the flights at 1.2 and 1.7, and the answer is 1.
    float time = from;
    for (auto& reward : OOMPrice->Rewards()) {
        // A reward without an icon has nothing to show and takes no time.
        if (!reward.icon) continue;
        Squash(reward.place, time);
        time += squashSeconds;
        time += animateSpriteToDestination(*reward.item, reward.icon, time);
    }
    return time - from;
}

// Boosters fly to their button, pieces to the animal, which will throw them. Answers after how long the next one may
// start.
float OutOfMovesController::animateSpriteToDestination(const RedeemableItem& item, const Ref<engine::Image>& icon,
                                                       float from) {
    auto* booster = dynamic_cast<const BoosterItem*>(&item);
    // Only boosters and pieces for the animal fly. For anything else the answer is 0, and just the
    // squash takes time.
    if (!_gameUI || !_gameUI->PowerupPanelLandscape || !(booster || dynamic_cast<const PlayOnItem*>(&item))) return 0;
    auto type = booster ? booster->Booster() : BoosterType::NONE;
    // The amount is copied because the item is only a reference and this runs later. The icon and
    // the game's interface are checked again then.
    After(from, [this, icon, type, count = item.Amount()] {
        if (!_gameUI || !icon) return;
        auto canvas = Object().Find<engine::CanvasGroup>();
        if (type == BoosterType::NONE)
            _gameUI->PlayExtraRewardToAnimalEffect(&icon->Object(), icon, canvas, count);
        else
            _gameUI->PlayBoostPurchaseEffect(EffectCatalogue::Get(EffectId::ExtraRewardBoosterToIconEffect),
                                             &icon->Object(), icon, type, canvas, count);
    });
    auto& times = *GameConfig::instance().UI;
    return booster ? times.ExtraRewardBoosterRewardCascade : times.ExtraRewardPlayOnRewardCascade;
}

// ---------------------------------------------------------------------- The animal

void OutOfMovesController::SendAnimalHome(float delay) {
    constexpr float seconds = 0.2f;
    // Taking the reference makes a second call harmless. Closing after a race relies on it: the
    // animal is sent home before the dance, and the chain asks once more.
    auto animal = std::exchange(_boardAnimal, nullptr);
    if (!animal || !_gameUI || !_gameUI->AnimalLocator) return;
    auto figure = animal->Find<AnimalHiRes>();
    if (figure && figure->Anim()) figure->Anim()->SetBool("Defeat", false);
    // The new parent comes before the move, since the old position and size are measured within
    // it.
    animal->SetParent(_gameUI->AnimalLocator);
    if (auto moves = figure ? figure->BoardAnimation() : nullptr) moves->ShowHeld(true);
    engine::MoveLocal(animal, _prevAnimalPos, seconds).Delay(delay);
    engine::Scale(animal, _prevAnimalSize, seconds).Delay(delay);
}

// ---------------------------------------------------------------------- The level ends

void OutOfMovesController::ClosePressed() {
    // The first press may only open the warning. The next finds it open, Warn() answers false, and
    // the menu closes. After a decision nothing happens, not even the warning.
    if (!_isDecided && !_losses.Warn()) CloseOutOfMoves();
}

void OutOfMovesController::CloseOutOfMoves() {
    auto machine = GameManager->ActionFSM;
    // The machine is checked first, so a press without one doesn't use up the decision. The steps
    // below are chained in the order they must happen: dance, leaves, animal, menu, board.
    if (!machine || !Decide()) return;
    ResourcesHUD::ShowAll(false);
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    if (_gameView) ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_OutOfMovesMenu, "close");
    // The winner of a race is seen before the leaves close.
    if (float dance = _gameView ? _gameView->LetRivalWin() : 0; dance > 0) {
        FadeBacker();
        SendAnimalHome(0.35f);
        Leave();
        // Holds the following steps back until the dance is over.
        machine->Chain(std::make_shared<ActionDelay>(dance));
    }
    // After a test play nobody would open the leaves again. Its board stays in sight.
    bool isTest = GameManager->IsTestBoard;
    if (!isTest) machine->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
    // Nobody sees it go behind the leaves.
    machine->Chain(std::make_shared<ActionFunction>([self = Ref<OutOfMovesController>(this)] {
        if (self) self->SendAnimalHome(0);
    }));
    // Goes at once here, whereas Leave() lets it fade.
    machine->Chain(std::make_shared<ActionPopMenu>(&Object(), 0));
    // The menu has been popped before this runs, so the level and the flag are copied and the menu
    // itself isn't used.
    machine->Chain(std::make_shared<ActionFunction>([level = _gameView, isTest] {
        if (!isTest) ServiceManager::LevelFlow().ShutdownBoard(true);
        if (level) level->onCloseOutOfMoves();
    }));
    machine->PushChain();
}

// Returns from the question to the offer. It makes no decision, so playing on and closing both
// stay possible.
void OutOfMovesController::SureNoPressed() {
    if (NormalButtons && CloseButtons && HardlevelUnstuckerButtons) {
        // Just one of the two groups shows, depending on whether there is help. If any of the
        // three groups is missing, they all stay as they are.
        NormalButtons->SetActive(!HasHelp());
        HardlevelUnstuckerButtons->SetActive(HasHelp());
        CloseButtons->SetActive(false);
    }
    CGUtil::SetActive(CloseButton, true);
    ShowDescription();
    if (OOMItems) OOMItems->ShowCross(false);
}
