/*
 * Runs the quest menu with its daily and feat tabs, and the small notice about a quest that
 * appears over the world. The menu opens on the daily tab, either directly or under a tutorial
 * that locks the tabs; Open then hides the panels and has one loader rebuild its list from the
 * services. Closing gives the world its HUD and state back, and the main task button closes first
 * and then starts a level. Notices wait their turn in a routine that shares one global reference
 * to the notice on screen, and one that is interrupted early queues itself again.
 */
#include "progression/journal/quest_menu.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "app/player/player_tutorials.h"
#include "app/store/redeemable_item.h"
#include "board/screens/board_steps.h"
#include "core/constants/sfx_names.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "progression/feat_chain.h"
#include "progression/journal/quest_rows.h"
#include "progression/quest_tracker.h"
#include "services/achievement_service.h"
#include "services/analytics.h"
#include "services/daily_quest_manager.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/text_fixer.h"
#include "ui/tutorials.h"

static const Register<QuestMenuController> menu("QuestMenuController");
static const Register<QuestPopupController> popup("QuestPopupController");

using Item = ForegroundManipulator::MoveableTutorialItem;

void QuestMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainAnim, CloseButton, TitleLabel, NoDailiesPanel, NoDailiesResetLabel);
    // Both tabs use the same struct, so its fields are listed twice under separate names:
    // Highlight, for example, is HighlightTab1 for Daily and HighlightTab2 for Feat.
    fields("DailyTab", Daily.Tab);
    fields("DailyIcon", Daily.Icon);
    fields("DailyTabShadowBottom", Daily.Shadow);
    fields("HighlightTab1", Daily.Highlight);
    fields("DailyArrow", Daily.Arrow);
    fields("DailyPanel", Daily.Panel);
    fields("DailyEntryPrefab", Daily.EntryPrefab);
    fields("DailyScrollView", Daily.ScrollView);
    fields("DailyScrollPanel", Daily.ScrollPanel);
    fields("FeatTab", Feat.Tab);
    fields("FeatIcon", Feat.Icon);
    fields("FeatTabShadowTop", Feat.Shadow);
    fields("HighlightTab2", Feat.Highlight);
    fields("FeatArrow", Feat.Arrow);
    fields("FeatPanel", Feat.Panel);
    fields("FeatEntryPrefab", Feat.EntryPrefab);
    fields("FeatScrollView", Feat.ScrollView);
    fields("FeatScrollPanel", Feat.ScrollPanel);
    fields("TabPressed", &QuestMenuController::TabPressed);
    fields("ClosePressed", &QuestMenuController::ClosePressed);
    fields("MainTaskPressed", &QuestMenuController::MainTaskPressed);
}

// TabPressed skips the tab that is already current, so the direct way relies on _currentTab not
// being Daily yet.
void QuestMenuController::OnStart() {
    bool isKnown = PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_DailyIntro_4, "daily");
    if (isKnown || !Tutorials::instance())
        TabPressed(int(TabType::Daily));
    else
        Explain();
}
// Tick is registered only when the daily list turns out empty, and TutorialCompleted only by
// Explain, yet both are taken off here whichever way the menu went. Otherwise the events could
// still call a destroyed menu.
void QuestMenuController::OnDestroyed() {
    GlobalEvent->Tick.UnRegister(this, &QuestMenuController::ResetDailyTicker);
    GlobalEvent->TutorialCompleted.UnRegister(this, &QuestMenuController::TutorialCompleted);
}

// ---------------------------------------------------------------------- The first time

void QuestMenuController::Explain() {
    auto tutorials = Tutorials::instance();
    // The tutorial lifts items of this menu to the foreground, so the menu's own manipulator is
    // put in place before anything is played or moved.
    tutorials->MyForegroundManipulator = Object().Find<ForegroundManipulator>();
    tutorials->PlayTutorial(GameConst::TUTORIAL_DailyIntro_2, true, false);
    // Nobody is held by an explanation that isn't there.
    if (!Tutorials::IsPlayingTutorial()) return Open(TabType::Daily);
    ResourcesHUD::ShowAll(false);
    // From here on TabPressed ignores presses, which is why the daily tab is opened through Open
    // below.
    _tutorialPlaying = true;
    CGUtil::SetActive(CloseButton, false);
    CGUtil::SetActive(Daily.Arrow, true);
    if (Daily.ScrollView) Daily.ScrollView->SetEnabled(false);
    tutorials->ForceMoveItemToForeground(Item::QuestDailyIcon);
    GlobalEvent->TutorialCompleted.Register(this, &QuestMenuController::TutorialCompleted);
    Open(TabType::Daily);
}

