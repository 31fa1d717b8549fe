/*
 * Runs the settings menu with its three tabs, of which one is open at a time. OnEnabled fills the
 * switches from SoundManager and PlayerState, listens to two services and opens the first page;
 * OnDisabled stops listening. The handlers bound in Describe write straight to those stores, so
 * the menu keeps no copy of a setting. _currentTab, _iconsLoaded and _isClosing hold back repeated
 * work. The entries that LoadIcons makes call back into OnIconPressed, which stores the choice and
 * moves the portrait.
 */
#include "hud/settings/settings_menu_controller.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/player_icon_config.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/player/player_animals.h"
#include "app/player/player_names.h"
#include "app/player/player_settings.h"
#include "app/player/story_progress.h"
#include "app/store/inventory_cosmetics.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/constants/story_words.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/text.h"
#include "engine/animation/animator.h"
#include "engine/platform/device.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/toggle.h"
#include "hud/settings/profile_icon_select_controller.h"
#include "hud/settings/switches.h"
#include "services/analytics.h"
#include "services/device_manager.h"
#include "services/notification_service.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/social_service.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/text_fixer.h"

static const Register<SettingsMenuController> registered("SettingsMenuController");
static constinit Global<Ref<SettingsMenuController>> latest;

Ref<SettingsMenuController> SettingsMenuController::instance() { return *latest; }

void SettingsMenuController::Describe(Fields& fields) {
    BaseMenuController::Describe(fields);
    ENGINE_FIELDS(TitleText, ClientInfoLabel, VersionInfoLabel, NameField, BabyNameField, BabyNameParent, Portrait,
                  IconScrollView, IconScrollPanel, IconPrefab, ColorBlind1EnableButton, ColorBlind1DisableButton,
                  ColorBlind2EnableButton, ColorBlind2DisableButton, HelpButton, PrivacyButton, TwitterButton,
                  YoutubeButton, InstagramButton);
    fields("SettingsIcon", Settings.Icon);
    fields("SettingsPressed", Settings.Pressed);
    fields("SettingsTabShadowTop", Settings.ShadowTop);
    fields("SettingsTabShadowBot", Settings.ShadowBot);
    fields("SettingsPanel", Settings.Panel);
    fields("SettingsToggle", Settings.Toggle);
    fields("ProfileIcon", Profile.Icon);
    fields("ProfilePressed", Profile.Pressed);
    fields("ProfileTabShadowTop", Profile.ShadowTop);
    fields("ProfileTabShadowBot", Profile.ShadowBot);
    fields("ProfilePanel", Profile.Panel);
    fields("ProfileToggle", Profile.Toggle);
    fields("ColorBlindIcon", ColorBlind.Icon);
    fields("ColorBlindPressed", ColorBlind.Pressed);
    fields("ColorBlindPanel", ColorBlind.Panel);
    fields("ColorBlindToggle", ColorBlind.Toggle);
    fields("SoundToggle", _soundToggle);
    fields("MusicToggle", _musicToggle);
    fields("VibrationToggle", _vibrationToggle);
    fields("HintToggle", _hintToggle);
    fields("TiltToggle", _tiltToggle);
    fields("NotesDisabledIcon", _notesDisabledIcon);
    fields("TabPressed", &SettingsMenuController::TabPressed);
    fields("OnMusicPressed", &SettingsMenuController::OnMusicPressed);
    fields("OnSFXPressed", &SettingsMenuController::OnSFXPressed);
    fields("OnVibPressed", &SettingsMenuController::OnVibPressed);
    fields("OnHintsPressed", &SettingsMenuController::OnHintsPressed);
    fields("OnTiltPressed", &SettingsMenuController::OnTiltPressed);
    fields("NotificationsPressed", &SettingsMenuController::NotificationsPressed);
    fields("OnSupportPressed", &SettingsMenuController::OnSupportPressed);
    fields("PrivacyPolicyPressed", &SettingsMenuController::PrivacyPolicyPressed);
    fields("TwitterPagePressed", &SettingsMenuController::TwitterPagePressed);
    fields("YoutubePagePressed", &SettingsMenuController::YoutubePagePressed);
    fields("InstagramPagePressed", &SettingsMenuController::InstagramPagePressed);
    fields("NameInputUpdatePressed", &SettingsMenuController::NameInputUpdatePressed);
    fields("BabyNameInputUpdatePressed", &SettingsMenuController::BabyNameInputUpdatePressed);
    fields("LoadNewName", &SettingsMenuController::LoadNewName);
    fields("EnableColorBlind", &SettingsMenuController::EnableColorBlind);
    fields("Close", &SettingsMenuController::OnClosePressed);
}

