#pragma once
#include "core/events/callback_event.h"

// The events of the board, of its pieces and of the level in play. None of their listeners can stop a turn halfway: one
// that fails is logged, and the others still hear.

template <class... Args> using BoardEvent = Steady<OzmEvent<Args...>>;

// For the pieces, which come and go in large numbers.
template <class... Args> using PieceEvent = Steady<OzmEventPooled<Args...>>;