void QuestMenuController::TutorialCompleted(const std::string& tutName) {
    constexpr Color bright{1, 1, 1, 1}, pale{1, 1, 1, 0.5f};
    // Looks for the name anywhere within tutName, so a longer name that contains it counts as
    // well.
    auto isOver = [&](const char* name) { return tutName.find(name) != tutName.npos; };
    if (isOver(GameConst::TUTORIAL_DailyIntro_2)) {
        CGUtil::SetActive(Daily.Arrow, false);
        ServiceManager::Analytics().TutorialStep("DailyFeats-3");
        CGUtil::SetActive(Feat.Arrow, true);
        // The feat icon lights up although its tab stays closed. The next step sets it back to
        // pale, the tint that UpdateTabs gives to a closed tab.
        if (Feat.Icon) Feat.Icon->SetTint(bright);
        if (auto tutorials = Tutorials::instance()) tutorials->ForceMoveItemToForeground(Item::QuestFeatIcon);
    } else if (isOver(GameConst::TUTORIAL_DailyIntro_3)) {
        ServiceManager::Analytics().TutorialStep("DailyFeats-4");
        ResourcesHUD::ShowAll(false);
        if (Feat.Icon) Feat.Icon->SetTint(pale);
        CGUtil::SetActive(Feat.Arrow, false);
    }
}

// ---------------------------------------------------------------------- Tabs

void QuestMenuController::TabPressed(int tab) {
    if (TabType(tab) != _currentTab && TitleLabel && !_tutorialPlaying) Open(TabType(tab));
}

// _currentTab has to be set first, because UpdateTabs reads it. All panels are hidden here, and
// the loader shows its own again through Clear. With None, everything stays hidden.
void QuestMenuController::Open(TabType tab) {
    _currentTab = tab;
    UpdateTabs();
    CGUtil::SetActive(Daily.Panel, false);
    CGUtil::SetActive(Feat.Panel, false);
    CGUtil::SetActive(NoDailiesPanel, false);
    if (tab == TabType::None) return;
    bool isDaily = tab == TabType::Daily;
    FixedText(TitleLabel, Localizer::Key(isDaily ? "adventure_dailies" : "feats_title"));
    if (isDaily)
        LoadDailyEntries();
    else
        LoadFeatEntries();
}

void QuestMenuController::UpdateTabs() {
    // The open tab's tint has an alpha of 0, so its own picture vanishes and the shadow and
    // highlight mark it instead. Icons only change from full to half alpha.
    constexpr Color behind{0.698f, 0.572f, 0.423f, 1}, chosen{1, 1, 1, 0}, bright{1, 1, 1, 1}, pale{1, 1, 1, 0.5f};
    for (auto* tab : {&Daily, &Feat}) {
        bool isOpen = _currentTab == (tab == &Daily ? TabType::Daily : TabType::Feats);
        if (tab->Tab) tab->Tab->SetTint(isOpen ? chosen : behind);
        if (tab->Icon) tab->Icon->SetTint(isOpen ? bright : pale);
        CGUtil::SetActive(tab->Shadow, isOpen);
        CGUtil::SetActive(tab->Highlight, isOpen);
    }
}

// ---------------------------------------------------------------------- Lists

// The list's object, or none where the screen has no such list.
Ref<SceneObject> QuestMenuController::Clear(QuestTab& tab) {
    // Checked before anything is touched: if one part is missing, the old rows stay, the panel
    // remains hidden and the loader gives up.
    if (!tab.Panel || !tab.ScrollView || !tab.ScrollPanel || !tab.EntryPrefab) return nullptr;
    auto list = Ref(&tab.ScrollPanel->Object());
    for (auto& row : CGUtil::GetChildren(list)) engine::Destroy(row);
    tab.ScrollView->SetVerticalPosition(1);
    tab.Panel->SetActive(true);
    return list;
}

// Sets the height from the number of rows and leaves the width alone: 4 rows make 300, and none
// make 0.
static void SetRows(const Ref<engine::UIRect>& panel, int rows) {
    constexpr float rowHeight = 75;
    panel->SetSize({panel->Size().x, rowHeight * float(rows)});
}

void QuestMenuController::LoadDailyEntries() {
    auto list = Clear(Daily);
    if (!list) return;
    int rows = 0;
    for (auto& tracker : ServiceManager::DailyQuestManager().GetActiveQuests()) {
        // Collected quests get no row and aren't counted, so a day on which all are collected ends
        // in the panel for no dailies.
        if (!tracker || tracker->IsCollected()) continue;
        if (auto row = engine::Instantiate(Daily.EntryPrefab, list)->FindBelow<QuestDailyController>())
            row->Init(tracker, {});
        // Counted even if the prefab has no QuestDailyController, since the new object is in the
        // list anyway.
        rows++;
    }
    SetRows(Daily.ScrollPanel, rows);
    if (rows || !NoDailiesPanel || !NoDailiesResetLabel) return;
    NoDailiesPanel->SetActive(true);
    // Called once by hand, so that the label shows the time left before the first tick arrives.
    ResetDailyTicker();
    GlobalEvent->Tick.Register(this, &QuestMenuController::ResetDailyTicker);
}
void QuestMenuController::ResetDailyTicker() {
    CGUtil::SetText(NoDailiesResetLabel, ServiceManager::DailyQuestManager().GetTimeLeft());
}

