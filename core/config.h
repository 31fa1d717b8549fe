#pragma once
#include "engine/scene/resources.h"

// Base of the game's configuration records. One that ships as an asset is a .record file; fields that it leaves out have their initial values.
class CorvaneConfig : public engine::Record {};
