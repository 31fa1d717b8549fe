/*
 * Checks both outcomes of a DescriptorBuilder: an error that names the first mandatory field not
 * yet given, or a finished dictionary. ErrorOf turns either outcome into text, so a test can watch
 * the complaint move on while fields are set. The other tests compare the built dictionary, first
 * with custom values that clash with the builder's own, then on the web.
 */
#include "gs/core/descriptor/descriptor_builder.h"
#include "gs/core/util/platform_utils.h"
#include "gs/data/data.h"
#include "gs/data/json.h"

using namespace gs;
using data::Data;
using descriptor::DescriptorBuilder;
using platform::PlatformOptions;

namespace {

// The dictionary is dropped, since only the complaint counts; "complete" stands for a Build that
// didn't throw.
std::string ErrorOf(const DescriptorBuilder& builder) {
    try {
        builder.Build();
    } catch (const Error& error) {
        return error.Message();
    }
    return "complete";
}

// One builder goes through the whole test and the setters return it, so each line adds one field
// and the message must name the next. This pins the order of the checks too.
TEST(DescriptorBuilder, SaysWhatIsMissing) {
    DescriptorBuilder builder;
    EXPECT_EQ(ErrorOf(builder), "Mandatory field missing: version");
    EXPECT_EQ(ErrorOf(builder.SetVersion(StateVersion::v2)), "Mandatory field missing: game id");
    EXPECT_EQ(ErrorOf(builder.SetGameId("garden")), "Mandatory field missing: environment");
    EXPECT_EQ(ErrorOf(builder.SetEnvironment({"test", {"https://game"}, {"https://crm", 81}})),
              "Mandatory field missing: device id");
    EXPECT_EQ(ErrorOf(builder.SetDeviceId("d1")), "Mandatory field missing: locale");
    EXPECT_EQ(ErrorOf(builder.SetLocale("en_US")), "Mandatory field missing: store");
    EXPECT_EQ(ErrorOf(builder.SetStore(PlatformOptions::STORE::ANDROID)), "Mandatory field missing: appId");
    EXPECT_EQ(ErrorOf(builder.SetAppId(7)), "complete");
}

TEST(DescriptorBuilder, CustomValuesCompleteTheDescriptorAndReplaceNothing) {
    DescriptorBuilder builder;
    builder.SetVersion(StateVersion::v2)
        .SetGameId("garden")
        .SetEnvironment({"test", {"https://game"}, {"https://crm", 81}})
        .SetDeviceId("d1");
    builder.SetLocale("en_US")
        .SetStore(PlatformOptions::STORE::ANDROID)
        .SetAppId(7)
        .AddAsyncOp("clan.join", "game.JoinClan");
    // currentLevel clashes with a default and must stay 0, while levels is new and is added.
    builder.AppendState0(Data::Obj("currentLevel", 5, "levels", Data::Obj("1", 3)));
    // Nested values merge: user joins the url of the environment, which stays as it was.
    builder.AddValue("gameId", "other")
        .AddValue("reset", true)
        .AddValue("http", Data::Obj("user", "u", "url", "other"));
    // A custom key may clash with a field of the builder, but not with an earlier custom key.
    EXPECT_THROW(builder.AddValue("gameId", "third"), Error);

    data::Dictionary built = builder.Build();
    EXPECT_EQ(data::JSON::Stringify(Data::Get<data::Value>(built, "state0")),
              R"({"currentLevel":0,"maxLevel":0,"hasPaid":0,"inventory":{},"ftue":{"level":1,"updatedAt":0},)"
              R"("levels":{"1":3}})");
    EXPECT_EQ(Data::Get<StateVersion>(built, "version"), StateVersion::v2);
    for (const char* key : {"version", "config0", "state0", "appVersion", "deviceModel"}) built.Remove(key);
    EXPECT_EQ(
        data::JSON::Stringify(built),
        R"({"gameId":"garden","platform":"android","locale":"en_US","store":"android","package":"","appId":"7",)"
        R"("osVersion":"Android","deviceIdentifier":"d1","http":{"url":"https://game","user":"u"},)"
        R"("crm":{"url":"https://crm","port":81},"asyncOps":{"clan.join":{"class":"game.JoinClan"}},"reset":true})");
}

TEST(DescriptorBuilder, KnowsThePlayerOnTheWebByTheSocialId) {
    // The platform is state of the whole process, so it is reset before and after the test.
    engine::GlobalBase::ResetAll();
    *util::PlatformUtils::gsCapabilities = util::GSCapabilities(Data::Obj("platform", "web"));
    DescriptorBuilder builder;
    builder.SetVersion(StateVersion::v1)
        .SetGameId("garden")
        .SetEnvironment({})
        .SetLocale("en")
        .SetStore(PlatformOptions::STORE::FACEBOOK)
        .SetAppId(7);
    // The empty environment passes as given, and on the web no device id is asked for.
    EXPECT_EQ(ErrorOf(builder), "Mandatory field missing: social id");
    data::Dictionary built = builder.SetSocialId("s1").SetAppVersion("1.2").Build();
    EXPECT_EQ(Data::Get<std::string>(built, "deviceIdentifier"), "s1");
    EXPECT_EQ(Data::Get<std::string>(built, "appVersion"), "1.2");
    engine::GlobalBase::ResetAll();
}
}
