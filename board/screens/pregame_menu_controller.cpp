/*
 * Runs the screen from its opening until the player leaves it. Init fills in title, goals and
 * animal; half a second later TutorialCheck decides whether a new booster is explained, and after
 * that the play button comes alive. Two ways lead out, PlayButtonPressed and CloseMenu, and
 * _isLeaving lets only the first of them through. Play hands the chosen boosters to the inventory,
 * queues its steps on the world's state machine and starts them at the end. Gravity is shared with
 * the whole engine, so both ways out and the destruction give it back through SetHeavy.
 */
#include "board/screens/pregame_menu_controller.h"
#include "animals/animal_pinned_head.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/game/level_flow.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/store/booster_definitions.h"
#include "app/store/inventory_boosters.h"
#include "board/screens/board_steps.h"
#include "board/screens/goal_row.h"
#include "board/screens/pregame/pregame_booster_menu_item.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/constants/tutorials.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/spawn.h"
#include "engine/animation/animator.h"
#include "engine/physics/body.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/social/clan_gifting_service.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/transition_steps.h"
#include "ui/text_fixer.h"
#include "ui/tutorials.h"
#include "ui/world_buttons.h"

static const Register<PregameMenuController> registered("PregameMenuController");
static constinit Global<Ref<PregameMenuController>> current;

Ref<PregameMenuController> PregameMenuController::instance() { return *current; }

void PregameMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(DimObject, Backdrop, CloseButton, MainAnim, LevelLabel, HardModeTitle, SuperHardModeTitle,
                  GametypeDesc, GoalPrefab, PlayButton, PregameBoosters, FMan, AnimalIconParent, Badges);
    fields("PlayButtonPressed", &PregameMenuController::PlayButtonPressed);
    fields("CloseMenu", &PregameMenuController::CloseMenu);
    fields("NudgeHead", &PregameMenuController::NudgeHead);
    fields("LoadGametype", &PregameMenuController::LoadGametype);
}

void PregameMenuController::OnCreated() {
    *current = this;
    // Called once by hand, since the registration below only hears of updates that are still to
    // come.
    TakeGift();
    ServiceManager::ClanGiftingService().OnGiftUpdateEvent.Register(this, &PregameMenuController::TakeGift);
    // Stays off until TutorialCheck has decided; a press before that would leave without the
    // lesson.
    setPlayButtonInteractable(false);
    MenuManager->MenuPushedEvent.Register(this, &PregameMenuController::ShowAnimal);
    MenuManager->MenuPoppedEvent.Register(this, &PregameMenuController::ShowAnimal);
}
void PregameMenuController::OnDestroyed() {
    MenuManager->MenuPushedEvent.UnRegister(this, &PregameMenuController::ShowAnimal);
    MenuManager->MenuPoppedEvent.UnRegister(this, &PregameMenuController::ShowAnimal);
    ServiceManager::ClanGiftingService().OnGiftUpdateEvent.UnRegister(this, &PregameMenuController::TakeGift);
    // For a screen that vanishes without either button. After a button this changes nothing, as
    // SetHeavy acts only on a change.
    SetHeavy(false);
}

// What a member of the clan has given is for the level that comes next, also if it arrives while this screen is open.
void PregameMenuController::TakeGift() { ServiceManager::ClanGiftingService().AwardPreGameGift(); }

namespace {
// One for each of the first boosters in the configuration.
struct Lesson {
    // The first is the key under which the player's state remembers the lesson as done, the second
    // goes to the analytics.
    const char *tutorial, *step;
    ForegroundManipulator::MoveableTutorialItem item;
};
using enum ForegroundManipulator::MoveableTutorialItem;
// The index ties three lists together: these rows, the boosters in GameConfig and the slots in
// PregameBoosters. A row has to stand where its booster stands in the other two.
constexpr Lesson lessons[] = {{GameConst::TUTORIAL_PregameRainbow_1, "PregameBoosters-1", PregameRainbow},
                              {GameConst::TUTORIAL_PregameBomb_1, "PregameBoosters-2", PregameBomb},
                              {GameConst::TUTORIAL_PregameButterfly_1, "PregameBoosters-3", PregameButterfly}};
}

// That of the booster which comes with the level, until the player has had it.
static const Lesson* LessonOf(const CurrentLevel* level) {
    if (!level || level->LevelLocation != LevelLocation::MAIN || !Tutorials::HelpsBeginners()) return nullptr;
    auto& boosters = GameConfig::instance().PregameBoosters;
    // The shorter list sets the limit: with five boosters configured, only indices 0 to 2 are
    // looked at. The level must match exactly, so a booster unlocked at 9 is explained in level 9
    // and not in 10.
    for (std::size_t i = 0; i < std::min(boosters.size(), std::size(lessons)); i++)
        if (boosters[i].UnlockLevel == level->Num && !PlayerState::IsTutorialCompleted(lessons[i].tutorial))
            return &lessons[i];
    return nullptr;
}

