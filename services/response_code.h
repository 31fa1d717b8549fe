#pragma once
#include "engine/base/enum.h"

// How a request to a server has ended.
ENGINE_ENUM(ResponseCode, Failed, Ok, Timeout, NoConnection, Cancelled)
