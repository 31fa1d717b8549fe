#pragma once

namespace gs {

// Holds what a synchronous operation on the player's state may use besides that state. So far this is nothing.
class SyncOpServices {
public:
    virtual ~SyncOpServices() = default;
};

namespace state {
class OpServices : public SyncOpServices {};
}
}
