// A promotion of the third generation, for the scene "Campaign".
#include "core/engine.h"
#include "engine/base/clock.h"
#include "engine/base/scheduler.h"
#include "engine/platform/device.h"
#include "engine/render/text/label.h"
#include "gs/clients/mtx/storekit_handler.h"
#include "gs/core/client.h"
#include "gs/core/gs.h"
#include "gs/crm/v2/customer_relationship_manager.h"
#include "gs/crm/v3/customer_relationship_action.h"
#include "gs/data/data.h"

namespace {

using gs::data::Data;

// A store in which all costs the same and nobody pays.
class ShowStore : public gs::di::Service, public gs::mtx::StorekitHandler {
public:
    bool IsReady() const override { return true; }
    void Purchase(const std::string&) override {
        // The success goes through After with a delay of 1 and not straight from here, so Purchase
        // has returned before the listeners of OnPurchaseSuccess run.
        engine::After(this, 1, [this] { OnPurchaseSuccess.Invoke(); });
    }
    std::optional<std::string> GetPrice(const std::string&) const override { return "€ 0.99"; }
};
// The list of classes in OnStart asks for the store by this very string, so the two have to change
// together.
const gs::di::Register<ShowStore> store("tools.ShowStore");

// Starts an SDK of its own and shows what the stand-in server has for the trigger "campaign".
class CampaignShow : public Component {
public:
    Ref<engine::Label> Told;
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Told);
        fields("Show", &CampaignShow::Show);
    }

    void OnStart() override {
        // The names stand in pairs, first the service and then the class that is to serve it.
        auto classes = Data::Obj("gs.crm.CustomerRelationshipManager", "gs.crm.v3.KivoCustomerRelationshipManager",
                                 "gs.mtx.StorekitHandler", "tools.ShowStore", "gs.security.Authentication",
                                 "gs.security.HMACAuthentication", "gs.configurationv2.ConfigurationV2",
                                 "gs.configurationv2.NullConfigurationV2");
        auto descriptor =
            Data::Obj("gameId", "campaign", "version", 2, "platform", "android", "appVersion", "1.0", "locale", "en_US",
                      "store", "android", "deviceIdentifier", engine::Device->UniqueId() + "-campaign", "di", classes);
        Data::Set(descriptor, "http.url", "http://localhost:8080/gs/");
        Data::Set(descriptor, "crm.url", "http://localhost:8090");
        // Show waits for the callback of Init, as it needs the API that is set up under the
        // identifier.
        gs::GS::Init(
            descriptor, this, [this] { Show(); }, identifier);
    }
    void OnDestroyed() override { gs::GS::Reset(identifier); }

private:
    // Init, GetAPI and Reset have to agree on this, or Show would not find what OnStart began.
    static constexpr const char* identifier = "campaign";

    // Its pictures may still be on their way, so this goes on until there is something to show.
    void Show() {
        auto* api = gs::GS::GetAPI(identifier);
        // Describe offers Show to the scene as well, so it can be called while there is no API. It
        // then ends without another attempt.
        if (!api) return;
        Told->SetText("Waiting for the server");
        // Both callbacks below hold a copy of this, since they may run after Show has returned and
        // its locals are gone. Nothing limits the number of attempts.
        auto again = [this] { engine::After(this, 1, [this] { Show(); }); };
        api->CRM().CheckForActions(
            "campaign",
            [this, again](const gs::crm::CustomerRelationshipManager::Actions& actions) {
                // The first action that can be executed is taken and the rest are left alone. Its
                // listeners are registered before Execute, so that a start within that call is
                // told too.
                auto found = std::ranges::find_if(actions, [](auto& action) { return action->CanExecute(); });
                if (found == actions.end()) return again();
                (*found)->OnStarted.Register(this, [this](auto&) { Told->SetText("It has started"); });
                (*found)->OnFinished.Register(this,
                                              [this](auto&) { Told->SetText("The server knows that it is over"); });
                (*found)->Execute();
            },
            [again](const gs::APIError&) { again(); });
    }
};
const Register<CampaignShow> registered("CampaignShow");
}
