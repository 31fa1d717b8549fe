/*
 * Drives the settings menu inside a running game: it opens the menu from the status menu, changes
 * sound, hints, portrait and colour filter, and checks what the menu shows and what is still set
 * after a restart. Two fixtures get the same helpers from one template; the one on ScreensTest
 * also hands named screens to Take. Begin has to come first, since Open goes through the
 * StatusMenu instance that Begin waits for. MeetAll decides how many portraits the profile tab
 * lists.
 */
#include "app/config/animals/animal_config.h"
#include "app/config/animals/player_icon_config.h"
#include "app/player/player_animals.h"
#include "app/player/player_names.h"
#include "app/player/player_settings.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/reward_kinds.h"
#include "core/text/script_localization.h"
#include "engine/render/material.h"
#include "engine/ui/toggle.h"
#include "engine/ui/ui_rect.h"
#include "hud/settings/profile_icon_select_controller.h"
#include "hud/settings/settings_menu_controller.h"
#include "hud/status_menu.h"
#include "services/sound_manager.h"
#include "tests/support/fifty_visits.h"
#include "tests/support/screens_test.h"

namespace {

template <class Base> class SettingsTestWith : public Base {
protected:
    void Begin() {
        // Base is a template parameter, so its member is found here through Base:: and not by its
        // plain name.
        Base::ReachWorld();
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
    }
    static Ref<SettingsMenuController> Open() {
        StatusMenu::instance()->SettingsPressed();
        // The menu gets time to open before its instance is read.
        engine::RunSeconds(1.5f);
        return SettingsMenuController::instance();
    }
    static void MeetAll() {
        for (auto& animal : AnimalConfig::instance()->AnimalList) PlayerState::UnlockAnimal(animal.Name);
    }
};
using SettingsTest = SettingsTestWith<GameTest>;
using SettingsLookTest = SettingsTestWith<ScreensTest>;
using Tabs = SettingsMenuController::SettingsTabs;

TEST_F(SettingsLookTest, LookTheSameOnEachPhoneAndInBothLanguages) {
    Begin();
    MeetAll();
    PlayerState::SetPlayerName("Theodora");
    struct {
        const char *language, *settings, *profile, *colors, *colorsOn;
    } texts[] = {{"English", "Sound", "Your name", "Switch on", "Switch off"},
                 {"German", "Töne", "Dein Name", "Einschalten", "Ausschalten"}};
    for (auto& [language, settings, profile, colors, colorsOn] : texts) {
        ScriptLocalization::SetCurrentLanguage(language);
        auto menu = Open();
        // Builds names such as "settings_English" or "colors_on_German", so the two languages
        // don't share a name.
        auto take = [&, language = language](Tabs tab, const std::string& name, const char* text) {
            menu->TabPressed(int(tab));
            engine::RunSeconds(0.3f);
            Take(name + "_" + language, text);
        };
        take(Tabs::Settings, "settings", settings);
        take(Tabs::Profile, "profile", profile);
        take(Tabs::ColorBlind, "colors", colors);
        // The same tab is taken twice because its button changes from "Switch on" to "Switch off".
        // The filter goes off again below, or the German round would begin with the wrong text.
        menu->EnableColorBlind(1);
        take(Tabs::ColorBlind, "colors_on", colorsOn);
        menu->EnableColorBlind(0);
        menu->OnClosePressed();
        engine::RunSeconds(2);
    }
}

TEST_F(SettingsTest, PortraitsGiveNobodyAwayWhoComesLater) {
    Begin();
    // Makers may have added some.
    PlayerIconConfig::instance()->IconList.resize(14);
    constexpr int monkey = 7;
    // Without MeetAll four portraits are on offer; redeeming this one makes the fifth.
    PlayerIconItem(monkey).Redeem(false);
    auto menu = Open();
    menu->TabPressed(int(Tabs::Profile));
    EXPECT_EQ(menu->Object().FindAllBelow<ProfileIconSelectController>().size(), 5u) << "four, and one that was won";
}

TEST_F(SettingsTest, SurviveARestart) {
    Begin();
    MeetAll();
    // Makers may have added some.
    PlayerIconConfig::instance()->IconList.resize(14);
    auto menu = Open();
    menu->OnMusicPressed(false);
    menu->OnHintsPressed(false);
    menu->TabPressed(int(Tabs::Profile));
    auto icons = menu->Object().FindAllBelow<ProfileIconSelectController>();
    ASSERT_EQ(icons.size(), 14u);
    // Fourteen portraits fill three rows: 12 + 354 + 40 makes a height of 406.
    EXPECT_EQ(menu->IconScrollPanel->Size().y, 12 + 3 * 118 + 2 * 20) << "rows of five, four and five";
    icons[4]->OnPress();
    menu->TabPressed(int(Tabs::ColorBlind));
    Press(GameConst::Menu_SettingsMenu, "On");
    EXPECT_TRUE(engine::GlobalValues->Keyword("COLOR_BLIND_PROTANOPIA"));

    engine::App->Run({.Headless = true, .Frames = 0});
    // From here on the values must come from what was stored. The old menu and icon pointers
    // belong to the run before, so both are fetched again below.
    BeginAnew();
    Begin();
    EXPECT_TRUE(engine::GlobalValues->Keyword("COLOR_BLIND_PROTANOPIA"));
    EXPECT_TRUE(SoundManager::MusicMuted());
    EXPECT_FALSE(SoundManager::SFXMuted());
    menu = Open();
    auto isOn = [&](const char* row) {
        return menu->Settings.Panel->Child("Switches/" + std::string(row) + "/Switch")->Find<engine::Toggle>()->On();
    };
    EXPECT_FALSE(isOn("Music") || isOn("Hints"));
    EXPECT_TRUE(isOn("Sound"));
    // Going back to the profile tab must not build its portraits a second time, which would double
    // the count checked below.
    menu->TabPressed(int(Tabs::Profile));
    menu->TabPressed(int(Tabs::Settings));
    menu->TabPressed(int(Tabs::Profile));
    icons = menu->Object().FindAllBelow<ProfileIconSelectController>();
    ASSERT_EQ(icons.size(), PlayerIconConfig::instance()->IconList.size()) << "made once";
    for (std::size_t i = 0; i < icons.size(); i++) EXPECT_EQ(icons[i]->SelectedPanel->Active(), i == 4) << i;
    // Going from one filter to another and then to none must leave neither keyword set.
    menu->EnableColorBlind(2);
    menu->EnableColorBlind(0);
    for (auto* filter : {"COLOR_BLIND_PROTANOPIA", "COLOR_BLIND_DEUTERANOPIA"})
        EXPECT_FALSE(engine::GlobalValues->Keyword(filter));
}

TEST_F(SettingsTest, FiftyVisitsLeaveNothingBehind) {
    Begin();
    RepeatFiftyTimes([] {
        auto menu = Open();
        for (auto tab : {Tabs::Profile, Tabs::ColorBlind, Tabs::Settings}) menu->TabPressed(int(tab));
        menu->OnClosePressed();
        engine::RunSeconds(2);
    });
}

TEST_F(SettingsLookTest, ABoardInOtherColours) {
    Begin();
    PlayerState::SetMaxLevelCompleted(5);
    PlayNextLevel();
    ASSERT_TRUE(Reach(GameState::BOARD));
    // The board has to be at rest: for mode 0 the two frames are compared for equality, and a
    // piece still moving would make them differ.
    engine::RunSeconds(6);
    for (int mode : {0, 1, 2}) {
        auto before = engine::CaptureFrame()->ReadPixels();
        // InitColorBlind takes no mode, so the mode is stored before it is called. Each frame is
        // compared with that of the mode before: 0 changes nothing, 1 differs from 0, and 2
        // differs from 1.
        PlayerState::SetColorBlindMode(mode);
        GameManager->InitColorBlind();
        EXPECT_EQ(engine::CaptureFrame()->ReadPixels() != before, mode > 0) << mode;
        Take("board_colors_" + std::to_string(mode));
    }
}
}