// ---------------------------------------------------------------------- Its life

void SettingsMenuController::OnCreated() { *latest = this; }

// What is registered here has to be unregistered in OnDisabled with the same method. The hint
// switch isn't among the others below because RefreshLayout sets it.
void SettingsMenuController::OnEnabled() {
    RefreshLayout();
    ServiceManager::SocialService().SocialConnectionUpdatedEvent.Register(this, &SettingsMenuController::RefreshLayout);
    ServiceManager::NotificationService().RegistrationReceivedEvent.Register(
        this, &SettingsMenuController::ShowNotifications);
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    ShowOn(_soundToggle, !SoundManager::SFXMuted());
    ShowOn(_musicToggle, !SoundManager::MusicMuted());
    ShowOn(_vibrationToggle, PlayerState::UseVibration());
    ShowOn(_tiltToggle, PlayerState::UseTilt());
    // A desktop has neither.
    for (auto& toggle : {_vibrationToggle, _tiltToggle})
        if (toggle) toggle->SetInteractable(engine::Device->IsMobile);
    ShowNotifications();
    // _currentTab starts as None, so the first time this lays out the page. If the menu is enabled
    // again on another tab it goes back to this one, and on the same tab TabPressed returns at
    // once.
    TabPressed(int(SettingsTabs::Settings));
}
void SettingsMenuController::OnDisabled() {
    ServiceManager::SocialService().SocialConnectionUpdatedEvent.UnRegister(this,
                                                                            &SettingsMenuController::RefreshLayout);
    ServiceManager::NotificationService().RegistrationReceivedEvent.UnRegister(
        this, &SettingsMenuController::ShowNotifications);
}
void SettingsMenuController::OnDestroyed() {
    BaseMenuController::OnDestroyed();
    if (NameField) engine::CancelTweens(&NameField->Object());
}

// Runs when the menu is enabled and again whenever the social connection changes, as the client id
// may differ then. It only sets what is visible and can be repeated at will.
void SettingsMenuController::RefreshLayout() {
    auto show = [](const Ref<engine::Label>& label, const std::string& text) {
        CGUtil::SetActive(label, !text.empty());
        if (!text.empty()) CGUtil::SetText(label, text);
    };
    auto id = ServiceManager::SocialService().ClientId();
    // Without an id the whole label goes. Otherwise the localized text would stand there with a
    // hole in it.
    show(ClientInfoLabel, id.empty() ? "" : Localizer::Key("settings_id", {id}));
    show(VersionInfoLabel, DeviceManager::GetClientVersion());
    ShowOn(_hintToggle, PlayerState::UseHints());
    auto& config = GameConfig::instance();
    auto& links = *config.SocialLinksConfig;
    CGUtil::SetActive(HelpButton, !config.SupportUrl.empty());
    CGUtil::SetActive(PrivacyButton, !config.PrivacyPolicyUrl.empty());
    CGUtil::SetActive(TwitterButton, !links.Twitter.empty());
    CGUtil::SetActive(YoutubeButton, !links.YouTube.empty());
    CGUtil::SetActive(InstagramButton, !links.Instagram.empty());
}

void SettingsMenuController::OnClosePressed() {
    // A second press during the outro would chain the actions and pop the menu again. The flag
    // isn't set back, so a menu object closes once.
    if (std::exchange(_isClosing, true)) return;
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_SettingsMenu, "close");
    auto& machine = GameManager->ActionFSM;
    // The three steps are gathered first and handed over together by PushChain: the resources,
    // then the rest of the HUD, then the state of the world.
    machine->Chain(std::make_shared<ActionShowResourcesHUD>(true));
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::ALL));
    machine->Chain(std::make_shared<ActionSetGameState>(GameState::WORLD));
    machine->PushChain();
    if (MainAnimator) MainAnimator->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}

