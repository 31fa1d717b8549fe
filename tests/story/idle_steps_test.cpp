/*
 * Checks what the game does in the idle moments of its world: it counts the days played in a row,
 * cuts a link down to a place of the game, and tells the news once no story and no transition is
 * in the way. The tests with a player make their state machines by hand, so steps can be pushed
 * and read back without a world. A pending link in the client serves as the sign there, because
 * telling the news empties it.
 */
#include "app/game/game_manager.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/flow/fsm_manager.h"
#include "services/partners.h"
#include "story/flow/idle_steps.h"
#include "tests/support/player_test.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/transition_manager.h"

namespace {

struct Attribution : InstallAttribution {
    void DaysInARow(int days) override { reported = days; }
    int reported = 0;
};

TEST_F(PlayerTest, DaysInARowAreCounted) {
    // 1970-01-11, at half past five.
    engine::Time->SetWallTime((10 * 24 * 60 + 5 * 60 + 30) * 60'000);
    auto partner = std::make_unique<Attribution>();
    // Taken before the move, after which partner is empty while the object lives on in Partners.
    auto& attribution = *partner;
    Partners->Attribution = std::move(partner);
    GameManager->ActionFSM = FSMManager::CreateFSM();
    // Yesterday adds a day and reports the new count, in either notation and with or without a
    // time. A gap, an unreadable date or no date starts again at 1 without a report. Today and a
    // date in the future leave the count alone.
    struct {
        const char* last;
        int count, after, reported;
    } cases[] = {{"1970-01-10", 6, 7, 7}, {"1970-01-10T23:59:00Z", 2, 3, 3}, {"1970-01-09", 6, 1, 0},
                 {"1970-01-11", 6, 6, 0}, {"1970-02-01", 6, 6, 0},           {"no date", 6, 1, 0},
                 {nullptr, 0, 1, 0},      {"1/10/1970 12:00:00 AM", 6, 7, 7}};
    for (auto& [last, count, after, reported] : cases) {
        SCOPED_TRACE(last ? last : "never");
        // Both keys go, so that the row without a last day finds nothing stored by the row before.
        PlayerState::Remove(GameConst::DAY_TRACKER_KEY);
        PlayerState::Remove(GameConst::DAY_TRACKER_TS_KEY);
        if (last) PlayerState::SetValue(GameConst::DAY_TRACKER_KEY, count);
        if (last) PlayerState::SetValue(GameConst::DAY_TRACKER_TS_KEY, last);
        attribution.reported = 0;
        GameManager->PushState(std::make_shared<ActionTrackConsecutiveDays>());
        // No time has passed since the push, so the step has to finish while it is entered.
        EXPECT_TRUE(GameManager->ActionFSM->IsEmpty());
        EXPECT_EQ(PlayerState::GetInt(GameConst::DAY_TRACKER_KEY), after);
        EXPECT_EQ(attribution.reported, reported);
    }
    // The last row stored its date as 1/10/1970, so this also shows that the day is written back
    // in the short form.
    EXPECT_EQ(PlayerState::GetString(GameConst::DAY_TRACKER_TS_KEY), "1970-01-11");
}

TEST(ContextLinkTest, OnlyPlacesOfTheGameAreFollowed) {
    std::string endless(1'000'000, 'a'), slashes(1'000'000, '/');
    // What follows zk/ is the place, with its escapes decoded. A doubled slash cuts off the rest,
    // so interact//Lion leaves interact/, while zk//zk/event/vov is found behind its second zk/.
    std::pair<std::string, std::string> cases[] = {{"https://play.example/zk/interact/Lion", "interact/Lion"},
                                                   {"zk/event/fashion/", "event/fashion/"},
                                                   {"zk/event%2Ffashion", "event/fashion"},
                                                   {"zk/interact//Lion", "interact/"},
                                                   {"zk//zk/event/vov", "event/vov"},
                                                   {"https://play.example/other/interact/Lion", ""},
                                                   {"zk/", ""},
                                                   {"zk/%", ""},
                                                   {"", ""},
                                                   {"zk/" + endless, endless},
                                                   {"zk/" + slashes, ""}};
    // A comparison inside EXPECT_TRUE and a shortened link keep a failure readable; EXPECT_EQ
    // would print the million characters.
    for (auto& [link, context] : cases)
        EXPECT_TRUE(ActionHandleContextLink::GetContext(link) == context) << link.substr(0, 60);
}

TEST_F(PlayerTest, AnOfferComesRightAfterTheStepThatGivesTheWorldBack) {
    for (auto* machine : {&GameManager->ActionFSM, &GameManager->StoryFSM}) *machine = FSMManager::CreateFSM();
    // The first delay is running and the second waits behind it, so the list below shows that the
    // news go between them and not to the end.
    for (int i = 0; i < 2; i++) GameManager->ActionFSM->PushLast(std::make_shared<ActionDelay>(5.f));
    TellNews();
    EXPECT_EQ(GameManager->ActionFSM->ListStackStates(),
              (std::vector<std::string>{"ActionDelay", "ActionMapSale", "ActionMapReady", "ActionHandleContextLink",
                                        "ActionDelay"}));
}

TEST_F(PlayerTest, NewsWaitUntilTheStoryIsTold) {
    for (auto* machine : {&GameManager->ActionFSM, &GameManager->StoryFSM}) *machine = FSMManager::CreateFSM();
    auto begin = [] { GameManager->StoryFSM->PushState(std::make_shared<ActionDelay>(5.f)); };
    auto isNewsTold = [this] { return client->Links.GetUrl().empty(); };
    client->Links.CheckHandlers("zk/interact/Lion");
    // One gives the world back before its end.
    begin();
    TellNews();
    EXPECT_FALSE(isNewsTold());
    GameManager->StoryFSM->PopAll();

    // The next one begins at the idle moment.
    bool isNext = true;
    // Only the first idle moment begins a story. The news hear of the same moment and must look at
    // the story machine again before they speak; at the second moment they find it empty.
    GlobalEvent->WorldIdle.Register(engine::Nobody, [&] {
        if (std::exchange(isNext, false)) begin();
    });
    TellNews();
    GlobalEvent->WorldIdle.Invoke();
    EXPECT_FALSE(isNewsTold());
    GameManager->StoryFSM->PopAll();
    GlobalEvent->WorldIdle.Invoke();
    EXPECT_TRUE(isNewsTold());

    // After the last chapter there is none, but the world is still covered.
    client->Links.CheckHandlers("zk/interact/Lion");
    MenuManager->Init();
    // No frame runs after this, so the transition is still under way when the news ask.
    TransitionManager::Begin(TransitionType::FADE, 0.5f, {});
    TellNews();
    EXPECT_FALSE(isNewsTold());
}
}
