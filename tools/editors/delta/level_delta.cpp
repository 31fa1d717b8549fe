#include "tools/editors/delta/level_delta.h"
#include "app/config/config_files.h"
#include "app/config/levels_resource_manager.h"
#include "core/constants/state_keys.h"
#include "core/util/json.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "services/client/qubo_client.h"
#include <algorithm>

using gs::data::Dictionary, gs::data::JSON, gs::data::List;

// "mt_12" is a level, "mt_12_b" and "GameConfig" are none.
static bool IsLevelName(std::string_view name) {
    auto parts = engine::Split(name, '_');
    return parts.size() == 2 && engine::ToInteger(parts[1]);
}

// What turns one level into the other. The games that it is for read the form of their own time.
static List DeltaOf(const FileLoadInfo& original, const FileLoadInfo& changed, std::vector<std::string>& log) {
    std::string comparable;
    try {
        if (LevelsResourceManager::DowngradeToReferenceLevel(changed.Text, original.Text, comparable))
            return QuboClient::GenerateDelta(original.Text, comparable);
        log.push_back(gs::data::Format("Level {0} FAILED, could not be downgraded.", original.FileName));
    } catch (const std::exception& error) {
        log.push_back(gs::data::Format("Level {0} FAILED, could not be read: {1}", original.FileName, error.what()));
    }
    return nullptr;
}

// Leaves out of the first what both have as a list, but not the same.
static void DropChangedLists(Dictionary original, const Dictionary& changed) {
    for (auto [key, value] : changed) {
        auto* before = original.Find(key);
        if (!before) continue;
        if (before->IsDictionary() && value.IsDictionary())
            DropChangedLists(before->AsDictionary(), value.AsDictionary());
        else if (before->IsList() && value.IsList() && JSON::Stringify(*before) != JSON::Stringify(value))
            original.Remove(key);
    }
}

// A server's configuration needn't hold what ships. A single entry would be all that it has of a list, and take the place
// of the whole in every game. So lists are sent whole, like new ones.
static List DeltaOfSettings(const FileLoadInfo& original, const FileLoadInfo& changed) {
    bool isWhole = original.FileName.find("GameConfig") != std::string::npos;
    std::string section(SectionOfConfigFile(original.FileName));
    if (!isWhole && section.empty()) return nullptr;
    auto deltaFrom = [&](const std::string& before) {
        return isWhole ? QuboClient::GenerateDelta(before, changed.Text)
                       : QuboClient::GenerateDeltaFromSubDir(section, before, changed.Text);
    };
    auto delta = deltaFrom(original.Text);
    if (!delta) return nullptr;
    auto treeOf = [](const FileLoadInfo& file) {
        return CGUtil::ToTree(engine::Json::Parse(file.Text, file.FileName)).AsDictionary();
    };
    auto before = treeOf(original);
    DropChangedLists(before, treeOf(changed));
    return deltaFrom(JSON::Stringify(before));
}

LevelDelta LevelDelta::Make(const std::vector<FileLoadInfo>& original, const std::vector<FileLoadInfo>& changed) {
    LevelDelta result;
    auto all = List::New();
    for (auto& before : original) {
        auto after = std::ranges::find(changed, before.FileName, &FileLoadInfo::FileName);
        if (after == changed.end()) continue;
        if (!IsLevelName(before.FileName)) {
            if (auto delta = DeltaOfSettings(before, *after))
                for (auto& entry : delta) all.Add(entry);
            continue;
        }
        auto delta = DeltaOf(before, *after, result.Log);
        if (!delta || !delta.Count()) continue;
        auto entry = List::New();
        entry.Add(GameConst::DELTA_CONFIG_PREFIX + ("." + before.FileName));
        entry.Add(delta);
        all.Add(entry);
        result.Levels.push_back({before, JSON::Stringify(delta)});
        result.Log.push_back(gs::data::Format("Level {0} successfully added to delta.", before.FileName));
    }
    result.Json = JSON::Stringify(all);
    return result;
}

bool LevelDelta::HasFailures() const {
    return std::ranges::any_of(Log, [](auto& line) { return line.find("FAILED") != line.npos; });
}
