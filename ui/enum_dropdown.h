#pragma once
#include "engine/base/enum.h"
#include "engine/ui/drop_down.h"
#include <algorithm>

// Fills a list of choices with the values of an enumeration, in the order of their numbers:
//     EnumDropdown::PopulateDropdown<JoinRule>(list, [](JoinRule rule) { return Localizer::Key(NameOf(rule)); });
namespace EnumDropdown {
template <class E, class LocalizeDelegate>
void PopulateDropdown(const engine::Ref<engine::DropDown>& list, LocalizeDelegate localize) {
    if (!list) return;
    const char* names = NamesOf(E());
    std::vector<int> values;
    for (int i = 0; i < engine::EnumCount(names); i++) values.push_back(engine::EnumAt(names, i));
    std::ranges::sort(values);
    std::vector<std::string> options;
    for (int value : values) options.push_back(localize(E(value)));
    list->SetOptions(std::move(options));
}
}
