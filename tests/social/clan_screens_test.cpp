/*
 * Drives the social panel, the clan pages and the chat from outside, pressing their buttons and
 * letting engine time run before looking at what they show. Tests on ClanTestWith call Begin
 * first, which puts MadeUpClans in place of the clan service. From then on Tell changes the
 * player's clan, Say delivers a chat message, and stored callbacks let a test choose when and how
 * the server answers. Tests on PlayedClanTest call Play first and keep the game's own services,
 * which talk to a backend in the same process. Its inhabitants act while time passes through Live
 * and stand still while it passes through engine::RunUntil.
 */
#include "app/player/player_tutorials.h"
#include "app/store/redeemable_item.h"
#include "backend/backend.h"
#include "backend/clan_life.h"
#include "backend/inhabitants.h"
#include "backend/operation.h"
#include "board/level/board_util.h"
#include "board/powers/boosters/swap_controller.h"
#include "board/rules/board_model.h"
#include "board/screens/in_game_menu_controller.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/input/input.h"
#include "engine/input/screen_keyboard.h"
#include "engine/render/camera.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/drop_down.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text_field.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "hud/status_menu.h"
#include "services/environment.h"
#include "services/social/clan_gifting_service.h"
#include "services/social/clan_service.h"
#include "services/social/player_display_data_tracker.h"
#include "social/chat/clan_chat_controller.h"
#include "social/chat/clan_gift_request_panel.h"
#include "social/clans/clan_info_controller.h"
#include "social/clans/clan_menu_controller.h"
#include "social/clans/find_clan_controller.h"
#include "social/friends/name_field_detection.h"
#include "social/social_panel_controller.h"
#include "story/tutorials/ftue_talking_panel.h"
#include "story/tutorials/tutorial_manager.h"
#include "tests/support/allocations.h"
#include "tests/support/fifty_visits.h"
#include "tests/support/screens_test.h"

