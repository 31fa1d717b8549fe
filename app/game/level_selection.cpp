/*
 * Fetches the text of a level, either from the app's resources, with the server's changes laid
 * over it if wanted, or from a file on the device.
 */
#include "app/game/level_selection.h"
#include "core/util/json.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"

std::optional<std::string> ResourceLevel::GetJson() const {
    auto& file = _alternateJsonName.empty() ? _name : _alternateJsonName;
    auto text = JsonLoadingUtil::LoadJsonFromResources("JsonCompressed/" + file);
    if (!text) text = JsonLoadingUtil::LoadJsonFromResources("JsonCompressed/1_1");
    if (!OverlayOTAChanges) return text;
    return ServiceManager::QuboClient().OverlayLevelDelta(file, text.value_or("{}"));
}

FileLevel::FileLevel(std::string path) : _path(std::move(path)) {
    auto slash = _path.rfind('/');
    if (slash == std::string::npos) return;
    _name = _path.substr(slash + 1);
    // Cut at the first dot: "maps/a.b.json" is called "a".
    _name = _name.substr(0, _name.find('.'));
}

std::optional<std::string> FileLevel::GetJson() const { return JsonLoadingUtil::LoadJsonFromFileSystem(_path); }
