#pragma once
#include "engine/base/ordered_map.h"
#include "gs/core/oob/oob_manager.h"
#include "gs/data/log.h"

namespace gs::oob {

// Lets services exchange data with the server along with other requests. Their parts travel under "_" in every request
// and every answer, each under the key of its service.
class SimpleOOBManager : public di::Service, public OOBManager {
public:
    static constexpr const char* OOB_KEY = "_";

    // A key that is taken already is an APIError.
    void Register(const std::string& key, OOBSource& source) override;

    // An unknown key is an APIError.
    void Unregister(const std::string& key) override;

    void processRequest(const data::Dictionary& request) override;
    void processResponse(const data::Dictionary& response) override;

private:
    // The keys of all sources. A source that is called may let others come and go, and may end the SDK.
    std::vector<std::string> Keys() const;

    log::Logger _logger = LoggerFactory::GetLogger("gs.oob.SimpleOOBManager");
    engine::OrderedMap<OOBSource*> _sources;
};

// Exchanges nothing.
class NullOOBManager : public di::Service, public OOBManager {
public:
    void Register(const std::string&, OOBSource&) override {}
    void Unregister(const std::string&) override {}
    void processRequest(const data::Dictionary&) override {}
    void processResponse(const data::Dictionary&) override {}
};
}
