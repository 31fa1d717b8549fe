/*
 * Brings up what awaits a returning player. TellNews puts the opened link and the server's offers
 * into GameManager's ActionFSM, either directly or, while an idle event is awaited, from a handler
 * of WorldIdle. The classes are steps for such a machine and finish with ExitState; the greeting
 * first waits for the camera, the social check for the login's answer. A link or notice is cleared
 * when it is read, and the count of days lives in PlayerState beside the day it was last raised.
 */
#include "story/flow/idle_steps.h"
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/util/safe_call.h"
#include "core/util/time.h"
#include "engine/base/text.h"
#include "engine/net/url.h"
#include "services/deeplink_manager.h"
#include "services/notification_service.h"
#include "services/partners.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "services/social/social_login.h"
#include "services/social/social_service.h"
#include "services/time_manager.h"
#include "story/animal_chat_controller.h"
#include "story/flow/promotion_steps.h"
#include "story/steps/animal_menu_steps.h"
#include "story/tutorials/tutorial_manager.h"
#include "story/tutorials/tutorial_steps.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/transition_steps.h"
#include "ui/transition_manager.h"
#include "world/story_util.h"
#include "world/world_manager.h"
#include <chrono>

static const engine::Register<ActionWelcomeBack> welcomeBack("ActionWelcomeBack");
static const engine::Register<ActionHandleContextLink> handleContextLink("ActionHandleContextLink");
static const engine::Register<ActionInitEvents> initEvents("ActionInitEvents");
static const engine::Register<ActionTrackConsecutiveDays> trackConsecutiveDays("ActionTrackConsecutiveDays");
static const engine::Register<ActionSocialCheck> socialCheck("ActionSocialCheck");

// A missing StoryFSM counts as no story.
static bool IsStoryTold() { return GameManager->StoryFSM && !GameManager->StoryFSM->IsEmpty(); }

// All at once: the others would lie below an event's page to which the link has led.
static void PushNews(FSM& machine) {
    machine.Chain(std::make_shared<ActionHandleContextLink>());
    machine.Chain(std::make_shared<ActionMapReady>());
    machine.Chain(std::make_shared<ActionMapSale>());
    machine.PushChain();
}
static void TellNewsWhenIdle() {
    // A story or a tutorial has begun at this very moment, and comes first.
    if (IsStoryTold() || TutorialManager::IsPlayingTutorial()) return GameManager->RequestIdleEvent();
    // Only now does the handler leave the event; the return above keeps it registered for the next
    // idle moment it has asked for.
    GlobalEvent->WorldIdle.UnRegister(&TellNewsWhenIdle);
    auto& machine = GameManager->ActionFSM;
    if (machine && machine->IsEmpty()) PushNews(*machine);
}
// There are three ways on: wait for the idle event if one is requested, push the whole chain into
// an empty machine, or line the steps up behind the one that runs.
void TellNews() {
    // Once, however often the bars came back.
    GlobalEvent->WorldIdle.UnRegister(&TellNewsWhenIdle);
    // After the last chapter nothing else asks for it while the world is still covered.
    if (IsStoryTold() || TransitionManager::HasTransition()) GameManager->RequestIdleEvent();
    if (GameManager->IdleEventRequested()) return GlobalEvent->WorldIdle.Register(&TellNewsWhenIdle);
    auto& machine = GameManager->ActionFSM;
    if (!machine) return;
    if (machine->IsEmpty()) return PushNews(*machine);
    // Each comes right after the present step, so the last one is the first.
    machine->PushNext(std::make_shared<ActionHandleContextLink>());
    machine->PushNext(std::make_shared<ActionMapReady>());
    machine->PushNext(std::make_shared<ActionMapSale>());
}

