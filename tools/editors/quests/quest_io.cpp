/*
 * Loads the quests into a tree and saves them by editing the text that was read, so that untouched
 * parts keep their spelling. Remember takes a snapshot after each successful load or save: the
 * text, its values, and the records by their ids. Written compares the tree with that snapshot,
 * and HasChanges and WasChangedByOthers depend on it too.
 */
#include "tools/editors/quests/quest_io.h"
#include "core/log/log.h"
#include "core/util/json.h"
#include "engine/platform/files.h"
#include "gs/data/errors.h"
#include "tools/editors/json_edit.h"

using engine::Json;
using gs::data::Dictionary;

static std::string FileOf(const std::string& path) { return engine::Files->Content() + "/" + path + ".json"; }
static std::string TextOf(const Dictionary& quests) { return gs::data::JSON::Stringify(quests); }

// ---------------------------------------------------------------------- Reading

Dictionary QuestIO::loadQuests(const std::string& path) {
    Log::Debug("QuestIO", "Loading: " + path);
    auto text = JsonLoadingUtil::LoadJsonFromFileSystem(FileOf(path));
    Dictionary quests;
    if (!text.empty()) {
        try {
            quests = CGUtil::ToTree(Json::Parse(text, path)).AsDictionary();
        } catch (const engine::JsonError& error) {
            throw gs::ArgumentError(std::string("Invalid JSON: ") + error.what());
        }
        if (!quests) throw gs::ArgumentError("Invalid JSON: " + path + " has no quests");
    }
    // Comes after all checks, so a load that throws leaves the old snapshot in place, matching the
    // old quests.
    Remember(std::move(text), quests);
    return quests;
}

void QuestIO::Remember(std::string text, const Dictionary& quests) {
    _text = quests ? std::move(text) : "{}";
    // Spelled by the same function as the later state, so comparing the two shows edits and not
    // differences in formatting.
    _values = quests ? TextOf(quests) : "{}";
    // The copy keeps the old ids when the tree is edited. It must hold the same records, since
    // NameNow recognises them by identity.
    _known = quests ? quests.Copy() : Dictionary::New();
}

// ---------------------------------------------------------------------- Writing

void QuestIO::saveQuests(const std::string& path, const Dictionary& quests) {
    if (!quests) return;
    auto text = Written(quests);
    Log::Debug("QuestIO", "Saving: " + text);
    if (path.empty()) return;
    // A failed write throws before Remember, so the edits still count as unsaved.
    if (!engine::Files->Replace(FileOf(path), text)) throw gs::IOError("can't write " + FileOf(path));
    Remember(std::move(text), quests);
}

bool QuestIO::WasChangedByOthers() const {
    // A file that can't be read counts as unchanged.
    auto now = engine::Files->Read(FileOf(QUESTS_PATH));
    return Quests && now && *now != _text;
}

// An object with a line for each of its members.
static std::string InLines(const Json& object, const std::string& start, std::string (*spell)(const Json&)) {
    std::string text = "{";
    for (std::size_t i = 0; i < object.items.size(); i++) {
        text += (i ? ",\n" : "\n") + start + "    ";
        engine::AppendQuoted(text, object.keys[i]);
        text += ": " + spell(object.items[i]);
    }
    return text + (object.items.empty() ? "}" : "\n" + start + "}");
}
static std::string QuestText(const Json& quest) {
    auto inOneLine = [](const Json& part) { return JsonEdit().Text(part); };
    return quest.kind == Json::Object ? InLines(quest, "    ", inOneLine) : inOneLine(quest);
}

std::optional<std::string> QuestIO::NameNow(const std::string& id, const Dictionary& quests) const {
    auto* known = _known.Find(id);
    // A record is found by identity under whatever name it has now. Other values have no identity
    // to go by, so their name must be the same.
    for (auto [name, quest] : quests)
        if (quest.IsDictionary() ? known && known->IsSame(quest) : name == id) return std::string(name);
    return {};
}

std::string QuestIO::Written(const Dictionary& quests) const {
    auto before = Json::Parse(_values, QUESTS_PATH), after = Json::Parse(TextOf(quests), QUESTS_PATH);
    // What was deleted goes first, since another quest can have its name by now. Then come the new names, so that each
    // record is compared with itself.
    auto kept = before, renamed = before;
    // Runs backwards, so that erasing doesn't move the entries still to come. If a is deleted and
    // b renamed to a, then a, b, c becomes b, c in kept and a, c in renamed.
    for (auto i = before.keys.size(); i--;) {
        auto name = NameNow(before.keys[i], quests);
        if (name) {
            renamed.keys[i] = *name;
            continue;
        }
        for (auto* each : {&kept, &renamed}) {
            each->keys.erase(each->keys.begin() + std::ptrdiff_t(i));
            each->items.erase(each->items.begin() + std::ptrdiff_t(i));
        }
    }
    JsonEdit edit;
    edit.Spell = [&](const Json& value) -> std::optional<std::string> {
        // Compares addresses, not contents, so a nested value that equals a quest isn't laid out
        // like one. For this, after must stay in place until the edits are done.
        if (&value == &after) return InLines(after, "", QuestText);
        bool isQuest = std::ranges::any_of(after.items, [&](auto& quest) { return &quest == &value; });
        return isQuest ? std::optional(QuestText(value)) : std::nullopt;
    };
    return edit.Apply(edit.Apply(edit.Apply(_text, before, kept), kept, renamed), renamed, after);
}
