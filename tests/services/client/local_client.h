#pragma once
#include "engine/scene/component.h"
#include "services/deeplink_manager.h"
#include "services/qubo_client.h"

// The game services without the SDK, for tests of what stands on them: the player's state and that of the device live in
// a file each. What was written
// until the last hook of a pause or of the program is in them. New players begin with content/GameServices/state0.json.
class LocalClient : public engine::Component, public QuboClientInterface {
public:
    void InitService(engine::OwnerRef owner, std::function<void()> callback) override;
    bool IsInitialized() const override { return _starting; }
    bool IsGSInitialized() const override { return _started; }
    gs::data::Dictionary State() const override { return _started ? _state : nullptr; }
    gs::data::Dictionary Config() const override { return _started ? _config : nullptr; }
    IPersistableMap* Persistence() override;
    std::string ClientId() const override { return _started ? Id : std::string(); }
    bool IsClockValid() const override { return _started && ClockValid; }
    void UpdateServer() override;
    bool Commit() override;
    void SetIdentifier(ClientRecordType type, std::string_view value) override;
    bool IsAdmin(std::string_view id) const override { return id == "makers"; }
    void LogCheater(std::string_view text) override;
    class DeeplinkManager* DeeplinkManager() override {
        return &Links;
    }

    void OnCreated() override;

    // What a server would do, for tests. The delay is in seconds.
    float StartDelay = 0;
    std::string Id = "local";
    bool ClockValid = true;

    // Changes the configuration, before the start or after it.
    void ReceiveConfig(gs::data::Dictionary config);

    // Changes the player's state.
    void ReceiveState(gs::data::Dictionary state);

    class DeeplinkManager Links;

    int Uploads = 0, Commits = 0;

    // What was reported, such as "deviceCount 2".
    std::vector<std::string> Identifiers, CheatReports;

    // What is to be in which file.
    using Texts = std::vector<std::pair<std::string, std::string>>;

private:
    void WriteAsync(Texts texts);
    engine::Routine Run();
    engine::Routine Upload();
    engine::Routine SaveDevice();
    engine::Routine WriteAgain();

    // Hears whether a file could be written.
    void Check(bool written);

    void TellConfig();
    gs::data::Dictionary _state, _config;
    class DeviceMap;
    std::shared_ptr<DeviceMap> _device;
    engine::RoutineHandle _upload, _saveDevice, _writeAgain;

    // Lives as long as the memory of this object, while the component counts as gone after its own last hook.
    engine::Owner _listener;

    bool _starting = false, _started = false;
};
