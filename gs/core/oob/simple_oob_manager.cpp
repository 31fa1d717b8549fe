#include "gs/core/oob/simple_oob_manager.h"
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

void SimpleOOBManager::processRequest(const data::Dictionary& request) {
    if (!request) throw APIError("null request");
    if (request.Has(OOB_KEY)) throw APIError(std::string("request already contains OOB key: ") + OOB_KEY);
    data::Dictionary parts = data::Dictionary::New();
    // A copy, because a source may register another one meanwhile.
    auto sources = _sources;
    for (auto& [key, source] : sources) {
        try {
            data::Value part = source->oobBuildRequest();
            if (!part.IsNull()) parts.Set(key, Data::Clone(part));
        } catch (...) {
            _logger.Error("processRequest(): k={0}", key, std::current_exception());
        }
    }
    if (parts.Count()) request.Set(OOB_KEY, parts);
}

void SimpleOOBManager::processResponse(const data::Dictionary& response) {
    if (!response) throw APIError("null response");
    const data::Value* given = response.Find(OOB_KEY);
    data::Dictionary parts = given ? given->AsDictionary() : nullptr;
    if (!parts) return;
    auto sources = _sources;
    // The game may hear of an answer and end the SDK.
    engine::Ref<SimpleOOBManager> self(this);
    for (auto& [key, source] : sources) {
        if (!self) return;
        const data::Value* found = _sources.Has(key) ? parts.Find(key) : nullptr;
        if (!found || found->IsNull()) continue;
        data::Value part = *found;
        try {
            source->oobProcessResponse(part);
        } catch (...) {
            if (self) _logger.Error("processResponse(): k={0} d={1}", key, part, std::current_exception());
        }
    }
}
}