void PregameMenuController::Init(std::shared_ptr<CurrentLevel> level, bool isRetry) {
    _level = std::move(level);
    _isRetryMenu = isRetry;
    CGUtil::SetActive(Backdrop, isRetry);
    std::string number = _level ? std::to_string(_level->Num) : "";
    // Level 7 reads "07", level 12 stays "12". Without a level the string stays empty.
    if (number.size() == 1) number = "0" + number;
    // Those of the golden lion come in any order.
    bool isGold = _level && _level->LevelLocation == LevelLocation::GOLDGUISE;
    auto name = isGold ? Localizer::Key("gold_title") : Localizer::Key("level_title_v0", {number});
    // All three get the same words, because which of them is visible isn't decided here.
    for (auto& title : {LevelLabel, HardModeTitle, SuperHardModeTitle}) FixedText(title, name);
    if (_level) FillGoalRow(GoalPrefab, _level->LevelType, _level->Goals);
    SoundManager::PlaySting(SFXNames::PREGAME_STG, false);
    Badges.SlideIn(0.5f, 10);
    HangHead();
    // Set before the delay, so that TakesTaps refuses other menus during the half second too.
    _isAboutToExplain = LessonOf(_level.get()) != nullptr;
    // Boosters set themselves up meanwhile.
    After(0.5f, [this] { TutorialCheck(); });
}

// ---------------------------------------------------------------------- A new booster

void PregameMenuController::TutorialCheck() {
    constexpr float untilItIsSeen = 0.15f, patience = 0.1f;
    if (_isLeaving) return;
    // The page of an event, pressed just before, would lie between the two, and nothing could be closed.
    if (_isAboutToExplain && MenuManager->TopActiveMenu() != &Object()) {
        // Asks again every 0.1 seconds until this menu is on top. Meanwhile _isAboutToExplain
        // stays true and the play button stays off.
        After(patience, [this] { TutorialCheck(); });
        return;
    }
    _isAboutToExplain = false;
    // The result says whether a tutorial really plays, not whether one was due. The close button
    // is hidden only in that case, so the player is never held by a lesson that didn't start.
    _tutorialPlaying = ExplainBooster();
    CGUtil::SetActive(CloseButton, !_tutorialPlaying);
    if (!_tutorialPlaying) return setPlayButtonInteractable(true);
    After(untilItIsSeen, [this] { setPlayButtonInteractable(true); });
}
// Takes back what TutorialCheck did for the lesson. With the flag cleared, PlayButtonPressed no
// longer ends a tutorial.
void PregameMenuController::ClearTutorial() {
    _tutorialPlaying = false;
    CGUtil::SetActive(CloseButton, true);
}

bool PregameMenuController::ExplainBooster() {
    auto* lesson = LessonOf(_level.get());
    if (!lesson) return false;
    auto tutorials = Tutorials::instance();
    ServiceManager::Analytics().TutorialStep(lesson->step, GameConst::GAME_TUTORIALSTEP_FTUE);
    // One that still plays would take the slot back with its own things.
    Tutorials::EndCurrentTutorial();
    // The manipulator is handed over and the booster brought forward before the tutorial starts.
    // Without one in the scene the lesson still plays.
    if (FMan) {
        tutorials->MyForegroundManipulator = FMan;
        tutorials->ForceMoveItemToForeground(lesson->item);
    }
    tutorials->PlayTutorial(lesson->tutorial, false, false);
    // The distance from the start of the array is the index: the third lesson gives 2, and with it
    // the third slot.
    auto slot = std::size_t(lesson - lessons);
    if (slot < PregameBoosters.size() && PregameBoosters[slot]) PregameBoosters[slot]->ShowTutorialArrow(true);
    return Tutorials::IsPlayingTutorial();
}

void PregameMenuController::setPlayButtonInteractable(bool interactable) {
    if (PlayButton) PlayButton->SetInteractable(interactable);
}

void PregameMenuController::NoDim() { CGUtil::SetActive(DimObject, false); }

// ---------------------------------------------------------------------- The level's animal

// The one that the level suggests. Who has earned it in gold, and likes that one best, plays with that.
static std::string CompanionOf(const CurrentLevel& level) {
    // The list must not be empty; both callers check that first. With "Panda" suggested, the
    // favorite "PandaGold" gives "PandaGold", and any other favorite gives "Panda".
    auto& suggested = level.SuggestedAnimals.front();
    auto golden = suggested + "Gold";
    return PlayerState::GetFavoriteAnimal() == golden ? golden : suggested;
}

void PregameMenuController::HangHead() {
    if (!_level || _level->SuggestedAnimals.empty() || !AnimalIconParent) return;
    auto head = CGUtil::SpawnFromPrefab("Prefabs/AnimalPinnedHead", AnimalIconParent);
    _pinnedHead = head ? head->Find<AnimalPinnedHead>() : nullptr;
    if (!_pinnedHead) return;
    // Only once a head really hangs there; the early returns above leave gravity as it was.
    SetHeavy(true);
    CGUtil::ResetTransformLocal(head);
    // Set after the reset, so that the reset can't undo it.
    head->SetLocalScale({20, 20, 20});
    _pinnedHead->Init(CompanionOf(*_level));
}

