#pragma once
#include "gs/data/msgpack/registry.h"

namespace gs::data::msgpack {

// Adds the builders for Arrays, lists, dictionaries and enumerations. Dictionaries are written sorted by key, and
// enumerations as their numbers.
void AddContainerBuilders(TemplateRegistry& registry);
}
