/*
 * Runs a player's progress without a window and lets a test quit and come back to it. Begin hands
 * a persistent client to ServiceManager, loads the Machines prefab and adds a PlayerStart, which
 * asks each frame whether the client is initialised and then sets up PlayerState. Restart and Kill
 * both go through BeginAnew and Begin; they differ in whether the app runs its quit first.
 */
#pragma once
#include "app/player/player_state.h"
#include "engine/base/clock.h"
#include "engine/platform/app.h"
#include "engine/scene/template.h"
#include "services/service_factory.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "tests/services/client/local_client.h"

// Brings the player's progress in, and nothing else of the game.
class PlayerStart : public engine::Component {
public:
    void OnStart() override { ServiceManager::QuboClient().InitService(); }
    void OnUpdate() override {
        if (!ServiceManager::QuboClient().IsGSInitialized()) return;
        // std::exchange answers the old value, so Init runs only in the first frame that finds the
        // client initialised. CheckServerUpdate follows in that frame and in later ones.
        if (!std::exchange(_isThere, true)) PlayerState::Init();
        PlayerState::CheckServerUpdate();
    }

private:
    bool _isThere = false;
};
inline const engine::Register<PlayerStart> playerStart("PlayerStart");

// A player without a window, who can leave and come back.
template <class Client> class PlayerTestWith : public FolderTest {
protected:
    PlayerTestWith() { Begin(); }
    void Begin(std::string id = "phone", float startDelay = 0) {
        engine::Time->SetStepped(true);
        client = ServiceFactory::AddPersistentComponent<Client>("GSService");
        if constexpr (std::is_same_v<Client, LocalClient>) {
            client->Id = std::move(id);
            client->StartDelay = startDelay;
        }
        // Has to come before PlayerStart is added, whose OnStart asks ServiceManager for the
        // client.
        ServiceManager::SetQuboClient(client);
        engine::Instantiate(engine::Resources->Load<engine::Template>("Prefabs/Machines"));
        engine::SceneObject::Make("Start")->Add<PlayerStart>();
        if constexpr (std::is_same_v<Client, LocalClient>)
            engine::RunFrames(5);
        else
            engine::RunUntil([this] { return client->IsGSInitialized(); });
        engine::RunFrames(2);
    }
    template <class... Args> void Restart(Args... args) {
        // with all that a quit does
        engine::App->Run({.Headless = true, .Frames = 0});
        BeginAnew();
        Begin(args...);
    }

    // nobody can write anything any more
    void Kill() {
        BeginAnew();
        Begin();
    }
    engine::Ref<Client> client;
};
using PlayerTest = PlayerTestWith<LocalClient>;
