#pragma once
#include "core/engine.h"
#include "core/events/event.h"

// The search in a list of levels, for developers.

// A level of the list. The object bears its name.
class LevelButton : public Component {
public:
    // What else is known of the level, in words.
    std::vector<std::string> MyTags;

    // Whether some tag contains the text. Of parts that are joined by "&&", each one counts.
    bool MatchedSearch(std::string_view key) const;
};

// Finds the levels that match all terms of a text, which are parted by commas. Paths without an end have "_ip" in their
// names or tags. An empty term hides those that bear it in the name.
class LevelSearcher : public Component {
public:
    static constexpr std::string_view InfinitePath = "_ip";

    void Describe(Fields& fields) override;

    // What is searched from now on.
    void SetSearchSpace(std::vector<Ref<SceneObject>> items) { _levelDisplayItems = std::move(items); }

    // For the text field of the search, and for a toggle that shows nothing but paths without an end.
    void OnInput();
    void FilterTurtleTracks(bool isOn);

    // The places of the found levels in the list.
    OzmEvent<std::vector<int>> LevelSearchDoneEvent;

    // The object with the text field.
    Ref<SceneObject> InputSpace;

private:
    void searchLevels(const std::vector<std::string_view>& terms);
    std::optional<std::vector<Ref<SceneObject>>> _levelDisplayItems;
};
