#pragma once
#include "gs/data/value.h"

// The player has played on two devices that didn't know of each other, and only one of the two states can go on.
namespace PlayerState {

// Whether that is the device's own one: the state that is further on is kept. When something is lost that the player would
// miss, the world tells of it once it is reached. Letters that have paid only in the other state come back.
bool KeepsOwn(const gs::data::Dictionary& own, const gs::data::Dictionary& stored, const gs::data::Dictionary& common);

// Whether there is a loss to tell of. It is told once.
bool TakeLossNotice();
}
