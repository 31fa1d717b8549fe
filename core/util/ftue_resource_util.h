/*
 * Loads a tutorial's template from the resources by putting its name behind a fixed folder, and
 * hands `asker` on to the store.
 */
#pragma once
#include "engine/scene/template.h"

// The panels of tutorials.
struct FtueResourceUtil {
    static constexpr auto RESOURCE_PATH = "Menus/FTUE_Menu/_UsedTutorials/";
    static std::shared_ptr<engine::Template>
    GetPrefab(std::string_view name, engine::ResourceStore::Asker asker = engine::ResourceStore::Asker::current()) {
        return engine::Resources->Load<engine::Template>(RESOURCE_PATH + std::string(name), asker);
    }
};
