/*
 * Rates a piece by how strongly it should tap, and turns that rating into a haptic style of the
 * platform, or into an empty optional.
 */
#include "board/model/haptic_feedback_helper.h"
#include "board/model/block_model.h"

HapticFeedbackLevel HapticFeedbackHelper::GetHapticFeedbackLevel(const BlockModel& piece) {
    // A rainbow taps for each piece that it strikes.
    if (piece.IsRainbow()) return HapticFeedbackLevel::None;
    // Heavy is never chosen here, though GetStyle can translate it.
    return piece.IsPowerUp() ? HapticFeedbackLevel::Medium : HapticFeedbackLevel::Light;
}

std::optional<engine::HapticStyle> HapticFeedbackHelper::GetStyle(HapticFeedbackLevel level) {
    switch (level) {
    case HapticFeedbackLevel::Light: return engine::HapticStyle::Light;
    case HapticFeedbackLevel::Medium: return engine::HapticStyle::Medium;
    case HapticFeedbackLevel::Heavy: return engine::HapticStyle::Heavy;
    default: return {};
    }
}
