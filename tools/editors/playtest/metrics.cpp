/*
 * Records how a play of a level went and sends the record to a web form while a score checking
 * session is on. The context reads the form's fields and their keys from a config file when it is
 * created, and only those keys can be tracked. Recorder receives the game's events: entering a
 * level begins a record, later events fill it, and completing the level adds the result and posts
 * it. The context survives scene changes, so a session goes on from one scene to the next.
 */
#include "tools/editors/playtest/metrics.h"
#include "board/level/goal_tracker_model.h"
#include "board/level/in_game_model.h"
#include "board/level/moves_model.h"
#include "board/level/score_model.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "core/log/assert.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/net/http_request.h"
#include "engine/platform/files.h"
#include "engine/ui/controls.h"
#include <pwd.h>
#include <unistd.h>

static const Register<MetricsSystemContext> context("MetricsSystemContext");
static const Register<ScoreCheckToggle> toggle("ScoreCheckToggle");

using Context = MetricsSystemContext;

// ---------------------------------------------------------------------- A record

void DataRecord::Add(std::string_view key, Value value) {
    // The first value of a key stays; a second Add changes nothing.
    if (!_record.Has(key)) _record[key] = std::move(value);
}

// As the form takes it.
static std::string Text(const DataRecord::Value* value) {
    // A key without a value is still sent, as an empty field.
    if (!value) return "";
    if (auto* text = std::get_if<std::string>(value)) return *text;
    if (auto* yes = std::get_if<bool>(value)) return *yes ? "Yes" : "No";
    if (auto* whole = std::get_if<int>(value)) return std::to_string(*whole);
    return engine::ToText(std::get<float>(*value));
}

// ---------------------------------------------------------------------- The form

DataTransferManager::DataTransferManager(const std::string& path) {
    auto text = engine::Files->Read(path);
    if (!text) {
        Log::Info("DataTransferManager", path + " does not exist! Make sure you have a config file");
        return;
    }
    try {
        auto json = engine::Json::Parse(*text, path);
        auto* url = json.Find(ENV_SUBMISSION_URL);
        SetUpParameters(url ? url->text : "", json.Find(ENV_HEADERS));
        Log::Info("DataTransferManager", "Data transfer environment initialization successful");
    } catch (const std::exception& failure) {
        Log::Error("DataTransferManager", failure.what());
    }
}

// The address has a sample value for each field: https://host/form/page?entry.1=Tom&entry.2=7
void DataTransferManager::SetUpParameters(const std::string& url, const engine::Json* keys) {
    auto query = url.find('?');
    if (query == url.npos) throw std::runtime_error("The submission_url has no parameters");
    constexpr std::string_view page = "formResponse";
    // Searching backwards from the question mark ignores slashes inside the sample values.
    auto slash = url.rfind('/', query);
    // The last part of the path is replaced: "page" becomes "formResponse".
    WebServiceQuery = url.substr(0, slash == url.npos ? 0 : slash + 1) + std::string(page) + "?";
    auto fields = engine::Split(std::string_view(url).substr(query + 1), '&');
    Assert::That(keys && keys->kind == engine::Json::List && keys->items.size() == fields.size(),
                 "Mismatch in parameter standard between url and sample");
    for (std::size_t i = 0; i < fields.size(); i++) {
        // A field beyond the end of the key list ends the setup with an exception, which the
        // constructor logs.
        if (!keys || i >= keys->items.size()) throw std::runtime_error("A field of the form has no key");
        auto& key = keys->items[i].text;
        if (Table_Headers.Has(key)) throw std::runtime_error("The key " + key + " comes twice");
        Context::TRACKABLE_DATA().insert(key);
        // Only the part before the equals sign is kept: "entry.1=Tom" gives "entry.1". The sample
        // value is dropped.
        Table_Headers[key] = std::string(fields[i].substr(0, fields[i].find('=')));
    }
    Log::Info("DataTransferManager", "API parameter header initialized");
}

// Goes through the form's fields rather than the record, so a value without a field isn't sent.
// The caller waits until the answer comes or the time is over; only a status from 200 to 299
// counts as success.
bool DataTransferManager::PostData(const DataRecord& record) const {
    engine::HttpRequest::Pairs fields;
    for (auto& [key, field] : Table_Headers) fields.emplace_back(field, Text(record.Get(key)));
    fields.emplace_back("submit", "Submit");
    auto request = engine::HttpRequest::PostForm(WebServiceQuery, fields);
    bool isAnswered = request->SendAndWait(MostMilliseconds);
    if (isAnswered && !request->Failed() && request->Status() >= 200 && request->Status() < 300) {
        Log::Info("DataTransferManager", "Successfully recorded data: {0}", record.Get(Context::META_LEVEL_NUM, 0));
        return true;
    }
    std::string why = request->Error();
    // The request's own error comes first. Without one, the reason is the status, or the timeout
    // when no answer came.
    if (why.empty()) why = isAnswered ? "the server answers " + std::to_string(request->Status()) : "no answer in time";
    Log::Error("DataTransferManager", "Exception during data recording: " + why);
    return false;
}

