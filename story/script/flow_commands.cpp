/*
 * Registers the script words that steer the flow of the game. Each entry joins a word and its help
 * text with a function that reads the arguments of a line, counted from 1, and mostly chains steps
 * with Tell instead of acting itself. What such a function looks up directly is therefore the
 * state at the time the line is read, while the steps do their work when their turn comes.
 */
#include "app/config/world/world_config.h"
#include "board/screens/board_steps.h"
#include "engine/base/text.h"
#include "story/flow/after_level_steps.h"
#include "story/flow/world_steps.h"
#include "story/script/script_steps.h"
#include "story/steps/chapter_steps.h"
#include "ui/steps/menu_steps.h"
#include "ui/steps/story_command.h"
#include "ui/steps/tap_steps.h"
#include "ui/steps/transition_steps.h"
#include "ui/world_buttons.h"
#include "world/story_util.h"

// What scripts can say of the flow of the game: the bars around the world, transitions, levels, menus and the script
// itself.

namespace {

// As a step of the chain, the pause holds back only what the script says after it.
const StoryCommand delay("delay", "Delay or pause", {"Duration,Float"},
                         [](const StoryLine& line) { Tell<ActionDelay>(line.Float(1)); });

const StoryCommand showHud("show_hud", "Show the HUD", {"Show,Bool"}, [](const StoryLine& line) {
    // The resource bars and the HUD state are separate, so both steps are needed to show or hide
    // everything together.
    bool show = line.Bool(1);
    Tell<ActionShowResourcesHUD>(show);
    Tell<ActionSetHUDState>(show ? HUDState::ALL : HUDState::NONE);
});

// Shares its step with transition_fade: a transition type as the argument picks this form, a
// colour picks the other.
const StoryCommand transitionLogo("transition_logo", "Full screen logo transition", {},
                                  [](const StoryLine&) { Tell<ActionTransitionIntro>(TransitionType::LOGO); });

const StoryCommand transitionFade("transition_fade", "Full screen fade transition", {"Fade Color,FadeColor"},
                                  [](const StoryLine& line) {
                                      // Only "white", in whatever case, gives a white fade. Every
                                      // other word gives black, so a misspelt colour still yields
                                      // a working transition.
                                      bool isWhite = engine::EqualsIgnoringCase(line.Text(1), "white");
                                      Tell<ActionTransitionIntro>(isWhite ? Color{1, 1, 1, 1} : Color{0, 0, 0, 1});
                                  });

// The flag is turned round: the script says whether to skip the delay, so true in the script is
// passed on as false.
const StoryCommand transitionEnd("transition_end", "Full screen transition end", {"Skip delay,Bool"},
                                 [](const StoryLine& line) { Tell<ActionTransitionOutro>(!line.Bool(1)); });

// A story leads into one level at most.
const StoryCommand playLatestLevel("play_latest_level", "Play the latest level", {"Skip Pregame,Bool"},
                                   [](const StoryLine& line) {
                                       // The first such line wins, and a later one adds nothing
                                       // even if its Skip Pregame differs. The chain is searched
                                       // by the step's name as text, so renaming that class means
                                       // changing this string too.
                                       if (!GameManager->StoryFSM->ContainsStateInChain("ActionStartLatestLevel"))
                                           Tell<ActionStartLatestLevel>(line.Bool(1));
                                   });

const StoryCommand requestRating("request_app_rating", "Show App Rater for game", {},
                                 [](const StoryLine&) { Tell<ActionRateApp>(); });

const StoryCommand gameLoop("game_loop", "", {}, [](const StoryLine&) { Tell<ActionIntroGameLoop>(true); });

// The word "world" is special to ActionPlayMusic and brings back the world's own music.
const StoryCommand music("music", "Play Music", {"File Name,String"},
                         [](const StoryLine& line) { Tell<ActionPlayMusic>(line.Text(1)); });

// The name goes to the step as written in the script. With the group NONE the menu is opened
// without tying it to a particular group of game states.
const StoryCommand menu("menu", "Open a menu", {"Menu Name,String"},
                        [](const StoryLine& line) { Tell<ActionMenu>(line.Text(1), GameStateGroup::NONE); });

// Its text stands in the script itself, in one language.
const StoryCommand tapMenu("show_tap_menu", "Open a tap to continue menu", {"Menu Text,String"},
                           [](const StoryLine& line) { Tell<ActionStoryTapMenu>(line.Words(1)); });

const StoryCommand endOfContent("end_of_content", "Show End of Content Menu", {},
                                [](const StoryLine&) { Tell<ActionMenu>("EndOfContentPopup", GameStateGroup::NONE); });

// Marks the key as a story value and, where the player's state has nothing else under that name,
// also sets it there to true.
const StoryCommand set("set", "Set value in player state under story key", {},
                       [](const StoryLine& line) { Tell<ActionSetStoryValue>(line.Text(1)); });

// Takes effect at its place in the chain, so one story can have parts that may be skipped and
// parts that may not. Switching it off also ends a skip that is under way.
const StoryCommand skip("skip", "Set story to be skippable or not", {"Enabled, bool"},
                        [](const StoryLine& line) { Tell<ActionSetSkippable>(line.Bool(1)); });

// At once, before the story begins.
const StoryCommand guideNotice("guide_notice", "Show notification on adventure guide button", {}, [](const StoryLine&) {
    // Acts directly instead of chaining a step, and without the buttons on screen the notice is
    // simply dropped.
    if (auto hud = WorldButtons::instance()) hud->ShowNewTask();
});

// A chapter that isn't there has no name to tell.
const StoryCommand chapterIntro("chapter_intro", "Show chapter intro banner", {"Chapter Number,Int"},
                                [](const StoryLine& line) {
                                    // The chapter is looked up while the line is read. If there is
                                    // none, no step is chained and the script goes on with its
                                    // next line.
                                    if (auto* chapter = StoryUtil::GetChapterNode(line.Int(1)))
                                        Tell<ActionChapterBannerMenu>(chapter);
                                });

// Older scripts hold it.
const StoryCommand openGuide("open_guide", "Open the adventure guide", {}, [](const StoryLine&) {});
}