namespace {

// Clans that a test makes up. It answers what was asked, when it wants.
struct MadeUpClans : IClanService {
    // Hands out the same object that the test gave to Tell, so a test that alters that model
    // afterwards alters what the screens read, without any event telling them.
    std::shared_ptr<ClanModel> MyClan() override { return clan; }
    // Clan() enters the player under "local", so the lookup finds him in any clan made there with
    // at least one member. Without a clan the answer is null.
    std::shared_ptr<ClanPlayerModel> MyClanPlayer() override { return clan ? clan->ClanPlayers["local"] : nullptr; }
    // Keeps the question and its callback instead of answering, so that a test can look at the
    // waiting screen and then answer late, twice or with an error. Browsing is noted as "*" and
    // its text isn't read. A search by name has to bring a text, since input is dereferenced
    // without a check.
    void Search(const std::optional<std::string>& input, const std::optional<std::string>&, bool browse,
                const SearchCallback& callback) override {
        searches.emplace_back(browse ? "*" : *input, callback);
    }
    bool HasAsked(const ClanModel& model) override { return model.UniqueID == asked; }
    void Create(const ClanModel& model, const UpdateCallback& callback) override {
        founded.emplace_back(model.ClanName, callback);
    }
    // The model and its callback go to the same place in two lists, so changes[0] answers what
    // changed[0] asked. The clan itself stays as it is until the test calls Tell, just as if the
    // server hadn't spoken yet.
    void Change(const ClanModel& model, const UpdateCallback& callback) override {
        changed.push_back(model);
        changes.push_back(callback);
    }
    // Answers at once and without an error, but changes no rank. A member who was promoted
    // therefore still has his old rank when the test turns to the next case. The note reads like
    // "1 up Admin", from the id, the direction and the new rank.
    void PromotePlayer(PlayerId id, ClanRank rank, const PlayerCallback& callback) override {
        ranks.push_back(std::string(id) + " up " + std::string(engine::NameOf(rank)));
        callback({});
    }
    void DemotePlayer(PlayerId id, ClanRank rank, const PlayerCallback& callback) override {
        ranks.push_back(std::string(id) + " down " + std::string(engine::NameOf(rank)));
        callback({});
    }
    void Leave(const PlayerCallback& callback) override {
        leaves++;
        callback({});
    }
    // The clan is stored before the event goes out, because listeners that ask MyClan during the
    // event have to find the new one. A null pointer stands for having no clan, as after a kick.
    void Tell(std::shared_ptr<ClanModel> next) {
        clan = std::move(next);
        MyClanUpdatedEvent.Invoke();
    }
    std::shared_ptr<ClanModel> clan;
    std::string asked;
    std::vector<std::pair<std::string, SearchCallback>> searches;
    std::vector<std::pair<std::string, UpdateCallback>> founded;
    std::vector<ClanModel> changed;
    std::vector<UpdateCallback> changes;
    std::vector<std::string> ranks;
    int leaves = 0;
};

struct MadeUpPlayers : IPlayerDisplayDataTracker {
    // Knows the ids "0" to "3" and answers null for others, "local" among them. The digit picks
    // from both tables: "2" gives Juno with the SingingHippo and icon 3. The map is static because
    // the caller gets a bare pointer. Its nodes don't move, so a pointer from an earlier call
    // still holds after later ones, which write equal values into the same node.
    const PlayerData* PlayerOf(std::string_view id) const override {
        static const char *names[] = {"Tilda", "Oskar", "Juno", "<size=900>x"},
                          *animals[] = {"Zebra", "Tortoise", "SingingHippo", "Hare"};
        static std::map<std::string, PlayerData, std::less<>> players;
        if (id.size() != 1 || id[0] < '0' || id[0] > '3') return nullptr;
        int place = id[0] - '0';
        PlayerData player(std::string(id), 0, animals[place], names[place], PlayerData::CurrentVersion);
        player.PlayerName = names[place];
        player.PlayerIcon = place + 1;
        return &players.insert_or_assign(std::string(id), player).first->second;
    }
    std::string GetDisplayName(std::string_view id) const override {
        auto* player = PlayerOf(id);
        return player ? player->DisplayName : "";
    }
};

// Makes a clan in which the player is the first member, with the rank own, and the others are
// plain members. The ids run one behind the counter: with four members they are "local", "0", "1"
// and "2", and their levels are 8, 18, 28 and 38. So "3" is a stranger to a clan of the usual size
// and can ask to join it, but belongs to one of five. AverageLevel is a fixed number and isn't
// worked out from these levels.
std::shared_ptr<ClanModel> Clan(const std::string& id, const std::string& name, int members = 4,
                                ClanRank own = ClanRank::Master) {
    auto clan = std::make_shared<ClanModel>(id, name);
    clan->Badge = "badgeHedgehog";
    clan->Motto = "Small steps, sharp moves.";
    clan->AverageLevel = 12.5f;
    for (int i = 0; i < members; i++) {
        auto player = std::make_shared<ClanPlayerModel>(id, i ? std::to_string(i - 1) : "local");
        player->Rank = i ? ClanRank::Member : own;
        player->MaxLevel = 10 * i + 8;
        clan->ClanPlayers[player->UniqueID] = player;
    }
    return clan;
}

// Base decides what a test can do besides: the one that takes pictures builds on ScreensTest, the
// others on GameTest. Begin has to run before anything else in a test, because clans and panel are
// empty until then.
template <class Base> class ClanTestWith : public Base {
protected:
    void Begin() {
        Base::ReachWorld();
        // The status menu has to exist before its panel is read below, and the world has to be at
        // rest before tutorials and HUD are touched. Sixty seconds are the limit, not the usual
        // wait.
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
        for (auto* tutorial : {GameConst::TUTORIAL_PackTutorial_1, GameConst::TUTORIAL_PackTutorialPrivate,
                               GameConst::TUTORIAL_ChatTutorial_1})
            PlayerState::TutorialCompleted(tutorial, true, false);
        PlayerState::SetMaxLevelCompleted(6);
        // Going through NONE makes the following ALL a real change even if the HUD stood at ALL
        // before. The tutorials and the level are set earlier, so the HUD comes up with them in
        // place.
        GameManager->SetHUDState(HUDState::NONE);
        GameManager->SetHUDState(HUDState::ALL);
        engine::RunSeconds(0.5f);
        // The service is exchanged before the panel is switched off and on, since the panel takes
        // up its listening when it becomes active. In the other order it would still hang on the
        // service that was there before, and Tell would reach nobody.
        clans = std::make_shared<MadeUpClans>();
        ServiceManager::SetClanService(clans);
        panel = StatusMenu::instance()->SocialPanel;
        // It listens to the clans from now on.
        panel->Object().SetActive(false);
        panel->Object().SetActive(true);
    }
    // Raises the event that follows the arrival of a message, so no server is involved. Mind the
    // order: Say takes the sender before the id, while the message itself has the id first. The id
    // ties messages together: a ReceiveGift or CancelGift finds its request by the same id, and a
    // request to join carries the id of the one who asks.
    void Say(ChatType type, const std::string& sender, const std::string& text, const std::string& id = {},
             gs::data::Value data = {}) {
        auto now = engine::Time->WallTime();
        ServiceManager::ChatService().ChatMessageReceivedEvent.Invoke(
            {type, id, sender, "", now, text, std::move(data)});
    }
    // Looks the controller up anew at each call, below the panel's chat page, so it can be called
    // only after Begin has set panel.
    Ref<ClanChatController> Chat() { return panel->ChatPanel->template FindBelow<ClanChatController>(); }

    const DefaultService<IPlayerDisplayDataTracker, MadeUpPlayers> players;
    // Shared with ServiceManager, so the test can go on reading what the screens asked for and
    // calling their callbacks.
    std::shared_ptr<MadeUpClans> clans;
    Ref<SocialPanelController> panel;
};
using ClanScreensTest = ClanTestWith<ScreensTest>;
using UnseenClanScreensTest = ClanTestWith<GameTest>;

// Walks through the screens in one sitting, and each picture builds on the state that the one
// before it left behind. A step that is moved or taken out changes the pictures after it. The
// waits let a page finish opening before it is taken.
TEST_F(ClanScreensTest, LooksLikeAPlaceForFriends) {
    Begin();
    clans->Tell(Clan("a", "The Hedgehogs"));
    panel->ClanPressed();
    Say(ChatType::Text, "0", "Level 80 is done, at last!");
    Say(ChatType::Text, "local", "We are right behind you!");
    Say(ChatType::RequestGift, "1", "", "wish", "ROCKET:1");
    Say(ChatType::Text, "2", "Good night, everyone.");
    engine::RunSeconds(1);
    Take("clan_chat", "Good night, everyone.");
    auto chat = Chat();
    chat->RequestButtonPressed();
    engine::RunSeconds(0.2f);
    Take("clan_wishes", "What do you need?");
    chat->CloseRequestPanel();
    // Bears the id of the request above, so it turns that card into an answer instead of adding a
    // line.
    Say(ChatType::ReceiveGift, "0", "", "wish");
    Say(ChatType::JoinRequest, "3", "", "3");
    Say(ChatType::Text, "3",
        "A line that is so long that it has to go on in the next row, and then even in one more, since there is a lot "
        "to tell.");
    engine::RunSeconds(1);
    Take("clan_chat_answers", "Will you let me in?");
    auto page = panel->ChatPanel->FindBelow<ClanMenuController>();
    page->PackPressed();
    engine::RunSeconds(0.5f);
    Take("clan_members", "Oskar");
    chat->InfoButtonPressed();
    engine::RunSeconds(0.5f);
    Take("clan_info", "Leave");
    auto info = ClanInfoController::instance();
    info->OpenClanSettings();
    engine::RunSeconds(0.5f);
    Take("clan_settings", "Who may join");
    info->CloseClanSettings();
    info->ShowPlayerInfo("1");
    engine::RunSeconds(0.5f);
    Take("clan_member", "New rank");
    // Two sheets were opened one after the other, the clan's and the member's, so it takes two
    // calls until neither is left in front of the list of clans that comes next.
    info->CloseInfo(true);
    info->CloseInfo(false);
    // Opening this menu starts a search for clans by itself. As MadeUpClans holds the answer back,
    // the picture shows the list still loading, and the call on searches.back() below then fills
    // it.
    MenuManager->PushMenu(GameConst::Menu_NoClanMenu, true);
    engine::RunSeconds(0.5f);
    Take("clan_loading", "Loading");
    clans->searches.back().second(
        std::vector{Clan("a", "The Hedgehogs"), Clan("b", "<size=900>x", 3), Clan("c", "Wonderful Wombats of Wow", 2)});
    engine::RunSeconds(0.5f);
    Take("clan_browse", "Wonderful Wombats of Wow");
    auto find = FindClanController::instance();
    find->CreateToggle->Set(true);
    engine::RunSeconds(0.5f);
    Take("clan_create", "Start a clan");
    find->SearchToggle->Set(true);
    find->SearchText->Set("Unicorns");
    find->SearchEnterPressed();
    // Pressing Enter has added a new search, so back() is the one for "Unicorns". An empty list is
    // a valid answer and differs from an error. Its type is spelled out because there are no
    // elements from which it could be deduced.
    clans->searches.back().second(std::vector<std::shared_ptr<ClanModel>>());
    engine::RunSeconds(0.5f);
    Take("clan_search_nothing", "No clan has that in its name.");
}

// Holds the heights that the list works with. A text takes 32 for each row, 38 for the rest of its
// bubble and 10 for the gap, which makes 80 for one row and 144 for three. A card with buttons
// takes 94 and the gap. Other tests count on these numbers, for instance on 500 lines being 500 *
// 80 high.
TEST_F(UnseenClanScreensTest, ALineMakesTheListLongerByItsOwnHeight) {
    Begin();
    clans->Tell(Clan("a", "Foxes"));
    panel->ClanPressed();
    engine::RunSeconds(1);
    auto window = Chat()->MessageWindow;
    // Gives the difference in height that a change makes, so each case stands for itself whatever
    // is in the list already. The half second lets the new line be laid out before the second
    // measurement.
    auto grows = [&](auto change) {
        float before = window->Size().y;
        change();
        engine::RunSeconds(0.5f);
        return window->Size().y - before;
    };
    EXPECT_EQ(grows([&] { Say(ChatType::Text, "0", "One row"); }), 32 + 38 + 10);
    EXPECT_EQ(grows([&] { Say(ChatType::Text, "0", "One\nand two\nand three"); }), 3 * 32 + 38 + 10);
    EXPECT_EQ(grows([&] { Say(ChatType::RequestGift, "0", "", "wish", "BOMB:1"); }), 94 + 10);
    EXPECT_EQ(grows([&] { Say(ChatType::ReceiveGift, "1", "", "wish"); }), 0) << "the answer takes its place";
    EXPECT_EQ(grows([&] { Say(ChatType::RequestGift, "0", "", "other", "BOMB:1"); }), 94 + 10);
    EXPECT_EQ(grows([&] { Say(ChatType::CancelGift, "0", "", "other"); }), -94 - 10);
    EXPECT_EQ(grows([&] { Say(ChatType::JoinRequest, "3", "", "3"); }), 94 + 10);
    // The decline bears the id of the request, "3", so the card stays and shrinks from 94 to 70.
    // The gap remains, and the list gets 24 shorter.
    EXPECT_EQ(grows([&] { Say(ChatType::JoinDecline, "0", "", "3"); }), 70 - 94) << "its buttons go";
}

// Follows one open panel through a change of clan, a kick and a new clan. The chat has to drop the
// old lines, catch up with what came while it was closed, and come back in front when it is asked
// for, although the members were shown last.
TEST_F(UnseenClanScreensTest, TheChatAndThePanelFollowThePlayersClan) {
    Begin();
    clans->Tell(Clan("a", "Foxes"));
    panel->ClanPressed();
    engine::RunSeconds(1);
    auto chat = Chat();
    Say(ChatType::Text, "0", "Foxes only");
    EXPECT_EQ(chat->MessageWindow->Object().Children().size(), 1);
    // Another clan: what comes while nobody looks waits in its order.
    ServiceManager::ChatService().History.clear();
    // The history is emptied before the clan changes, since the chat fills itself from it.
    // Otherwise the lines of the old clan could appear in the new one, and the list wouldn't come
    // out empty.
    clans->Tell(Clan("b", "Owls"));
    engine::RunSeconds(0.5f);
    EXPECT_EQ(chat->MessageWindow->Object().Children().size(), 0);
    EXPECT_EQ(chat->MessageWindow->Size().y, 0);
    panel->AnimateMainPanel(false);
    engine::RunSeconds(1);
    for (auto* text : {"first", "second", "third"}) Say(ChatType::Text, "1", text);
    panel->ClanPressed();
    engine::RunSeconds(1);
    // All texts go into one string with a space after each, so a single comparison catches a
    // missing line, a doubled one and a wrong order.
    std::string shown;
    for (auto& line : chat->MessageWindow->Object().Children())
        shown += line->Find<ClanChatMessageView>()->MessageLabel->Label->Text() + " ";
    EXPECT_EQ(shown, "first second third ");
    // The members were shown last.
    panel->ChatPanel->FindBelow<ClanMenuController>()->PackPressed();
    panel->AnimateMainPanel(false);
    engine::RunSeconds(1);
    panel->ChatPressed();
    engine::RunSeconds(1);
    EXPECT_TRUE(chat->Object().ActiveInTree());
    ClanInfoController::instance()->ShowClanInfo(clans->clan);
    clans->Tell(nullptr);
    engine::RunSeconds(1);
    EXPECT_EQ(panel->CurrentTab(), SocialPanelTabs::NoClan) << "a kick closes the clan's page";
    EXPECT_FALSE(ClanInfoController::instance()->PackController->Object().ActiveInTree());
    EXPECT_FALSE(panel->ChatButton->ActiveInTree());
    clans->Tell(Clan("c", "Bears"));
    // No time passes between Tell and this check, so the panel has to change its tab within the
    // event itself.
    EXPECT_EQ(panel->CurrentTab(), SocialPanelTabs::Clan);
    panel->AnimateMainPanel(false);
    GameManager->SetHUDState(HUDState::NONE);
    panel->OpenClan();
    EXPECT_EQ(panel->CurrentTab(), SocialPanelTabs::None) << "the player is in a level when a clan is founded";
}

TEST_F(UnseenClanScreensTest, ReturnSendsAndTheNextClanBeginsWithAnEmptyChat) {
    Begin();
    clans->Tell(Clan("a", "Foxes"));
    panel->ClanPressed();
    engine::RunSeconds(1);
    auto chat = Chat();
    auto input = chat->MessageInputText;
    // Types as a player would, into the focused field. The short wait gives the input the frames
    // that it needs to arrive, so the text can be read right after write returns.
    auto write = [&] {
        input->Focus();
        engine::Input->Play("type Hello");
        engine::RunSeconds(0.1f);
    };
    // Twelve lines of 80 make a list 960 high, long enough to be scrolled, which the check of its
    // position below needs.
    for (int i = 0; i < 12; i++) Say(ChatType::Text, "0", "Hello " + std::to_string(i));
    engine::RunSeconds(0.5f);
    auto& lines = chat->MessageWindow->Object();
    auto end = lines.LocalPosition();
    // Moving the list down by 300 brings older lines into view, as if the player had scrolled
    // back. Sending has to bring it back to end, with a tolerance of 1.
    lines.SetLocalPosition(end - engine::Vector3(0, 300, 0));
    write();
    engine::Input->Play("key return");
    engine::RunSeconds(0.1f);
    EXPECT_EQ(input->Text(), "");
    EXPECT_NEAR(lines.LocalPosition().y, end.y, 1) << "whoever has read older lines sees his own";
    write();
    // Losing the focus isn't the same as Return: the text stays in the field and isn't sent. This
    // leftover also serves the last check, where the change of clan has to remove it.
    input->Unfocus();
    EXPECT_EQ(input->Text(), "Hello") << "a press beside it";
    panel->ChatPanel->FindBelow<ClanMenuController>()->PackPressed();
    // Both changes come without a frame between them and while the members are shown. The chat has
    // to come to the front and empty its field in the events alone.
    clans->Tell(nullptr);
    clans->Tell(Clan("b", "Owls"));
    EXPECT_TRUE(chat->Object().ActiveInTree());
    EXPECT_EQ(input->Text(), "");
}

// Goes through the lesson in which a gift is asked for, ends it and closes the panel. A line that
// arrives after that has to be there on the next opening, so the lesson may leave nothing behind
// that keeps the chat from filling.
TEST_F(UnseenClanScreensTest, AfterItsLessonTheChatShowsWhatWasSaidWhileItWasClosed) {
    Begin();
    clans->Tell(Clan("a", "Foxes"));
    panel->ClanPressed();
    engine::RunSeconds(1);
    auto chat = Chat();
    TutorialManager::instance()->PlayTutorial(GameConst::TUTORIAL_ChatTutorial_1, false, false);
    chat->GiftItemRequestedAtIndex(0);
    engine::RunSeconds(1);
    Tutorials::EndCurrentTutorial();
    engine::RunSeconds(1);
    panel->AnimateMainPanel(false);
    engine::RunSeconds(1);
    Say(ChatType::Text, "0", "Hello");
    panel->ClanPressed();
    engine::RunSeconds(1);
    auto line = chat->Object().FindBelow<ClanChatMessageView>();
    ASSERT_TRUE(line);
    EXPECT_EQ(line->MessageLabel->Label->Text(), "Hello");
}

TEST_F(UnseenClanScreensTest, ItsLessonComesOnlyWhereTheClanIsSeen) {
    Begin();
    // Begin has marked this lesson as completed, so it is set back to open here. It has to happen
    // before the panel opens, because opening is what starts the lesson.
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_ChatTutorial_1, false, false);
    clans->Tell(Clan("a", "Foxes"));
    panel->ClanPressed();
    // Shorter than the opening takes to settle, so the switch to the messages comes while the
    // lesson is still on its way. It must not appear on the other page once the full second is
    // over.
    engine::RunSeconds(0.2f);
    panel->MessagesButtonPressed();
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen(GameConst::TUTORIAL_ChatTutorial_1)) << "it would speak of the letters";
    int begun = 0;
    // Registered after the first half, so it counts just what follows. The clan page is opened
    // twice within moments, and each opening could start the lesson. A count of 1 shows that the
    // first start was dropped and didn't catch up with the second.
    GlobalEvent->TutorialPlayed.Register(engine::Nobody, [&](const std::string&) { begun++; });
    panel->ClanPressed();
    engine::RunSeconds(0.2f);
    panel->MessagesButtonPressed();
    panel->ClanPressed();
    engine::RunSeconds(1);
    EXPECT_TRUE(IsOpen(GameConst::TUTORIAL_ChatTutorial_1));
    EXPECT_EQ(begun, 1);
}

