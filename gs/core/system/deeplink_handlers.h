#pragma once
#include "engine/base/handlers.h"
#include <string>
#include <vector>

namespace gs::system {

// Who wants to hear of links that open the app. Registering hands over those that came before: nobody misses the one
// that the app was started with.
class DeeplinkHandlers : public engine::Owner {
public:
    template <class... H> engine::Handler Register(H&&... handler) {
        return Add(engine::HandlerOf<const std::string&>::Make(std::forward<H>(handler)...));
    }
    template <class T, class F> void UnRegister(T* target, F function) { _handlers.UnRegister(target, function); }
    void UnRegister(const engine::Handler& handler) { _handlers.UnRegister(handler); }

    // false: it came before
    bool Keep(const std::string& link);
    void Invoke(const std::string& link) { _handlers.Invoke(link); }

private:
    engine::Handler Add(engine::Handler handler);
    engine::Handlers<const std::string&> _handlers;
    // of this run, each once
    std::vector<std::string> _links;
};
}
