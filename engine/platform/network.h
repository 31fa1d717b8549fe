#pragma once
#include "engine/platform/device.h"

namespace engine {

// Looks whether the device has a network just now. For who speaks with a program on the device itself, its loopback counts.
Reachability FindNetwork(bool isLoopbackEnough);
}
