/*
 * Turns a typed line into a call of one function from a fixed table, and passes log lines and
 * changes of state on to whoever listens. A console that is created while there is none becomes
 * the current one, follows the engine's log and offers each entry of the table as a cheat.
 * FindAndRunCommandWithStringParams splits the line and runs the match, and the commands answer
 * through AppendLog, which stores a line and raises LogAddedEvent. The current console, the hidden
 * flag and the log are shared by the static functions, which have to cope with there being no
 * console.
 */
#include "tools/devtools/cheat_console.h"
#include "app/game/developer_console.h"
#include "core/util/text.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/bundles/download_cache.h"
#include "engine/platform/files.h"
#include "engine/scene/resources.h"
#include "events/end_of_content_event.h"
#include "events/gold_guise_event.h"
#include <unistd.h>

static const Register<CheatConsole> registered("CheatConsole");
static const Register<Match3CheatConsole> game("Match3CheatConsole");

static constinit Global<Ref<CheatConsole>> current;
static constinit Global<bool> hidden;
static constinit Global<std::deque<LogInfo>> logs;

namespace {
struct Command {
    const char *name, *group;
    int priority;
    // Gets what follows the first blank of the line. FindAndRunCommandWithStringParams drops the
    // result, so a command has to log its own complaint.
    bool (*run)(std::string_view parameters);
};
// An entry here gives both the typed command and its cheat, since OnCreated goes through the same
// table. The empty group of Env leaves its button outside the group panels.
constexpr Command commands[] = {{"ClearCache", "Debug", 8000, &CheatConsole::ClearCache},
                                {"UnloadUnused", "Debug", 8001, &CheatConsole::UnloadUnused},
                                {"TimeScale", "Debug", 0, &CheatConsole::TimeScale},
                                {"Env", "", 8003, &CheatConsole::Env},
                                {"DEBUG_GiveRewards", "Events", 8004, &CheatConsole::DEBUG_GiveRewards},
                                {"Debug_Collect", "Events", 8005, &CheatConsole::Debug_Collect}};
}

Ref<CheatConsole> CheatConsole::instance() { return *current; }

void CheatConsole::OnCreated() {
    // Leaving before the listener is registered keeps each engine line from being logged twice.
    if (*current) return SetEnabled(false);
    *current = this;
    engine::Log->Listeners.Register(this, [](const engine::LogLine& line) {
        using enum LogInfo::Kind;
        // Indexed by the engine's kind, whose order differs from LogInfo::Kind: 0 is Log here,
        // while a plain cast would make it Error. A new kind of the engine needs an entry, or the
        // index runs past the end.
        constexpr LogInfo::Kind kinds[] = {Log, Warning, Error, Exception};
        AppendLog(std::string(line.text), std::string(line.trace), kinds[int(line.kind)]);
    });
    for (auto& command : commands) {
        // The action takes a whole line, name included, and looks the command up again when it
        // runs.
        _cheats.push_back({command.name, command.priority,
                           [this](std::string_view line) { FindAndRunCommandWithStringParams(line); }, command.group});
        CheatCommandAddedEvent.Invoke(_cheats.back());
    }
}
void CheatConsole::OnDestroyed() {
    // A second one never was the current one.
    if (*current == this) *current = nullptr;
}

// ---------------------------------------------------------------------- Open and hidden

bool CheatConsole::IsOpen() { return DeveloperConsole::IsOpen(); }
void CheatConsole::SetIsOpen(bool isOpen) {
    // Without a change nobody is told, so listeners get one event for each opening or closing.
    if (isOpen == IsOpen()) return;
    DeveloperConsole::SetOpen(isOpen);
    if (!*current) return;
    (*current)->ConsoleOpenedOrClosed(isOpen);
    (*current)->ConsoleOpenedEvent.Invoke(isOpen);
}
bool CheatConsole::IsHidden() { return *hidden; }
void CheatConsole::SetIsHidden(bool isHidden) {
    // The exchange has to stand first: the flag is then stored even without a console, and a panel
    // that attaches later reads it.
    if (std::exchange(*hidden, isHidden) != isHidden && *current) (*current)->ConsoleHiddenEvent.Invoke(isHidden);
}

// ---------------------------------------------------------------------- The log

const std::deque<LogInfo>& CheatConsole::Logs() { return *logs; }
// Trimming comes before adding, so with a MaxLogCount of 1 the list goes from one line to two, and
// the next call drops one and is at two again.
void CheatConsole::AppendLog(std::string message, std::string stackTrace, LogInfo::Kind type) {
    if (!*current) return;
    while (logs->size() > MaxLogCount) logs->pop_front();
    logs->push_back({std::move(message), std::move(stackTrace), type});
    (*current)->LogAddedEvent.Invoke(logs->back());
}