// The word is much shorter than the name and the age above it, so the bubble can't take its width
// from the text alone.
TEST_F(UnseenClanScreensTest, ABubbleHasRoomForItsAge) {
    Begin();
    clans->Tell(Clan("a", "Foxes"));
    panel->ClanPressed();
    engine::RunSeconds(1);
    Say(ChatType::Text, "0", "Yes");
    engine::RunSeconds(1);
    auto line = Chat()->MessageWindow->Object().Child(0)->Find<ClanChatMessageView>();
    // After a minute the label changes from "now" to an age, which takes another width. The
    // assertion below makes sure that this has happened, as the comparison would otherwise measure
    // the old label.
    engine::RunSeconds(61);
    ASSERT_NE(line->TimestampLabel->Text(), Localizer::Key("time_now"));
    float words = line->NameLabel->Label->PreferredSize().x + line->TimestampLabel->PreferredSize().x;
    EXPECT_LT(words, line->MessageLabel->Label->Object().Find<engine::UIRect>()->Size().x);
}

TEST_F(UnseenClanScreensTest, WhatIsWrittenStandsAboveTheKeyboard) {
    Begin();
    EXPECT_FALSE(panel->ClanButton->ActiveInTree()) << "there is no server";
    clans->Tell(Clan("a", "Foxes"));
    panel->ClanPressed();
    engine::RunSeconds(1);
    // Reads the lower edge of the chat window afresh at each call, so the same lambda serves
    // before, during and after the keyboard.
    auto bottom = [this] { return Chat()->ChatWindow->OffsetMin().y; };
    float before = bottom(), width = float(engine::Screen->Width()), height = float(engine::Screen->Height());
    *engine::ScreenKeyboard = {true, {0, 0, width, height / 2}};
    // The window follows the keyboard within a few frames. Here the keyboard covers the lower half
    // of the screen. Once it is hidden, the edge has to be back at exactly its old value, so
    // nothing may add up over several openings.
    engine::RunFrames(3);
    EXPECT_NEAR(bottom(), 360, 2);
    engine::ScreenKeyboard->Visible = false;
    engine::RunFrames(3);
    EXPECT_EQ(bottom(), before);
}

// Two leaders change the same clan at once. The settings were opened on the first state, the other
// leader's change arrives, and then the player submits a new badge. What is sent has to join the
// player's badge with the other's motto and permission, and not bring back the values with which
// the page was opened.
TEST_F(UnseenClanScreensTest, OnlyWhatWasChangedIsSent) {
    Begin();
    auto clan = Clan("a", "Foxes");
    clans->Tell(clan);
    auto info = ClanInfoController::instance();
    info->ShowClanInfo(clan);
    info->PackController->SettingsButtonPressed();
    engine::RunSeconds(0.5f);
    auto settings = info->SettingsPanel;
    ASSERT_TRUE(settings->Object().ActiveInTree());
    // Somebody else who leads the clan is quicker.
    clan = Clan("a", "Foxes");
    // A second model is altered, not the first, because the open page may still hold that one.
    // Changing it in place would let the new motto reach the page without any news from the
    // service.
    clan->Motto = "Soft paws.";
    clan->JoinPermissions = ClanJoinPermission::Protected;
    clans->Tell(clan);
    settings->IconChangeField->Set(2);
    settings->SubmitPressed();
    engine::RunSeconds(0.5f);
    MenuManager->TopMenu()->Find<WarningController>()->AcceptButtonPressed();
    ASSERT_EQ(clans->changed.size(), 1);
    EXPECT_EQ(clans->changed[0].Badge, "badgeBear");
    EXPECT_EQ(clans->changed[0].Motto, clan->Motto);
    EXPECT_EQ(clans->changed[0].JoinPermissions, ClanJoinPermission::Protected);
    // The same stored callback is called twice in this test, first with a refusal and later with
    // success, to see both answers to one request. After the refusal the model keeps the badge
    // that Clan() gave it.
    clans->changes[0](ClanError::NotAuthorized);
    EXPECT_EQ(info->MyClanModel->Badge, "badgeHedgehog") << "what was refused isn't shown";
    // An answer that takes long finds the player elsewhere.
    for (int i = 0; i < 2; i++) info->CloseInfo(false);
    // The player has closed the sheets by now. Success may update the clan, but it must not open
    // the page again, so the check waits a full second for a late opening.
    clans->changes[0](clan);
    engine::RunSeconds(1);
    EXPECT_FALSE(info->PackController->Object().ActiveInTree());
}

