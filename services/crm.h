#pragma once
#include <functional>
#include <string_view>

// Promotions that the server picks for a player.
class ICrm {
public:
    virtual ~ICrm() = default;

    // The badge that stands for the present promotion.
    virtual void HideBadge() {}

    // Whether a promotion covers the screen.
    virtual bool IsPopupShown() const { return false; }

    // Something has happened that may call for a promotion. Answers whether there is one; once it has been handled, or at
    // once without any, the callback comes.
    virtual bool CheckTrigger(std::string_view /*trigger*/, const std::function<void()>& callback) {
        if (callback) callback();
        return false;
    }

    // A finished level may be the moment for one.
    virtual void CheckWonLevelTrigger(int /*level*/) {}
    virtual void CheckLostLevelTrigger(int /*level*/) {}
};
