#include "app/player/player_tutorials.h"
#include "app/store/inventory_boosters.h"
#include "backend/backend.h"
#include "backend/clan_life.h"
#include "backend/inhabitants.h"
#include "engine/render/text/label.h"
#include "engine/ui/layout.h"
#include "gs/data/json.h"
#include "hud/status_menu.h"
#include "services/environment.h"
#include "services/social/clan_gifting_service.h"
#include "services/social/clan_service.h"
#include "services/social/player_display_data_tracker.h"
#include "social/chat/clan_chat_controller.h"
#include "social/clans/clan_info_controller.h"
#include "social/clans/clan_menu_controller.h"
#include "social/clans/find_clan_controller.h"
#include "social/friends/name_field_detection.h"
#include "social/social_panel_controller.h"
#include "tests/support/fifty_visits.h"
#include "tests/support/screens_test.h"

namespace {

// Clans that a test makes up. It answers what was asked, when it wants.
struct MadeUpClans : IClanService {
    std::shared_ptr<ClanModel> MyClan() override { return clan; }
    std::shared_ptr<ClanPlayerModel> MyClanPlayer() override { return clan ? clan->ClanPlayers["local"] : nullptr; }
    void Search(const std::optional<std::string>& input, const std::optional<std::string>&, bool browse,
                const SearchCallback& callback) override {
        searches.emplace_back(browse ? "*" : *input, callback);
    }
    void Change(const ClanModel& model, const UpdateCallback& callback) override {
        changed.push_back(model);
        changes.push_back(callback);
    }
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
    void Tell(std::shared_ptr<ClanModel> next) {
        clan = std::move(next);
        MyClanUpdatedEvent.Invoke();
    }
    std::shared_ptr<ClanModel> clan;
    std::vector<std::pair<std::string, SearchCallback>> searches;
    std::vector<ClanModel> changed;
    std::vector<UpdateCallback> changes;
    std::vector<std::string> ranks;
    int leaves = 0;
};

struct MadeUpPlayers : IPlayerDisplayDataTracker {
    const PlayerData* PlayerOf(std::string_view id) const override {
        static const char* names[] = {"Tilda", "Oskar", "Juno", "<size=900>x"};
        static std::map<std::string, PlayerData, std::less<>> players;
        if (id.size() != 1 || id[0] < '0' || id[0] > '3') return nullptr;
        auto& player = players[std::string(id)];
        player.PlayerId = id;
        player.DisplayName = player.PlayerName = names[id[0] - '0'];
        player.PlayerIcon = id[0] - '0' + 1;
        return &player;
    }
    std::string GetDisplayName(std::string_view id) const override {
        auto* player = PlayerOf(id);
        return player ? player->DisplayName : "";
    }
};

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

template <class Base> class ClanTestWith : public Base {
protected:
    void Begin() {
        Base::ReachWorld();
        ASSERT_TRUE(engine::RunUntil([] { return GameManager->IsWorldIdle() && StatusMenu::instance(); }, 60));
        for (auto* tutorial : {GameConst::TUTORIAL_PackTutorial_1, GameConst::TUTORIAL_PackTutorialPrivate,
                               GameConst::TUTORIAL_ChatTutorial_1})
            PlayerState::TutorialCompleted(tutorial, true, false);
        PlayerState::SetMaxLevelCompleted(6);
        GameManager->SetHUDState(HUDState::NONE);
        GameManager->SetHUDState(HUDState::ALL);
        engine::RunSeconds(0.5f);
        clans = std::make_shared<MadeUpClans>();
        ServiceManager::SetClanService(clans);
        panel = StatusMenu::instance()->SocialPanel;
        // It listens to the clans from now on.
        panel->Object().SetActive(false);
        panel->Object().SetActive(true);
    }
    void Say(ChatType type, const std::string& sender, const std::string& text, const std::string& id = {},
             gs::data::Value data = {}) {
        auto now = engine::Time->WallTime();
        ServiceManager::ChatService().ChatMessageRecievedEvent.Invoke(
            {type, id, sender, "", now, text, std::move(data)});
    }
    Ref<ClanChatController> Chat() { return panel->ChatPanel->template FindBelow<ClanChatController>(); }

    const DefaultService<IPlayerDisplayDataTracker, MadeUpPlayers> players;
    std::shared_ptr<MadeUpClans> clans;
    Ref<SocialPanelController> panel;
};
using ClanScreensTest = ClanTestWith<ScreensTest>;
using UnseenClanScreensTest = ClanTestWith<GameTest>;

TEST_F(ClanScreensTest, LooksLikeAPlaceForFriends) {
    Begin();
    panel->ClanPressed();
    engine::RunSeconds(1);
    Take("no_clan");
    panel->AnimateMainPanel(false);
    engine::RunSeconds(1);
    clans->Tell(Clan("a", "The Hedgehogs"));
    panel->ClanPressed();
    Say(ChatType::Text, "0", "Level 80 is done, at last!");
    Say(ChatType::Text, "local", "We are right behind you!");
    Say(ChatType::RequestGift, "1", "", "wish", "ROCKET:1");
    Say(ChatType::Text, "2", "Good night, everyone.");
    engine::RunSeconds(1);
    Take("clan_chat");
    auto chat = Chat();
    chat->RequestButtonPressed();
    engine::RunSeconds(0.2f);
    Take("clan_wishes");
    chat->CloseRequestPanel();
    Say(ChatType::ReceiveGift, "0", "", "wish");
    Say(ChatType::JoinRequest, "3", "", "3");
    Say(ChatType::Text, "3", "A line that is so long that it has to go on in the next row, and then even in one more, since there is a lot to tell.");
    engine::RunSeconds(1);
    Take("clan_chat_answers");
    auto page = panel->ChatPanel->FindBelow<ClanMenuController>();
    page->PackPressed();
    engine::RunSeconds(0.5f);
    Take("clan_members");
    chat->InfoButtonPressed();
    engine::RunSeconds(0.5f);
    Take("clan_info");
    auto info = ClanInfoController::instance();
    info->OpenClanSettings();
    engine::RunSeconds(0.5f);
    Take("clan_settings");
    info->CloseClanSettings();
    info->ShowPlayerInfo("1");
    engine::RunSeconds(0.5f);
    Take("clan_member");
    info->CloseInfo(true);
    MenuManager->PushMenu(GameConst::Menu_NoClanMenu, true);
    engine::RunSeconds(0.5f);
    clans->searches.back().second(std::vector{Clan("a", "The Hedgehogs"), Clan("b", "<size=900>x", 3), Clan("c", "Night owls", 2)});
    engine::RunSeconds(0.5f);
    Take("clan_browse");
    auto find = FindClanController::instance();
    find->CreateToggle->Set(true);
    engine::RunSeconds(0.5f);
    Take("clan_create");
}

// The whole game with the stand-in server and those who live there.
class PlayedClanTest : public ScreensTest {
protected:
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
    void Play() {
        engine::Time->SetStepped(true);
        auto environment = CreateLocalhostConfig();
        environment->GSAddress = Url() + "/gs/";
        environment->ChatAddress = Url() + "/chat/";
        environment->AnalyticsAddress = "";
        ServiceManager::SetEnvironment(environment);
        GameConfig::instance().CalendarConfig->Enabled = false;
        LocalConfig::instance()->SkipFTUE = true;
        ASSERT_TRUE(engine::LoadScene("GameMain"));
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }, 30));
        // Live events would open their menus first.
        auto& config = GameConfig::instance();
        config.CalendarConfig->Enabled = false;
        config.ProgressionEvents.SetContent(nullptr);
        config.FirstWinEvents.SetContent(nullptr);
        config.LostLoreEvents.SetContent(nullptr);
        config.WinStreakEvents.SetContent(nullptr);
        config.SlowAndSteadyEvents.SetContent(nullptr);
        config.SpiritChest.SetContent(nullptr);
        config.Events->Collection.Events.clear();
        PlayerState::SetMaxLevelCompleted(6);
        EnterWorld();
        if (!ReadUntil([] { return GameManager->IsWorldIdle() && StatusMenu::instance(); }, 60)) {
            for (auto& menu : MenuManager->GetMenuStack()) printf("MENU %s\n", menu.MenuName.c_str());
            Take("play_0_stuck");
            FAIL() << engine::NameOf(GameManager->State());
        }
    }
    bool Live(const std::function<bool()>& condition, float seconds) {
        return engine::RunUntil(
            [&] {
                life->Step();
                return condition();
            },
            seconds);
    }
    std::unique_ptr<backend::Backend> world;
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
    Press(GameConst::Menu_StatusBanner, "Find");
    Live([] { return false; }, 2);
    Take("play_2_find");
}
}
