/*
 * Stands in for the game services by keeping the player's state and the device's values in two
 * JSON files. InitService starts Run, which loads both, and until that is done the other calls are
 * ignored or give nothing. Changes are written in the background at the end of the frame by Upload
 * or SaveDevice, while Commit writes at once when the app asks for saving. Both ways report to
 * Check, which arranges another try after a failure.
 */
#include "tests/services/client/local_client.h"
#include "app/config/game_config.h"
#include "core/log/log.h"
#include "core/util/json.h"
#include "engine/base/log.h"
#include "engine/platform/app.h"
#include "engine/platform/files.h"
#include "services/persistable_map.h"

static const engine::Register<LocalClient> registered("LocalClient");

using gs::data::Data, gs::data::Dictionary, gs::data::JSON;

// Seconds until a failed write is tried again.
static constexpr float RetryDelay = 5;

static std::string StateFile() { return engine::Files->Persistent() + "/PlayerState.json"; }
static std::string DeviceFile() { return engine::Files->Persistent() + "/DeviceState.json"; }

static Dictionary NewPlayer() {
    constexpr auto path = "GameServices/state0";
    Dictionary state;
    // If the resource is missing, state stays unset, and the player begins with an empty
    // dictionary instead of none.
    engine::Guard(path, [&] {
        if (auto text = engine::Resources->Load<engine::Text>(path))
            state = CGUtil::ToTree(engine::Json::Parse(text->Content, path)).AsDictionary();
    });
    return state ? state : Dictionary::New();
}

// None when there is no such file yet.
static Dictionary Stored(const std::string& file) {
    if (!engine::Files->Exists(file)) return nullptr;
    auto text = engine::Files->Read(file);
    try {
        // A failed read, a null result and a thrown gs::Error all end in the same place below,
        // where the file is set aside.
        if (auto state = text ? JSON::Parse<Dictionary>(*text) : nullptr) return state;
    } catch (const gs::Error&) {
    }
    // Somebody may still be able to save something from it.
    std::string aside = file + ".unreadable";
    // The first name is free of a number, the next are ".unreadable2" and ".unreadable3", so an
    // earlier rescued file isn't overwritten.
    for (int i = 2; engine::Files->Exists(aside); i++) aside = file + ".unreadable" + std::to_string(i);
    Log::Error("LocalClient", file + " can't be read, and is kept as " + aside);
    // Once the file is moved, the next save can write a new one without destroying the old
    // content.
    engine::Files->Move(file, aside);
    return nullptr;
}

// The device's values in memory. Set and Del change the tree first and then ask the client for a
// save, which reads the tree later through Text.
class LocalClient::DeviceMap : public FakePersistableMap {
public:
    explicit DeviceMap(LocalClient& client) : FakePersistableMap(Stored(DeviceFile())), _client(client) {}
    void Set(std::string_view key, gs::data::Value value) override {
        FakePersistableMap::Set(key, std::move(value));
        Save();
    }
    void Del(std::string_view key) override {
        FakePersistableMap::Del(key);
        Save();
    }
    void Save() {
        // While a save still waits for the end of the frame, it will take this change along, so a
        // second one isn't needed.
        if (_client._saveDevice.Ended()) _client._saveDevice = _client.Start(&LocalClient::SaveDevice);
    }
    std::string Text() const { return JSON::Stringify(_tree); }

private:
    LocalClient& _client;
};
IPersistableMap* LocalClient::Persistence() { return _started ? _device.get() : nullptr; }

void LocalClient::InitService(engine::OwnerRef owner, std::function<void()> callback) {
    // Once started, a callback is answered at once and isn't registered. Before that it waits for
    // Run.
    if (callback && _started) return callback();
    if (callback) OnInitCallbacks.Register(owner, [callback = std::move(callback)] { callback(); });
    // The exchange lets only the first call start Run, however many callers come before it is
    // done.
    if (!std::exchange(_starting, true)) Start(&LocalClient::Run);
}

