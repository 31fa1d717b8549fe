#pragma once
#include "ui/base_menu_controller.h"

class ProfileIconSelectController;
namespace engine {
class Image;
class Label;
class ScrollView;
class Toggle;
class UIRect;
}

// The settings that the world's HUD opens, on three pages: what is on and off, who the player is, and colours for
// players who see some of them badly. A green switch means that something is on.
class SettingsMenuController : public BaseMenuController {
public:
    enum class SettingsTabs { None, Settings, Profile, ColorBlind };

    // The menu that was made last.
    static Ref<SettingsMenuController> instance();

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    void TabPressed(int tab);

    // Gives the world back to the player.
    void OnClosePressed();

    // ---------------------------------------------------------------- What is on and off
    void OnMusicPressed(bool on);
    void OnSFXPressed(bool on);
    void OnVibPressed(bool on);
    void OnHintsPressed(bool on);
    void OnTiltPressed(bool on);
    void NotificationsPressed();

    // Pages outside of the game.
    void OnSupportPressed();
    void PrivacyPolicyPressed();
    void TwitterPagePressed();
    void YoutubePagePressed();
    void InstagramPagePressed();

    // ---------------------------------------------------------------- Who the player is
    void NameInputUpdatePressed();
    void BabyNameInputUpdatePressed();

    // Another menu has changed a name.
    void LoadNewName();

    void OnIconPressed(int iconId);

    // ---------------------------------------------------------------- Colours
    // 1 and 2 as GameManager->InitColorBlind knows them, and 0 for none.
    void EnableColorBlind(int mode);

    Ref<engine::Label> TitleText, ClientInfoLabel, VersionInfoLabel, NameField, BabyNameField;

    // What belongs to a tab: its button with two looks and shadows, and its page.
    struct Tab {
        Ref<SceneObject> Icon, Pressed, ShadowTop, ShadowBot, Panel;
        Ref<engine::Image> Toggle;
    };
    Tab Settings, Profile, ColorBlind;

    Ref<SceneObject> BabyNameParent;

    // The icon that the player has chosen, in large.
    Ref<engine::Image> Portrait;

    Ref<engine::ScrollView> IconScrollView;
    Ref<engine::UIRect> IconScrollPanel;
    std::shared_ptr<Template> IconPrefab;
    Ref<SceneObject> ColorBlind1EnableButton, ColorBlind1DisableButton, ColorBlind2EnableButton,
        ColorBlind2DisableButton;

    // Each shows only where the game has such a page.
    Ref<SceneObject> HelpButton, PrivacyButton, TwitterButton, YoutubeButton, InstagramButton;

private:
    void RefreshLayout();
    void ShowNotifications();
    void ResetTabs();
    void ShowColorMode(int mode);
    void LoadIcons();
    void ShowPortrait();

    Ref<engine::Toggle> _soundToggle, _musicToggle, _vibrationToggle, _hintToggle, _tiltToggle;
    Ref<SceneObject> _notesDisabledIcon;
    SettingsTabs _currentTab = SettingsTabs::None;
    bool _iconsLoaded = false, _isClosing = false;
    std::vector<Ref<ProfileIconSelectController>> _icons;
};