void QuestMenuController::LoadFeatEntries() {
    auto list = Clear(Feat);
    if (!list) return;
    int rows = 0;
    for (auto& chain : ServiceManager::Achievement().GetFeats()) {
        // Unlike the daily list, this one leaves out only null entries; whether a feat is
        // collected isn't asked.
        if (!chain) continue;
        if (auto row = engine::Instantiate(Feat.EntryPrefab, list)->FindBelow<QuestFeatController>())
            row->Init(chain, {}, false);
        rows++;
    }
    SetRows(Feat.ScrollPanel, rows);
}

// ---------------------------------------------------------------------- Ways out

void QuestMenuController::ClosePressed() {
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    GameManager->SetHUDState(HUDState::ALL);
    GameManager->SetState(GameState::WORLD);
    ResourcesHUD::ShowAll(true);
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}
void QuestMenuController::MainTaskPressed() {
    SoundManager::PlaySFX(SFXNames::PRE_GAME_MENU_IN);
    // First, since that brings back the buttons around the world.
    ClosePressed();
    GameManager->PushState(std::make_shared<ActionStartLatestLevel>(false));
}

// ---------------------------------------------------------------------- The notice

static constinit Global<Ref<SceneObject>> shownNotice;

void QuestPopupController::Describe(Fields& fields) {
    ENGINE_FIELDS(PopupPanel, QuestIcon, QuestDescription, HoldDuration);
}

static Routine ShowInTurn(std::string desc, std::string icon, std::shared_ptr<QuestTracker> goal) {
    // Nothing here clears shownNotice: the wait relies on the reference testing as empty once the
    // notice is destroyed. No other co_await comes before it is set again, so of several waiting
    // routines one gets through and the rest go on waiting.
    co_await engine::Until([] { return !*shownNotice && ServiceManager::WorldTouch().IsWorldIdle(); });
    // Tested after the wait, which may have lasted long enough for the quest to be collected or
    // for its day to end. A notice without a goal skips this test.
    if (goal && (goal->IsCollected() || !ServiceManager::DailyQuestManager().IsOfToday(*goal))) co_return;
    auto notice = engine::Resources->Load<Template>("Menus/QuestPopup");
    if (!notice) co_return;
    *shownNotice = engine::Instantiate(notice);
    (*shownNotice)->Find<QuestPopupController>()->Init(desc, icon, goal);
}
void QuestPopupController::Show(const std::string& desc, const std::string& icon,
                                const std::shared_ptr<QuestTracker>& goal) {
    // The routine is started on GameManager and not on a notice, since OnUpdate calls Show just
    // before destroying its own object. ShowInTurn takes its arguments by value, because a
    // coroutine keeping references could outlive the strings.
    engine::Start(*GameManager, &ShowInTurn, desc, icon, goal);
}

void QuestPopupController::Init(const std::string& desc, const std::string& icon,
                                const std::shared_ptr<QuestTracker>& goal) {
    if (QuestIcon && !icon.empty()) QuestIcon->SetPicture(RedeemableItem::Sprite(icon));
    FixedText(QuestDescription, desc);
    // Text, icon and goal are kept so that OnUpdate can ask for the same notice again.
    _desc = desc;
    _icon = icon;
    _goal = goal;
    _since = engine::Time->GameTime();
    CallIn(HoldDuration, &QuestPopupController::Hide);
}
void QuestPopupController::OnUpdate() {
    constexpr double reading = 1.5;
    bool isInWay = GameManager->State() != GameState::WORLD || GameManager->HasAction() || Tutorials::HasTutorials();
    // An empty _desc means that Init hasn't run or had no text to show; such a notice isn't taken
    // away early.
    if (_desc.empty() || !isInWay) return;
    // Interrupted after 0.8 seconds, the notice is queued again and later gets its full
    // HoldDuration; after 2 seconds it counts as read and simply goes.
    if (engine::Time->GameTime() - _since < reading) Show(_desc, _icon, _goal);
    engine::Destroy(&Object());
}
// The object is destroyed only once the panel has shrunk, so the next notice waits for the half
// second to pass. Without a panel it goes at once.
void QuestPopupController::Hide() {
    if (!PopupPanel) return engine::Destroy(&Object());
    engine::Scale(&PopupPanel->Object(), 0, 0.5f).With(Ease::InBack).Then(this, [this] { engine::Destroy(&Object()); });
}
