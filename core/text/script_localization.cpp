#include "core/text/script_localization.h"
#include "core/constants/languages.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/scene/resources.h"

namespace {
struct Terms {
    std::string language = GameConst::LANGUAGE_DEFAULT;
    std::unordered_map<std::string, std::string> texts;
    engine::Handlers<> changed;
    Terms() { Load(); }
    void Load() {
        texts.clear();
        std::string path = "Terms/" + language;
        auto file = engine::Resources->Load<engine::Text>(path);
        if (!file) return;
        engine::Guard("the terms of a language", [&] {
            auto json = engine::Json::Parse(file->Content, "content/" + path + ".json");
            for (std::size_t i = 0; i < json.keys.size(); i++) texts[json.keys[i]] = json.items[i].text;
        });
    }
};
constinit engine::Global<Terms> terms;
}

std::string ScriptLocalization::Get(std::string_view term) {
    auto found = terms->texts.find(std::string(term));
    return found == terms->texts.end() ? std::string() : found->second;
}

std::vector<std::string> ScriptLocalization::Languages() {
    // The paths look like "Terms/German.json".
    auto files = engine::Resources->Paths("Terms");
    for (auto& file : files) file = file.substr(6, file.rfind('.') - 6);
    return files;
}

std::string ScriptLocalization::LanguageOfCode(std::string_view code) {
    if (code.empty()) return {};
    for (auto& language : Languages()) {
        std::string path = "Terms/" + language, found;
        auto file = engine::Resources->Peek<engine::Text>(path);
        if (!file) continue;
        engine::Guard("the code of a language", [&] {
            auto terms = engine::Json::Parse(file->Content, "content/" + path + ".json");
            if (auto* own = terms.Find("language_code")) found = own->text;
        });
        if (found == code) return language;
    }
    return {};
}

std::string ScriptLocalization::CurrentLanguage() { return terms->language; }
bool ScriptLocalization::SetCurrentLanguage(std::string_view language) {
    auto known = Languages();
    if (std::find(known.begin(), known.end(), language) == known.end()) return false;
    terms->language = language;
    terms->Load();
    terms->changed.Invoke();
    return true;
}
engine::Handlers<>& ScriptLocalization::LanguageChanged() { return terms->changed; }
