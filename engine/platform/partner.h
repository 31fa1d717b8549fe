#pragma once
#include <optional>
#include <string>

// The games service of a partner, with an overlay of its own in which players switch between profiles.

namespace engine {

struct PartnerProfile {
    std::string Id;

    // Codes, such as "pt" and "BR".
    std::string Language, Country;
    bool operator==(const PartnerProfile&) const = default;
};

// Hears of it, on the main thread.
class PartnerListener {
public:
    virtual ~PartnerListener() = default;
    virtual void OverlayShown() = 0;
    virtual void OverlayHidden() = 0;

    // None when nobody is signed in.
    virtual void ProfileChanged(const std::optional<PartnerProfile>& profile) = 0;
};

class PartnerService {
public:
    virtual ~PartnerService() = default;

    // There is one. Null is none.
    virtual void SetListener(PartnerListener* listener) = 0;

    // The button that opens the overlay.
    virtual void ShowButton(bool shown) = 0;

    // Some of them may be empty.
    virtual void SetLocale(const std::string& language, const std::string& country, const std::string& variant) = 0;
};
}
