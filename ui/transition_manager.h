#pragma once
#include "engine/base/enum.h"
#include "engine/scene/object.h"
#include <functional>
#include <optional>

ENGINE_ENUM(TransitionType, FADE, LOGO, LEAVES, CLOUD)

// Covers the whole screen while what lies behind it is exchanged:
//     TransitionManager::Begin(TransitionType::LEAVES, 0.5f, CGUtil::SafeAction(this, [this] { LoadLevel(); }));
//     ...
//     TransitionManager::End({}, 0.5f);
// There is one transition at a time. Flows use the steps in ui/steps/transition_steps.h.
class TransitionManager {
public:
    using Callback = std::function<void()>;
    struct TransitionInfo {
        // One is called when the screen is covered, the other when it is open again.
        Callback inCallback, outCallback;
        TransitionType type = TransitionType::FADE;
        float inDuration = 0, outDuration = 0;
        engine::Color colorPrimary{0, 0, 0, 1}, colorSecondary{0, 0, 0, 1};

        bool isCovered = false, isEnding = false;
        bool hasView = false;
        engine::Ref<engine::SceneObject> view;
    };

    // While one runs, another isn't begun, and its callback comes at once.
    static void Begin(TransitionType type, float duration, Callback callback, std::optional<engine::Color> primary = {},
                      std::optional<engine::Color> secondary = {});

    // The screen opens as soon as it is covered. Without a transition the callback comes at once.
    static void End(Callback callback, float duration);

    // To black.
    static void BeginFade(Callback callback) { Begin(TransitionType::FADE, 0.5f, std::move(callback)); }
    static void BeginLogo(Callback callback) { Begin(TransitionType::LOGO, 0.5f, std::move(callback)); }

    static bool HasTransition() { return GetTransitionInfo(); }

    // Null without a transition. One whose view went with its scene is over.
    static const TransitionInfo* GetTransitionInfo();

private:
    static void PlayIntro();
    static void OnCovered();
    static void PlayOutro();
    static void OnOpened();
};
