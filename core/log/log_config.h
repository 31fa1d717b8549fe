#pragma once
#include "core/log/log.h"
#include "core/records/config.h"
#include <map>
#include <string>
#include <vector>

// From which level on each class is heard in the log. Content ships "Configs/LocalLogConfig"; on a device the file
// "DeviceLogConfig.json" in the folder for persistent data replaces single keys of it, without a new build.
class LogConfig : public CorvaneConfig {
public:
    struct ClassLevel {
        std::string className;
        LogLevel level = LogLevel::Trace;
        void Describe(engine::Fields& fields);
    };
    struct GroupLevel {
        std::string groupName;
        std::vector<std::string> classes;
        LogLevel level = LogLevel::Trace;
        void Describe(engine::Fields& fields);
    };
    void Describe(engine::Fields& fields) override;

    LogLevel DefaultLevel = LogLevel::Info;

    // Counts for all classes, unless it is None.
    LogLevel OverrideLevel = LogLevel::None;

    bool InfoStackTrace = false;
    std::vector<ClassLevel> Classes;
    std::vector<GroupLevel> Groups;

    // Loaded on first use. None while there is nothing to load.
    static engine::Ref<LogConfig> instance();

    static void CreateInstance();

    LogLevel GetClassLogLevel(std::string_view className) const;
    LogLevel GetGroupLogLevel(std::string_view groupName) const;

    // Empty for a class in no group.
    std::string_view GetClassGroup(std::string_view className) const;

    bool ContainsClass(std::string_view className) const { return _classLevels.contains(className); }
    bool RemoveClass(std::string_view className);

    // Throws when the class is there already.
    void AddClass(const std::string& className, LogLevel level);

private:
    // Builds the maps from Classes and Groups. The first entry of a name counts.
    void Init();

    template <class T> using Map = std::map<std::string, T, std::less<>>;
    LogLevel Level(const Map<LogLevel>& levels, std::string_view name) const;
    Map<LogLevel> _classLevels, _groupLevels;
    Map<std::string> _classGroups;
};
