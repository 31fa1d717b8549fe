/*
 * Routes log lines to the engine's log, to a numbered queue for the server, or to both. Log
 * decides, and Emit turns a line into a record; Emit and Ack store the queue through Persist. A
 * request sends a batch from _oobSeq on, and the answer names the record that the server wants
 * next, so that Ack can remove those before it. _startSeq is the number of the front of _pending,
 * so a record's position is its number minus _startSeq.
 */
#include "gs/core/log/default_log_manager.h"
#include "engine/base/log.h"
#include "gs/core/log/string_utils.h"
#include "gs/core/util/error_utils.h"
#include "gs/data/format.h"
#include "gs/data/json.h"

namespace gs::log {

using data::Data;

namespace {
const di::Register<DefaultLogManager, debug::Debug, configurationv2::ConfigurationV2, persist::Persistence,
                   oob::OOBManager, system::SystemServices>
    registered("gs.log.DefaultLogManager");

// Answers none for anything but a dictionary.
data::Dictionary SectionOf(const data::Dictionary& configuration, std::string_view name) {
    const data::Value* section = configuration ? configuration.Find(name) : nullptr;
    return section ? section->AsDictionary() : nullptr;
}

std::string Shortened(std::string_view text) { return StringUtils::Abbreviate(text, 0, DefaultLogManager::MAX_TEXT); }
}

DefaultLogManager::DefaultLogManager(debug::Debug& debug, configurationv2::ConfigurationV2& configuration,
                                     persist::Persistence& persistence, oob::OOBManager& oob,
                                     system::SystemServices& sys)
    : TraceLogManager(debug), _configuration(configuration), _persistence(persistence), _oob(oob),
      _logRegistryManager(sys) {}

void DefaultLogManager::Init() {
    _configuration.ConfigChanged.Register(this, [this](const configuration::ConfigChangedArgs&) { UpdateEvaluator(); });
    // Applies the configuration that is there now, without waiting for a change.
    UpdateEvaluator();
    _persistenceHandle = _persistence.Register(*this);
    _oob.Register(OOB_KEY, *this);
}

void DefaultLogManager::Dispose() {
    TraceLogManager::Dispose();
    // Without a handle, Init didn't get as far as the registrations, so there is nothing to take
    // back.
    if (!_persistenceHandle) return;
    _persistenceHandle->Unregister();
    _oob.Unregister(OOB_KEY);
}

void DefaultLogManager::UpdateEvaluator() {
    data::Dictionary root = _configuration.GsRoot();
    _configEvaluator.SetConfiguration(SectionOf(root, "logging"));
    _configEvaluator.SetFilter(SectionOf(root, "logging_filter"));
}

// True doesn't promise that a line is written: Log still applies the filter, and keeps lines out
// of the queue while it is being stored.
bool DefaultLogManager::IsLogEnabled(const std::string& name, LogLevel level) {
    return TraceLogManager::IsLogEnabled(name, level) || _configEvaluator.IsLogEnabled(name, level);
}

void DefaultLogManager::Log(LogLevel level, const std::string& name, std::string_view format,
                            std::span<const data::Value> arguments) {
    bool traced = TraceLogManager::IsLogEnabled(name, level);

    // Lines that are logged while the queue is being stored must not be stored themselves, or it would never end.
    bool sent = !_persisting && _configEvaluator.IsLogEnabled(name, level);

    if (!traced && !sent) return;
    // The hash is made from the format before its arguments are filled in, so lines that differ
    // only in these count as the same.
    std::string logHash = LogRegistryManager::GetLogHash(level, name, format);
    // Leaves before RegisterLog, so filtered lines don't count towards spam.
    if (_configEvaluator.IsLogFiltered(name, logHash)) return;

    Line line{level, name, format, arguments};
    // The notice goes straight to the queue, whatever the configured levels, and isn't counted
    // itself because it doesn't pass through Log. It must wait while the queue is being stored:
    // Emit would store again, and the inner Persist would clear _persisting too early.
    if (!_persisting && _logRegistryManager.RegisterLog(name, logHash) == LogRegistryManager::LogStatus::FirstSpam) {
        const std::string internal = "__internal";
        const std::string notice =
            data::Format("({0}) spammy error found in {1}.\n\n({2}) {3}", logHash, name, NameOf(level), format);
        Emit({LogLevel::Error, internal, notice, {}, line.time});
    }
    if (traced) TraceLogManager::Emit(line);
    if (sent) Emit(line);
}

void DefaultLogManager::Emit(const Line& line) {
    data::Dictionary record =
        Data::Obj("t", line.time, "l", int(line.level), "n", line.name, "f", Shortened(TextOf(line)));
    if (line.error) {
        data::Dictionary error = util::ErrorUtils::errorAsData(line.error);
        error.Set("m", Shortened(error.Find("m")->Text()));
        record.Set("e", error);
    }
    _pending.push_back(record);
    // The remaining records move down by one number each. Only the lost count tells the server of this.
    for (; _pending.size() > MAX_ENTRIES; ++_lostCount) {
        _pending.pop_front();
        // With _startSeq 100, 256 records waiting and _oobSeq 356, one more line drops the oldest.
        // _oobSeq becomes 355, which is now the number of the new record, and _droppedSent becomes
        // 1.
        if (_oobSeq > _startSeq) {
            --_oobSeq;
            ++_droppedSent;
        }
    }
    Persist();
}

void DefaultLogManager::Persist() {
    _persisting = true;
    engine::Guard("storing the log", [&] { _persistenceHandle->Persist(); });
    _persisting = false;
}

data::Value DefaultLogManager::oobBuildRequest() {
    // With nothing new to send, the lost count waits too. It goes out only along with records.
    if (_oobSeq >= CurrentSeq()) return {};
    // Ack moves _startSeq alone, so a call from elsewhere can leave _oobSeq behind it.
    _oobSeq = std::max(_oobSeq, _startSeq);
    data::Dictionary part = Data::Obj("s", _oobSeq, "e", GetLogSince(_oobSeq, BATCH_SIZE));
    if (_lostCount) part.Set("l", std::exchange(_lostCount, 0));
    // The rest waits for the answer, which says from which record on to send.
    _oobSeq = CurrentSeq();
    return part;
}

void DefaultLogManager::oobProcessResponse(const data::Value& part) {
    // With 40 records from 0 on, the first request sends 0 to 31 and sets _oobSeq to 40. The
    // answer 32 sets it back to 32, and the next request sends the other 8. A number below
    // _startSeq is raised to it, as those records are gone.
    _oobSeq = std::max<std::int64_t>(Data::Get<std::int32_t>(part, "s"), _startSeq);
    Ack(_oobSeq);
}

bool DefaultLogManager::Ack(std::int64_t seq) {
    if (seq < _startSeq) return false;
    // A number beyond the last record comes from before the store was reset. Counting goes on from there.
    std::int64_t known = seq - _startSeq - std::exchange(_droppedSent, 0);
    // If 100 to 131 were sent and one of them was dropped since, the answer 132 removes 132 - 100
    // - 1 = 31 records. The clamp covers a negative result, when more were dropped than
    // acknowledged, and one beyond the queue.
    _pending.erase(_pending.begin(), _pending.begin() + std::clamp<std::int64_t>(known, 0, std::ssize(_pending)));
    _startSeq = seq;
    Persist();
    return true;
}

data::List DefaultLogManager::GetLogSince(std::int64_t seq, std::size_t max) const {
    data::List records = data::List::New();
    if (seq >= _startSeq)
        for (std::size_t i = std::size_t(seq - _startSeq); i < _pending.size() && records.Count() < max; ++i)
            records.Add(_pending[i]);
    return records;
}

void DefaultLogManager::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    auto startSeq = Data::Get<std::int32_t>(blob, "s");
    // Fills a local queue first, so an error while reading leaves the present state as it was.
    std::deque<data::Dictionary> pending;
    for (const data::Value& record : Data::Get<data::List>(blob, "q")) pending.push_back(record.As<data::Dictionary>());
    _lostCount = Data::Opt<int>(blob, "l");
    _startSeq = startSeq;
    // Sending starts again at the oldest record, so what was sent but not acknowledged before is
    // sent once more.
    _oobSeq = startSeq;
    _pending = std::move(pending);
}

data::Dictionary DefaultLogManager::persist(const std::string&) {
    // MAX_ENTRIES covers the whole queue, because Emit trims it before it stores.
    return Data::Obj("s", _startSeq, "q", GetLogSince(_startSeq, MAX_ENTRIES), "l", _lostCount);
}

data::List DefaultLogManager::StringifyElements(std::span<const data::Value> values) {
    data::List printable = data::List::New();
    for (const data::Value& value : values) {
        // Each value has its own try, so one that can't be turned into text is replaced by its
        // error and the others stay.
        try {
            if (value.IsText())
                printable.Add(Shortened(value.Text()));
            else if (value.IsNull() || Data::IsSimpleType(value))
                printable.Add(value);
            else
                printable.Add(Shortened(data::JSON::Stringify(value)));
        } catch (const std::exception& error) {
            printable.Add("!!!" + std::string(error.what()) + "!!!");
        }
    }
    return printable;
}
}
