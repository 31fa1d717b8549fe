/*
 * Turns a chat line into the dictionary that is sent and stored, and back. Both ways walk the same
 * tables of keys and members, so a text that is added to a table is read and written alike.
 * Timestamp, Tag and UserData are handled apart from the tables.
 */
#include "gs/clients/chat/chat_message.h"
#include "gs/data/data.h"

namespace gs::chat {

using data::Data;

namespace {
// The text under each key. The first ones are always written, as null if there is none, the others only if there is a
// text. The body can be empty.
struct Field {
    const char* key;
    std::string ChatMessage::*text;
};
constexpr Field usual[] = {{"s", &ChatMessage::Source}, {"n", &ChatMessage::Name}, {"d", &ChatMessage::Dest}};
constexpr Field body = {"b", &ChatMessage::Body};
constexpr Field rare[] = {{"i", &ChatMessage::Item},
                          {"r", &ChatMessage::Request},
                          {"u", &ChatMessage::User},
                          {"ut", &ChatMessage::UserTag},
                          {"l", &ChatMessage::Language}};

// Zero stands for a number that is missing or can't be converted.
template <class T> T NumberAt(const data::Dictionary& line, const char* key) {
    const data::Value* number = line.Find(key);
    return number ? data::TryConvert<T>(*number).value_or(0) : 0;
}
}

ChatMessage::ChatMessage(const data::Dictionary& line)
    : Timestamp(NumberAt<std::int64_t>(line, "ts")), Tag(ChatMessageType(NumberAt<int>(line, "t"))) {
    auto read = [&](const Field& field) {
        const data::Value* text = line.Find(field.key);
        if (text && text->IsText()) this->*field.text = text->Text();
    };
    for (auto& field : usual) read(field);
    read(body);
    for (auto& field : rare) read(field);
    if (const data::Value* data = line.Find("ud")) UserData = *data;
}

data::Dictionary ChatMessage::ToDictionary() const {
    auto line = Data::Obj("ts", Timestamp, "t", int(Tag));
    // An empty Name gives "n" with null. The constructor skips it, as it isn't text, and the name
    // is empty again.
    for (auto& [key, text] : usual) line.Set(key, (this->*text).empty() ? data::Value() : data::Value(this->*text));
    line.Set(body.key, Body);
    // These leave no key at all when they are empty.
    for (auto& field : rare)
        if (!(this->*field.text).empty()) line.Set(field.key, this->*field.text);
    Data::SetIfParamNotNull(line, "ud", UserData);
    return line;
}
}
