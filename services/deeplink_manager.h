#pragma once
#include "engine/base/owner.h"
#include <memory>
#include <string>
#include <vector>

struct Promotion;
namespace gs {
class Client;
}

// Does something with links that open the app.
class IDeeplinkHandler {
public:
    virtual ~IDeeplinkHandler() = default;
    virtual void HandleUrl(const std::string& deepLink) = 0;
};

// Gives the present that a link names with "promo" or "p", if the link was made for this device ("d") or for the
// player's account at the social network ("s").
class IncentiveHandler : public IDeeplinkHandler, public engine::Owner {
public:
    void HandleUrl(const std::string& deepLink) override;

private:
    void AskForAccount(const std::string& socialId, const std::string& promotionId);
};

// Hands each link that opens the app to its handlers, and keeps the last one until somebody follows it.
class DeeplinkManager : public engine::Owner {
public:
    // The client tells of the links, once the server's time is known. Presents depend on it.
    explicit DeeplinkManager(gs::Client* client = nullptr);

    // Empty when there is none.
    const std::string& GetUrl() const { return _lastUrl; }
    void ClearUrl() { _lastUrl.clear(); }
    void CheckHandlers(const std::string& url);

private:
    std::vector<std::unique_ptr<IDeeplinkHandler>> _handlers;
    std::string _lastUrl;
};
