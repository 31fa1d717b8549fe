#include "gs/core/system/deeplink_handlers.h"
#include <algorithm>

namespace gs::system {

bool DeeplinkHandlers::Keep(const std::string& link) {
    if (std::ranges::find(_links, link) != _links.end()) return false;
    _links.push_back(link);
    return true;
}

engine::Handler DeeplinkHandlers::Add(engine::Handler handler) {
    engine::Handlers<const std::string&> alone; // goes on after a failure, as all handlers do
    alone.Register(handler);
    engine::Ref<DeeplinkHandlers> self(this);                                                     // a link may end the SDK
    for (std::size_t i = 0; self && i < _links.size(); i++) alone.Invoke(std::string(_links[i])); // more may come meanwhile
    if (self) _handlers.Register(handler);
    return handler;
}
}