void PregameMenuController::ShowAnimal(const std::string&) {
    // It makes way for the menu of an event. Most are named so.
    CGUtil::SetActive(AnimalIconParent, !MenuManager->GetMenuByNameSubStr("Event"));
}

void PregameMenuController::SetHeavy(bool heavy) {
    // Writes only when the state changes. A second SetHeavy(false), as when OnDestroyed follows a
    // button, leaves alone what others have set since.
    if (std::exchange(_isHeavy, heavy) != heavy) engine::Physics->Gravity = {0, heavy ? -100 : -9.81f, 0};
}

void PregameMenuController::NudgeHead() {
    if (_pinnedHead) _pinnedHead->Nudge();
}

// ---------------------------------------------------------------------- The kind of level

void PregameMenuController::LoadGametype() {
    auto& level = GameManager->CurrentLevel;
    if (!level || level->LevelType.empty()) return;
    constexpr std::pair<std::string_view, const char*> kinds[] = {
        {"waffle", "gametype_panda"}, {"pop", "gametype_parakeet"}, {"monkey", "gametype_monkey"},
        {"order", "gametype_order"},  {"path", "gametype_path"},    {"race", "gametype_race"},
        {"hippo", "gametype_hippo"},  {"gold", "gametype_penguin"}};
    auto kind = std::ranges::find(kinds, level->LevelType, [](auto& each) { return each.first; });
    // An unknown kind gives an empty text. On the retry screen the text for retries wins over the
    // kind.
    std::string text = kind != std::end(kinds) ? Localizer::Key(kind->second) : "";
    CGUtil::SetText(GametypeDesc, _isRetryMenu ? Localizer::Key("retry_desc") : text);
}

// ---------------------------------------------------------------------- The ways out

void PregameMenuController::TakeBoosters() {
    // Comes before the loop, so that it can't wipe what the loop notes for this level.
    InventoryManager::ResetPregameUsage();
    for (auto& item : PregameBoosters) {
        if (!item) continue;
        if (item->Selected()) item->AddToInventory();
        // Independent of the choice above: what counts is whether the effect is visible, with all
        // its parents active.
        if (item->ReminderEffect && item->ReminderEffect->ActiveInTree())
            InventoryManager::SetPregameBoosterReminder(item->ItemType);
    }
}

void PregameMenuController::PlayButtonPressed() {
    auto world = GameManager->WorldFSM;
    // Without a world the test ends before the exchange, so the flag stays false and a later press
    // still works.
    if (!world || std::exchange(_isLeaving, true)) return;
    // What an event's badge opened now would lie over the level.
    if (auto buttons = WorldButtons::instance()) buttons->SetEventBadgePressed(true);
    SoundManager::PlaySFX(SFXNames::PRE_GAME_PLAY_BUTTON);
    // Has to happen while the items are there: the steps queued below take this menu away.
    TakeBoosters();
    SetHeavy(false);
    // The same rule as in HangHead, so the animal that hangs here is the one that plays.
    if (_level && !_level->SuggestedAnimals.empty()) PlayerState::SetCurrentAnimal(CompanionOf(*_level));
    if (std::exchange(_tutorialPlaying, false)) Tutorials::EndCurrentTutorial();
    // Chain only queues; PushChain below starts the steps. The leaves come first, so that the menu
    // goes under their cover.
    world->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
    world->Chain(std::make_shared<ActionPopMenu>(&Object(), 0));
    if (_isRetryMenu) {
        // Before the push at the end of this branch, or it would throw out the loading of the
        // level as well.
        GameManager->ClearActions();
        ServiceManager::LevelFlow().ShutdownBoard(false);
        GameManager->IsReplay = true;
        GameManager->PushState(std::make_shared<ActionLoadBoardLevel>());
    } else {
        GameManager->IsReplay = false;
        // Only a start from the ordinary screen sets this to 0; a retry leaves the count as it is.
        PlayerState::SetValue("tracking.ConsecRealLosses", 0);
        if (GameManager->GetWorldStateName() != "StateBoard") world->Chain(std::make_shared<StateBoard>());
    }
    // Where leaves cover the screen already, it is gone after the next line.
    PlayPressedEvent.Invoke();
    world->PushChain();
    // Uses no member, since the object may be gone by now.
    ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_PregameMenu, "play");
}

void PregameMenuController::CloseMenu() {
    if (std::exchange(_isLeaving, true)) return;
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    if (MainAnim) MainAnim->Play("Outro");
    SetHeavy(false);
    if (_pinnedHead) _pinnedHead->Close();
    // The delay leaves the outro time to play. No booster is taken on this way out.
    MenuManager->PopMenu(&Object(), 0.3f);
    ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_PregameMenu, "close");
}
