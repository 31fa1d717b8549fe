/*
 * Plays the partner's side: it keeps what the game last told it in fields that a test can read,
 * and reports profiles to the game's listener.
 */
#pragma once
#include "engine/platform/services.h"

// A partner whose players switch between profiles.
class Partner : public engine::PartnerService {
public:
    // The partner of this run. The engine owns it.
    static Partner* Appear() {
        auto owned = std::make_unique<Partner>();
        // Taken before the move, which leaves the owner empty.
        auto* partner = owned.get();
        engine::Services->Partner = std::move(owned);
        return partner;
    }
    void SetListener(engine::PartnerListener* listener) override { this->listener = listener; }
    void ShowButton(bool shown) override { isButtonShown = shown; }
    void SetLocale(const std::string& language, const std::string& country, const std::string& variant) override {
        locale = language + "/" + country + "/" + variant;
    }
    // Call it once the game has set its listener. Another id acts as a switch of profile.
    void SignIn(const std::string& id, const std::string& language = "en", const std::string& country = "US") {
        listener->ProfileChanged(engine::PartnerProfile{id, language, country});
    }
    engine::PartnerListener* listener = nullptr;
    bool isButtonShown = false;
    std::string locale;
};