// Loads everything before it sets _started, because the getters hand out the state and the map
// from then on, and Commit uses _device without a check.
engine::Routine LocalClient::Run() {
    co_await engine::RealSeconds(StartDelay);
    _state = Stored(StateFile());
    if (!_state) _state = NewPlayer();
    _device = std::make_shared<DeviceMap>(*this);
    // A configuration that ReceiveConfig brought before the start wins. Otherwise a clone is
    // taken, so that the loaded original isn't shared.
    if (!_config) _config = Data::Clone(GameConfig::LoadJsonToObj());
    // This comes before the events, so that listeners who ask for the state or the configuration
    // get them.
    _started = true;
    TellConfig();
    OnInitCallbacks.Invoke();
}

void LocalClient::TellConfig() {
    Log::Debug(this, "gs handle config change");
    GameConfig::CreateInstance();
    ConfigChangedEvent.Invoke();
}

void LocalClient::ReceiveConfig(Dictionary config) {
    _config = std::move(config);
    // Before the start the configuration is just kept, and Run announces it.
    if (_started) TellConfig();
}
void LocalClient::ReceiveState(Dictionary state) {
    _state = std::move(state);
    Log::Debug(this, "gs handle state change");
    StateChangedEvent.Invoke();
}

void LocalClient::Check(bool written) {
    if (written) return;
    Log::Warning(this, "The player's progress could not be written.");
    // Several failures in a row share one waiting retry.
    if (_writeAgain.Ended()) _writeAgain = Start(&LocalClient::WriteAgain);
}
engine::Routine LocalClient::WriteAgain() {
    co_await engine::RealSeconds(RetryDelay);
    // This writes the player's file, too.
    _device->Save();
}

void LocalClient::UpdateServer() {
    // Calls in the same frame after the first find _upload running and add nothing, since the
    // state is turned into text only at the end of the frame.
    if (_started && _upload.Ended()) _upload = Start(&LocalClient::Upload);
}

// Writes the files in their order. The first that fails ends it.
static bool WriteAll(engine::FileSystem& files, const LocalClient::Texts& texts) {
    return std::all_of(texts.begin(), texts.end(), [&](auto& text) { return files.Replace(text.first, text.second); });
}
void LocalClient::WriteAsync(Texts texts) {
    // The texts are moved into the task, so later changes to the state don't reach a write that is
    // under way.
    auto write = [texts = std::move(texts)](engine::FileSystem& files) { return WriteAll(files, texts); };
    // By the folder, so that one writing waits for the other, whatever files they have in common.
    engine::Files->Async(this, engine::Files->Persistent(), std::move(write), [this](bool written) { Check(written); });
}
engine::Routine LocalClient::Upload() {
    co_await engine::EndOfFrame();
    Uploads++;
    WriteAsync({{StateFile(), JSON::Stringify(_state)}});
}
engine::Routine LocalClient::SaveDevice() {
    co_await engine::EndOfFrame();
    // The player's file goes first. If it fails, the device's file isn't touched, and the retry
    // writes both.
    WriteAsync({{StateFile(), JSON::Stringify(_state)}, {DeviceFile(), _device->Text()}});
}

void LocalClient::OnCreated() {
    engine::App->Saving.Register(&_listener, [this] { Commit(); });
}
// Writes both files before it returns, without waiting for the end of the frame as Upload and
// SaveDevice do. False means not started or not written.
bool LocalClient::Commit() {
    if (!_started) return false;
    Commits++;
    // Stays false if the block below is left early, so that counts as a failed write.
    bool written = false;
    engine::Guard("LocalClient", [&] {
        written = WriteAll(*engine::Files, {{StateFile(), JSON::Stringify(_state)}, {DeviceFile(), _device->Text()}});
    });
    Check(written);
    return written;
}

void LocalClient::SetIdentifier(ClientRecordType type, std::string_view value) {
    if (!_started) return;
    Identifiers.push_back(std::string(engine::NameOf(type)) + " " + std::string(value));
    Log::Debug(this, "Client record '{0}' set to: {1}", engine::NameOf(type), value);
}
void LocalClient::LogCheater(std::string_view text) {
    CheatReports.emplace_back(text);
    Log::Warning("cheat", text);
}
