/*
 * Answers terms from one table that holds the texts of a single language at a time. The table is
 * filled when it is built and again on each accepted change of language, and only then are the
 * handlers of the change called. Listing the languages needs no more than the paths of their
 * files, and finding one by its code scans their raw text without touching the table.
 */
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
        // Cleared before the file is looked for, so a language without a file leaves no texts of
        // the one before.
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
    // "Terms/" has 6 characters. In "Terms/German.json" the last dot is at 12, so 12 - 6 = 6
    // characters stay: "German".
    for (auto& file : files) file = file.substr(6, file.rfind('.') - 6);
    return files;
}

// Only this one term is looked for, since the texts of a language are many.
static std::string_view CodeIn(std::string_view terms) {
    constexpr std::string_view name = "\"language_code\"";
    auto at = terms.find(name), begin = terms.find('"', at + name.size()) + 1;
    // Without the term, begin means nothing, so the check of at has to come first.
    return at == terms.npos ? "" : terms.substr(begin, terms.find('"', begin) - begin);
}

std::string ScriptLocalization::LanguageOfCode(std::string_view code) {
    for (auto& language : Languages()) {
        auto file = engine::Resources->Peek<engine::Text>("Terms/" + language);
        // CodeIn answers an empty text for a file without a code, so an empty code would match
        // such a file.
        if (file && !code.empty() && CodeIn(file->Content) == code) return language;
    }
    return {};
}

std::string ScriptLocalization::CurrentLanguage() { return terms->language; }
bool ScriptLocalization::SetCurrentLanguage(std::string_view language) {
    auto known = Languages();
    if (std::find(known.begin(), known.end(), language) == known.end()) return false;
    terms->language = language;
    terms->Load();
    // Comes after Load, so that handlers which call Get receive the new texts.
    terms->changed.Invoke();
    return true;
}
engine::Handlers<>& ScriptLocalization::LanguageChanged() { return terms->changed; }