// Checks what a rank allows, with MadeUpClans noting the calls. An Admin who looks at a Member is
// offered two ranks, the higher one first: 0 is Admin and 1 is Recruit. For a Leader two more
// ranks come before these, so the preselected Admin stands at place 2.
TEST_F(UnseenClanScreensTest, TheChosenRankIsGivenHoweverOftenTheListWasOpened) {
    Begin();
    clans->Tell(Clan("a", "Foxes", 4, ClanRank::Admin));
    auto info = ClanInfoController::instance();
    info->ShowPlayerInfo("1");
    auto member = info->PlayerPackController;
    struct {
        int choice;
        const char* told;
    } cases[] = {{0, "1 up Admin"}, {1, "1 down Recruit"}};
    for (auto& [choice, told] : cases) {
        // Pressed twice on purpose: the list has to be filled anew and not added to. With doubled
        // entries the size would be wrong, and a place in the list would no longer stand for the
        // same rank.
        member->ChangeRolePressed();
        member->ChangeRolePressed();
        EXPECT_EQ(member->ChangeRoleDropdown->Options.size(), 2) << "none above the player, nor the present one";
        // A new model with a fifth member arrives while the choice is open. The panel has to take
        // it over without closing.
        clans->Tell(Clan("a", "Foxes", 5, ClanRank::Admin));
        EXPECT_TRUE(member->ChangeRolePanel->Active()) << "somebody else has come meanwhile";
        member->ChangeRoleDropdown->Set(choice);
        member->ChangeRoleSubmitted();
        engine::RunSeconds(0.5f);
        // The first press agrees to the question and triggers the call that is checked next. The
        // second one closes the message that follows, so the next round finds the sheet in front
        // again.
        MenuManager->TopMenu()->Find<WarningController>()->AcceptButtonPressed();
        EXPECT_EQ(clans->ranks.back(), told);
        engine::RunSeconds(0.5f);
        MenuManager->TopMenu()->Find<WarningController>()->AcceptButtonPressed();
        engine::RunSeconds(0.5f);
    }
    clans->Tell(Clan("a", "Foxes", 4, ClanRank::Leader));
    info->ShowPlayerInfo("1");
    member->ChangeRolePressed();
    EXPECT_EQ(member->ChangeRoleDropdown->Index(), 2) << "the next rank, and not that of a leader";
    // Who leads others can't go, unless somebody else leads them, too.
    struct {
        ClanRank rank, other;
        int members, leaves;
    } leavers[] = {{ClanRank::Leader, ClanRank::Master, 4, 0},
                   {ClanRank::Member, ClanRank::Leader, 4, 1},
                   {ClanRank::Leader, ClanRank::Leader, 4, 2},
                   {ClanRank::Leader, ClanRank::Member, 1, 3}};
    // The number of leaves adds up over the rounds and isn't reset. A Leader beside a Master
    // stays, so it remains 0. A Member goes, which makes 1, a Leader beside a second Leader makes
    // 2, and a Leader who is alone makes 3. In the refused case the accepted popup is just a
    // message.
    for (auto& [rank, other, members, leaves] : leavers) {
        auto clan = Clan("a", "Foxes", members, rank);
        // A clan of one has no player "2", and the subscript would enter an empty pointer under
        // that id, which is then dereferenced.
        if (members > 1) clan->ClanPlayers["2"]->Rank = other;
        clans->Tell(clan);
        info->ShowClanInfo(clans->clan);
        info->PackController->LeaveButtonPressed();
        engine::RunSeconds(0.5f);
        MenuManager->TopMenu()->Find<WarningController>()->AcceptButtonPressed();
        EXPECT_EQ(clans->leaves, leaves);
    }
    // Runs both ways through the same two clans. Beside a Master the only Leader can't change his
    // own rank but can change the Master's. Beside a second Leader it is the other way round: he
    // may step down, yet has no power over the other.
    for (auto other : {ClanRank::Master, ClanRank::Leader}) {
        auto clan = Clan("a", "Foxes", 4, ClanRank::Leader);
        clan->ClanPlayers["2"]->Rank = other;
        clans->Tell(clan);
        info->ShowPlayerInfo("local");
        EXPECT_EQ(member->LeaderOptionsPanel->Active(), other == ClanRank::Leader) << "somebody has to lead";
        info->ShowPlayerInfo("2");
        EXPECT_EQ(member->LeaderOptionsPanel->Active(), other != ClanRank::Leader) << "nobody changes his equal";
    }
}

// A second tap lands where the first one did. If an answer of the question appeared at that place,
// it would be given unread. So the corners of each button that asks a question are compared with
// what lies there once the question is open.
TEST_F(UnseenClanScreensTest, ADoubleTapAnswersNoQuestion) {
    Begin();
    clans->Tell(Clan("a", "Foxes"));
    auto info = ClanInfoController::instance();
    // Each button sits on its own sheet: Leave on the clan's, Submit in the settings, Kick on the
    // member's and Okay in the choice of ranks. The conditions below open just the sheets that the
    // name needs.
    for (std::string name : {"Kick", "Okay", "Leave", "Submit"}) {
        info->ShowClanInfo(clans->clan);
        if (name == "Submit") info->PackController->SettingsButtonPressed();
        if (name == "Kick" || name == "Okay") info->ShowPlayerInfo("1");
        if (name == "Okay") info->PlayerPackController->ChangeRolePressed();
        engine::RunSeconds(1);
        auto buttons = info->Object().FindAllBelow<engine::Button>();
        auto& button = *std::ranges::find(buttons, name, [](auto& each) { return each->Object().Name(); });
        Vector3 corners[4];
        // Corners and camera are taken before the press, while the button is surely in its place.
        // Afterwards the sheet may have moved or closed.
        button->Object().Find<engine::UIRect>()->WorldCorners(corners);
        auto camera = button->Object().FindAbove<engine::Canvas>()->SeenBy();
        button->Press();
        engine::RunSeconds(0.5f);
        auto question = MenuManager->TopMenu()->Find<WarningController>();
        for (auto& corner : corners)
            for (auto& touched : engine::Pointer->ElementsAt(camera->WorldToScreen(corner).XY()))
                EXPECT_FALSE(touched->IsBelow(question->DualButtonsObject)) << name;
        // Declining means that no round kicks, leaves or saves anything, so the next one starts
        // with the same clan.
        question->DeclineButtonPressed();
        engine::RunSeconds(0.5f);
    }
}

// Opening the menu asks once and each of the five returns to the list asks again, which makes six
// searches. Looking at the search tab asks nothing. All six are answered, and the list must still
// hold three clans and not eighteen.
TEST_F(UnseenClanScreensTest, EachClanIsListedOnceHoweverQuicklyTabsChange) {
    Begin();
    MenuManager->PushMenu(GameConst::Menu_NoClanMenu, true);
    engine::RunSeconds(0.5f);
    auto find = FindClanController::instance();
    for (int i = 0; i < 5; i++) {
        find->SearchToggle->Set(true);
        find->BrowseToggle->Set(true);
    }
    EXPECT_EQ(find->BrowseNotice->Text(), Localizer::Key("loading")) << "the server may be silent for long";
    // Takes the searches out before answering, so an answer that starts a new search can't disturb
    // the loop over them. It also leaves the list empty, on which the later checks rely.
    auto searches = std::exchange(clans->searches, {});
    EXPECT_EQ(searches.size(), 6);
    for (auto& [text, answer] : searches)
        answer(std::vector{Clan("a", "Foxes"), Clan("b", "Owls"), Clan("c", "Bears")});
    EXPECT_EQ(find->BrowseNotice->Text(), "");
    EXPECT_EQ(find->BrowseScrollView->Object().Children().size(), 3);
    // Three rows of 88 and three gaps of 8, less 1, make 287. Doubled rows would show here, too.
    EXPECT_EQ(find->BrowseScrollView->Size().y, 3 * 88 + 3 * 8 - 1);
    find->SearchToggle->Set(true);
    find->SearchEnterPressed();
    EXPECT_TRUE(clans->searches.empty()) << "there is nothing to look for";
    find->SearchText->Set("100%_o'clock");
    find->SearchEnterPressed();
    ASSERT_EQ(clans->searches.size(), 1);
    // The text has to reach the service unaltered, with its signs and the apostrophe.
    EXPECT_EQ(clans->searches[0].first, "100%_o'clock");
    clans->searches[0].second(std::vector<std::shared_ptr<ClanModel>>());
    EXPECT_EQ(find->SearchNotice->Text(), Localizer::Key("clan_list_not_found"));
    find->SearchEnterPressed();
    // Its answer counts also when the player looks at another list meanwhile.
    find->BrowseToggle->Set(true);
    clans->searches[1].second(ClanError::InvalidState);
    EXPECT_EQ(find->SearchNotice->Text(), Localizer::Key("clan_list_failed"));
    // The tutorial goes through all tabs.
    std::string tabs;
    find->BrowseToggle->Set(true);
    // Starts from the list, so the three steps go once around and end where they began. The names
    // in one string check the order and the return together.
    for (int i = 0; i < 3; i++) {
        find->NextTab();
        tabs += std::string(engine::NameOf(find->CurrentTab())) + " ";
    }
    EXPECT_EQ(tabs, "Search Create Browse ");
}

