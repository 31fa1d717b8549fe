#pragma once
#include "engine/base/enum.h"
#include "engine/platform/services.h"
#include <optional>

class BlockModel;

ENGINE_ENUM(HapticFeedbackLevel, None, Light, Medium, Heavy)

// How strongly the device taps for what happens on the board.
namespace HapticFeedbackHelper {

HapticFeedbackLevel GetHapticFeedbackLevel(const BlockModel& piece);

// Answers none for None.
std::optional<engine::HapticStyle> GetStyle(HapticFeedbackLevel level);
}