void ActionWelcomeBack::OnEnter() {
    constexpr float zoom = 0.3f, seconds = 0.25f;
    CameraManager->Follow({});
    auto world = GameManager->CurrentWorld;
    // Without a world, the lion or his model the step ends here, and Greet isn't called.
    auto lion = world ? world->Animals.GetMapAnimal("Lion") : nullptr;
    if (!lion || !lion->model) return ExitState();
    _lion = lion->model;
    // The step stays open while the camera moves; Greet ends it.
    CameraManager->MoveAbove(_lion->Position(), zoom, seconds, this, [this] { Greet(); });
}

// Runs after the delay, when the step has already called ExitState. So it gets the lion handed
// over and looks afresh at what is going on in the game.
static void WelcomeFrom(const Ref<engine::SceneObject>& lion) {
    // What has opened meanwhile comes first, too.
    if (IsStoryTold() || TutorialManager::IsPlayingTutorial() || MenuManager->HasNonResidentMenu()) return;
    lion->SetRotation({});
    if (auto figure = lion->Find<AnimalBase>()) figure->PlayAnim("CS_Wave_01", 0);
    // With 4 messages this asks for Range(1, 5), with none for Range(1, 2): the range isn't empty
    // even when the config holds 0, and the numbers begin at 1.
    int greeting = engine::Chance->Range(1, std::max(AnimalConfig::instance()->NumWelcomeMessages, 1) + 1);
    if (auto bubble = AnimalChatController::Open())
        bubble->Init("welcome_back" + std::to_string(greeting), lion, true, true);
}
void ActionWelcomeBack::Greet() {
    // A story that was left in the middle goes on first, and nobody could read a word.
    constexpr float untilAStory = 0.6f;
    // The lion may have gone while the camera moved. The delayed call holds its own reference to
    // him and not the step, which ends right below.
    if (_lion && StoryUtil::IsTaskComplete("ch1_liamheal"))
        engine::After(_lion, untilAStory, [lion = _lion] { WelcomeFrom(lion); });
    // Doesn't wait for the greeting, so the machine can go on and a story can begin before the
    // bubble would open.
    ExitState();
}

// ---------------------------------------------------------------------- Links

std::string ActionHandleContextLink::GetContext(std::string_view url) {
    constexpr std::string_view product = "zk/";
    // Takes what follows the first "zk/" that leads to a name. "zk/event/spring//x" gives
    // "event/spring/". In "zk//zk/event/a" the first match is followed by a slash, so the search
    // goes on and finds "event/a".
    for (auto start = url.find(product); start != url.npos; start = url.find(product, start + 1)) {
        auto context = url.substr(start + product.size());
        // It ends before a part without a name.
        context = context.substr(0, context.find("//") == context.npos ? context.npos : context.find("//") + 1);
        if (context.empty() || context[0] == '/') continue;
        // Decoded only after the cut, so an encoded double slash doesn't end the text. What can't
        // be decoded gives an empty text.
        return engine::PercentDecoded(context).value_or("");
    }
    return {};
}

// What was opened is forgotten, so that it counts once.
static std::string TakeContext() {
    std::string context;
    auto* links = ServiceManager::QuboClient().DeeplinkManager();
    if (links && !links->GetUrl().empty()) {
        context = ActionHandleContextLink::GetContext(links->GetUrl());
        // Cleared even if no context was found in it.
        links->ClearUrl();
    }
    auto& notices = ServiceManager::NotificationService();
    // The link goes before the notice, which is read only when the link gave nothing.
    if (context.empty()) context = notices.GetContext();
    // Clears the notice also when the link was used, so that it isn't followed later.
    if (!context.empty()) notices.ClearContext();
    return context;
}

