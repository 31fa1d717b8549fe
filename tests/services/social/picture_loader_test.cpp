/*
 * Runs the picture loader against a network that the test answers by hand. A load hands its
 * callback to ScriptedLogin, which keeps it until the test calls it, and Heard writes the loader's
 * event and the callbacks into one string, so that their order is checked along with their number.
 * The last test leaves the scripted network out.
 */
#include "engine/render/texture.h"
#include "services/service_factory.h"
#include "services/social/social_login.h"
#include "services/social/social_picture_loader.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"

namespace {

// A social network that answers when the test says so.
struct ScriptedLogin : ISocialLogin {
    // Only the latest callback is kept, so a test has to answer one load before it starts the
    // next.
    void RequestPicture(const std::string& userId, engine::OwnerRef,
                        Answer<bool, std::shared_ptr<engine::Texture>> callback) override {
        asked.push_back(userId);
        answer = std::move(callback);
    }
    std::vector<std::string> asked;
    Answer<bool, std::shared_ptr<engine::Texture>> answer;
};
const engine::Register<ScriptedLogin> scriptedLogin("ScriptedLogin");

struct Heard : engine::Owner {
    explicit Heard(SocialPictureLoader& loader) { loader.LoadCompletedEvent.Register(this, &Heard::Hear); }
    void Hear(bool isSuccess, ILoader*) { told += isSuccess ? "event " : "failure "; }
    // The callback holds a bare pointer to this Heard, which must live until the answer has come.
    SocialPictureLoader::Callback Waiting(const char* name) {
        return [this, name](ILoader&, bool isSuccess) { told += name + std::string(isSuccess ? "+ " : "- "); };
    }
    std::string told;
};

class PictureLoaderTest : public FolderTest {};

TEST_F(PictureLoaderTest, EachCallbackIsAnsweredOnce) {
    auto login = std::make_shared<ScriptedLogin>();
    ServiceManager::SetSocialLogin(login);
    SocialPictureLoader loader("friend");
    Heard heard(loader);
    // Nothing is loaded yet, and the load that follows must still work.
    loader.ReleaseLoadedObject();
    loader.LoadObject(heard.Waiting("first"));
    EXPECT_EQ(login->asked, std::vector<std::string>{"friend"});
    auto picture = std::make_shared<engine::Texture>();
    login->answer(true, picture);
    EXPECT_EQ(loader.LoadedObject(), picture);
    EXPECT_EQ(heard.told, "event first+ ");

    // A failure keeps the picture of the earlier load but sets the error, and "first" is not told
    // again.
    loader.LoadObject(heard.Waiting("second"));
    login->answer(false, nullptr);
    EXPECT_EQ(loader.LoadedObject(), picture);
    EXPECT_TRUE(loader.IsError());
    EXPECT_EQ(heard.told, "event first+ failure second- ");
}

// The first callback gets no answer of its own. The second load answers it with a failure and logs
// that, while "second" is still waiting at the end.
TEST_F(PictureLoaderTest, WithoutANetworkTheNextLoadAnswersTheOneBefore) {
    EXPECT_FALSE(ServiceManager::SocialLogin().IsLoggedIn());
    EXPECT_TRUE(engine::FindObject("SocialLoginService"));
    SocialPictureLoader loader("friend");
    Heard heard(loader);
    LogLines log;
    loader.LoadObject(heard.Waiting("first"));
    EXPECT_EQ(heard.told, "");
    loader.LoadObject(heard.Waiting("second"));
    EXPECT_EQ(heard.told, "first- ");
    EXPECT_EQ(log.Take(), std::vector<std::string>{"FOUND ZOMBIE CALLBACK"});
}
}
