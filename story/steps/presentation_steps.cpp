/*
 * Script commands and steps for what surrounds the scenes: a text screen, the dark bars, the task
 * menu and the unlocking of features. The steps pass the work on to menus, global events or the
 * player's state. Showing a text and hiding the bars hold the story up for a moment, while the
 * others end in OnEnter.
 */
#include "story/steps/presentation_steps.h"
#include "app/player/player_tutorials.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "story/full_screen_text.h"
#include "ui/menu_manager.h"
#include "ui/steps/story_command.h"
#include "ui/world_buttons.h"

static const Register<ActionFullScreenText> fullScreenText("ActionFullScreenText");
static const Register<ActionLetterBox> letterBox("ActionLetterBox");
static const Register<ActionOpenGuide> openGuide("ActionOpenGuide");
static const Register<ActionFeatureUnlock> featureUnlock("ActionFeatureUnlock");

namespace {
const StoryCommand fadeText("fade_text", "Start animal dialog", {"Localization,Localization", "Duration,Float"},
                            [](const StoryLine& line) { Tell<ActionFullScreenText>(line.Text(1), line.Float(2)); });

const StoryCommand bars("letterbox", "Show/Hide Letterbox", {"Show/Hide,Bool"},
                        [](const StoryLine& line) { Tell<ActionLetterBox>(line.Bool(1)); });
const StoryCommand openTasks("open_tasks", "Open the adventure guide", {},
                             [](const StoryLine&) { Tell<ActionOpenGuide>(); });
const StoryCommand unlockFeature("feature_unlock", "", {},
                                 [](const StoryLine& line) { Tell<ActionFeatureUnlock>(line.Text(1)); });
}

ActionFullScreenText::ActionFullScreenText(std::string locKey, float duration)
    : ActionMenu(GameConst::Menu_FullScreenText, GameStateGroup::NONE), _locKey(std::move(locKey)),
      _duration(duration) {}
void ActionFullScreenText::OnEnter() {
    ActionMenu::OnEnter();
    auto screen = _menuGO ? _menuGO->Find<FullScreenText>() : nullptr;
    // Without the screen there is no fade to wait for, so the story goes on at once.
    if (!screen) return ExitState();
    screen->Init(_locKey, _duration);
    // The wait is the fade of the background, not _duration. With a fade of 1 and a duration of 4,
    // the next step starts after 1 second.
    Invoke([this] { ExitState(); }, screen->BackgroundFadeDuration);
}

void ActionLetterBox::OnEnter() {
    constexpr float seconds = 0.5f;
    if (_active) {
        // Bars that are already up are taken away first, so that showing them twice doesn't stack
        // them.
        MenuManager->PopNow(GameConst::Menu_LetterBoxingMenu);
        MenuManager->PushMenu(GameConst::Menu_LetterBoxingMenu, true);
        return ExitState();
    }
    GlobalEvent->LetterBoxComplete.Invoke();
    Invoke([this] { ExitState(); }, seconds);
}
void ActionLetterBox::OnSkipped(bool didEnter) {
    // A step skipped before its turn never sent the event in OnEnter, and bars shown earlier would
    // stay. Once entered, it has already sent it.
    if (!didEnter && !_active) GlobalEvent->LetterBoxComplete.Invoke();
}

void ActionOpenGuide::OnEnter() {
    if (auto hud = WorldButtons::instance()) hud->OpenTaskMenu();
    ExitState();
}

void ActionFeatureUnlock::OnEnter() {
    if (!_featureId.empty()) {
        // The state is written before the event goes out, so listeners already find the feature
        // unlocked.
        PlayerState::TutorialFeatureUnlock(_featureId, true);
        GlobalEvent->FeatureUnlockEvent.Invoke(_featureId);
    }
    ExitState();
}