// Where closing leads depends on how a sheet was reached. A member opened from the clan leads back
// to it, and the clan leads to the list. A member opened straight from the chat leads to nothing,
// as no clan sheet lies beneath. Both ways use the same two controllers, so the memory of the
// first must not leak into the second.
TEST_F(UnseenClanScreensTest, AMemberLeadsBackToTheClanAndThatToTheListOfClans) {
    Begin();
    MenuManager->PushMenu(GameConst::Menu_NoClanMenu, true);
    engine::RunSeconds(0.5f);
    auto info = ClanInfoController::instance();
    auto clan = info->PackController;
    auto member = info->PlayerPackController;
    // Presses the button that the player would press instead of calling the controller, then waits
    // for the closing to end. The word template is needed because the type of sheet is open in
    // this lambda.
    auto close = [](auto& sheet) {
        sheet->Object().Child("Close")->template Find<engine::Button>()->Press();
        engine::RunSeconds(1);
    };
    info->ShowClanInfo(Clan("b", "Owls"));
    engine::RunSeconds(0.5f);
    clan->LBScrollView->Object().Children()[0]->Find<engine::Button>()->Press();
    engine::RunSeconds(0.5f);
    ASSERT_TRUE(member->Object().ActiveInTree());
    close(member);
    EXPECT_TRUE(clan->Object().ActiveInTree());
    close(clan);
    EXPECT_TRUE(FindClanController::instance()->CanvasObject->Active()) << "nothing else can be pressed";
    EXPECT_FALSE(panel->Page->Active()) << "it would look out behind the list";
    MenuManager->PopNow(GameConst::Menu_NoClanMenu);
    engine::RunFrames(1);
    EXPECT_TRUE(panel->Page->Active());
    // The chat tells of members, too, and there the clan isn't open.
    clans->Tell(Clan("a", "Foxes"));
    info->ShowPlayerInfo("1");
    engine::RunSeconds(0.5f);
    close(member);
    EXPECT_FALSE(clan->Object().ActiveInTree() || member->Object().ActiveInTree());
    // The clan has four members and "3" isn't one of them, so the sheet has to look among those
    // who are waiting as well. The id asked for next is in neither list, and after that the sheet
    // must still be closable.
    clans->clan->PendingPlayers["3"] = std::make_shared<ClanPlayerModel>("3");
    info->ShowPlayerInfo("3");
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(member->Object().ActiveInTree()) << "who wants to join can be looked at";
    info->ShowPlayerInfo("somebody who has left");
    close(member);
    EXPECT_FALSE(member->Object().ActiveInTree());

    // Over a level nobody could close it.
    GameManager->SetState(GameState::BOARD);
    EXPECT_FALSE(ClanInfo::instance());
}

TEST_F(UnseenClanScreensTest, WhoCannotJoinIsTold) {
    Begin();
    auto info = ClanInfoController::instance();
    info->ShowClanInfo(Clan("b", "Owls"));
    for (int press = 0; press < 2; press++) {
        // Takes away the popup of the round before, so the check below sees one that this press
        // has opened.
        MenuManager->PopNow(GameConst::Menu_WarningPopup);
        info->PackController->RequestJoinPressed();
        engine::RunSeconds(0.5f);
        EXPECT_TRUE(IsOpen(GameConst::Menu_WarningPopup)) << press;
    }
    // Who has asked waits, unless the clan lets everybody in by now.
    clans->asked = "b";
    for (auto way : {ClanJoinPermission::Protected, ClanJoinPermission::Public}) {
        auto clan = Clan("b", "Owls");
        clan->JoinPermissions = way;
        // Clan() enters "local" in this model as well, yet the page treats the player as an
        // outsider while the service has no clan for him. It can't go by the member list alone.
        info->ShowClanInfo(clan);
        bool canJoin = way == ClanJoinPermission::Public;
        EXPECT_EQ(info->PackController->OutClanView->Active(), canJoin);
        EXPECT_EQ(info->PackController->AskedLabel->Object().Active(), !canJoin);
    }
    // The page that is open hears of the answer.
    auto asked = Clan("b", "Owls");
    asked->JoinPermissions = ClanJoinPermission::Protected;
    info->ShowClanInfo(asked);
    // First comes news that changes nothing for the one who waits, and the label has to stay. Then
    // the service names this very clan as his own, and the open page has to change sides without
    // being opened again.
    clans->Tell(nullptr);
    EXPECT_TRUE(info->PackController->AskedLabel->Object().Active());
    clans->Tell(asked);
    EXPECT_FALSE(info->PackController->AskedLabel->Object().Active());
    EXPECT_TRUE(info->PackController->InClanView->Active());
    // Who has a clan can only look.
    clans->Tell(Clan("a", "Foxes"));
    info->ShowClanInfo(Clan("b", "Owls"));
    EXPECT_FALSE(info->PackController->OutClanView->Active());
}

// Founding is tried first without a network and then with one. In the first case no request may
// leave, in the second exactly one. Both end in a message to the player, and after the failure he
// has to be able to try again.
TEST_F(UnseenClanScreensTest, WhoFoundsAClanSeesAtOnceWhatBecomesOfIt) {
    Begin();
    MenuManager->PushMenu(GameConst::Menu_NoClanMenu, true);
    engine::RunSeconds(0.5f);
    auto find = FindClanController::instance();
    find->CreateToggle->Set(true);
    find->NameText->Set("Foxes");
    // The device looks for its network every two seconds.
    engine::Device->Reachability = engine::Reachability::None;
    engine::RunSeconds(2.5f);
    find->CreateButton->Press();
    EXPECT_TRUE(clans->founded.empty());
    auto close = [] {
        engine::RunSeconds(0.5f);
        ASSERT_TRUE(IsOpen(GameConst::Menu_WarningPopup));
        MenuManager->TopMenu()->Find<WarningController>()->AcceptButtonPressed();
        engine::RunSeconds(0.5f);
    };
    close();
    engine::Device->Reachability = engine::Reachability::LocalNetwork;
    // Longer than the two seconds between looks at the network, so the change is noticed before
    // the button is pressed.
    engine::RunSeconds(2.5f);
    find->CreateButton->Press();
    ASSERT_EQ(clans->founded.size(), 1u);
    // Editing the name normally decides whether the button can be pressed. While a request is
    // under way it must not switch it on again, or a second clan could be founded.
    find->NameText->Set("Foxes!");
    EXPECT_FALSE(find->CreateButton->Interactable()) << "the server is at work";
    clans->founded[0].second(ClanError::InvalidState);
    close();
    EXPECT_TRUE(find->CreateButton->Interactable());
}

TEST_F(UnseenClanScreensTest, TheNewestLinesStandAboveTheWishes) {
    Begin();
    clans->Tell(Clan("a", "Foxes"));
    panel->ClanPressed();
    engine::RunSeconds(1);
    for (int i = 0; i < 12; i++) Say(ChatType::Text, "0", "Hello " + std::to_string(i));
    engine::RunSeconds(0.5f);
    auto chat = Chat();
    // Measures the lower edge of the last line, after a short wait in which the chat can move. The
    // panel is measured by its upper edge, so the comparison leaves no overlap between them.
    auto newest = [&] {
        engine::RunSeconds(0.3f);
        engine::Vector3 corners[4];
        chat->MessageWindow->Object().Children().back()->Find<engine::UIRect>()->WorldCorners(corners);
        return corners[0].y;
    };
    float before = newest();
    chat->RequestButtonPressed();
    engine::Vector3 wishes[4];
    chat->RequestPanel->Object().Find<engine::UIRect>()->WorldCorners(wishes);
    EXPECT_GT(newest(), wishes[1].y);
    chat->CloseRequestPanel();
    // Closing the panel has to bring the line back to its old height, so the shift can't add up
    // with each opening.
    EXPECT_NEAR(newest(), before, 0.01f);
}

TEST_F(UnseenClanScreensTest, TheBackKeyClosesOneSheetAtATime) {
    Begin();
    clans->Tell(Clan("a", "Foxes"));
    panel->ClanPressed();
    engine::RunSeconds(1);
    auto chat = Chat();
    chat->RequestButtonPressed();
    auto info = ClanInfoController::instance();
    info->ShowClanInfo(clans->clan);
    engine::RunSeconds(1.5f);
    info->PackController->SettingsButtonPressed();
    auto badges = info->SettingsPanel->IconChangeField;
    badges->Open();
    // Names what is open as one string, from the back to the front. Each round can then compare
    // the whole state, and a press that closes two sheets or the wrong one shows at once.
    auto open = [&] {
        std::string sheets = panel->CurrentTab() == SocialPanelTabs::None ? "" : "page ";
        if (chat->RequestPanel->Object().ActiveInTree()) sheets += "wishes ";
        if (info->PackController->Object().ActiveInTree()) sheets += "clan ";
        if (info->SettingsPanel->Object().ActiveInTree()) sheets += "settings ";
        if (badges->IsOpen()) sheets += "badges ";
        return sheets + (IsOpen(GameConst::Menu_WarningPopup) ? "question" : "");
    };
    bool hasAsked = false;
    for (auto* left : {"page wishes clan settings badges ", "page wishes clan settings ", "page wishes clan ",
                       "page wishes clan ", "page wishes ", "page ", ""}) {
        EXPECT_EQ(open(), left);
        // "page wishes clan " comes twice in the list. At its first turn a question is put on top,
        // and the next key press closes that, so the same state returns. exchange is reached only
        // when the text matches, because of the order around &&. So the flag isn't spent by an
        // earlier round, and the second turn raises no question.
        bool isFirst = left == std::string_view("page wishes clan ") && !std::exchange(hasAsked, true);
        if (isFirst) MenuManager->ShowWarning("Title", "Question");
        engine::RunSeconds(1.5f);
        engine::Input->Play("key escape");
        engine::RunSeconds(1.5f);
    }
}

// The kick closes the clan's sheet without the back key. If that sheet still counted as open, the
// next press would be lost on it and the panel would stay. One press has to be enough to close the
// new clan's page.
TEST_F(UnseenClanScreensTest, TheBackKeyClosesThePageOfTheNextClan) {
    Begin();
    clans->Tell(Clan("a", "Foxes"));
    panel->ClanPressed();
    engine::RunSeconds(1);
    ClanInfoController::instance()->ShowClanInfo(clans->clan);
    engine::RunSeconds(1);
    clans->Tell(nullptr);
    engine::RunSeconds(1);
    clans->Tell(Clan("b", "Owls"));
    engine::RunSeconds(1.5f);
    ASSERT_EQ(panel->CurrentTab(), SocialPanelTabs::Clan);
    engine::Input->Play("key escape");
    engine::RunSeconds(1.5f);
    EXPECT_EQ(panel->CurrentTab(), SocialPanelTabs::None);

    // Thrown out while looking at another clan of the match.
    panel->ClanPressed();
    engine::RunSeconds(1);
    // This sheet shows a clan that isn't the player's, so losing his own doesn't close it. It lies
    // in front, and the one press goes to it while the page behind stays.
    ClanInfoController::instance()->ShowClanInfo(Clan("c", "Wombats"));
    clans->Tell(nullptr);
    engine::RunSeconds(1.5f);
    engine::Input->Play("key escape");
    engine::RunSeconds(1.5f);
    EXPECT_EQ(panel->CurrentTab(), SocialPanelTabs::NoClan) << "only what lies in front closes";
}

