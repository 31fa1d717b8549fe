#pragma once

namespace gs {

// What a synchronous operation on the player's state may use besides that state. So far that is nothing.
class SyncOpServices {
public:
    virtual ~SyncOpServices() = default;
};

namespace state {
class OpServices : public SyncOpServices {};
}
}
