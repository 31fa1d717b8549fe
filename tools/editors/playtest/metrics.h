#pragma once
#include "app/game/play_test_metrics.h"
#include "core/engine.h"
#include "core/events/event.h"
#include "engine/base/ordered_map.h"
#include <set>
#include <variant>

namespace engine {
class Image;
class Toggle;
}

// What is recorded of levels that are tried out, and sent as a web form to whoever the configuration names. It happens
// only during a session, which a switch in the editor begins and ends.

// One level that was played.
class DataRecord {
public:
    using Value = std::variant<std::string, int, bool, float>;

    // Does nothing if there is such a key.
    void Add(std::string_view key, Value value);
    void Set(std::string_view key, Value value) { _record[key] = std::move(value); }
    const Value* Get(std::string_view key) const { return _record.Find(key); }
    template <class T> T Get(std::string_view key, T usual) const {
        auto* value = Get(key);
        auto* found = value ? std::get_if<T>(value) : nullptr;
        return found ? *found : usual;
    }
    bool ContainsKey(std::string_view key) const { return _record.Has(key); }

private:
    engine::OrderedMap<Value> _record;
};

// Sends a record as a form.
class DataTransferManager {
public:
    static constexpr auto ENV_SUBMISSION_URL = "submission_url", ENV_HEADERS = "params";
    static constexpr int MostMilliseconds = 10'000;

    // Reads the configuration, if there is one.
    explicit DataTransferManager(const std::string& path);

    // Waits for the answer, but no longer than ten seconds. False: it wasn't taken, and the log says why.
    bool PostData(const DataRecord& record) const;

    // From the keys of a record to the fields of the form, in their order.
    engine::OrderedMap<std::string> Table_Headers;
    std::string WebServiceQuery;

private:
    void SetUpParameters(const std::string& url, const engine::Json* keys);
};

ENGINE_ENUM(MetricTrackingState, NONE, ACTIVE, FINISHING)

class MetricsManager {
public:
    MetricTrackingState MyState() const { return _myState; }

    // A session that is finishing is over.
    void SetMyState(MetricTrackingState state) {
        _myState = state == MetricTrackingState::FINISHING ? MetricTrackingState::NONE : state;
    }
    void AssignDataTransferManager(std::shared_ptr<DataTransferManager> manager) { _myDTM = std::move(manager); }
    void StartPlayTestLevel();
    void EndPlayTestLevel();

    // A record that was sent is gone.
    void RecordScoreCheckData();

    // Only what the form asks for is kept.
    void TrackDataEntry(std::string_view key, DataRecord::Value value);
    DataRecord* CurrentRecord() { return _currentPlay ? &*_currentPlay : nullptr; }

private:
    MetricTrackingState _myState = MetricTrackingState::NONE;
    float startTime = 0;
    std::optional<DataRecord> _currentPlay;
    std::shared_ptr<DataTransferManager> _myDTM;
};

// Holds all of this from its creation to the end of the run.
class MetricsSystemContext : public Component {
public:
    static constexpr auto META_USER = "User", META_LEVEL_NUM = "Level", META_REVISION_NUM = "Revision",
                          DATA_BOOSTER_USE = "Booster Use", DATA_MOVES_PURCHASED = "Moves Purchased",
                          DATA_NO_MOVE_SHUFFLE = "No Move Shuffles", DATA_QUITTED_GAME = "Did You Quit",
                          DATA_MOVES_LEFT = "Moves Left", DATA_SCORE = "Score", DATA_WON_GAME = "Win",
                          DATA_GOAL_1_TYPE = "Goal 1 Type", DATA_GOAL_1_COUNT = "Goal 1", TIME = "Time (seconds)",
                          DATA_ANIMAL_BOOSTER_COUNT = "AnimalBooster Count";

    // In the project's folder.
    static constexpr auto CONFIG_PATH = "tools/editors/playtest/data_logging_config.json";

    // What the form asks for.
    static std::set<std::string, std::less<>>& TRACKABLE_DATA();
    static OzmEvent<bool>& ScoreCheckingSessionToggledEvent();
    static Ref<MetricsSystemContext> Instance();
    static bool InScoreCheckingSession();

    // These do nothing where there is no context.
    static void EnterLevel();
    static void LogData(std::string_view key, DataRecord::Value value);
    static void IncrementShuffle();
    static void AddMovesPurchased(int moves);
    static void QuitLevel() { LogData(DATA_QUITTED_GAME, true); }

    void Describe(Fields& fields) override;
    void OnCreated() override;

    // The switch was turned, and then the session with it.
    OzmEvent<bool> ScoreCheckSwitchEvent;
    void TriggerScoreCheckSwitch(bool on) { ScoreCheckSwitchEvent.Invoke(on); }
    void OnScoreCheckToggle(bool on);

    MetricsManager& MetricsMgr() { return _metricsManager; }
    Ref<engine::Toggle> ScoreCheckSwitch;

private:
    MetricsManager _metricsManager;
};

// Shows whether a session is on.
class ScoreCheckToggle : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override { ShowState(); }
    void FlipSwitch();
    Ref<engine::Image> SwitchImage;

private:
    void ShowState();
    Ref<engine::Toggle> MyToggle;
};
