#pragma once
#include "gs/core/di/service.h"
#include "gs/data/value.h"

namespace gs {

// Holds what a synchronous operation on the player's state may use besides that state. So far this is nothing.
class SyncOpServices {
public:
    virtual ~SyncOpServices() = default;
};

// An operation on the player's state that the device and the server do alike.
class SyncOp {
public:
    virtual ~SyncOp() = default;
    virtual void execute(const data::Dictionary& state, const data::Dictionary& parameters,
                         SyncOpServices& services) = 0;
};
inline const di::Register<SyncOp> syncOpInterface("gs.SyncOp");

namespace state {
class OpServices : public SyncOpServices {};
}
}
