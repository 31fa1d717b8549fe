#pragma once
#include "animals/animal_emotion_icons.h"
#include <string>
#include <string_view>
#include <vector>

// A line of dialogue. Its text is a term in content/Terms; who says it to whom, and how, stands in content/Story/Lines.json
// under the same term:
//     "opening_1": {"Speaker": "Zebra", "SFace": "happy", "Listener": "Lion", "LFace": "sad", "TaskIds": "ch1_liamheal"}
struct DialogFromLocalization {
    // Without a text for the key there is an error, and all else stays empty.
    explicit DialogFromLocalization(std::string_view key);
    static DialogFromLocalization Get(std::string_view key) { return DialogFromLocalization(key); }

    // One column of a line, empty where it has none.
    static std::string getStrForLanguage(std::string_view key, std::string_view column);

    std::string Key, Value;

    // Animals by name. Empty when nobody is named.
    std::string Speaker, Listener;
    DialogueAnimType SpeakerState = DialogueAnimType::DEFAULT, ListenerState = DialogueAnimType::DEFAULT;

    // The tasks that the line announces.
    std::vector<std::string> TaskIds;
};