// ---------------------------------------------------------------------- The session

static std::string UserName() {
    // Null when the system has no entry for the user; the name is then empty. The returned memory
    // belongs to the C library, so the name is copied into a string.
    auto* user = getpwuid(geteuid());
    return user && user->pw_name ? user->pw_name : "";
}

// Begins a new record with its starting values, and only in an active session. A record still left
// from an earlier play is replaced.
void MetricsManager::StartPlayTestLevel() {
    if (_myState != MetricTrackingState::ACTIVE) return;
    _currentPlay.emplace().Add(Context::META_USER, UserName());
    TrackDataEntry(Context::DATA_BOOSTER_USE, false);
    TrackDataEntry(Context::DATA_MOVES_PURCHASED, 0);
    TrackDataEntry(Context::DATA_NO_MOVE_SHUFFLE, 0);
    TrackDataEntry(Context::DATA_QUITTED_GAME, false);
    startTime = float(engine::Time->GameTime());
}
// Stores the game time since the start: from 100 to 163.5 gives 63.5. It must run before the
// record is sent.
void MetricsManager::EndPlayTestLevel() { TrackDataEntry(Context::TIME, float(engine::Time->GameTime()) - startTime); }
void MetricsManager::RecordScoreCheckData() {
    if (!_myDTM || !_currentPlay) return;
    // The record is dropped only after a successful post, so a second call doesn't send it twice.
    // After a failure it stays until the next level starts.
    if (_myDTM->PostData(*_currentPlay)) _currentPlay.reset();
}

static std::string_view KindOf(const DataRecord::Value& value) {
    // The names are picked by the variant's index, so they must follow the order of its types. A
    // new type in Value needs its name here.
    constexpr std::string_view names[] = {"String", "Int32", "Boolean", "Single"};
    return names[value.index()];
}

// An unknown key is logged as an error even when no play is running. A known key without a running
// play is dropped silently.
void MetricsManager::TrackDataEntry(std::string_view key, DataRecord::Value value) {
    if (!Context::TRACKABLE_DATA().contains(key))
        return Log::Error("MetricsManager",
                          "Invalid Data Entry! Key: " + std::string(key) + " type: " + std::string(KindOf(value)));
    if (_currentPlay) _currentPlay->Set(key, std::move(value));
}

// ---------------------------------------------------------------------- What the game tells

namespace {
// State behind the static functions of the context. The set compares with std::less<>, so a
// string_view can be looked up without making a string of it.
struct Shared {
    std::set<std::string, std::less<>> trackable;
    OzmEvent<bool> toggled;
    Ref<Context> instance;
};
constinit Global<Shared> shared;

// Passes the game's events on to the context. Inside this class, Log means the function below and
// not the logger.
class Recorder : public IPlayTestMetrics {
    void LevelEntered(int number, int revision) override {
        // This creates the record, so it must come before the level's number and revision are
        // logged.
        Context::EnterLevel();
        if (!Context::InScoreCheckingSession()) return;
        Context::LogData(Context::META_LEVEL_NUM, number);
        Context::LogData(Context::META_REVISION_NUM, revision);
    }
    void BoosterUsed() override { Log(Context::DATA_BOOSTER_USE, true); }
    void BoardShuffled() override { Context::IncrementShuffle(); }
    void MovesPurchased(int moves) override { Context::AddMovesPurchased(moves); }
    void MovesAreOver(int movesLeft) override { Log(Context::DATA_MOVES_LEFT, movesLeft); }
    void LevelCompleted(InGameModel& level, bool won) override;

    // Outside of a session nobody wants to know.
    static void Log(std::string_view key, DataRecord::Value value) {
        if (Context::InScoreCheckingSession()) Context::LogData(key, std::move(value));
    }
};

// Fills in the result of the play and then sends it. Without a context, a score model or an active
// session, nothing is recorded.
void Recorder::LevelCompleted(InGameModel& level, bool won) {
    auto metrics = Context::Instance();
    if (!metrics || !level.MyScoreModel || !Context::InScoreCheckingSession()) return;
    auto& manager = metrics->MetricsMgr();
    auto& walkers = level.MyBoardModel->Walkers;
    manager.TrackDataEntry(Context::DATA_SCORE, level.MyScoreModel->Score());
    manager.TrackDataEntry(Context::DATA_WON_GAME, won);
    // The type for levels with a companion, where what is left is counted in steps. The branch for
    // goal trackers below replaces it with the type of the first goal.
    manager.TrackDataEntry(Context::DATA_GOAL_1_TYPE, engine::ToLower(engine::NameOf(BlockTypes::SHOE)));
    int left = 0;
    bool isRace = walkers.MyCompanionMode == BoardEvents::CompanionMode::RACE;
    if (isRace && level.MyMovesModel) {
        manager.TrackDataEntry(Context::DATA_MOVES_LEFT, level.MyMovesModel->MovesLeft());
        left = walkers.CompanionStepsFromGoal();
    } else if (walkers.MyCompanionMode == BoardEvents::CompanionMode::PATH) {
        left = walkers.CompanionStepsFromGoal();
    } else if (!level.GoalTrackers.empty()) {
        auto& goal = *level.GoalTrackers.front();
        manager.TrackDataEntry(Context::DATA_GOAL_1_TYPE, engine::ToLower(engine::NameOf(goal.GoalType())));
        left = goal.GoalsRemaining();
    }
    // Steps or goals that are left, or 0 if none of the branches applied.
    manager.TrackDataEntry(Context::DATA_GOAL_1_COUNT, left);
    // The time has to be in the record before the next line posts it.
    manager.EndPlayTestLevel();
    manager.RecordScoreCheckData();
}
}

