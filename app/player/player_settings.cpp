/*
 * Stores the player's switches in the state and passes them on to the parts of the game that act
 * on them. The setters for vibration, hints and tilt write first and then tell the part concerned.
 * RefreshSettings passes stored values on again without writing any.
 */
#include "app/player/player_settings.h"
#include "app/player/player_state.h"
#include "board/level/board_util.h"
#include "board/rules/board_model.h"
#include "core/constants/state_keys.h"
#include "engine/platform/device.h"
#include "services/audio_manager.h"
#include "services/haptic_feedback.h"
#include "services/input_controller.h"
#include "services/sound_manager.h"

bool PlayerState::UseVibration() { return engine::Device->IsMobile && GetBool(GameConst::PLAYER_VIBRATION, true); }
void PlayerState::SetUseVibration(bool use) {
    SetValue(GameConst::PLAYER_VIBRATION, use);
    HapticFeedback::SetEnabled(use);
}

bool PlayerState::UseHints() { return GetBool(GameConst::PLAYER_HINTS, true); }
void PlayerState::SetUseHints(bool use) {
    SetValue(GameConst::PLAYER_HINTS, use);
    auto* board = BoardUtil::BoardModel();
    // Without a board there is nothing to switch now, but the choice is already stored.
    if (!board) return;
    if (use)
        board->EnableHintSystem();
    else
        board->DisableHintSystem();
}

bool PlayerState::UseTilt() {
    // Reading also brings the controller in line, so InputController::Now must exist even for a
    // mere question.
    bool use = engine::Device->IsMobile && GetBool(GameConst::PLAYER_TILT, true);
    InputController::Now->UseTilt = use;
    return use;
}
void PlayerState::SetUseTilt(bool use) {
    SetValue(GameConst::PLAYER_TILT, use);
    InputController::Now->UseTilt = use;
}

static constexpr auto colorBlindKey = "ColorBlindMode";
int PlayerState::ColorBlindMode() { return GetInt(colorBlindKey); }
void PlayerState::SetColorBlindMode(int mode) { SetValue(colorBlindKey, mode); }

void PlayerState::RefreshSettings() {
    // Called for what it does to the controller; the result isn't needed.
    UseTilt();
    HapticFeedback::SetEnabled(UseVibration());
    AudioManager::MuteMusic(SoundManager::MusicMuted());
    AudioManager::MuteSFX(SoundManager::SFXMuted());
}
