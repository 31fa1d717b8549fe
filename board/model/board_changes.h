#pragma once
#include "engine/base/global.h"
#include <cstdint>

// Grows with every change, on any board, of what matches there or can be moved: a piece comes, goes or takes another
// colour, or something closes its cell. So a copy of a board knows whether it still holds.
inline constinit engine::Global<std::uint64_t> BoardChanges;
inline void CountBoardChange() { ++*BoardChanges; }
