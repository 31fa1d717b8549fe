#pragma once
#include "story/env_dialog_scene.h"
#include <array>
#include <optional>

// What the names in the dialog scenes mean.

// The scenes of a type of levels, for its three moments.
struct DialogLevel {
    struct Scene {
        const char *env, *locators;
    };
    using Templates = EnvDialogSceneController::Moments EnvDialogSceneController::*;
    const char* type;
    std::array<Scene, 3> scenes;
    Templates lightRigs, effects;

    static const DialogLevel* Of(std::string_view levelType);
    static std::optional<std::size_t> MomentOf(std::string_view dialogType);
};

// A scene that belongs to no moment of a level. It says itself what it is for.
struct DialogPlace {
    const char *type, *dialogType, *env, *locators;
    static const DialogPlace* Of(std::string_view levelType);
};

// What a stage plays after a win. Those that are counted play one of their own each.
struct DialogWin {
    enum Counted { None, Babies, All };
    const char *type, *animals, *leaf;
    Counted counted;
    static const DialogWin* Of(std::string_view levelType);
};

// The names of what a layout holds.
struct DialogNames {
    static bool IsBoardAnimal(std::string_view name);
    static std::string AnimalOf(std::string_view name, std::string_view dialogType);

    // Empty without exactly one "_AN_".
    static std::string AnimationOf(std::string_view name);

    // Its template, or null.
    static const char* PropOf(std::string_view name);
};
