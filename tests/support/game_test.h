#pragma once
#include "animals/care/animal_interact_controller.h"
#include "animals/collection/animal_unlock_menu.h"
#include "animals/collection/collection_menu_controller.h"
#include "app/config/events/collection_config.h"
#include "app/config/game_config.h"
#include "app/config/local_config.h"
#include "app/config/world/story_graph.h"
#include "app/flow/first_play_steps.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "app/rewards/login_calendar.h"
#include "board/rules/turn/match_finder.h"
#include "core/constants/menus.h"
#include "core/constants/tutorials.h"
#include "engine/base/clock.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/scene/scenes.h"
#include "engine/ui/controls.h"
#include "services/service_factory.h"
#include "story/dialogue/zk_dialog_box.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/net/web_test.h"
#include "tests/services/client/local_client.h"
#include "tests/support/source_dir.h"
#include "ui/menu_manager.h"

// The whole game without a window, from its first scene on. A test may give it a web server.
class GameTest : public WebTest {
protected:
    // A new player's phone waits a moment for the configuration; a desktop doesn't.
    void Launch(float clientDelay = 0, bool isMobile = false) {
        *MatchFinder::ChecksCopies = true;
        engine::Time->SetStepped(true);
        engine::Device->IsMobile = isMobile;
        client = ServiceFactory::AddPersistentComponent<LocalClient>("GSService");
        client->StartDelay = clientDelay;
        ServiceManager::SetQuboClient(client);
        // These would open after some levels. Their own tests switch them on.
        auto& config = GameConfig::instance();
        config.CalendarConfig->Enabled = false;
        if (!HasEvents) {
            config.ProgressionEvents.SetContent(nullptr);
            config.FirstWinEvents.SetContent(nullptr);
            config.LostLoreEvents.SetContent(nullptr);
            config.WinStreakEvents.SetContent(nullptr);
            config.SlowAndSteadyEvents.SetContent(nullptr);
            config.Events->Collection.Events.clear();
        }
        if (!HasChest) config.SpiritChest.SetContent(nullptr);
        // They would hold the first level. Their own tests switch them on.
        LocalConfig::instance()->SkipFTUE = true;
        ASSERT_TRUE(engine::LoadScene("GameMain"));
    }

    // Has the app ship another text at that place in content/.
    void Ship(const std::string& path, const std::string& text) {
        auto content = folder + "/content";
        if (!std::filesystem::exists(content))
            std::filesystem::copy(SourceDir("/content"), content, std::filesystem::copy_options::recursive);
        engine::Files->SetFolders(content, folder + "/kept", folder + "/temporary");
        engine::Files->Write(content + "/" + path, text);
    }

    // What a finger on a button of an open menu does.
    static void Press(std::string_view menu, std::string_view button) {
        auto open = MenuManager->GetMenu(menu);
        ASSERT_TRUE(open) << menu;
        for (auto& each : open->FindAllBelow<engine::Button>())
            if (each->Object().Name() == button) return each->Press();
        FAIL() << menu << " has no button " << button;
    }

    static bool IsOpen(std::string_view menu) { return bool(MenuManager->GetMenu(menu)); }
    static bool Reach(GameState state, float seconds = 60) {
        return engine::RunUntil([=] { return GameManager->State() == state; }, seconds);
    }

    // Stories lead to animals: to one that was saved, to a bath, to the album. A player in a hurry comes back at once.
    // Answers whether he was there.
    static bool LeavesAnimals() {
        if (auto saved = engine::FindComponent<AnimalUnlockMenu>()) {
            saved->Close();
        } else if (auto album = engine::FindComponent<CollectionMenuController>()) {
            album->HandleClosedPressed();
        } else if (auto visit = AnimalInteractController::instance()) {
            visit->SkipPressed();
        } else if (IsOpen(GameConst::TUTORIAL_RosterButton_1) && GameManager->HUDState() == HUDState::ALL) {
            Press(GameConst::Menu_StatusBanner, "Collection");
        } else {
            return false;
        }
        return true;
    }

    // The same while the player taps away whatever animals say.
    static bool ReadUntil(const std::function<bool()>& condition, float seconds = 60) {
        return engine::RunUntil(
            [&] {
                if (auto box = ZkDialogBox::Find()) box->ContinuePressed();
                LeavesAnimals();
                return condition();
            },
            seconds);
    }

    // From the title into the world, as if the film and the first stories were long past.
    void EnterWorld() {
        int won = PlayerState::MaxLevelCompleted();
        if (PlayerState::FirstPlay()) GameManager->PushState(std::make_shared<ActionFirstRun>());
        PlayerState::SetMaxLevelCompleted(std::max(won, 1));
        for (auto* story : engine::Resources->Load<StoryGraph>("Story/Chapter1")->GetAllStartupNodes())
            story->SetComplete();
        // They say that he is clean.
        PlayerState::CleanAnimal("Lion", {}, true);
        Press(GameConst::Menu_MainMenu, "Play");
        ASSERT_TRUE(Reach(GameState::WORLD));
        PlayerState::SetMaxLevelCompleted(won);
    }

    void ReachWorld() {
        Launch();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        EnterWorld();
    }

    // From the world into the level that comes next.
    void PlayNextLevel() {
        Press(GameConst::Menu_StatusBanner, "Play");
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
        engine::RunSeconds(1);
        Press(GameConst::Menu_PregameMenu, "Play");
    }

    engine::Ref<LocalClient> client;

    // Whether the live events that ship run.
    bool HasEvents = false;

    // Whether the chest in the world does.
    bool HasChest = false;
};
