#pragma once
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/log/log_registry_manager.h"
#include "gs/core/log/trace_log_manager.h"
#include "gs/core/oob/oob_manager.h"
#include "gs/state/persist/persistence.h"
#include <deque>

namespace gs::log {

// Writes to the engine's log and, what the remote configuration asks for, to the server. "logging" of its root "__gs"
// says which lines these are, in the form of LogLevelEvaluator; without it they are the errors. "logging_filter" thins
// out lines for both.
//
// What the server is to get waits in a numbered queue, which outlives the run, until an answer acknowledges it.
class DefaultLogManager : public TraceLogManager, public oob::OOBSource, public persist::Persistable {
public:
    static constexpr const char* OOB_KEY = "l";
    static constexpr std::size_t MAX_ENTRIES = 256, BATCH_SIZE = 32;
    // characters of a message
    static constexpr int MAX_TEXT = 4096;

    DefaultLogManager(debug::Debug& debug, configurationv2::ConfigurationV2& configuration,
                      persist::Persistence& persistence, oob::OOBManager& oob, system::SystemServices& sys);
    void Init() override;
    void Dispose() override;

    bool IsLogEnabled(const std::string& name, LogLevel level) override;
    void Log(LogLevel level, const std::string& name, std::string_view format,
             std::span<const data::Value> arguments) override;

    // the number of the oldest record that waits
    std::int64_t StartSeq() const { return _startSeq; }
    std::int64_t CurrentSeq() const { return _startSeq + std::int64_t(_pending.size()); }
    // the server has all below it; false: that was known
    bool Ack(std::int64_t seq);
    data::List GetLogSince(std::int64_t seq, std::size_t max) const;

    std::uint32_t PersistableVersion() const override { return 0; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;
    data::Value oobBuildRequest() override;
    void oobProcessResponse(const data::Value& part) override;

    // as they can be sent and read
    static data::List StringifyElements(std::span<const data::Value> values);

protected:
    // to the queue
    void Emit(const Line& line) override;

private:
    void UpdateEvaluator();
    void Persist();

    configurationv2::ConfigurationV2& _configuration;
    persist::Persistence& _persistence;
    oob::OOBManager& _oob;
    LogLevelEvaluator _configEvaluator;
    LogRegistryManager _logRegistryManager;

    std::shared_ptr<persist::PersistenceHandle> _persistenceHandle;
    bool _persisting = false;
    // the oldest first
    std::deque<data::Dictionary> _pending;
    // the latter is the next to be sent
    std::int64_t _startSeq = 0, _oobSeq = 0;
    // dropped since the server was last told
    int _lostCount = 0;
    // of these, since the last answer: it counts them, too
    int _droppedSent = 0;
};
}
