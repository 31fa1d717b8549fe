#pragma once
#include "engine/base/routine.h"
#include <string_view>

namespace engine {

// Reads a template or a scene before it is needed: in each frame one of the templates that it names, itself or through
// others. Whoever loads it afterwards finds them there, as long as the answer is held.
std::shared_ptr<Pending> ReadAhead(std::string_view path);
}
