#include "board/model/haptic_feedback_helper.h"

std::optional<engine::HapticStyle> HapticFeedbackHelper::GetStyle(HapticFeedbackLevel level) {
    switch (level) {
    case HapticFeedbackLevel::Light: return engine::HapticStyle::Light;
    case HapticFeedbackLevel::Medium: return engine::HapticStyle::Medium;
    case HapticFeedbackLevel::Heavy: return engine::HapticStyle::Heavy;
    default: return {};
    }
}
