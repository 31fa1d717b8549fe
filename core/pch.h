#pragma once
// What nearly every file of the game includes, compiled once per library.
#include "cmake/pch.h"
#include "core/engine.h"
#include "core/events/event.h"
#include "core/flow/fsm.h"
#include "core/log/log.h"