TEST_F(UnseenClanScreensTest, ALongChatCostsNothingWhileItRests) {
    Begin();
    clans->Tell(Clan("a", "Foxes"));
    panel->ClanPressed();
    engine::RunSeconds(1);
    // Every third line, beginning with the first, is the player's own, so both kinds of bubble are
    // in the list. Each text fits in one row of 80.
    for (int i = 0; i < 500; i++) Say(ChatType::Text, i % 3 ? "0" : "local", "Line " + std::to_string(i));
    engine::RunSeconds(3);
    EXPECT_EQ(Chat()->MessageWindow->Size().y, 500 * 80);
    // The world behind it moves on, so a short chat is the measure.
    std::int64_t least = std::numeric_limits<std::int64_t>::max();
    for (int i = 0; i < 100; i++) {
        auto before = allocations::Count();
        engine::RunFrames(1);
        // Other parts of the game also allocate in some frames. The smallest of a hundred frames
        // filters these out and leaves what a resting chat costs at the very least.
        least = std::min(least, allocations::Count() - before);
    }
    EXPECT_LT(least, 20);
}

// The chat keeps objects for the lines near the window and reuses the rest of the list as mere
// space. That is why this test goes by positions: when lines come and go, or turn out higher than
// assumed, the one that the player is reading must not jump.
TEST_F(UnseenClanScreensTest, OfALongChatOnlyTheLinesInSightAreAlive) {
    Begin();
    auto& history = ServiceManager::ChatService().History;
    auto now = engine::Time->WallTime();
    history.push_back({ChatType::RequestGift, "wish", "1", "", now, "", "ROCKET:1"});
    for (int i = 0; i < 1000; i++)
        history.push_back({ChatType::Text, "", i % 3 ? "0" : "local", "", now, "Line " + std::to_string(i), {}});
    clans->Tell(Clan("a", "Foxes"));
    panel->ClanPressed();
    engine::RunSeconds(1);
    auto& window = Chat()->MessageWindow;
    auto view = window->Object().FindAbove<engine::ScrollView>();
    auto shown = [&] {
        std::vector<std::string> texts;
        for (auto& line : window->Object().Children())
            texts.push_back(line->Find<ClanChatMessageView>()->MessageLabel->Label->Text());
        return texts;
    };
    // Counts hidden components as well, since lines that are merely switched off would still cost
    // memory.
    EXPECT_LT(window->Object().FindAllBelow<Component>(Self::Include, Hidden::Include).size(), 500u) << "of 29,000";
    EXPECT_EQ(shown().back(), "Line 999");
    Say(ChatType::Text, "0", "The newest");
    engine::RunSeconds(0.5f);
    EXPECT_EQ(shown().back(), "The newest");

    // Its place tells a line, however long it was out of sight.
    auto placeOf = [&](const std::string& text) {
        for (auto& line : window->Object().Children())
            if (line->Find<ClanChatMessageView>()->MessageLabel->Label->Text() == text)
                return (line->Position().y - view->Object().Position().y) / view->Object().WorldScale().y;
        return 1e6f;
    };
    float place = placeOf("Line 998");
    view->SetVerticalPosition(1);
    engine::RunSeconds(0.5f);
    EXPECT_EQ(shown()[1], "Line 0");
    EXPECT_LT(shown().size(), 20u);
    view->SetVerticalPosition(0);
    engine::RunSeconds(0.5f);
    EXPECT_NEAR(placeOf("Line 998"), place, 0.5f);

    // Who reads old lines isn't disturbed by new ones.
    view->SetVerticalPosition(0.5f);
    engine::RunSeconds(0.5f);
    // A line from the middle of what is shown, well away from both ends, so it stays in sight
    // while the list grows below it.
    std::string read = shown()[5];
    place = placeOf(read);
    Say(ChatType::Text, "0",
        "One more, and it is so long that it never fits into a single line of the chat, nor into two");
    engine::RunSeconds(0.5f);
    EXPECT_NEAR(placeOf(read), place, 0.5f);
    // Nor on the way back, when these find their heights.
    auto& list = window->Object();
    // The position is a share of the way that can be scrolled, which is the height of the list
    // less that of the window. 200 divided by it puts the view 200 above the end. The 18 steps of
    // 10 below use up 180, so the end isn't reached and can't stop a step.
    view->SetVerticalPosition(200 / (window->Size().y - window->ParentRect()->Size().y));
    for (int i = 0; i < 18; i++) {
        engine::RunFrames(3);
        // Chosen anew in each step, because a line that was in the middle drifts towards the edge.
        // It has to move by the 10 of the step and by nothing more, even when a line of several
        // rows comes into sight below.
        read = shown()[shown().size() / 2];
        place = placeOf(read);
        list.SetLocalPosition(list.LocalPosition() + engine::Vector3(0, 10, 0));
        engine::RunFrames(3);
        EXPECT_NEAR(placeOf(read), place + 10, 0.5f) << i;
    }
    view->SetVerticalPosition(0);
    engine::RunSeconds(0.5f);

    // What has come of a wish meanwhile, it tells when it comes back into sight.
    Say(ChatType::ReceiveGift, "2", "", "wish");
    view->SetVerticalPosition(1);
    engine::RunSeconds(0.5f);
    // The answer came while the wish had no object in sight, so it can't have been written into
    // one. The line has to be built from the present state of the wish. Sender "2" is Juno in
    // MadeUpPlayers.
    EXPECT_EQ(shown()[0], Localizer::Key("clan_chat_given", {"Juno"}));
    EXPECT_FALSE(window->Object().Child(0)->Find<ClanGiftRequestView>()->DonateButton->Object().Active());

    panel->AnimateMainPanel(false);
    engine::RunSeconds(1);
    panel->ClanPressed();
    engine::RunSeconds(1);
    EXPECT_TRUE(shown().back().starts_with("One more")) << "opened again, it shows the newest";
}

// Leaves a gift hanging in the air: it keeps the callback until the test calls answer, with false
// for a failure. One gift always remains, so the limit never stands in the way of a second try.
struct SlowGifts : IClanGiftingService {
    int RemainingGifts(std::string_view) const override { return 1; }
    void FulfillRequest(std::string_view, std::string_view, std::function<void(bool)> then) override {
        answer = std::move(then);
    }
    std::function<void(bool)> answer;
};

// The failure comes back when the line of the wish has long been pushed out of sight, once with
// the chat open and once with it closed. In the first case a message appears, in the second none
// does. In both the button has to be usable again, which the second round needs to press it at
// all.
TEST_F(UnseenClanScreensTest, WhoGivesInVainIsToldWhileTheChatIsOpen) {
    Begin();
    auto gifts = std::make_shared<SlowGifts>();
    ServiceManager::SetClanGiftingService(gifts);
    clans->Tell(Clan("a", "Foxes"));
    panel->ClanPressed();
    engine::RunSeconds(1);
    Say(ChatType::RequestGift, "1", "", "wish", "ROCKET:1");
    engine::RunSeconds(0.5f);
    auto wish = Chat()->MessageWindow->Object().FindBelow<ClanGiftRequestView>();
    for (bool isClosed : {false, true}) {
        wish->DonateItemPressed();
        // They push it out of sight.
        for (int i = 0; i < 10; i++) Say(ChatType::Text, "0", "Line");
        if (isClosed) panel->AnimateMainPanel(false);
        engine::RunSeconds(1);
        gifts->answer(false);
        engine::RunSeconds(0.5f);
        EXPECT_EQ(IsOpen(GameConst::Menu_WarningPopup), !isClosed);
        EXPECT_TRUE(wish->DonateButton->Object().Active()) << "it can be tried again";
        // The first round leaves a popup behind, and it would spoil the check of the second, which
        // expects none.
        MenuManager->PopNow(GameConst::Menu_WarningPopup);
    }
}

// One visit touches chat, members and the clan's sheet and closes them again. It waits two seconds
// at the end, so that closing is over before the next visit begins.
TEST_F(UnseenClanScreensTest, FiftyVisitsLeaveNothingBehind) {
    Begin();
    clans->Tell(Clan("a", "Foxes"));
    for (int i = 0; i < 5; i++) Say(ChatType::Text, "0", "Line");
    RepeatFiftyTimes([this] {
        panel->ClanPressed();
        engine::RunSeconds(1);
        panel->ChatPanel->FindBelow<ClanMenuController>()->PackPressed();
        engine::RunSeconds(0.2f);
        panel->ChatPanel->FindBelow<ClanMenuController>()->ChatPressed();
        ClanInfoController::instance()->ShowClanInfo(clans->clan);
        engine::RunSeconds(0.5f);
        ClanInfoController::instance()->CloseInfo(false);
        panel->AnimateMainPanel(false);
        engine::RunSeconds(2);
    });

    // Each level has a chat of its own, in which most players wish for nothing.
    auto listeners = GlobalEvent->Tick.Count();
    auto chat = engine::Instantiate(std::string(GameConst::MENU_RESOURCE_PATH) + GameConst::Menu_InGameChatMenu);
    ASSERT_TRUE(chat);
    // Two frames let the chat start up and register what it needs. After Destroy another frame
    // passes before counting, so that it can sign off. The number of Tick listeners then has to be
    // the old one.
    engine::RunFrames(2);
    engine::Destroy(chat);
    engine::RunFrames(1);
    EXPECT_EQ(GlobalEvent->Tick.Count(), listeners);
}

