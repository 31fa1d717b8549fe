#pragma once
#include <string>
#include <utility>

// Keeps the last link that has opened the app, until somebody follows it.
class DeeplinkManager {
public:
    // Empty when there is none.
    const std::string& GetUrl() const { return _lastUrl; }
    void ClearUrl() { _lastUrl.clear(); }

    // A link has opened the app.
    void CheckHandlers(std::string url) { _lastUrl = std::move(url); }

private:
    std::string _lastUrl;
};