void ActionHandleContextLink::OnEnter() {
    // The parts lie in it.
    std::string context = TakeContext();
    auto parts = engine::Split(context, '/');
    // Missing parts become empty: "event" alone gives an empty second part and opens nothing.
    std::string what(parts.empty() ? "" : parts[0]), which(parts.size() > 1 ? parts[1] : "");
    if (what == "event" && !which.empty()) ServiceManager::SocialEventsManager().OpenEvent(which);
    if (what == "interact") {
        // For an animal that isn't unlocked the visit is still chained, but with an empty name.
        if (!PlayerState::IsAnimalUnlocked(which)) which.clear();
        // A story that begins meanwhile may lead to a visit of its own, and a level that loads has left the world.
        WhenWorldIsQuiet([which] {
            // This may run long after the step has ended, so the lambda keeps a copy of the name
            // and nothing of the step.
            Chain<ActionTransitionIntro>(TransitionType::LEAVES);
            Chain<ActionAnimalInteract>(which);
            GameManager->ActionFSM->PushChain();
        });
    }
    ExitState();
}

// ---------------------------------------------------------------------- Days and logins

void ActionInitEvents::OnEnter() {
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    ExitState();
}

using Days = std::chrono::sys_days;
// Cuts the time down to its UTC day, so 23:59:59 and the second after it lie on different days.
static Days DayOf(gs::data::DateTime time) {
    std::chrono::sys_seconds seconds{std::chrono::seconds{CGUtil::GetUTCSecondsFromDateTime(time)}};
    return std::chrono::floor<std::chrono::days>(seconds);
}
// Pads month and day to two digits: 7 March 2026 becomes "2026-03-07".
static std::string TextOf(Days day) {
    std::chrono::year_month_day date{day};
    auto two = [](unsigned number) { return (number < 10 ? "-0" : "-") + std::to_string(number); };
    return std::to_string(int(date.year())) + two(unsigned(date.month())) + two(unsigned(date.day()));
}

// A player's state may hold the day as "12/29/2026 12:00:00 AM", too.
static Days DayIn(std::string_view text) {
    auto parts = engine::Split(text.substr(0, text.find(' ')), '/');
    // Text from TextOf has no slashes, so it comes as one part and goes to the parser. With three
    // parts the order is month, day, year.
    if (parts.size() != 3) return DayOf(CGUtil::ParseDateTime(text));
    auto part = [&](std::size_t index) { return int(engine::ToInteger(parts[index]).value_or(0)); };
    auto date = std::chrono::year(part(2)) / part(0) / part(1);
    // A date that doesn't exist, such as 2/30/2026, becomes the first day of 1970; the count then
    // starts again at 1.
    return date.ok() ? Days(date) : Days();
}

void ActionTrackConsecutiveDays::OnEnter() {
    Days today = DayOf(DefaultServerTime::GetServerDate());
    int count = 1;
    if (PlayerState::HasValue(GameConst::DAY_TRACKER_KEY) && PlayerState::HasValue(GameConst::DAY_TRACKER_TS_KEY)) {
        Days last = DayIn(PlayerState::GetString(GameConst::DAY_TRACKER_TS_KEY));
        // Today is counted already, or the stored day lies ahead: count and day stay as they are.
        if (last >= today) return ExitState();
        // With a count of 2 stored yesterday, today makes 3. After a gap of a day or more it stays
        // at 1.
        if (last == today - std::chrono::days(1)) count = PlayerState::GetInt(GameConst::DAY_TRACKER_KEY) + 1;
    }
    PlayerState::SetValue(GameConst::DAY_TRACKER_KEY, count);
    PlayerState::SetValue(GameConst::DAY_TRACKER_TS_KEY, TextOf(today));
    // Reported once per run of days, since a second entry on the same day has returned above.
    if (count == 3 || count == 7) Partners->Attribution->DaysInARow(count);
    ExitState();
}

void ActionSocialCheck::OnEnter() {
    if (!ServiceManager::SocialLogin().ShouldRelogin()) return ExitState();
    auto& social = ServiceManager::SocialService();
    // The step ends only from this callback, after the result has been handled; until then it
    // keeps its place in the machine.
    social.Login(SocialReferenceType::Reconnect, CGUtil::SafeAction(this, [this](const auto& result) {
                     ServiceManager::SocialService().HandleResult(result, false);
                     ExitState();
                 }));
}
