#pragma once
#include "core/engine.h"
#include "core/events/event.h"
#include <deque>

// A line that was logged while the console was there.
struct LogInfo {
    enum class Kind { Error, Assert, Warning, Log, Exception };
    std::string Condition, StackTrace;
    Kind Type = Kind::Log;
};

// A command of the console, for whoever shows a button for it. The action runs a typed line.
struct CheatCommandInfo {
    std::string ElementName;
    int Priority = 0;
    std::function<void(std::string_view)> Action;

    // Of the panel that the button stands in. It may be empty.
    std::string GroupName;
};

// Runs what developers type, and keeps the last lines of the log:
//     CheatConsole::instance()->FindAndRunCommandWithStringParams("timescale 0.25");
// There is one at a time; a second one switches itself off. Only scenes for developers have it.
class CheatConsole : public Component {
public:
    static constexpr int MaxLogCount = 1;

    static Ref<CheatConsole> instance();

    // While it is open, the game takes no touches.
    static bool IsOpen();
    static void SetIsOpen(bool isOpen);
    static bool IsHidden();
    static void SetIsHidden(bool isHidden);

    // The newest, at most MaxLogCount and one more.
    static const std::deque<LogInfo>& Logs();
    static void AppendLog(std::string message, std::string stackTrace = {}, LogInfo::Kind type = LogInfo::Kind::Log);

    // ------------------------------------------------------------------ The commands. False for a wrong parameter
    // Deletes the bundles that were downloaded.
    static bool ClearCache(std::string_view stringParams);
    static bool UnloadUnused(std::string_view stringParams);

    // Sets the speed of the game. Without a number it goes between normal and fast.
    static bool TimeScale(std::string_view stringParams);

    // Logs an environment variable, or all. What looks like a secret is hidden.
    static bool Env(std::string_view environmentKey);

    // Gives and shows what a rank in the race on the path without end is worth.
    static bool DEBUG_GiveRewards(std::string_view rank);

    // Some more gold for the golden animal.
    static bool Debug_Collect(std::string_view stringParams);

    const std::vector<CheatCommandInfo>& Cheats() const { return _cheats; }
    void FindAndRunCommandWithStringParams(std::string_view cmdstring);

    OzmEvent<LogInfo> LogAddedEvent;
    OzmEvent<CheatCommandInfo> CheatCommandAddedEvent;
    OzmEvent<bool> ConsoleOpenedEvent, ConsoleHiddenEvent;

    void OnCreated() override;
    void OnDestroyed() override;

protected:
    // Before ConsoleOpenedEvent.
    virtual void ConsoleOpenedOrClosed(bool isOpen) { (void)isOpen; }

private:
    std::vector<CheatCommandInfo> _cheats;
};

// The console of the game.
class Match3CheatConsole : public CheatConsole {};
