/*
 * Loads the log's thresholds on first use and answers which level a class or group has.
 * CreateInstance lays the device's text over the shipped one and turns to a LogConfig resource
 * only when neither gave a config. Init then builds the lookup maps from the lists that were read,
 * and the queries use those maps. Loading can itself log, which leads back to instance(), so the
 * shared state marks when a load is under way.
 */
#include "core/log/log_config.h"
#include "core/log/assert.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/record.h"
#include "engine/platform/files.h"
#include "gs/data/errors.h"
#include <set>

static const engine::Register<LogConfig> registered("LogConfig");

void LogConfig::ClassLevel::Describe(engine::Fields& fields) { ENGINE_FIELDS(className, level); }
void LogConfig::GroupLevel::Describe(engine::Fields& fields) { ENGINE_FIELDS(groupName, classes, level); }
void LogConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(DefaultLevel, OverrideLevel, InfoStackTrace, Classes, Groups);
}

namespace {
struct Loaded {
    std::shared_ptr<LogConfig> config;
    // What is logged while the file is read is judged by what has been read so far.
    bool loading = false;
    // Each malformed text is told of once. While nothing can be loaded, every message tries again.
    std::set<std::string> malformed;
};
constinit engine::Global<Loaded> loaded;

// The config with what a text says laid over it, or as it was.
std::shared_ptr<LogConfig> Overlaid(const std::shared_ptr<LogConfig>& config, const std::string& text,
                                    std::string_view file) {
    if (text.empty() || loaded->malformed.contains(text)) return config;
    // Reading goes into a copy, so a text that fails halfway leaves the earlier config untouched.
    auto changed = config ? std::make_shared<LogConfig>(*config) : std::make_shared<LogConfig>();
    try {
        if (engine::ReadOver(*changed, engine::Json::Parse(text, file), file)) return changed;
    } catch (const engine::JsonError& failure) {
        engine::Log->Error(failure.what());
    }
    // Reached both when ReadOver returns false and when a JsonError was caught. It comes before
    // the warning, so that the text counts as known by the time logging asks for the config again.
    loaded->malformed.insert(text);
    Log::Warning("LogConfig", "Malformed json file.");
    return config;
}
}

engine::Ref<LogConfig> LogConfig::instance() {
    // Still null when no source gave a config; callers must check, as CanLog does.
    if (!loaded->config) CreateInstance();
    return loaded->config.get();
}

void LogConfig::CreateInstance() {
    // The warning in Overlaid comes back here through CanLog and instance(). Without this return,
    // a load would start inside the load.
    if (loaded->loading) return;
    loaded->loading = true;
    auto& config = loaded->config;
    config = nullptr;
    if (auto shipped = engine::Resources->Peek<engine::Text>("Configs/LocalLogConfig"))
        config = Overlaid(config, shipped->Content, "content/Configs/LocalLogConfig.json");
    if (auto own = engine::Files->Read(engine::Files->Persistent() + "/DeviceLogConfig.json"))
        config = Overlaid(config, *own, "DeviceLogConfig.json");
    if (!config) config = engine::Resources->Peek<LogConfig>("LogConfig");
    // The maps are filled only now, so what is logged during loading is judged by OverrideLevel
    // and DefaultLevel alone.
    if (config) config->Init();
    loaded->loading = false;
}

void LogConfig::Init() {
    _classLevels.clear();
    _classGroups.clear();
    _groupLevels.clear();
    for (auto& entry : Classes)
        if (!entry.className.empty()) _classLevels.emplace(entry.className, entry.level);
    for (auto& group : Groups) {
        for (auto& name : group.classes)
            if (!name.empty()) _classGroups.emplace(name, group.groupName);
        if (!group.groupName.empty()) _groupLevels.emplace(group.groupName, group.level);
    }
}

LogLevel LogConfig::Level(const Map<LogLevel>& levels, std::string_view name) const {
    // None here means no override. Any other value beats the entries: with Error, a class listed
    // at Debug still gets Error.
    if (OverrideLevel != LogLevel::None) return OverrideLevel;
    auto found = levels.find(name);
    return found == levels.end() ? DefaultLevel : found->second;
}
// Consults the class entries only; a group's level doesn't flow into this answer.
LogLevel LogConfig::GetClassLogLevel(std::string_view className) const { return Level(_classLevels, className); }
LogLevel LogConfig::GetGroupLogLevel(std::string_view groupName) const { return Level(_groupLevels, groupName); }

std::string_view LogConfig::GetClassGroup(std::string_view className) const {
    auto found = _classGroups.find(className);
    return found == _classGroups.end() ? std::string_view() : found->second;
}

// Changes the map and not Classes, so another Init would bring a listed class back.
bool LogConfig::RemoveClass(std::string_view className) {
    auto found = _classLevels.find(className);
    if (found == _classLevels.end()) return false;
    _classLevels.erase(found);
    return true;
}

void LogConfig::AddClass(const std::string& className, LogLevel level) {
    bool isNew = !ContainsClass(className);
    Assert::That(isNew, "Cannot add a class that already exists.");
    // The assertion above only reports, so this throw is what keeps the existing level.
    if (!isNew) throw gs::DuplicateKeyError("the log has a level for " + className + " already");
    _classLevels.emplace(className, level);
}
