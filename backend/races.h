#pragma once
#include "backend/player.h"

namespace backend {

// Clients learn of paths without end from the configuration: this is what it holds of them. Empty without any.
gs::data::Dictionary PathsForClients(Records& records);
}
