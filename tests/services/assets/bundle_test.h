/*
 * Copies content into a test folder, builds downloadable bundles from it and serves them from a
 * backend inside the test process. The constructor starts the server, makes the bundles against
 * its address and then calls Begin, which fetches the asset manager that FileOf, Wait and Load
 * work through. Lines that the backend reports pile up in one string, in which Asked looks for a
 * bundle's served name, while Load notes arrivals in another.
 */
#pragma once
#include "backend/backend.h"
#include "engine/bundles/download_cache.h"
#include "programs/bundles/bundle_maker.h"
#include "services/assets/asset_manager.h"
#include "services/service_manager.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/net/web_test.h"
#include "tests/support/source_dir.h"

// An app with four bundles that it has to download, from a backend in the same process.
class BundleTest : public WebTest {
protected:
    BundleTest() {
        namespace fs = std::filesystem;
        auto everything = fs::copy_options::recursive;
        // The bundle configuration is overwritten in this copy further down, so the source tree
        // keeps its own.
        fs::copy(SourceDir("/content"), folder + "/content", everything);
        fs::copy(SourceDir("/tests/services/bundles"), folder + "/source", everything);
        fs::copy(SourceDir("/content/Figures"), folder + "/source/Figures", everything);
        // Without overwrite_existing, copy_file throws when the content already brings a
        // BundleConfig.json.
        fs::copy_file(folder + "/source/BundleConfig.json", folder + "/content/BundleConfig.json",
                      fs::copy_options::overwrite_existing);
        // The backend asks for the time through a callback, so it follows the engine's clock even
        // when a test moves it.
        world = std::make_unique<backend::Backend>(
            backend::Backend::Options{folder + "/backend", [] { return engine::Time->WallTime(); },
                                      [this](auto& line) { asked += line + "\n"; }});
        StartServer([this](const backend::HttpQuestion& question) { return world->Answer(question); });
        // The bundles' addresses contain Url(), which is why the server is started first. The
        // downloads go below the folder that the backend was given.
        BundleMaker{.list = *engine::Files->Read(folder + "/source/BundleConfig.json"),
                    .source = folder + "/source",
                    .content = folder + "/content",
                    .downloads = folder + "/backend/downloads",
                    .address = Url() + "/downloads"}
            .Make();
        Begin();
    }
    void Begin() {
        engine::Files->SetFolders(folder + "/content", folder + "/kept", folder + "/temporary");
        engine::Time->SetStepped(true);
        // The cast yields null if the service is of another class than AssetManager.
        manager = dynamic_cast<AssetManager*>(&ServiceManager::AssetManager());
    }
    void Restart() {
        // The manager has to be fetched again after this, which Begin does.
        BeginAnew();
        Begin();
    }

    // The name under which the backend serves a bundle.
    std::string FileOf(const char* bundle) {
        // An address that ends in "/downloads/lion_1" gives "lion_1". Without a slash, rfind gives
        // npos, and npos + 1 is 0, so the whole text is returned.
        auto url = manager->GetBundleURL(bundle);
        return url.substr(url.rfind('/') + 1);
    }

    // A fault that hits the next request for a bundle.
    void Spoil(const std::string& fault, const char* bundle) { world->Command(fault + " " + FileOf(bundle)); }

    // How often the backend was asked for a bundle.
    int Asked(const char* bundle) {
        int count = 0;
        std::string name = FileOf(bundle);
        // Counts mentions, not lines: a line with the name in it twice counts as two.
        for (auto at = asked.find(name); at != asked.npos; at = asked.find(name, at + 1)) count++;
        return count;
    }
    // False means that the manager was still busy when the seconds were over.
    bool Wait(float seconds = 30) {
        return engine::RunUntil([this] { return !manager->IsBusy(); }, seconds);
    }

    // Loads a template and notes its arrival.
    std::uint32_t Load(const std::string& name) {
        // A failed load is noted as well: if "Lion" arrives and "Bear" doesn't, the text is "Lion
        // no Bear ".
        return manager->Load(name, &owner, [this](auto& asset, std::uint32_t, auto& name) {
            arrived += (asset ? asset->Name() : "no " + name) + " ";
        });
    }
    // Empties the notes, so the next call tells just what came since.
    std::string Arrived() { return std::exchange(arrived, {}); }

    std::unique_ptr<backend::Backend> world;
    engine::Ref<AssetManager> manager;
    engine::Owner owner;
    std::string asked, arrived;
    LogLines log;
};