// ---------------------------------------------------------------------- Tabs

void SettingsMenuController::TabPressed(int tab) {
    // The number comes from the button and follows the order of SettingsTabs: 1 is Settings, 2
    // Profile, 3 ColorBlind. A press on the open tab does nothing, so its page isn't built anew.
    auto pressed = SettingsTabs(tab);
    if (pressed == _currentTab) return;
    _currentTab = pressed;
    // First all tabs go to the look of a closed one, then the pressed one is opened. That way
    // nobody has to know which tab was open before.
    ResetTabs();
    auto open = [&](Tab& opened, std::string_view title) {
        CGUtil::SetActive(opened.Icon, false);
        CGUtil::SetActive(opened.Pressed, true);
        CGUtil::SetActive(opened.Panel, true);
        // An alpha of 0 makes the button's own image invisible, so that the pressed look stands
        // alone. ResetTabs gives it an opaque tint again.
        if (opened.Toggle) opened.Toggle->SetTint({1, 1, 1, 0});
        FixedText(TitleText, Localizer::Key(title));
    };
    if (pressed == SettingsTabs::Settings) {
        open(Settings, "settings_title");
        // ResetTabs has left the lower shadow of Settings off and that of Profile on. With
        // Settings open both are on; with the other tabs it stays as ResetTabs left it.
        if (!Settings.ShadowBot || !Profile.ShadowBot) return;
        Settings.ShadowBot->SetActive(true);
        Profile.ShadowBot->SetActive(true);
    } else if (pressed == SettingsTabs::Profile) {
        open(Profile, "settings_profile");
        // The baby's name has a place here only once the task of the hatching egg is complete.
        CGUtil::SetActive(BabyNameParent, StoryUtil::IsTaskComplete(GameConst::CH10_HATCH_EGG_TASK));
        // The names are read again each time the page opens, but the icons are made a single time.
        LoadNewName();
        LoadIcons();
    } else if (pressed == SettingsTabs::ColorBlind) {
        open(ColorBlind, "settings_colorBlind");
        ShowColorMode(PlayerState::ColorBlindMode());
    }
}

// Brings the three tabs to the closed look: page off, icon on, pressed look off. It doesn't touch
// _currentTab, which TabPressed has already set.
void SettingsMenuController::ResetTabs() {
    constexpr Color behind{0.8f, 0.666f, 0.474f, 1};
    for (Tab* tab : {&Settings, &Profile, &ColorBlind}) {
        CGUtil::SetActive(tab->Panel, false);
        CGUtil::SetActive(tab->Icon, true);
        CGUtil::SetActive(tab->Pressed, false);
        if (tab->Toggle) tab->Toggle->SetTint(behind);
    }
    // ColorBlind has no shadows bound in Describe. The four of the other two are set together or,
    // if one is missing, left alone.
    if (!Settings.ShadowBot || !Settings.ShadowTop || !Profile.ShadowBot || !Profile.ShadowTop) return;
    Settings.ShadowBot->SetActive(false);
    Settings.ShadowTop->SetActive(false);
    Profile.ShadowTop->SetActive(false);
    Profile.ShadowBot->SetActive(true);
}

// ---------------------------------------------------------------------- What is on and off

static void TellSetting(std::string_view kind, bool value) {
    ServiceManager::Analytics().AppConfig(kind, value ? "True" : "False");
}

