/*
 * Turns typed text or a toggle into search terms, tests each level's name and tags against them,
 * and sends the indices of the matches to the listeners of LevelSearchDoneEvent.
 */
#include "ui/dev/level_searcher.h"
#include "engine/base/text.h"
#include "engine/ui/text_field.h"

static const Register<LevelButton> levelButton("LevelButton");
static const Register<LevelSearcher> levelSearcher("LevelSearcher");

// Blanks don't count.
static std::string WithoutBlanks(std::string_view text) {
    auto kept = engine::ToLower(text);
    std::erase(kept, ' ');
    return kept;
}

bool LevelButton::MatchedSearch(std::string_view key) const {
    auto isInSomeTag = [&](std::string_view part) {
        return std::ranges::any_of(MyTags, [part = WithoutBlanks(part)](const std::string& tag) {
            return WithoutBlanks(tag).find(part) != std::string::npos;
        });
    };
    if (key.find("&&") == key.npos) return isInSomeTag(key);
    // Each part may be found in a different tag: "ice&&box" needs both, in one tag or in two. A
    // single & without a double one is sought as it stands.
    return std::ranges::all_of(engine::Split(key, '&'), isInSomeTag);
}

void LevelSearcher::Describe(Fields& fields) {
    ENGINE_FIELDS(InputSpace);
    fields("OnInput", &LevelSearcher::OnInput);
    fields("FilterTurtleTracks", &LevelSearcher::FilterTurtleTracks);
}

void LevelSearcher::OnInput() {
    auto field = InputSpace ? InputSpace->Find<engine::TextField>() : nullptr;
    if (!field) return;
    auto text = WithoutBlanks(field->Text());
    // The terms are views into text, which therefore has to outlive the search.
    searchLevels(engine::Split(text, ','));
}

void LevelSearcher::FilterTurtleTracks(bool isOn) { searchLevels({isOn ? InfinitePath : ""}); }

static bool Matches(const LevelButton& level, std::string_view term) {
    auto& name = level.Object().Name();
    if (term.empty()) return name.find(LevelSearcher::InfinitePath) == name.npos;
    return name.find(term) != name.npos || level.MatchedSearch(term);
}

void LevelSearcher::searchLevels(const std::vector<std::string_view>& terms) {
    if (!_levelDisplayItems) return;
    std::vector<int> found;
    for (std::size_t i = 0; i < _levelDisplayItems->size(); i++) {
        auto& item = (*_levelDisplayItems)[i];
        auto level = item ? item->Find<LevelButton>() : nullptr;
        // Terms narrow the result, since a level has to match all of them; with no terms at all,
        // every item that has a LevelButton is found.
        if (level && std::ranges::all_of(terms, [&](auto term) { return Matches(*level, term); }))
            found.push_back(int(i));
    }
    LevelSearchDoneEvent.Invoke(found);
}
