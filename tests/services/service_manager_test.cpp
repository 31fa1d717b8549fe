/*
 * Checks how ServiceManager makes, keeps and replaces its services. A service is made at its first
 * use, either as a component on a child of the manager's object or as a plain object, and later
 * calls give the same one. Tests then destroy services, set others or null, and look at what the
 * next call brings. Objects lists the children by name and so shows what was really made. Director
 * and FakeSocialService are small services of the tests' own.
 */
#include "core/log/log_config.h"
#include "services/client/qubo_client.h"
#include "services/environment.h"
#include "services/screenshot_director.h"
#include "services/service_factory.h"
#include "services/social/social_service.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"

namespace {

// Nothing needs implementing here. The class name matters, as it appears in the log line about the
// swap.
class FakeSocialService : public ISocialService {};
const engine::Register<FakeSocialService> fake("FakeSocialService");

// The tools bring the real one, which isn't here. This one asks for itself while it is made.
class Director : public engine::Component, public IScreenshotDirector {
public:
    // Runs while the manager is still making this very service, so the call comes back into the
    // manager. It has to return instead of making directors without end.
    void OnCreated() override { self = &ServiceManager::ScreenshotDirector(); }
    IScreenshotDirector* self = nullptr;
};
const engine::Register<Director> director("Director");
// Ties the interface to Director, so the manager has something to make when none was set.
const DefaultService<IScreenshotDirector, Director> usual;

class ServiceManagerTest : public FolderTest {
protected:
    // The order counts: the expected lists name the children in the order in which they were made.
    static std::vector<std::string> Objects() {
        std::vector<std::string> names;
        for (auto& child : ServiceManager::MyObject()->Children()) names.push_back(child->Name());
        return names;
    }
};

TEST_F(ServiceManagerTest, AServiceIsMadeAtItsFirstUseAndStays) {
    auto* client = dynamic_cast<QuboClient*>(&ServiceManager::QuboClient());
    ASSERT_TRUE(client);
    EXPECT_EQ(&ServiceManager::QuboClient(), client);
    EXPECT_EQ(Objects(), std::vector<std::string>{"GSService"});
    EXPECT_TRUE(ServiceManager::MyObject()->Persistent());
    // The environment is a plain object.
    EXPECT_EQ(ServiceManager::Environment().Tag(), "PROD");
    EXPECT_EQ(&ServiceManager::Environment(), &ServiceManager::Environment());
}

TEST_F(ServiceManagerTest, WhatWasDestroyedDoesNothingOrIsMadeAnew) {
    auto* client = &ServiceManager::QuboClient();
    auto* made = dynamic_cast<Director*>(&ServiceManager::ScreenshotDirector());
    ASSERT_TRUE(made);
    // The service wasn't there yet when it asked for itself.
    EXPECT_NE(made->self, made);
    EXPECT_EQ(Objects(), (std::vector<std::string>{"GSService", "Director"}));

    for (auto& child : ServiceManager::MyObject()->Children()) engine::Destroy(child);
    // Destroyed objects are gone only after a frame.
    engine::RunFrames(1);
    // The old pointer is only compared, not followed. A destroyed client isn't made anew: callers
    // get another object without a state, and no child appears. The director, by contrast, comes
    // back at its next use.
    EXPECT_NE(&ServiceManager::QuboClient(), client);
    EXPECT_FALSE(ServiceManager::QuboClient().State());
    EXPECT_EQ(Objects(), std::vector<std::string>());
    EXPECT_TRUE(dynamic_cast<Director*>(&ServiceManager::ScreenshotDirector()));
    EXPECT_EQ(Objects(), std::vector<std::string>{"Director"});

    // Setting null forgets the destroyed client, so the next use makes a real one. It now stands
    // behind Director, as it was made later.
    ServiceManager::SetQuboClient(nullptr);
    EXPECT_TRUE(dynamic_cast<QuboClient*>(&ServiceManager::QuboClient()));
    EXPECT_EQ(Objects(), (std::vector<std::string>{"Director", "GSService"}));
}

TEST_F(ServiceManagerTest, AnotherServiceCanBePutInPlace) {
    // The lines about swaps are compared below, so the class is set to Debug before anything is
    // swapped.
    LogConfig::instance()->AddClass("ServiceManager", LogLevel::Debug);
    LogLines log;
    // Asking whether there is a service must not make one.
    EXPECT_FALSE(ServiceManager::HasSocialService());
    ServiceManager::SetSocialService(std::make_shared<FakeSocialService>());
    EXPECT_TRUE(ServiceManager::HasSocialService());

    auto* first = &ServiceManager::Environment();
    EXPECT_EQ(first->Tag(), "PROD");
    ServiceManager::SetEnvironment(CreateLocalhostConfig());
    EXPECT_EQ(ServiceManager::Environment().GSEndpoint(), "http://localhost:8080/gs/");
    // After null the next call makes the usual environment again. That isn't a swap, so the log
    // holds three lines and not four.
    ServiceManager::SetEnvironment(nullptr);
    EXPECT_EQ(ServiceManager::Environment().Tag(), "PROD");
    EXPECT_EQ(log.Take(), (std::vector<std::string>{
                              "The social service was hotswapped from null to FakeSocialService",
                              "The environment service was hotswapped from EnvironmentProd to EnvironmentCustom",
                              "The environment service was hotswapped from EnvironmentCustom to null",
                          }));
}

TEST_F(ServiceManagerTest, ThereIsOneManager) {
    auto manager = ServiceManager::MyObject();
    // A second manager removes itself within a frame, and the reference to it then reads as empty.
    // The first one stays in charge.
    auto other = engine::SceneObject::Make("Another")->Add<ServiceManager>();
    engine::RunFrames(1);
    EXPECT_FALSE(other);
    EXPECT_EQ(ServiceManager::MyObject(), manager);
    engine::Destroy(manager);
    // Once the manager itself is gone, asking for its object makes a new one.
    engine::RunFrames(1);
    EXPECT_TRUE(ServiceManager::MyObject());
    EXPECT_NE(ServiceManager::MyObject(), manager);
}
}