// The makers hear whether music and sounds are muted.
void SettingsMenuController::OnMusicPressed(bool on) {
    SoundManager::SetMusicMuted(!on);
    // Switching music off gives on = false: it is muted and "True" is sent. Vibration goes the
    // other way, where "True" means that it is on.
    TellSetting("game_music", !on);
}
void SettingsMenuController::OnSFXPressed(bool on) {
    SoundManager::SetSFXMuted(!on);
    TellSetting("game_sound", !on);
}
void SettingsMenuController::OnVibPressed(bool on) {
    PlayerState::SetUseVibration(on);
    TellSetting("vibration", on);
}
// Hints and tilt are stored without telling analytics.
void SettingsMenuController::OnHintsPressed(bool on) { PlayerState::SetUseHints(on); }
void SettingsMenuController::OnTiltPressed(bool on) { PlayerState::SetUseTilt(on); }

// This comes from a button without a value of its own, so it turns round what the service says
// now. The icon stands for disabled notifications and therefore gets the opposite of the new
// state.
void SettingsMenuController::NotificationsPressed() {
    auto& notices = ServiceManager::NotificationService();
    bool on = !notices.NotificationsEnabled();
    notices.SetNotificationsEnabled(on);
    TellSetting("game_push_notifications", on);
    CGUtil::SetActive(_notesDisabledIcon, !on);
}
// Reads the state from the service instead of taking it as given, because a registration may
// arrive while the menu is open.
void SettingsMenuController::ShowNotifications() {
    CGUtil::SetActive(_notesDisabledIcon, !ServiceManager::NotificationService().NotificationsEnabled());
}

// ---------------------------------------------------------------------- Pages outside of the game

static bool IsOnline() {
    // This isn't a mere question: without a network it also puts up a warning. Ask it once for
    // each press, and last, when nothing else can stop the action.
    if (DeviceManager::IsDeviceConnectedToNetwork()) return true;
    MenuManager->ShowWarning(Localizer::Key("popup_error_title"), Localizer::Key("popup_no_connection_desc"));
    return false;
}
// The address is checked first, so that an empty one passes without a warning about the network.
static void OpenPage(const std::string& address) {
    if (!address.empty() && IsOnline()) CGUtil::OpenUrl(address);
}

void SettingsMenuController::OnSupportPressed() {
    // A press without a network ends here and isn't counted as a click on support.
    if (!IsOnline()) return;
    ServiceManager::Analytics().AppPopupClicked("SocialPanel", "SupportButton");
    ServiceManager::QuboClient().SupportLink();
}
// The addresses are read from the config at the press. RefreshLayout hides the buttons whose
// address is empty, and OpenPage checks it once more.
void SettingsMenuController::PrivacyPolicyPressed() { OpenPage(GameConfig::instance().PrivacyPolicyUrl); }
void SettingsMenuController::TwitterPagePressed() { OpenPage(GameConfig::instance().SocialLinksConfig->Twitter); }
void SettingsMenuController::YoutubePagePressed() { OpenPage(GameConfig::instance().SocialLinksConfig->YouTube); }
void SettingsMenuController::InstagramPagePressed() { OpenPage(GameConfig::instance().SocialLinksConfig->Instagram); }

// ---------------------------------------------------------------------- Who the player is

void SettingsMenuController::NameInputUpdatePressed() { MenuManager->PushMenu(GameConst::Menu_NameEnterMenu, true); }
void SettingsMenuController::BabyNameInputUpdatePressed() {
    MenuManager->PushMenu(GameConst::Menu_BabyNameEnterMenu, true);
}
// Also bound in Describe, so it can be called from outside as well as by the profile tab.
void SettingsMenuController::LoadNewName() {
    FixedText(NameField, PlayerState::GetPlayerName());
    FixedText(BabyNameField, PlayerState::GetBabyName());
}

