#pragma once
#include "core/util/json.h"

// What the looks of places that the player chooses cost, in coins. The key of the second look of "ch1_liamdoor" is
// "ch1_liamdoor_choice2". What isn't listed is free.
struct ChoiceTaskCosts : JsonBackedSerializableDictionary<int> {};
template <> struct engine::KindOf<ChoiceTaskCosts> : engine::KindOf<JsonBackedSerializableDictionary<int>> {};
