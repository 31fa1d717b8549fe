/*
 * Decides at the start whether a menu must come before play: one for an outdated app, one for a
 * privacy policy not yet accepted. Both checks read the configuration and hand their menu to
 * Queue, which puts it on the game's state machine.
 */
#include "app/start/force_update.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "core/constants/menus.h"
#include "engine/base/text.h"
#include "services/device_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/menu_steps.h"

// It may still wait there from the check before.
static void Queue(const char* menu) {
    auto step = std::make_shared<ActionMenu>(menu, GameStateGroup::WARNING);
    auto machine = GameManager->ActionFSM;
    // The step is recognised by its name, so a repeated check doesn't stack the same menu. Without
    // a machine nothing is queued.
    if (machine && !machine->ContainsStateInStack(step->Name())) MenuManager->PushMenuStateNext(step);
}

void ForceUpdate::CheckForceUpdate() {
    if (CompareVersion(engine::Device->AppVersion, GameConfig::instance().MinimumRequiredVersion) < 0)
        Queue(GameConst::Menu_ForcedUpdateMenu);
}

int ForceUpdate::CompareVersion(std::string_view version1, std::string_view version2) {
    auto sign = [](auto first, auto second) { return int(first > second) - int(first < second); };
    // An empty version is older than any other, and two empty ones are equal. An empty minimum
    // therefore never asks for an update.
    if (version1.empty() || version2.empty()) return sign(!version1.empty(), !version2.empty());
    auto parts1 = engine::Split(version1, '.');
    auto parts2 = engine::Split(version2, '.');
    for (std::size_t i = 0; i < std::min(parts1.size(), parts2.size()); i++) {
        // What is no number counts as 0.
        int order = sign(engine::ToInteger(parts1[i]).value_or(0), engine::ToInteger(parts2[i]).value_or(0));
        if (order) return order;
    }
    return sign(parts1.size(), parts2.size());
}

void PolicyHelper::CheckPolicyAcceptance() {
    // Once the policy is accepted, the region isn't looked at any more.
    if (!PlayerState::GetBool("policy-accepted") && ProtectedLocale()) Queue(GameConst::Menu_ForcedPrivacyPolicyMenu);
}

bool PolicyHelper::ProtectedLocale() {
    auto device = Locale::GetLocale();
    if (device.empty()) return false;
    // Such as "de-DE", or "zh-Hans-CN".
    auto parts = engine::Split(device, '-');
    // Takes the last part, but none beyond the third: "de" from "de-DE", "cn" from "zh-Hans-CN". A
    // locale of one part, such as "fr", is compared as if it were the region.
    auto region = engine::ToLower(parts[std::min<std::size_t>(parts.size() - 1, 2)]);
    return std::ranges::any_of(GameConfig::instance().GdprLocales,
                               [&](auto& locale) { return engine::ToLower(locale) == region; });
}
