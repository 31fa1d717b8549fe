/*
 * Fills a line of dialogue from two sources: the text comes from the Localizer, while speaker,
 * listener, moods and tasks come from the columns of Story/Lines, under the same key. The table is
 * shared by all dialogues.
 */
#include "story/dialog_from_localization.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/scene/resources.h"

namespace {
struct Lines {
    engine::Json all;
    Lines() {
        if (auto file = engine::Resources->Load<engine::Text>("Story/Lines"))
            engine::Guard("the lines of the story",
                          [&] { engine::Json::Parse(file->Content, "content/Story/Lines.json", all); });
    }
};
constinit engine::Global<Lines> lines;
}

std::string DialogFromLocalization::getStrForLanguage(std::string_view key, std::string_view column) {
    auto* line = lines->all.Find(key);
    auto* cell = line ? line->Find(column) : nullptr;
    // An unknown key and a missing column both read as an empty cell.
    return cell ? cell->text : "";
}

static DialogueAnimType MoodOf(const std::string& cell) {
    if (cell.empty()) return DialogueAnimType::DEFAULT;
    // A filled cell that names no mood becomes HAPPY, while an empty one is DEFAULT.
    return engine::EnumOf<DialogueAnimType>(cell, engine::Case::Ignored).value_or(DialogueAnimType::HAPPY);
}

DialogFromLocalization::DialogFromLocalization(std::string_view key) : Key(engine::Trimmed(key)) {
    // Without a text the row is not read either, and only Key is set.
    if (!Localizer::HasKey(Key)) {
        Log::Error("DialogFromLocalization", "Localization key does not exist: " + std::string(key));
        return;
    }
    Value = Localizer::Key(Key);
    Speaker = getStrForLanguage(Key, "Speaker");
    SpeakerState = MoodOf(getStrForLanguage(Key, "SFace"));
    Listener = getStrForLanguage(Key, "Listener");
    ListenerState = MoodOf(getStrForLanguage(Key, "LFace"));
    auto tasks = getStrForLanguage(Key, "TaskIds");
    if (tasks.empty()) return;
    // A cell with "a, b" gives the tasks "a" and "b".
    for (auto task : engine::Split(tasks, ',')) TaskIds.emplace_back(engine::Trimmed(task));
}
