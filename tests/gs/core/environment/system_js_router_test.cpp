/*
 * Sends browser messages to a SystemJSRouter on a scene object and checks which identifiers it
 * passes on to the client information. Information writes them down as one text, which fixes their
 * order as well as their values.
 */
#include "gs/core/environment/system_js_router.h"
#include "gs/core/services/client_information.h"
#include "gs/data/format.h"
#include "tests/engine/scene/probe.h"

using namespace gs;

namespace {

class Information : public di::Service, public services::ClientInformation {
public:
    void SetIdentifier(const std::string& name, const data::Value& value) override {
        told += data::Format("{0}={1};", name, value);
    }
    data::Value GetIdentifier(const std::string&) const override { return {}; }
    data::Dictionary GetMap() const override { return {}; }
    std::string told;
};

class SystemJSRouterTest : public SceneTest {};

TEST_F(SystemJSRouterTest, TellsWhichBrowserItIs) {
    auto page = engine::SceneObject::Make("Page");
    auto info = std::make_unique<Information>();
    // The reference is tied to the life of the information, so the router can notice when that is
    // gone.
    page->Add<SystemJSRouter>()->Info = engine::Ref<services::ClientInformation>(info.get(), info->GetLife());

    // A version is cut to four characters: 115.0 gives "115." and 12.18 gives "12.1". If several
    // names occur, Opera goes before Chrome and Chrome before Vudude.
    struct Case {
        const char* userAgent;
        const char* told;
    } cases[] = {
        {"Mozilla/5.0 Firefox/115.0", "browserVersion=115.;browserName=Firefox;"},
        {"Vudude 3.14 Chrome/99.1", "browserVersion=99.1;browserName=Chrome;"},
        {"Opera/12.18 Chrome/99.1", "browserVersion=12.1;browserName=Opera;"},
        {"MSIE 9", "browserVersion=9;browserName=Internet Explorer;"},
        {"my Vudude", "browserVersion=;browserName=Vudude;"},
        {"curl", "browserVersion=;browserName=;"},
    };
    for (auto& [userAgent, told] : cases) {
        page->Send("OnReceiveUserAgent", userAgent);
        EXPECT_EQ(std::exchange(info->told, {}), told);
    }
    page->Send("OnReceivePlatform", "Linux");
    page->Send("OnReceiveSource", "portal");
    EXPECT_EQ(info->told, "platformName=Linux;source=portal;");

    // The SDK has ended, but the page is still there.
    info.reset();
    engine::Log->SetOutput(false);
    // The router is still on the page and gets the message, though its Info no longer exists.
    EXPECT_NO_THROW(page->Send("OnReceiveSource", "portal"));
    engine::Log->SetOutput(true);
}
}
