#pragma once
#include "app/player/player_state.h"
#include "engine/base/clock.h"
#include "engine/platform/app.h"
#include "engine/scene/template.h"
#include "services/client/local_client.h"
#include "services/service_factory.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"

// A game that has started without a window, and can be ended and started again.
class PlayerTest : public FolderTest {
protected:
    PlayerTest() { Begin(); }
    void Begin(std::string id = "phone", float startDelay = 0) {
        engine::Time->SetStepped(true);
        client = ServiceFactory::AddPersistentComponent<LocalClient>("GSService");
        client->Id = std::move(id);
        client->StartDelay = startDelay;
        ServiceManager::SetQuboClient(client);
        engine::Instantiate(engine::Resources->Load<engine::Template>("CommonStartup"));
        engine::RunFrames(5);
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
    engine::Ref<LocalClient> client;
};
