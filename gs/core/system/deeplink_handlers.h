#pragma once
#include "engine/base/handlers.h"
#include <string>
#include <vector>

namespace gs::system {

// Tells listeners about links that open the app. Whoever registers also gets the links that came before, so nobody
// misses the one that the app was started with.
class DeeplinkHandlers : public engine::Owner {
public:
    template <class... H> engine::Handler Register(H&&... handler) {
        return Add(engine::HandlerOf<const std::string&>::Make(std::forward<H>(handler)...));
    }
    template <class T, class F> void UnRegister(T* target, F function) { _handlers.UnRegister(target, function); }
    void UnRegister(const engine::Handler& handler) { _handlers.UnRegister(handler); }

    // Remembers a link. False means that it came before.
    bool Keep(const std::string& link);

    void Invoke(const std::string& link) { _handlers.Invoke(link); }

private:
    engine::Handler Add(engine::Handler handler);
    engine::Handlers<const std::string&> _handlers;

    // The links of this run, each of them once.
    std::vector<std::string> _links;
};
}
