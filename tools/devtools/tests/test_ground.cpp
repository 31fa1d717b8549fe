#include "board/model/game_resource_manager.h"
#include "engine/platform/files.h"
#include "services/client/fake_gs_client.h"
#include "services/service_factory.h"

namespace {

// What all tests stand on: no server is reached, and pieces can be made.
class TestGround : public Component {
public:
    // Prototypes that count only here, as a path in the project. Without them the scene brings its own.
    std::string Blocks;

    void Describe(Fields& fields) override { ENGINE_FIELDS(Blocks); }
    void OnCreated() override {
        // What the last test has left stayed until now, since whoever went with its scene may still have asked for it.
        auto last = engine::FindComponent<FakeGSClient>(Hidden::Include);
        auto client = ServiceFactory::AddPersistentComponent<FakeGSClient>("GSService");
        ServiceManager::SetQuboClient(client);
        ServiceManager::QuboClient().InitService();
        if (last) engine::Destroy(&last->Object());
        if (Blocks.empty()) return;
        if (auto text = engine::Files->Read(engine::Files->Project() + "/" + Blocks))
            GameResourceManager::Load().AddPrototypes(*text, Blocks);
        else
            Log::Error(this, "There are no pieces in " + Blocks);
    }
};
const Register<TestGround> registered("TestGround");
}