// ---------------------------------------------------------------------- Commands

void CheatConsole::FindAndRunCommandWithStringParams(std::string_view cmdstring) {
    auto blank = cmdstring.find(' ');
    auto name = cmdstring.substr(0, blank);
    // "timescale 0.25" gives "timescale" and "0.25". Without a blank, blank + 1 would wrap round
    // to 0 and pass the name as its own parameter, hence the test.
    auto parameters = blank == cmdstring.npos ? std::string_view() : cmdstring.substr(blank + 1);
    for (auto& command : commands) {
        if (!engine::EqualsIgnoringCase(command.name, name)) continue;
        // A command that throws becomes a line in the log, and the caller carries on.
        try {
            command.run(parameters);
        } catch (const std::exception& error) {
            AppendLog(error.what());
        }
        return;
    }
    AppendLog("Command not found");
}

bool CheatConsole::ClearCache(std::string_view) {
    for (auto& folder : engine::Downloads->Folders()) engine::Files->Delete(folder);
    AppendLog("Cache cleared");
    return true;
}

bool CheatConsole::UnloadUnused(std::string_view) {
    engine::Resources->ReleaseUnused();
    AppendLog("Resources unloaded");
    return true;
}

bool CheatConsole::TimeScale(std::string_view stringParams) {
    // More would be too many frames for any device.
    constexpr float normal = 1, fast = 8, fastest = 100;
    auto& clock = *engine::Time;
    // The value for an empty parameter: 1 turns into 8, and any other speed goes back to 1. A
    // number that is typed overwrites it.
    float scale = clock.TimeScale() == normal ? fast : normal;
    // Only the first word counts, and both 0 and 100 are allowed. Setting the clock waits for this
    // check, so a refused number leaves the speed as it was.
    bool isGood =
        stringParams.empty() || (CGUtil::FloatTryParse(stringParams.substr(0, stringParams.find(' ')), scale) &&
                                 scale >= 0 && scale <= fastest);
    if (isGood)
        clock.SetTimeScale(scale);
    else
        AppendLog("Usage: timescale <float value>\nvalue < 1 = slow motion\nvalue > 1 = speedup\n"
                  "Do not put a negative number\nDefault value = 1.");
    // Read back from the clock, so after a wrong parameter this tells the speed that still holds.
    // The console closes in both cases.
    AppendLog("Time scale set to " + engine::ToText(clock.TimeScale()));
    SetIsOpen(false);
    return isGood;
}

bool CheatConsole::DEBUG_GiveRewards(std::string_view rank) {
    auto path = EndOfContentEvent::Get();
    auto number = engine::ToInteger(rank);
    if (path && number) {
        path->DEBUG_GiveRewards(int(*number));
        return true;
    }
    AppendLog(path ? "Usage: debug_giverewards <rank>" : "There is no such race now");
    return false;
}

bool CheatConsole::Debug_Collect(std::string_view) {
    auto lion = GoldGuiseEvent::Get();
    // Collecting comes before the line is put together, so the log has the new amount.
    if (lion) lion->Debug_Collect();
    AppendLog(lion ? "Gold: " + std::to_string(lion->GoldProgress()) : "There is no golden animal now");
    return bool(lion);
}

// The log can be copied and sent to others.
static std::string Shown(std::string_view name, std::string_view value) {
    // The name decides, in capitals and by any part of it: "api_key" is hidden, and so is
    // "monkey", as it contains KEY.
    auto capitals = engine::ToUpper(name);
    for (auto secret : {"TOKEN", "KEY", "SECRET", "PASS", "AUTH", "CREDENTIAL"})
        if (capitals.find(secret) != capitals.npos) return std::string(name) + "=(hidden)";
    return std::string(name) + "=" + std::string(value);
}

bool CheatConsole::Env(std::string_view environmentKey) {
    if (!environmentKey.empty()) {
        // getenv wants a terminated string, which a view does not promise, so a copy is made for
        // the call.
        const char* value = std::getenv(std::string(environmentKey).c_str());
        AppendLog(value ? Shown(environmentKey, value) : std::string(environmentKey) + "=null");
        return true;
    }
    for (char** entry = environ; *entry; entry++) {
        std::string_view line = *entry;
        // An entry without "=" counts as a name with an empty value. Both limits keep substr from
        // starting beyond the end, where it would throw.
        auto equals = std::min(line.find('='), line.size());
        AppendLog(Shown(line.substr(0, equals), line.substr(std::min(equals + 1, line.size()))));
    }
    return true;
}