std::set<std::string, std::less<>>& Context::TRACKABLE_DATA() { return shared->trackable; }
OzmEvent<bool>& Context::ScoreCheckingSessionToggledEvent() { return shared->toggled; }
Ref<Context> Context::Instance() { return shared->instance; }

// False also while no context exists.
bool Context::InScoreCheckingSession() {
    auto metrics = Instance();
    return metrics && metrics->_metricsManager.MyState() == MetricTrackingState::ACTIVE;
}
void Context::EnterLevel() {
    if (auto metrics = Instance()) metrics->_metricsManager.StartPlayTestLevel();
}
void Context::LogData(std::string_view key, DataRecord::Value value) {
    if (auto metrics = Instance()) metrics->_metricsManager.TrackDataEntry(key, std::move(value));
}

// Adds to the value in the current record, taking a missing one as 0: two purchases of 5 moves
// give 5 and then 10. Without a record, nothing is counted.
static void Count(const char* key, int more) {
    auto metrics = Context::Instance();
    if (auto* record = metrics ? metrics->MetricsMgr().CurrentRecord() : nullptr)
        record->Set(key, record->Get(key, 0) + more);
}
void Context::IncrementShuffle() { Count(DATA_NO_MOVE_SHUFFLE, 1); }
void Context::AddMovesPurchased(int moves) { Count(DATA_MOVES_PURCHASED, moves); }

// ---------------------------------------------------------------------- The context and its switch

void Context::Describe(Fields& fields) {
    ENGINE_FIELDS(ScoreCheckSwitch);
    fields("OnScoreCheckToggle", &Context::OnScoreCheckToggle);
}

void Context::OnCreated() {
    Assert::That(bool(ScoreCheckSwitch), "Score Check Toggle not set! Please fix!");
    // A later scene brings its own context. It hands its switch to the first one and destroys
    // itself, so that the state and the record live on in one place.
    if (auto other = Instance()) {
        // The scene has a new switch for the session that goes on.
        other->ScoreCheckSwitch = ScoreCheckSwitch;
        if (ScoreCheckSwitch) ScoreCheckSwitch->SetSilently(InScoreCheckingSession());
        return engine::Destroy(&Object());
    }
    Object().SetPersistent(true);
    shared->instance = this;
    // Reading the config fills the set of trackable keys, so it happens before the recorder is
    // installed and events can arrive.
    _metricsManager.AssignDataTransferManager(
        std::make_shared<DataTransferManager>(engine::Files->Project() + "/" + CONFIG_PATH));
    IPlayTestMetrics::Set(std::make_shared<Recorder>());
}

// Switching on in the middle of a level begins no record; that waits for the next EnterLevel.
// Listeners are told after the state has changed, so they can already ask InScoreCheckingSession.
void Context::OnScoreCheckToggle(bool on) {
    if (!ScoreCheckSwitch) return;
    _metricsManager.SetMyState(on ? MetricTrackingState::ACTIVE : MetricTrackingState::NONE);
    ScoreCheckingSessionToggledEvent().Invoke(on);
}

void ScoreCheckToggle::Describe(Fields& fields) {
    ENGINE_FIELDS(SwitchImage);
    fields("FlipSwitch", &ScoreCheckToggle::FlipSwitch);
}
void ScoreCheckToggle::OnCreated() { MyToggle = Object().Find<engine::Toggle>(); }
void ScoreCheckToggle::ShowState() {
    if (!SwitchImage || !MyToggle) return;
    // Green while the toggle is on, red while it is off.
    SwitchImage->SetTint(MyToggle->On() ? Color(0.42f, 0.79f, 0.31f, 1) : Color(0.93f, 0.36f, 0.3f, 1));
}
void ScoreCheckToggle::FlipSwitch() {
    // The colour is renewed first, so it follows the toggle even when there is no context.
    ShowState();
    auto metrics = MetricsSystemContext::Instance();
    if (!metrics || !MyToggle) return;
    metrics->OnScoreCheckToggle(MyToggle->On());
    metrics->TriggerScoreCheckSwitch(MyToggle->On());
}
