#include "ui/progress_bar.h"
#include "app/game/game_manager.h"
#include "core/constants/menus.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/base/clock.h"
#include "engine/render/text/label.h"
#include "services/asset_manager.h"
#include "services/assets/precache_manager.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/transition_steps.h"

static const Register<ProgressBar> registered("ProgressBar");
static constinit Global<Ref<ProgressBar>> latest;

// Seconds between two refreshes, and before a retry: the network may need a moment.
static constexpr float UpdateRate = 1 / 30.f, TryAgainDelay = 3;

Ref<ProgressBar> ProgressBar::instance() { return *latest; }

void ProgressBar::Describe(Fields& fields) { ENGINE_FIELDS(Canvas, LoadingText); }

void ProgressBar::OnCreated() {
    *latest = this;
    CGUtil::SetActive(Canvas, false);
    auto& assets = ServiceManager::AssetManager();
    assets.BusyEvent.Register(this, &ProgressBar::OnBusy);
    assets.IdleEvent.Register(this, &ProgressBar::OnIdle);
    assets.ErrorEvent.Register(this, &ProgressBar::OnError);
}
void ProgressBar::OnDestroyed() {
    auto& assets = ServiceManager::AssetManager();
    assets.BusyEvent.UnRegister(this, &ProgressBar::OnBusy);
    assets.IdleEvent.UnRegister(this, &ProgressBar::OnIdle);
    assets.ErrorEvent.UnRegister(this, &ProgressBar::OnError);
    // Whoever leaves before the next try, such as for another profile, would never load anything again.
    assets.ClearErrorState();
}

void ProgressBar::ForceOn() {
    auto bar = instance();
    if (!bar) return;
    bar->_threshold = -1;
    bar->SetText({});
}

// ---------------------------------------------------------------------- How far it is

void ProgressBar::OnBusy() {
    if (!*Enabled) return;
    BusyTime = engine::Time->RealTime();
    CallIn(UpdateRate, &ProgressBar::Refresh);
}
void ProgressBar::OnIdle() {
    _threshold = DEFAULT_THRESHOLD;
    CancelCalls(&ProgressBar::Refresh);
    SetText(Localizer::Percent(0));
    CGUtil::SetActive(Canvas, false);
}

void ProgressBar::Refresh() {
    auto& assets = ServiceManager::AssetManager();
    if (!assets.IsBusy()) {
        _currentProgress = 0;
        return OnIdle();
    }
    if (!Canvas) return;
    bool takesLong = engine::Time->RealTime() - BusyTime > _threshold;
    if (_threshold < 0 || takesLong || assets.HasActiveDownload()) ShowProgress();
    CallIn(UpdateRate, &ProgressBar::Refresh);
}

void ProgressBar::ShowProgress() {
    Canvas->SetActive(true);
    auto& assets = ServiceManager::AssetManager();
    auto* ahead = assets.PCManager();
    bool isCaching = ahead && ahead->IsCaching();
    // Each load adds what it has done.
    _currentProgress = std::clamp(isCaching ? ahead->Progress() : assets.Progress(), 0.f, 1.f);
    bool hasNumber = isCaching || _threshold > 0;
    SetText(hasNumber ? Localizer::Percent(int(_currentProgress * 100)) : "");
}
void ProgressBar::SetText(const std::string& text) {
    CGUtil::SetText(LoadingText, text + "\n" + Localizer::Key("loading"));
}

// ---------------------------------------------------------------------- What can't be loaded

void ProgressBar::OnError() {
    engine::CancelTweens(&Object());
    // A screen that blocks everything has the player's attention.
    if (GameManager->State() == GameState::WARNING) return OnTryAgain();
    // So has a message whose button may end the level.
    if (MenuManager->GetMenu(GameConst::Menu_WarningPopupNM)) return AwaitAnswer();
    auto title = Localizer::Key("download_error_title"), message = Localizer::Key("download_error");
    constexpr auto buttons = WarningController::ButtonCategories::TryOrReset;
    auto again = CGUtil::SafeAction(this, [this] { OnTryAgain(); });
    auto reset = CGUtil::SafeAction(this, [this] { OnReset(); });
    CallIn(1, &ProgressBar::AwaitAnswer);
    if (GameManager->Initialized()) return MenuManager->ShowWarningNM(title, message, buttons, again, reset);
    // The machines that show menus come with the end of the start-up.
    auto menu = MenuManager->PushMenu(GameConst::Menu_WarningPopupNM, true);
    if (auto controller = menu ? menu->Find<WarningController>() : nullptr)
        controller->Show(title, message, buttons, again, reset);
    else
        OnTryAgain();
}

// Another message may take the question's place, and its buttons know nothing of the load.
void ProgressBar::AwaitAnswer() {
    if (!ServiceManager::AssetManager().InErrorState()) return;
    if (MenuManager->GetMenu(GameConst::Menu_WarningPopupNM)) return CallIn(1, &ProgressBar::AwaitAnswer);
    OnTryAgain();
}

void ProgressBar::OnTryAgain() {
    CancelCalls(&ProgressBar::AwaitAnswer);
    engine::After(&Object(), TryAgainDelay, [] { ServiceManager::AssetManager().ClearErrorState(); });
}
void ProgressBar::OnReset() {
    auto& assets = ServiceManager::AssetManager();
    assets.UnloadAll();
    assets.ClearErrorState();
    assets.SetStrictBusyMode(false);
    ReturnToSplash();
}
