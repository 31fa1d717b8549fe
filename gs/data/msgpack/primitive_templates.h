#pragma once
#include "gs/data/msgpack/registry.h"

namespace gs::data::msgpack {

// Registers the templates of booleans, all numbers but decimals, characters, texts and dates, and those of vectors of
// them. Integers take the smallest form that holds them, characters are written as their 16-bit code, and dates as ISO
// text with their zone. Nil is read as zero.
void RegisterPrimitives(TemplateRegistry& registry);
}
