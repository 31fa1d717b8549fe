/*
 * Drives the asset manager against a backend that can be told to slow down or damage a download.
 * An asset is asked for by name; the manager finds its bundle, takes it from the content, the
 * device or the backend, and answers through a callback. A load has an id and counts as a
 * reference on its bundle until it is given back. An error in a download that somebody waits for
 * stops the queue until it is cleared, while one in the background is retried. The last tests
 * cover the queue that fetches bundles ahead by priority.
 */
#include "tests/services/assets/bundle_test.h"
#include "tests/support/allocations.h"
#include <fstream>

namespace {

constexpr auto Lion = "pfLion.prefab", Owl = "pfFarOwl.prefab", Frog = "pfFarFrog.prefab";

class AssetManagerTest : public BundleTest {
protected:
    AssetManagerTest() {
        manager->ErrorEvent.Register(&owner, [this] { errors++; });
    }
    bool IsHeld(const char* bundle) {
        return engine::Downloads->Holds(manager->GetBundleURL(bundle), manager->GetBundleVersion(bundle));
    }
    int errors = 0;
};

TEST_F(AssetManagerTest, TwoLoadsShareABundleAndATemplateUntilTheLastOneLetsGo) {
    std::vector<std::shared_ptr<Template>> templates;
    std::vector<std::uint32_t> ids;
    auto hear = [&](auto& asset, std::uint32_t id, auto&) {
        templates.push_back(asset);
        ids.push_back(id);
    };
    auto first = manager->Load(Owl, &owner, hear), second = manager->Load(Owl, &owner, hear);
    EXPECT_TRUE(templates.empty());
    ASSERT_TRUE(Wait());
    ASSERT_EQ(templates.size(), 2u);
    EXPECT_EQ(templates[0], templates[1]);
    EXPECT_EQ(Asked("owls"), 1);
    EXPECT_EQ(manager->RefCountOf("owls"), 2);
    // What a bundle brings is found by its path, as if it lay in content/.
    EXPECT_TRUE(engine::Resources->Has("Owls/Body"));

    // Now it comes inside the call, with the id that the call answers.
    auto third = manager->Load(Owl, &owner, hear);
    ASSERT_EQ(ids.size(), 3u);
    EXPECT_EQ(ids[2], third);
    // Three references, given back one by one: the bundle stays for the second load, and goes with
    // it by the next frame.
    manager->Unload(third);
    manager->Unload(first);
    engine::RunFrames(1);
    EXPECT_TRUE(manager->HasLoadedBundle("owls"));
    manager->Unload(second);
    engine::RunFrames(1);
    EXPECT_TRUE(manager->IsUnloaded());
    EXPECT_FALSE(engine::Resources->Has("Owls/Body"));
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Downloading bundle: owls"});
}

TEST_F(AssetManagerTest, WhatDoesNotExistIsAnsweredAtOnce) {
    // Even a load that fails gets an id of its own. An empty name also gives an id, but its
    // callback is not called and the log tells of it.
    EXPECT_NE(Load("pfNobody.prefab"), Load("pfNobody.prefab"));
    EXPECT_EQ(Arrived(), "no  no  ");
    EXPECT_NE(Load(""), 0u);
    EXPECT_EQ(Arrived(), "");
    EXPECT_EQ(log.Take(),
              std::vector<std::string>{"AssetManager: RequestAsset must have a valid asset name and callback."});
    // The start value of 32-bit FNV-1a, then its value for one letter, which sets it apart from
    // FNV-1, where the multiplication comes first.
    EXPECT_EQ(AssetManager::FNV32(""), 0x811C9DC5u);
    EXPECT_EQ(AssetManager::FNV32("a"), 0xE40C292Cu);
}

TEST_F(AssetManagerTest, OneDownloadRunsAtATimeWhileOthersComeFromTheDevice) {
    Spoil("trickle 100", "owls");
    Spoil("trickle 100", "frogs");
    // The younger of two starts.
    Load(Frog);
    Load(Owl);
    Load(Lion);
    engine::RunSeconds(1);
    EXPECT_EQ(Arrived(), "pfLion ");
    // 10 means once for owls and not yet for frogs; 1 would be frogs alone, and 11 both at a time.
    EXPECT_EQ(Asked("owls") * 10 + Asked("frogs"), 10);
    EXPECT_TRUE(manager->HasActiveDownload());
    ASSERT_TRUE(Wait(60));
    EXPECT_EQ(Arrived(), "pfFarOwl pfFarFrog ");
    // From now on both lie on the device.
    Restart();
    Load(Frog);
    Load(Owl);
    ASSERT_TRUE(Wait());
    EXPECT_EQ(Asked("owls") + Asked("frogs"), 2);
}

TEST_F(AssetManagerTest, ADamagedDownloadIsRefusedAndNotKept) {
    Spoil("broken", "owls");
    Load(Owl);
    Load(Lion);
    engine::RunSeconds(1);
    EXPECT_EQ(errors, 1);
    EXPECT_FALSE(IsHeld("owls"));
    // All others wait, too.
    Load(Frog);
    // The error state does not end by itself: in 20 seconds there is no second request and no
    // second error.
    engine::RunSeconds(20);
    EXPECT_EQ(errors, 1);
    EXPECT_EQ(Asked("owls") + Asked("frogs"), 1);
    manager->ClearErrorState();
    ASSERT_TRUE(Wait());
    EXPECT_TRUE(IsHeld("owls"));
    EXPECT_EQ(manager->GetReferenceCount(), 3);
}

TEST_F(AssetManagerTest, ADownloadEndsWhereItsManifestSays) {
    // One byte more than the manifest allows is enough to have the file refused.
    std::ofstream(folder + "/backend/downloads/" + FileOf("owls"), std::ios::app) << ' ';
    Load(Owl);
    engine::RunSeconds(1);
    EXPECT_EQ(errors, 1);
    auto lines = log.Take();
    EXPECT_TRUE(std::ranges::any_of(lines, [](auto& line) { return line.find("longer than it may") != line.npos; }));
}

TEST_F(AssetManagerTest, ADamagedFileOfTheCacheIsDownloadedAnew) {
    // Taken back before it could answer, so this load does not appear in Arrived below; the two
    // owls there are the next load and the one after the restart.
    manager->Unload(Load(Owl));
    Load(Owl);
    ASSERT_TRUE(Wait());
    engine::Files->Write(engine::Downloads->FileOf(manager->GetBundleURL("owls"), manager->GetBundleVersion("owls")),
                         "?");
    Restart();
    Load(Owl);
    ASSERT_TRUE(Wait());
    EXPECT_EQ(Arrived(), "pfFarOwl pfFarOwl ");
    EXPECT_EQ(errors, 0);
}

TEST_F(AssetManagerTest, ABundleThatNobodyWaitsForIsTriedAgainInSilence) {
    Spoil("half", "owls");
    std::string cached;
    manager->CacheBundle("owls", false, 0, &owner, [&](auto& name) { cached += name; });
    // The failed download is followed by a pause, in which the manager does not count as busy. The
    // second try must not come within these 7 seconds, but has to come by about 11.
    engine::RunSeconds(7);
    EXPECT_EQ(Asked("owls"), 1);
    EXPECT_FALSE(manager->IsBusy());
    // Meanwhile all goes on.
    Load(Lion);
    ASSERT_TRUE(Wait(1));
    engine::RunSeconds(3);
    EXPECT_EQ(Asked("owls"), 2);
    EXPECT_EQ(cached, "owls");
    EXPECT_TRUE(IsHeld("owls"));
    EXPECT_FALSE(manager->HasLoadedBundle("owls"));
    EXPECT_EQ(errors, 0);
}

TEST_F(AssetManagerTest, ABundleThatIsWantedInMemoryStaysThere) {
    std::string cached;
    // Writes the name if the bundle is in memory at the moment of the answer, and "none" if not.
    auto hear = [&](auto& name) { cached += manager->GetBundle(name) ? name + " " : "none "; };
    manager->CacheBundle("owls", false, 0, &owner, hear);
    engine::RunFrames(1);
    // It is on its way already, and answered only when it is there.
    manager->CacheBundle("owls", true, 0, &owner, hear);
    EXPECT_EQ(cached, "");
    engine::RunSeconds(2);
    EXPECT_EQ(cached, "owls owls ");
    // Of the two requests only the one with true holds a reference.
    EXPECT_EQ(manager->RefCountOf("owls"), 1);
}

TEST_F(AssetManagerTest, ARegisteredBundleStaysWhoeverLoadedItFirst) {
    auto lion = Load(Lion);
    ASSERT_TRUE(Wait());
    // Registering twice counts once: one reference is the lion's, the other is the registration,
    // which alone keeps the bundle in the end.
    for (int i = 0; i < 2; i++) EXPECT_TRUE(manager->LoadBundleSync("common", true));
    EXPECT_EQ(manager->RefCountOf("common"), 2);
    manager->Unload(lion);
    engine::RunFrames(2);
    EXPECT_TRUE(manager->HasLoadedBundle("common"));
}

TEST_F(AssetManagerTest, WhoLeavesGivesBackWhatWasOnItsWay) {
    {
        // The visitor leaves after one frame, with its download on the way. Its callback must not
        // be called, and what arrives has to be let go.
        engine::Owner visitor;
        manager->Load(Owl, &visitor, [](auto&, auto, auto&) { FAIL(); });
        engine::RunFrames(1);
    }
    // This one ends its download, without a word.
    Spoil("trickle 10", "frogs");
    auto frog = Load(Frog);
    engine::RunSeconds(1);
    manager->Unload(frog);
    ASSERT_TRUE(Wait());
    engine::RunFrames(2);
    EXPECT_TRUE(manager->IsUnloaded());
    EXPECT_EQ(Arrived(), "");
    EXPECT_EQ(log.Take(), (std::vector<std::string>{"Downloading bundle: owls", "Downloading bundle: frogs"}));
    EXPECT_EQ(errors, 0);
}

TEST_F(AssetManagerTest, AnOldIdDoesNotHarmTheNextBundle) {
    auto old = Load(Lion);
    ASSERT_TRUE(Wait());
    manager->UnloadAll();
    EXPECT_TRUE(manager->IsUnloaded());
    Load(Lion);
    ASSERT_TRUE(Wait());
    // The id belongs to a load that UnloadAll has ended. Were it still counted, the second lion
    // would lose its only reference.
    manager->UnRef(old);
    engine::RunFrames(1);
    EXPECT_EQ(manager->RefCountOf("common"), 1);
}

TEST_F(AssetManagerTest, ACallbackThatFailsComesOnce) {
    int calls = 0;
    manager->Load(Lion, &owner, [&](auto&, auto, auto&) {
        calls++;
        // Thrown into the manager, which must neither call this again nor leave the owl
        // unanswered.
        throw std::runtime_error("a bad caller");
    });
    Load(Owl);
    ASSERT_TRUE(Wait());
    engine::RunSeconds(1);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(Arrived(), "pfFarOwl ");
}

TEST_F(AssetManagerTest, AKnownBundleCanComeFromElsewhere) {
    // A bundle that the manager does not know yet is not taken up, and neither are its assets.
    manager->AppendBundle("nobody", "http://x", 1, "ab", {"pfNew.prefab"});
    EXPECT_EQ(manager->GetBundleNameForAsset("pfNew.prefab"), "");
    // The address and the checksum both come from frogs, so owls now brings the content of frogs.
    manager->AppendBundle("owls", manager->GetBundleURL("frogs"), manager->GetBundleCRC("frogs"), "ab",
                          {"pfFarFrog.prefab"});
    EXPECT_EQ(manager->GetBundleNameForAsset(Frog), "owls");
    Load(Frog);
    ASSERT_TRUE(Wait());
    EXPECT_EQ(Arrived(), "pfFarFrog ");
    EXPECT_TRUE(manager->HasLoadedBundle("owls"));

    // Whoever holds a template lets go of the bundle that it came from.
    auto lion = Load(Lion);
    ASSERT_TRUE(Wait());
    // From here the lion's name leads to owls, but the loaded one came from common. Unload has to
    // go by where it came from, or owls would lose the frog's reference.
    manager->AppendBundle("owls", manager->GetBundleURL("owls"), manager->GetBundleCRC("owls"), "ab", {Lion});
    manager->Unload(lion);
    engine::RunFrames(1);
    EXPECT_TRUE(manager->HasLoadedBundle("owls"));
    EXPECT_FALSE(manager->HasLoadedBundle("common"));
}

TEST_F(AssetManagerTest, TheCacheKeepsOnlyWhatIsListed) {
    for (auto name : {"owls", "frogs"}) manager->CacheBundle(name, false, 0, &owner, {});
    engine::RunSeconds(3);
    std::string cache = engine::Downloads->Folders()[0];
    engine::Files->Write(cache + "/and_owls.old/1.00000000000000000000000000000000", "an older version");
    // This one lies in the folder of a listed bundle, so the check by folder below would let it
    // pass; the count of two files is what catches it.
    engine::Files->Write(cache + "/" + FileOf("owls") + "/1.00000000000000000000000000000000", "another version");
    engine::Files->Write(cache + "/and_cats.12/1.2", "nobody lists it");
    engine::Files->Write(folder + "/outside/diary.txt", "private");
    // The link leads out of the cache. It has to go without the files behind it.
    std::filesystem::create_directory_symlink(folder + "/outside", cache + "/link");
    manager->ClearCache();
    engine::RunSeconds(1);
    auto left = engine::Files->ListBelow(cache);
    ASSERT_EQ(left.size(), 2u);
    for (auto& file : left) EXPECT_TRUE(file.starts_with(FileOf("owls")) || file.starts_with(FileOf("frogs"))) << file;
    EXPECT_TRUE(IsHeld("owls") && IsHeld("frogs"));
    EXPECT_FALSE(std::filesystem::exists(cache + "/link"));
    EXPECT_EQ(engine::Files->Read(folder + "/outside/diary.txt"), "private");
}

TEST_F(AssetManagerTest, AnIdleFrameAllocatesNothing) {
    std::string assets, bundles;
    // 4000 assets are spread over 50 bundles by i % 50, so pfThing0 to pfThing199 ask for each
    // bundle four times.
    for (int i = 0; i < 4000; i++) {
        auto name = std::to_string(i);
        assets += (i ? "," : "") + std::string(R"({"AssetName": "Many/pfThing)") + name +
                  R"(.prefab", "BundleName": "many)" + std::to_string(i % 50) + "\"}";
    }
    for (int i = 0; i < 50; i++) {
        std::string name = "many" + std::to_string(i);
        bundles += (i ? "," : "") + std::string(R"({"Name": ")") + name + "\"}";
        engine::Files->Write(folder + "/content/Bundles/and_" + name, engine::BundleWriter().Bytes());
    }
    engine::Files->Write(folder + "/content/AssetManifest.json", "{\"assetList\": [" + assets + "]}");
    engine::Files->Write(folder + "/content/BundleManifest.json", "{\"bundleList\": [" + bundles + "]}");
    Restart();
    EXPECT_EQ(manager->GetTotalAssetCount(), 4000);
    for (int i = 0; i < 50; i++) manager->CacheBundle("many" + std::to_string(i), true, 0, &owner, {});
    engine::RunSeconds(1);
    // In the error state the 200 loads stay in the queue, so the measured updates have much to
    // look through and nothing to finish.
    manager->SetErrorState(true);
    for (int i = 0; i < 200; i++) Load("pfThing" + std::to_string(i) + ".prefab");
    engine::RunFrames(10);
    auto before = allocations::Count();
    for (int i = 0; i < 100; i++) manager->OnUpdate();
    EXPECT_EQ(allocations::Count(), before);
}

TEST_F(AssetManagerTest, NoBundlesAreMadeOfTwoTemplatesWithOneName) {
    // Frogs brings a template of this name too, so the name alone could not tell them apart. With
    // Owls listed in byPath the two no longer clash.
    engine::Files->Write(folder + "/source/Owls/pfFarFrog.template", "{}");
    auto make = [this](const std::string& byPath) {
        auto list =
            R"({"byPath": [)" + byPath + R"(], "bundles": [{"bundleName": "all", "folders": ["Frogs", "Owls"]}]})";
        BundleMaker{.list = list, .source = folder + "/source", .content = folder + "/content"}.Make();
    };
    EXPECT_THROW(make(""), std::runtime_error);
    EXPECT_NO_THROW(make("\"Owls\""));
}

class PrecacheTest : public BundleTest {
protected:
    int chapter = 1;
};

TEST_F(PrecacheTest, BundlesAreDownloadedChapterByChapter) {
    PrecacheManager::Settings->EnablePrecaching = true;
    PrecacheManager::Settings->HasCachePriority = [this](int priority) { return priority <= chapter; };
    auto& precaching = *manager->PCManager();
    EXPECT_EQ(precaching.GetBundleQueueSize(), 4);
    // One call is enough for the whole queue: frogs follow owls by themselves, until whales are
    // turned down by HasCachePriority.
    EXPECT_TRUE(precaching.CacheNext());
    EXPECT_TRUE(manager->IsBusy());
    ASSERT_TRUE(Wait());
    EXPECT_EQ(log.Take(), (std::vector<std::string>{"CacheNext: (enabled) owls", "Downloading bundle: owls",
                                                    "CacheNext: (enabled) frogs", "Downloading bundle: frogs",
                                                    "CacheNext: (enabled) whales (rejected)"}));
    EXPECT_FALSE(precaching.IsCaching());
    // Progress is full though whales have not come, as chapter 1 allows nothing more.
    EXPECT_EQ(precaching.Progress(), 1);
    chapter = 2;
    EXPECT_TRUE(precaching.CacheNext());
    ASSERT_TRUE(Wait());
    EXPECT_EQ(Asked("whales"), 1);
    // Next time only the last one is missing.
    Restart();
    EXPECT_EQ(manager->PCManager()->GetBundleQueueSize(), 1);
}

TEST_F(PrecacheTest, ABundleThatIsNeededNowComesNext) {
    PrecacheManager::Settings->EnablePrecaching = true;
    PrecacheManager::Settings->HasCachePriority = [this](int priority) { return priority <= chapter; };
    auto& precaching = *manager->PCManager();
    // The slow owls keep the download busy, so the foxes have to wait and can be seen in the
    // queue, under priority 1 and no longer under 2.
    Spoil("trickle 200", "owls");
    precaching.CacheNext();
    engine::RunFrames(2);
    Load("pfFarFox.prefab");
    engine::RunFrames(2);
    EXPECT_FALSE(precaching.IsQueued("foxes", 2));
    EXPECT_TRUE(precaching.IsQueued("foxes", 1));
    EXPECT_EQ(precaching.GetNumNonCachedBundles(), 3);
    ASSERT_TRUE(Wait(60));
    EXPECT_EQ(Arrived(), "pfFarFox ");
    EXPECT_EQ(Asked("foxes"), 1);
}

TEST_F(PrecacheTest, WithoutANetworkNobodyWaitsForIt) {
    PrecacheManager::Settings->EnablePrecaching = true;
    PrecacheManager::Settings->HasCachePriority = [](int priority) { return priority == 1; };
    world->Command("lose x*");
    manager->PCManager()->CacheNext();
    engine::RunSeconds(4);
    // The lost download waits for its next try: the manager is not busy with it, but the queue is
    // not given up.
    EXPECT_FALSE(manager->IsBusy());
    EXPECT_TRUE(manager->PCManager()->IsCaching());
    world->Command("mend");
    engine::RunSeconds(8);
    ASSERT_TRUE(Wait());
    EXPECT_TRUE(manager->IsBundleCached("owls") && manager->IsBundleCached("frogs"));
}
}
