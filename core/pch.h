#pragma once
// What nearly every file of the game includes, compiled once per library.
#include "cmake/pch.h"
#include "core/engine.h"
#include "core/event.h"
#include "core/fsm.h"
#include "core/log.h"
