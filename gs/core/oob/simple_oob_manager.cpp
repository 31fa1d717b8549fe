#include "gs/core/oob/simple_oob_manager.h"
#include "gs/core/log/discreet.h"
#include "gs/data/data.h"

namespace gs::oob {

using data::Data;

namespace {
const di::Register<SimpleOOBManager> registered("gs.oob.SimpleOOBManager");
const di::Register<NullOOBManager> registeredNull("gs.oob.NullOOBManager");
}

void SimpleOOBManager::Register(const std::string& key, OOBSource& source) {
    if (_sources.Has(key)) throw APIError("key " + key + " is already registered");
    _sources[key] = &source;
}

void SimpleOOBManager::Unregister(const std::string& key) {
    if (!_sources.Remove(key)) throw APIError("key " + key + " is not registered");
}

std::vector<std::string> SimpleOOBManager::Keys() const {
    std::vector<std::string> keys;
    for (auto& [key, source] : _sources) keys.push_back(key);
    return keys;
}

void SimpleOOBManager::processRequest(const data::Dictionary& request) {
    if (!request) throw APIError("null request");
    if (request.Has(OOB_KEY)) throw APIError(std::string("request already contains OOB key: ") + OOB_KEY);
    data::Dictionary parts = data::Dictionary::New();
    engine::Ref<SimpleOOBManager> self(this);
    for (auto& key : Keys()) {
        if (!self) return;
        OOBSource* const* source = _sources.Find(key);
        if (!source) continue;
        try {
            data::Value part = (*source)->oobBuildRequest();
            if (!part.IsNull()) parts.Set(key, Data::Clone(part));
        } catch (...) {
            if (self) _logger.Error("processRequest(): k={0}", key, std::current_exception());
        }
    }
    if (parts.Count()) request.Set(OOB_KEY, parts);
}

void SimpleOOBManager::processResponse(const data::Dictionary& response) {
    if (!response) throw APIError("null response");
    const data::Value* given = response.Find(OOB_KEY);
    data::Dictionary parts = given ? given->AsDictionary() : nullptr;
    if (!parts) return;
    engine::Ref<SimpleOOBManager> self(this);
    for (auto& key : Keys()) {
        if (!self) return;
        OOBSource* const* source = _sources.Find(key);
        const data::Value* found = parts.Find(key);
        if (!source || !found || found->IsNull()) continue;
        data::Value part = *found;
        try {
            (*source)->oobProcessResponse(part);
        } catch (...) {
            if (self)
                _logger.Error("processResponse(): k={0} d={1}", key, log::Discreet(part), std::current_exception());
        }
    }
}
}
