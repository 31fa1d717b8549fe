#pragma once
#include "gs/core/di/service.h"
#include "gs/data/value.h"

namespace gs::oob {

// A service that adds its part to every request, and gets its part of every answer.
class OOBSource : public di::PriorityService {
public:
    // Null means that there is nothing to send this time.
    virtual data::Value oobBuildRequest() = 0;

    virtual void oobProcessResponse(const data::Value& part) = 0;
};

class OOBManager {
public:
    virtual ~OOBManager() = default;
    virtual void Register(const std::string& key, OOBSource& source) = 0;
    virtual void Unregister(const std::string& key) = 0;
    virtual void processRequest(const data::Dictionary& request) = 0;
    virtual void processResponse(const data::Dictionary& response) = 0;
};
inline const di::Register<OOBManager> oobManagerInterface("gs.oob.OOBManager");
}
