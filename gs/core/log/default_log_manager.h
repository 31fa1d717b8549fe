#pragma once
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/log/log_registry_manager.h"
#include "gs/core/log/trace_log_manager.h"
#include "gs/core/oob/oob_manager.h"
#include "gs/state/persist/persistence.h"
#include <deque>

namespace gs::log {

// Writes lines to the engine's log and sends those that the remote configuration asks for to the server. "logging" in
// its root "__gs" says which lines these are, in the form of LogLevelEvaluator; without it they are the errors.
// "logging_filter" thins out lines for both.
//
// Lines for the server wait in a numbered queue until an answer acknowledges them. The queue outlives the run.
class DefaultLogManager : public TraceLogManager, public oob::OOBSource, public persist::Persistable {
public:
    static constexpr const char* OOB_KEY = "l";
    static constexpr std::size_t MAX_ENTRIES = 256, BATCH_SIZE = 32;

    // The most characters of a message.
    static constexpr int MAX_TEXT = 4096;

    DefaultLogManager(debug::Debug& debug, configurationv2::ConfigurationV2& configuration,
                      persist::Persistence& persistence, oob::OOBManager& oob, system::SystemServices& sys);
    void Init() override;
    void Dispose() override;

    bool IsLogEnabled(const std::string& name, LogLevel level) override;
    void Log(LogLevel level, const std::string& name, std::string_view format,
             std::span<const data::Value> arguments) override;

    // The number of the oldest waiting record.
    std::int64_t StartSeq() const { return _startSeq; }

    std::int64_t CurrentSeq() const { return _startSeq + std::int64_t(_pending.size()); }

    // The server has all records below this number. False means that this was known.
    bool Ack(std::int64_t seq);

    data::List GetLogSince(std::int64_t seq, std::size_t max) const;

    std::uint32_t PersistableVersion() const override { return 0; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;
    data::Value oobBuildRequest() override;
    void oobProcessResponse(const data::Value& part) override;

    // Turns values into a form that can be sent and read.
    static data::List StringifyElements(std::span<const data::Value> values);

protected:
    // Puts the line into the queue.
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

    // The waiting records, the oldest first.
    std::deque<data::Dictionary> _pending;

    // The number of the oldest waiting record.
    std::int64_t _startSeq = 0;

    // The number of the record to be sent next.
    std::int64_t _oobSeq = 0;

    // How many records were dropped since the server was last told.
    int _lostCount = 0;

    // How many records were dropped after they had been sent, since the last answer. That answer counts them too.
    int _droppedSent = 0;
};
}
