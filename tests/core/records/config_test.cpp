/*
 * Checks that a shipped configuration is found by name, may be of a derived class, is shared
 * between calls, and is either absent or made new when its file is missing.
 */
#include "core/records/config.h"
#include "tests/engine/scene/content_folder.h"

namespace {

class Weather : public CorvaneConfig {
public:
    void Describe(engine::Fields& fields) override { ENGINE_FIELDS(Clouds); }
    int Clouds = 3;
    static engine::Ref<Weather> instance() { return Shipped<Weather>("Weather"); }
};
const engine::Register<Weather> weather("Weather");

class Season : public Weather {
public:
    static engine::Ref<Season> instance() { return Shipped<Season>("Season", Missing::New); }
};
const engine::Register<Season> season("Season");

class ConfigTest : public ContentFolderTest {};

TEST_F(ConfigTest, AnAssetIsLoadedOnceItIsThere) {
    EXPECT_FALSE(Weather::instance());
    // A derived class will do.
    Write("Weather.record", R"({"Season": {"Clouds": 5}})");
    // The first look-up found nothing. The globals start over here, so the folders are set again
    // before the next one.
    engine::GlobalBase::ResetAll();
    engine::Files->SetFolders(folder, folder + "_kept", folder + "_temporary");
    EXPECT_EQ(Weather::instance()->Clouds, 5);
    EXPECT_EQ(Weather::instance(), Weather::instance());
    // No record named Season exists, so a new object with the default of 3 is made, and later
    // calls return that same object.
    EXPECT_EQ(Season::instance()->Clouds, 3);
    Season::instance()->Clouds = 4;
    EXPECT_EQ(Season::instance()->Clouds, 4);
}
}
