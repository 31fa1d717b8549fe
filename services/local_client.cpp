/*
 * Serves as the game's server on the device itself, with the player's state in a local file.
 * InitService starts Run, which waits, loads state and configuration, and then tells the
 * listeners. Until that is done, UpdateServer, Commit and SetIdentifier do nothing. UpdateServer
 * gathers the changes of a frame into one write in the background, while Commit writes before it
 * returns.
 */
#include "services/local_client.h"
#include "app/game_config.h"
#include "app/service_factory.h"
#include "core/util/json.h"
#include "engine/base/log.h"
#include "engine/platform/files.h"
#include "gs/data/data.h"

static const engine::Register<LocalClient> registered("LocalClient");
static const DefaultService<QuboClientInterface, LocalClient> usual("GSService");

using gs::data::Data, gs::data::Dictionary, gs::data::JSON;

static std::string StateFile() { return engine::Files->Persistent() + "/PlayerState.json"; }

static Dictionary NewPlayer() {
    constexpr auto path = "GameServices/state0";
    Dictionary state;
    engine::Guard(path, [&] {
        if (auto text = engine::Resources->Load<engine::Text>(path)) state = CGUtil::ToTree(engine::Json::Parse(text->Content, path)).AsDictionary();
    });
    // Without a usable starting state the player begins with an empty dictionary, so callers
    // needn't check for none.
    return state ? state : Dictionary::New();
}

static Dictionary StoredState() {
    auto text = engine::Files->Read(StateFile());
    if (!text) return NewPlayer();
    try {
        if (auto state = JSON::Parse<Dictionary>(*text)) return state;
    } catch (const gs::Error&) {
    }
    std::string aside = StateFile() + ".unreadable"; // for somebody who can still save something
    Log::Error("LocalClient", "The player's progress can't be read. The file is kept as " + aside);
    // Moved out of the way, as the next write would replace the only copy.
    engine::Files->Move(StateFile(), aside);
    return NewPlayer();
}

void LocalClient::InitService() {
    // A second call does nothing, even while Run is still waiting.
    if (!std::exchange(_starting, true)) Start(&LocalClient::Run);
}

engine::Routine LocalClient::Run() {
    co_await engine::RealSeconds(StartDelay);
    _state = StoredState();
    // A configuration that ReceiveConfig brought during the delay is kept.
    if (!_config) _config = Data::Clone(GameConfig::LoadJsonToObj());
    // Set after the state is loaded, or an early Commit would overwrite the player's file. Set
    // before the events, so that their listeners can already save.
    _started = true;
    TellConfig();
    InitializedEvent.Invoke();
}

void LocalClient::TellConfig() {
    Log::Debug(this, "gs handle config change");
    GameConfig::CreateInstance();
    ConfigChangedEvent.Invoke();
}

void LocalClient::ReceiveConfig(Dictionary config) {
    _config = std::move(config);
    if (_started) TellConfig();
}
void LocalClient::ReceiveState(Dictionary state) {
    _state = std::move(state);
    Log::Debug(this, "gs handle state change");
    StateChangedEvent.Invoke();
}

static void Warn() { Log::Warning("LocalClient", "The player's progress could not be written."); }

void LocalClient::UpdateServer() {
    // While one upload waits for the end of the frame, further calls join it, and its text holds
    // their changes too.
    if (_started && _upload.Ended()) _upload = Start(&LocalClient::Upload);
}
engine::Routine LocalClient::Upload() {
    co_await engine::EndOfFrame();
    Uploads++;
    engine::Files->ReplaceAsync(this, StateFile(), JSON::Stringify(_state), [](bool written) {
        if (!written) Warn();
    });
}

void LocalClient::Commit() {
    if (!_started) return;
    Commits++;
    bool written = false;
    // If the writing throws, written is still false and the warning follows.
    engine::Guard("LocalClient", [&] { written = engine::Files->Replace(StateFile(), JSON::Stringify(_state)); });
    if (!written) Warn();
}
void LocalClient::OnPaused(bool paused) {
    // A paused app may be ended without another frame, so this can't be left to Upload.
    if (paused) Commit();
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
