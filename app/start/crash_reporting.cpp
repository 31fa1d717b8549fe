/*
 * Forwards exceptions from the engine's log to the game services. Init registers one listener,
 * which turns each exception line into a record through exceptionLog and then commits.
 */
#include "app/start/crash_reporting.h"
#include "core/events/event.h"
#include "engine/base/log.h"
#include "gs/data/format.h"
#include "gs/data/log.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"

// Listens as long as the engine runs, over all reloads.
struct CrashListener : engine::Owner {
    void OnLine(const engine::LogLine& line) {
        if (line.kind != engine::LogKind::Exception || line.text.empty()) return;
        static const auto logger = gs::LoggerFactory::GetLogger("crash");
        logger.Error(CrashReporting::exceptionLog(line.text, line.trace));
        ServiceManager::QuboClient().Commit();
    }
    bool listens = false;
};
static constinit engine::Global<CrashListener> listener;

void CrashReporting::Init() {
    // Each start of the game calls Init again. The flag keeps the listener from being registered
    // twice, which would send every exception twice.
    if (std::exchange(listener->listens, true)) return;
    // Asks the engine for the trace of exceptions, which OnLine passes on to the record.
    engine::Log->SetTrace(engine::LogKind::Exception, true);
    engine::Log->Listeners.Register(&*listener, &CrashListener::OnLine);
}

static std::string WithoutTags(std::string text) {
    // "<b>Oops</b>" becomes "Oops". A '<' without a later '>' stays, and each round shortens the
    // text, so the loop ends.
    while (true) {
        auto open = text.find('<');
        auto close = open == text.npos ? text.npos : text.find('>', open);
        if (close == text.npos) return text;
        text.erase(open, close - open + 1);
    }
}

std::string CrashReporting::exceptionLog(std::string_view logText, std::string_view stackTrace) {
    std::string text = logText.empty() ? "<Missing Exception message>" : WithoutTags(std::string(logText));
    return gs::data::Format("Unhandled exception: {0} trace: {1}", text,
                            stackTrace.empty() ? "<Missing Stack Trace>" : stackTrace);
}