void SettingsMenuController::LoadIcons() {
    constexpr int iconsInRow = 6;
    constexpr float iconHeight = 90;
    // The exchange stands first and so sets the flag even if one of the references is missing.
    // After the first call the list isn't built again, and icons unlocked later don't appear in
    // this menu object.
    if (std::exchange(_iconsLoaded, true) || !IconScrollView || !IconScrollPanel || !IconPrefab) return;
    // Clears what the panel already holds, so that the entries in _icons are the ones the player
    // sees.
    for (auto& child : CGUtil::GetChildren(&IconScrollPanel->Object())) engine::Destroy(child);
    const PlayerIconData* current = InventoryManager::GetCurrentPlayerIcon();
    for (const PlayerIconData* icon : InventoryManager::GetIcons(false)) {
        // Whom the story brings later it doesn't give away here, unless a reward has done so.
        auto* animal = AnimalConfig::Find(icon->Name);
        // An icon whose name is no animal's counts as met, as does an animal from chapter 1 or
        // before.
        bool isMet = !animal || animal->UnlockChapter <= 1 || PlayerState::IsAnimalUnlocked(icon->Name);
        // An unmet animal still gets its entry if its icon is the current one or has been unlocked
        // by itself. Otherwise the player's own choice could be missing from the list.
        if (!isMet && icon != current && !InventoryManager::IsIconUnlocked(icon->ID)) continue;
        auto entry = engine::Instantiate(IconPrefab, &IconScrollPanel->Object())->Find<ProfileIconSelectController>();
        if (!entry) continue;
        // What isn't available was left out above, so no entry is made locked and a press on each
        // of them reaches OnIconPressed.
        entry->Init(*icon, false, current && current->ID == icon->ID, this);
        _icons.push_back(entry);
    }
    // Rounds up, so that a last row that isn't full has room: 13 icons give (13 + 5) / 6 = 3 rows
    // and a height of 270, 12 give 2 rows and 180, and none give 0.
    int rows = (int(_icons.size()) + iconsInRow - 1) / iconsInRow;
    IconScrollPanel->SetSize({IconScrollPanel->Size().x, float(rows) * iconHeight});
    IconScrollView->SetVerticalPosition(1);
    ShowPortrait();
}
// Asks the inventory for the icon, so a new choice has to be stored there first. With no current
// icon the old picture stays.
void SettingsMenuController::ShowPortrait() {
    const PlayerIconData* current = InventoryManager::GetCurrentPlayerIcon();
    if (Portrait && current) Portrait->SetPicture(current->Icon);
}

void SettingsMenuController::OnIconPressed(int iconId) {
    constexpr float hop = 0.25f;
    Ref<SceneObject> from;
    // One pass moves the mark and remembers the entry that was pressed. If the id isn't in the
    // list, the icon is still stored below, but the portrait doesn't hop.
    for (auto& icon : _icons) {
        if (!icon) continue;
        icon->SetSelected(icon->IconId() == iconId);
        if (icon->IconId() == iconId) from = &icon->Object();
    }
    InventoryManager::SetPlayerIcon(iconId);
    ShowPortrait();
    if (!Portrait || !from) return;
    // It hops over from where it was chosen.
    Ref<SceneObject> portrait(Portrait->Object());
    // A second choice within the 0.25 seconds would otherwise have the old tweens pull at the
    // portrait together with the new ones.
    engine::CancelTweens(portrait);
    portrait->SetPosition(from->Position());
    portrait->SetLocalScale(0.5f);
    // The way ends at local zero and at scale 1, so the portrait's place of rest has to be the
    // origin of its parent. Move its parent to place it elsewhere.
    engine::MoveLocal(portrait, {}, hop).With(Ease::OutQuad);
    engine::Scale(portrait, 1, hop).With(Ease::OutBack);
}

// ---------------------------------------------------------------------- Colours

void SettingsMenuController::ShowColorMode(int mode) {
    // Each of the two modes has a pair of buttons of which one shows. Mode 1 shows Disable for the
    // first and Enable for the second; mode 0 shows Enable for both.
    CGUtil::SetActive(ColorBlind1EnableButton, mode != 1);
    CGUtil::SetActive(ColorBlind1DisableButton, mode == 1);
    CGUtil::SetActive(ColorBlind2EnableButton, mode != 2);
    CGUtil::SetActive(ColorBlind2DisableButton, mode == 2);
}
// There is one number for both modes, so enabling 2 also ends 1, and the Disable buttons need 0.
// It is stored before InitColorBlind, which isn't handed the mode.
void SettingsMenuController::EnableColorBlind(int mode) {
    PlayerState::SetColorBlindMode(mode);
    GameManager->InitColorBlind();
    ShowColorMode(mode);
}