// The whole game with the stand-in server and those who live there.
class PlayedClanTest : public ScreensTest {
protected:
    // The backend takes its time from the engine, so waiting periods on the server pass as quickly
    // as the game's own time does in a test. The inhabitants are settled first, because ClanLife
    // is built on the same players.
    PlayedClanTest() {
        world = std::make_unique<backend::Backend>(
            backend::Backend::Options{folder + "/backend", [] { return engine::Time->WallTime(); }});
        StartServer([this](const backend::HttpQuestion& question) { return world->Answer(question); });
        backend::Settle(world->Players(), Read("/backend/inhabitants.json"));
        life = std::make_unique<backend::ClanLife>(world->Players(), Read("/backend/clans.json"));
    }
    static gs::data::Dictionary Read(const char* path) {
        return gs::data::JSON::Parse(*engine::Files->Read(SourceDir(path))).AsDictionary();
    }
    // Brings the game up to the world with its services pointed at the local server. The
    // environment has to be set before the scene loads, so that the services start with these
    // addresses.
    void Play() {
        engine::Time->SetStepped(true);
        auto environment = CreateLocalhostConfig();
        environment->HasCompanion = false;
        environment->GSAddress = Url() + "/gs/";
        environment->ChatAddress = Url() + "/chat/";
        environment->AnalyticsAddress = "";
        ServiceManager::SetEnvironment(environment);
        GameConfig::instance().CalendarConfig->Enabled = false;
        LocalConfig::instance()->SkipFTUE = true;
        ASSERT_TRUE(engine::LoadScene("GameMain"));
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }, 30));
        // Live events begin later.
        PlayerState::SetMaxLevelCompleted(5);
        EnterWorld();
        ASSERT_TRUE(ReadUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
    }
    // Lets the inhabitants take a step before each look at the condition. With a condition that is
    // always false it simply lets the given time pass with them alive. Returns whether the
    // condition came true in time.
    bool Live(const std::function<bool()>& condition, float seconds) {
        return engine::RunUntil(
            [&] {
                life->Step();
                return condition();
            },
            seconds);
    }
    std::unique_ptr<backend::Backend> world;
    // Declared after world and so destroyed before it, since it was built on the players that
    // world owns.
    std::unique_ptr<backend::ClanLife> life;
};

