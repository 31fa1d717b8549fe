/*
 * Swaps the blocked layout for the unblocked one, once, when UserBlockSeconds have passed since
 * the start; nothing here swaps them back.
 */
#include "ui/waiting_controller.h"
#include "core/util/objects.h"

static const Register<WaitingController> registered("WaitingController");

void WaitingController::Describe(Fields& fields) { ENGINE_FIELDS(UserBlockSeconds, BlockedLayout, UnblockedLayout); }

void WaitingController::OnStart() {
    After(UserBlockSeconds, [this] {
        CGUtil::SetActive(BlockedLayout, false);
        CGUtil::SetActive(UnblockedLayout, true);
    });
}
