/*
 * Lowers the frame rate on mobile devices from 60 to 30 once the input has been idle for more than
 * IdleLimit.
 */
#include "app/game/idle_watcher.h"
#include "engine/platform/device.h"
#include "engine/render/screen.h"
#include "services/input_controller.h"

static const Register<IdleWatcher> registered("IdleWatcher");

void IdleWatcher::OnLateUpdate() {
    if (!engine::Device->IsMobile) return;
    // The display's own rate would decide otherwise.
    engine::Screen->SetVerticalSync(false);
    int rate = InputController::Now->IdleTime > IdleLimit ? 30 : 60;
    // The exchange returns the former rate, so the screen is told only of changes.
    if (std::exchange(TargetFPS, rate) != rate) engine::Screen->SetFrameRate(rate);
}
