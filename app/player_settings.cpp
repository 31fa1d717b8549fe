/*
 * Stores the player's switches in the player's state and passes them on to haptics, camera tilt,
 * the board and sound. The state alone lasts, so RefreshSettings has to pass everything on again
 * when it is replaced.
 */
#include "app/player_settings.h"
#include "app/haptic_feedback.h"
#include "app/input_controller.h"
#include "app/player_state.h"
#include "app/sound_manager.h"
#include "board/rules/core/board_model.h"
#include "board/rules/scene/board_util.h"
#include "core/constants/state_keys.h"
#include "engine/platform/device.h"

// Off on anything but a mobile device, whatever is stored.
bool PlayerState::UseVibration() { return engine::Device->IsMobile && GetBool(GameConst::PLAYER_VIBRATION, true); }
void PlayerState::SetUseVibration(bool use) {
    SetValue(GameConst::PLAYER_VIBRATION, use);
    HapticFeedback::SetEnabled(use);
}

bool PlayerState::UseHints() { return GetBool(GameConst::PLAYER_HINTS, true); }
void PlayerState::SetUseHints(bool use) {
    SetValue(GameConst::PLAYER_HINTS, use);
    auto* board = BoardUtil::BoardModel();
    // Without a board there is nobody to tell, and the stored value is enough.
    if (!board) return;
    if (use)
        board->EnableHintSystem();
    else
        board->DisableHintSystem();
}

// Reading also sets the input controller, which RefreshSettings relies on.
bool PlayerState::UseTilt() {
    bool use = engine::Device->IsMobile && GetBool(GameConst::PLAYER_TILT, true);
    InputController::SetUseTilt(use);
    return use;
}
void PlayerState::SetUseTilt(bool use) {
    SetValue(GameConst::PLAYER_TILT, use);
    InputController::SetUseTilt(use);
}

void PlayerState::RefreshSettings() {
    // Called for its effect on the input controller; the result isn't needed.
    UseTilt();
    HapticFeedback::SetEnabled(UseVibration());
    AudioManager::MuteMusic(SoundManager::MusicMuted());
    AudioManager::MuteSFX(SoundManager::SFXMuted());
}
