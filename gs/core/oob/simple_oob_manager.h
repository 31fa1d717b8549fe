#pragma once
#include "engine/base/ordered_map.h"
#include "gs/core/oob/oob_manager.h"
#include "gs/data/log.h"

namespace gs::oob {

// Lets the services talk to the server by the way: their parts ride under "_" on every request and every answer, each
// under the key of its service.
class SimpleOOBManager : public di::Service, public OOBManager {
public:
    static constexpr const char* OOB_KEY = "_";

    // a taken key is an APIError
    void Register(const std::string& key, OOBSource& source) override;
    // so is an unknown one
    void Unregister(const std::string& key) override;
    void processRequest(const data::Dictionary& request) override;
    void processResponse(const data::Dictionary& response) override;

private:
    log::Logger _logger = LoggerFactory::GetLogger("gs.oob.SimpleOOBManager");
    engine::OrderedMap<OOBSource*> _sources;
};

// Nobody talks by the way.
class NullOOBManager : public di::Service, public OOBManager {
public:
    void Register(const std::string&, OOBSource&) override {}
    void Unregister(const std::string&) override {}
    void processRequest(const data::Dictionary&) override {}
    void processResponse(const data::Dictionary&) override {}
};
}
