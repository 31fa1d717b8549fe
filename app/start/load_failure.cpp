/*
 * Answers the asset manager's error event with a question to the player. Watch subscribes Ask,
 * which chooses the way to show the warning by the state of the game and goes straight to TryAgain
 * where it can't or needn't ask. Both answers clear the error state: TryAgain after a delay, Reset
 * at once, after unloading the assets and before the return to the splash.
 */
#include "app/start/load_failure.h"
#include "app/game/game_manager.h"
#include "core/constants/menus.h"
#include "core/text/localizer.h"
#include "engine/base/scheduler.h"
#include "services/asset_manager.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"

// Seconds. The network may need a moment.
static constexpr float TryAgainDelay = 3;

void LoadFailure::Watch() {
    auto& assets = ServiceManager::AssetManager();
    // Taking Ask off first keeps it registered once, however often Watch is called, so that one
    // error brings one question.
    assets.ErrorEvent.UnRegister(&LoadFailure::Ask);
    assets.ErrorEvent.Register(&LoadFailure::Ask);
}

void LoadFailure::Ask() {
    // A screen that blocks everything has the player's attention.
    if (GameManager->State() == GameState::WARNING) return TryAgain();
    auto title = Localizer::Key("download_error_title"), message = Localizer::Key("download_error");
    constexpr auto buttons = WarningController::ButtonCategories::TryOrReset;
    if (GameManager->Initialized())
        return MenuManager->ShowWarningNM(title, message, buttons, &LoadFailure::TryAgain, &LoadFailure::Reset);
    // The machines that show menus come with the end of the start-up.
    auto menu = MenuManager->PushMenu(GameConst::Menu_WarningPopupNM, true);
    // Without a controller nobody could press a button, so the retry starts by itself.
    if (auto controller = menu ? menu->Find<WarningController>() : nullptr)
        controller->Show(title, message, buttons, &LoadFailure::TryAgain, &LoadFailure::Reset);
    else
        TryAgain();
}

void LoadFailure::TryAgain() {
    // The callback captures nothing, so no object has to live until it runs.
    engine::Schedule->Timer(engine::Nobody, TryAgainDelay, -1,
                            [] { ServiceManager::AssetManager().ClearErrorState(); });
}

void LoadFailure::Reset() {
    auto& assets = ServiceManager::AssetManager();
    assets.UnloadAll();
    assets.ClearErrorState();
    assets.SetStrictBusyMode(false);
    GameManager->ReturnToSplash();
}