TEST_F(PlayedClanTest, TheHedgehogsTakeThePlayerInAndHelp) {
    Play();
    Live([] { return false; }, 3);
    Take("play_1_world");
    auto panel = StatusMenu::instance()->SocialPanel;
    ASSERT_TRUE(panel->ClanButton->ActiveInTree());
    panel->ClanButton->Find<engine::Button>()->Press();
    Live([] { return false; }, 1);
    Take("no_clan");
    Press(GameConst::Menu_StatusBanner, "Find");
    Live([] { return false; }, 2);
    Take("play_2_find");
    // Somebody who doesn't wait for the text.
    auto tutorials = [] {
        for (auto& menu : MenuManager->GetMenuStack())
            if (menu.MenuObject->Find<FTUETalkingPanel>())
                return CGUtil::FindChildRecursive(menu.MenuObject, "Scrim")->Find<engine::Button>()->Press();
    };
    // The condition is asked again and again, and each time it taps the card that is open, if
    // there is one. Pressing ends the walk through the menus at once, because it may change the
    // very list being walked.
    Live(
        [&] {
            tutorials();
            return PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_PackTutorial_1);
        },
        20);
    Live([] { return false; }, 2);
    Take("play_3_taught");
    EXPECT_FALSE(TutorialManager::IsPlayingTutorial()) << "each card turns its page once";
    auto rows = engine::FindComponents<ClanListElement>();
    ASSERT_EQ(rows.size(), 5) << "the sixth clan isn't open";
    EXPECT_EQ(rows[0]->NameLabel->Label->Text(), "The Hedgehogs");
    rows[0]->ClanPressed();
    Live([] { return false; }, 1);
    Take("play_4_info");
    // By mouse, since the list below it shuts off the buttons around the world.
    for (auto& button : ClanInfoController::instance()->Object().FindAllBelow<engine::Button>())
        if (button->Object().Name() == "Join") {
            auto camera = button->Object().FindAbove<engine::Canvas>()->SeenBy();
            auto place = camera->WorldToScreen(button->Object().Position());
            engine::Input->Play("click " + std::to_string(int(place.x)) + " " + std::to_string(int(place.y)));
        }
    ASSERT_TRUE(Live([] { return IsOpen(GameConst::Menu_PackJoinedPopup); }, 5));
    Live([] { return false; }, 1);
    Take("clan_joined");
    Press(GameConst::Menu_PackJoinedPopup, "Chat");
    auto& history = ServiceManager::ChatService().History;
    // The player's own lines come back into the history, too, so the sender has to be compared
    // before a line counts as a greeting.
    auto hasComeFromOthers = [&](ChatType type) {
        return std::ranges::any_of(history, [&](auto& line) {
            return line.Type == type && line.SenderId != ServiceManager::QuboClient().ClientId();
        });
    };
    EXPECT_TRUE(Live([&] { return hasComeFromOthers(ChatType::Text); }, 60)) << "somebody says hello";
    Live(
        [&] {
            tutorials();
            return false;
        },
        2);
    Take("play_5_hello");
    auto chat = panel->ChatPanel->FindBelow<ClanChatController>();
    ASSERT_TRUE(chat);
    chat->RequestButtonPressed();
    // Both orders are given before the wish is made, so the wish and the acceptance of the gift
    // have to get through although something of them is lost.
    for (const char* answer : {"gift.request", "gift.accept"}) world->Command(std::string("lose ") + answer);
    chat->GiftItemRequestedAtIndex(0);
    auto& gifts = ServiceManager::ClanGiftingService();
    EXPECT_TRUE(Live([&] { return gifts.PendingGift() != nullptr; }, 90)) << "the wish is granted, whatever gets lost";
    Live([] { return false; }, 1);
    Take("play_6_helped");
    // After a wish the next one has to wait 10800 seconds, which is three hours. The clock counts
    // milliseconds and is divided by 1000 for the comparison. The 90 seconds that the help may
    // have taken fit into the tolerance of 100.
    EXPECT_FALSE(gifts.CanRequestGift());
    // Somebody may take up to 90 seconds to grant it.
    EXPECT_NEAR(gifts.NextRequestTime(), engine::Time->WallTime() / 1000 + 10800, 100);
    // The next level's screen brings it, once.
    int rockets = RedeemableItem::Create("ROCKET", 1)->Balance();
    panel->AnimateMainPanel(false);
    Live([] { return false; }, 2);
    Press(GameConst::Menu_StatusBanner, "Play");
    EXPECT_TRUE(Live([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    EXPECT_EQ(RedeemableItem::Create("ROCKET", 1)->Balance(), rockets + 1);
    EXPECT_FALSE(gifts.PendingGift());
    Live([] { return false; }, 1);
    Press(GameConst::Menu_PregameMenu, "Play");
    ASSERT_TRUE(Live([] { return GameManager->State() == GameState::BOARD && InGameMenuController::instance(); }, 60));
    Live([] { return false; }, 8);
    auto level = Ref(InGameMenuController::instance());
    EXPECT_TRUE(level->ChatButton->Object().ActiveInTree());
    // The chat is closed. A line lights the badge, and is there afterwards.
    auto inGame = ClanChatController::InGame();
    ASSERT_TRUE(inGame);
    EXPECT_TRUE(inGame->IsHidden());
    // Switched off by hand, so that if it is lit below, the new line has lit it.
    CGUtil::SetActive(level->ChatNoticeBadge, false);
    std::size_t lines = history.size();
    ServiceManager::ChatService().Send("Here I come!");
    EXPECT_TRUE(Live([&] { return history.size() > lines; }, 10));
    EXPECT_TRUE(level->ChatNoticeBadge->Active());
    Take("play_7_level");
    // The lesson about a chosen booster lies over half of the button.
    TutorialManager::instance()->PlayTutorial("SingleBreaker-2", true, false);
    EXPECT_FALSE(level->ChatButton->Object().Active());
    Tutorials::EndCurrentTutorial();
    EXPECT_TRUE(level->ChatButton->Object().Active());
    // A move is still under way, and the board comes to rest beneath the chat.
    BoardUtil::BoardModel()->SetMyState(BoardModel::BoardState::SHIFTING);
    level->ChatButtonPressed();
    Live([] { return false; }, 1);
    // Coming to rest normally allows swaps again. Here the chat lies over the board, so they have
    // to stay shut until it closes.
    BoardUtil::BoardModel()->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
    EXPECT_FALSE(inGame->IsHidden() || level->ChatNoticeBadge->Active() || SwapController::CanSwap());
    Take("play_8_level_chat");
    Live([] { return false; }, 1);
    engine::Input->Play("key escape");
    Live([] { return false; }, 1);
    EXPECT_TRUE(inGame->IsHidden() && SwapController::CanSwap());
    EXPECT_FALSE(IsOpen(GameConst::Menu_SettingsInGameMenu)) << "the level isn't paused";
    // Another one ends while the chat can still be seen.
    level->ChatButtonPressed();
    // Closed in the same moment in which it was opened, so the board goes through a whole move
    // while the chat is still leaving. That must not leave the swaps shut.
    inGame->CloseInGameChat();
    BoardUtil::BoardModel()->SetMyState(BoardModel::BoardState::SHIFTING);
    BoardUtil::BoardModel()->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
    EXPECT_TRUE(SwapController::CanSwap());
    // During a move somebody asks, and somebody else helps.
    CGUtil::SetActive(level->ChatRequestBox, false);
    // The box for a wish waits until the move is over. Request and answer share the id "granted"
    // and both arrive before that, so there is nothing left to show when the board rests.
    BoardUtil::BoardModel()->SetMyState(BoardModel::BoardState::SHIFTING);
    for (auto type : {ChatType::RequestGift, ChatType::ReceiveGift})
        ServiceManager::ChatService().ChatMessageReceivedEvent.Invoke(
            {type, "granted", "oskar", "", engine::Time->WallTime(), "", "ROCKET:1"});
    BoardUtil::BoardModel()->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
    EXPECT_FALSE(level->ChatRequestBox->Active()) << "nobody is called to what is done";
    // Others ask, too. The box beside the board lets the player help at once.
    EXPECT_TRUE(Live([&] { return level->ChatItemSendButton->Object().ActiveInTree(); }, 400));
    Live([] { return false; }, 0.6f);
    Take("play_9_level_wish");
    level->SendClanItemPressed();
    EXPECT_TRUE(Live([&] { return history.back().Type == ChatType::ReceiveGift; }, 5));
    // Looks for "hank" so that both "Thank" and "thank" are found.
    EXPECT_TRUE(Live([&] { return history.back().Body.find("hank") != std::string::npos; }, 20)) << history.back().Body;
    // All of that leaves with the board.
    level->AnimateMainView(false);
    Live([] { return false; }, 1);
    for (auto& button : {level->ChatButton, level->ChatItemSendButton})
        EXPECT_GT(level->MainCanvas->SeenBy()->WorldToScreen(button->Object().Position()).x, engine::Screen->Width());
    // Whoever is thrown out while he writes has no chat any longer.
    level->ChatButtonPressed();
    auto clan = ServiceManager::ClanService().MyClan();
    auto leader =
        std::ranges::find_if(clan->ClanPlayers, [](auto& each) { return each.second->Rank == ClanRank::Leader; });
    (*backend::Operation::Find("clan.kick"))(
        *world->Players().Find(leader->first),
        gs::data::Data::Obj("id", clan->UniqueID, "player", ServiceManager::QuboClient().ClientId()));
    EXPECT_TRUE(Live([&] { return inGame->IsHidden(); }, 20));
    EXPECT_FALSE(level->ChatButton->Object().Active());
}

// Plays the clan service against the living server: asking twice, being let in, being removed,
// founding a clan and deciding about a guest. Some steps are carried out on the server on behalf
// of other players, so the game has to learn of them by itself.
TEST_F(PlayedClanTest, WhoAsksIsLetInAndWhoFoundsIsNotAlone) {
    Play();
    auto& clans = ServiceManager::ClanService();
    std::vector<std::shared_ptr<ClanModel>> found;
    clans.Search("summit", std::nullopt, false, [&](const ClanSearchResult& result) { found = result.clans; });
    Live([&] { return !found.empty(); }, 5);
    ASSERT_EQ(found.size(), 1);
    int refusals = 0;
    for (int i = 0; i < 2; i++) {
        clans.Join(*found[0], [&](const ClanPlayerResult& result) { refusals += bool(result.error); });
        // The inhabitants stand still here, so nobody can answer the request before it is seen as
        // asked.
        EXPECT_TRUE(engine::RunUntil([&] { return clans.HasAsked(*found[0]); }, 2));
        Live([] { return false; }, 1);
    }
    EXPECT_EQ(refusals, 0) << "who asks twice has asked";
    // Somebody there answers within ten seconds.
    EXPECT_TRUE(Live([&] { return clans.MyClan() != nullptr; }, 20));
    Live([] { return false; }, 2);
    // The player only sits in the chat. One member goes, and then the leader removes the player.
    auto members = clans.MyClan()->ClanPlayers;
    // leader and other point into members, which is a copy. They stay valid when the clan changes
    // in the steps below.
    auto leader = std::ranges::find_if(members, [](auto& member) { return member.second->Rank == ClanRank::Leader; });
    ASSERT_TRUE(leader != members.end());
    auto isOther = [](auto& member) {
        return member.second->Rank != ClanRank::Leader && member.first != ServiceManager::QuboClient().ClientId();
    };
    auto other = std::ranges::find_if(members, isOther);
    ASSERT_TRUE(other != members.end());
    // Meanwhile the game has nothing else to ask the server.
    Live([] { return false; }, 12);
    (*backend::Operation::Find("clan.leave"))(*world->Players().Find(other->first),
                                              gs::data::Data::Obj("id", clans.MyClan()->UniqueID));
    EXPECT_TRUE(Live([&] { return !clans.MyClan()->ClanPlayers.contains(other->first); }, 10));
    (*backend::Operation::Find("clan.kick"))(
        *world->Players().Find(leader->first),
        gs::data::Data::Obj("id", clans.MyClan()->UniqueID, "player", ServiceManager::QuboClient().ClientId()));
    EXPECT_TRUE(Live([&] { return !clans.MyClan(); }, 20));
    clans.Create(ClanModel(ClanModel::TEMP_ID, "Newcomers"), {});
    // Play has set the highest completed level to 5, and the new clan has to know it almost at
    // once.
    EXPECT_TRUE(Live([&] { return clans.MyClanPlayer() && clans.MyClanPlayer()->MaxLevel == 5; }, 1))
        << "all see how far its founder is";
    EXPECT_TRUE(Live([&] { return clans.MyClan()->ClanPlayers.size() > 2; }, 120));
    auto guest = std::ranges::find_if(clans.MyClan()->ClanPlayers, isOther)->first;
    clans.KickPlayer(guest, {});
    EXPECT_TRUE(Live([&] { return !clans.MyClan()->ClanPlayers.contains(guest); }, 5));
    // Runs the full sixty seconds when all goes well, as it waits for something that must not
    // happen.
    EXPECT_FALSE(Live([&] { return clans.MyClan()->ClanPlayers.contains(guest); }, 60)) << "who had to go stays away";
    auto& history = ServiceManager::ChatService().History;
    EXPECT_TRUE(Live([&] { return !history.empty() && history.back().Type == ChatType::Text; }, 30));
    // A copy is changed, so the service's own model keeps the old permission. The wait below then
    // ends only when the change has really come back.
    auto closed = *clans.MyClan();
    closed.JoinPermissions = ClanJoinPermission::Protected;
    clans.Change(closed, {});
    EXPECT_TRUE(Live([&] { return clans.MyClan()->JoinPermissions == closed.JoinPermissions; }, 5));
    // The chat tells at once that somebody asks again. Nothing else has come from the server since.
    for (auto decide : {&IClanService::DeclinePlayer, &IClanService::AcceptPlayer}) {
        (*backend::Operation::Find("clan.join"))(*world->Players().Find(guest),
                                                 gs::data::Data::Obj("id", clans.MyClan()->UniqueID));
        // The decision follows the guest's request without a frame in between. It becomes true
        // only if no error comes back. Declining comes first, because after being accepted the
        // guest would be a member and couldn't ask again.
        bool isDone = false;
        (clans.*decide)(guest, [&](const ClanPlayerResult& result) { isDone = !result.error; });
        ASSERT_TRUE(Live([&] { return isDone; }, 5));
    }
}

// Whoever looks the clan up while waiting for its answer knows it with the old request.
TEST_F(PlayedClanTest, WhoWasRefusedCanAskAgain) {
    Play();
    auto& clans = ServiceManager::ClanService();
    std::shared_ptr<ClanModel> clan;
    // Clears the old result first, so the wait can't end on the clan from the search before. Time
    // passes without the inhabitants in this whole test, so none of them can answer the request
    // before the test declines it itself.
    auto find = [&] {
        clan = nullptr;
        clans.Search("summit", std::nullopt, false, [&](const ClanSearchResult& result) { clan = result.clans.at(0); });
        return engine::RunUntil([&] { return clan != nullptr; }, 5);
    };
    ASSERT_TRUE(find());
    clans.Join(*clan, {});
    ASSERT_TRUE(engine::RunUntil([&] { return clans.HasAsked(*clan); }, 5));
    // Fetches the clan again while the request is open, so the model handed to the second Join was
    // made at that time. The service has to go by the later refusal and not by this older picture.
    ASSERT_TRUE(find());
    auto leads = [](auto& each) { return each.second->Rank == ClanRank::Leader; };
    (*backend::Operation::Find("clan.decline"))(
        *world->Players().Find(std::ranges::find_if(clan->ClanPlayers, leads)->first),
        gs::data::Data::Obj("id", clan->UniqueID, "player", ServiceManager::QuboClient().ClientId()));
    ASSERT_TRUE(engine::RunUntil([&] { return !clans.HasAsked(*clan); }, 60));
    clans.Join(*clan, {});
    EXPECT_TRUE(engine::RunUntil([&] { return clans.HasAsked(*clan); }, 10));
}
}
