#include "gs/core/system/deeplink_handlers.h"
#include <algorithm>

namespace gs::system {

bool DeeplinkHandlers::Keep(const std::string& link) {
    if (std::ranges::find(_links, link) != _links.end()) return false;
    _links.push_back(link);
    return true;
}

engine::Handler DeeplinkHandlers::Add(engine::Handler handler) {
    // Invoked this way, the handler gets the remaining links even if it fails with one of them.
    engine::Handlers<const std::string&> alone;
    alone.Register(handler);
    // A link may end the SDK.
    engine::Ref<DeeplinkHandlers> self(this);
    // More links may come meanwhile.
    for (std::size_t i = 0; self && i < _links.size(); i++) alone.Invoke(std::string(_links[i]));
    if (self) _handlers.Register(handler);
    return handler;
}
}
