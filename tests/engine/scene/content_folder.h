#pragma once
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/platform/files.h"
#include "engine/render/layers.h"
#include "engine/scene/resources.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/scene/probe.h"
#include <filesystem>
#include <unistd.h>

// A test with a content folder of its own, and an ear on what is logged.
class ContentFolderTest : public SceneTest {
protected:
    ContentFolderTest() {
        folder = testing::TempDir() + "content_" + std::to_string(getpid());
        std::filesystem::create_directories(folder);
        engine::Files->SetFolders(folder, folder + "_kept", folder + "_temporary");
    }
    ~ContentFolderTest() override {
        for (auto end : {"", "_kept", "_temporary"}) std::filesystem::remove_all(folder + end);
    }
    void Write(const std::string& path, std::string_view text) { engine::Files->Write(folder + "/" + path, text); }

    // What was logged since the last call, with a line for each.
    std::string Logged() {
        std::string text;
        for (auto& line : log.Take()) text += line + "\n";
        return text;
    }
    std::string folder;
    LogLines log;
};

// Layers are looked up while the game draws, where a wrong name is none or the default.
inline void CheckLayers(const engine::Json& json, std::string_view key, const std::string& file,
                        std::vector<std::string>& lines) {
    bool isSorting = key == "SortingLayer" || key == "FromLayer" || key == "ToLayer",
         isObject = key == "Layers" || key == "PointerLayers";
    bool isKnown = isSorting ? engine::Layers->SortingName(engine::Layers->Sorting(json.text)) == json.text
                             : engine::Layers->Object(json.text) >= 0;
    if ((isSorting || isObject) && json.kind == engine::Json::Text && !json.text.empty() && !isKnown)
        lines.push_back(file + ":" + std::to_string(json.line) + ": there is no layer '" + json.text + "'");
    for (std::size_t i = 0; i < json.items.size(); i++)
        CheckLayers(json.items[i], i < json.keys.size() ? std::string_view(json.keys[i]) : key, file, lines);
}

// Loads every file of the content folder, as every class of asset that reads it, and answers what was logged meanwhile.
inline std::vector<std::string> CheckContent() {
    LogLines log;
    std::vector<std::string> unread;
    for (auto& file : engine::Resources->Paths()) {
        auto dot = file.rfind('.');
        std::string path = file.substr(0, dot), ending = dot == file.npos ? "" : file.substr(dot), fault;
        bool isRead = false;
        for (auto* loader = engine::AssetLoader::first; loader; loader = loader->next)
            for (auto known : engine::Split(loader->endings, ' ')) {
                if (known != ending) continue;
                isRead = true;
                engine::Resources->Find(loader->type, path, fault);
            }
        // Bundles are read by the asset manager, samples by the sound device, and what the build has drawn with its picture.
        isRead |= file.starts_with("Bundles/") || file.starts_with("Samples/") || file.starts_with("Drawn/");
        if (!isRead) unread.push_back("content/" + file + ": nothing reads such a file");
        if (ending == ".template" || ending == ".scene")
            engine::Guard("layers", [&] {
                CheckLayers(engine::Json::Parse(*engine::Files->Read(engine::Files->Content() + "/" + file), file), {},
                            "content/" + file, unread);
            });
        if (ending == ".json")
            engine::Guard("JSON", [&] {
                engine::Json::Parse(engine::Resources->Load<engine::Text>(path)->Content, "content/" + file);
            });
    }
    auto lines = log.Take();
    lines.insert(lines.end(), unread.begin(), unread.end());
    return lines;
}
