#include "backend/digest.h"
#include "backend/operation.h"
#include "backend/zip.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include <algorithm>
#include <charconv>
#include <filesystem>
#include <fstream>
#include <stdexcept>

// The maker's tracking service: it hears how the game is played. The terminal tells it in words, and all of it goes into a
// file for each player.
//
// A post comes again when its answer was lost. Its sessions and events bear the same names then, and count once.

namespace backend {

using gs::data::Data;
using gs::data::Format;
using gs::data::JSON;

namespace {

// A name and a value, joined by "=".
using Field = std::pair<std::string, std::string>;

Field FieldIn(std::string_view text) {
    auto middle = std::min(text.find('='), text.size());
    return {std::string(text.substr(0, middle)), std::string(text.substr(std::min(middle + 1, text.size())))};
}

// Each %XX is a byte.
std::string Decoded(std::string_view text) {
    std::string bytes;
    for (std::size_t i = 0; i < text.size(); i++) {
        unsigned byte = 0;
        auto digits = text.substr(std::min(i + 1, text.size()), 2);
        auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), byte, 16);
        bool isByte = text[i] == '%' && digits.size() == 2 && end == digits.data() + 2;
        bytes += isByte ? char(byte) : text[i];
        if (isByte) i += 2;
    }
    return bytes;
}

// The fields of a form or of an address.
std::vector<Field> FieldsIn(std::string_view form) {
    std::vector<Field> fields;
    while (!form.empty()) {
        auto end = std::min(form.find('&'), form.size());
        auto [name, value] = FieldIn(form.substr(0, end));
        fields.emplace_back(Decoded(name), Decoded(value));
        form.remove_prefix(std::min(end + 1, form.size()));
    }
    return fields;
}
std::string ValueOf(const std::vector<Field>& fields, std::string_view name) {
    auto found = std::ranges::find(fields, name, &Field::first);
    return found == fields.end() ? "" : found->second;
}
std::vector<Field> QueryOf(const HttpQuestion& question) {
    auto start = question.target.find('?');
    return start == question.target.npos ? std::vector<Field>() : FieldsIn(question.target.substr(start + 1));
}
std::string BodyOf(const HttpQuestion& question) {
    return question.Header("content-encoding") == "gzip" ? UnpackedGzip(question.body) : question.body;
}

// ---------------------------------------------------------------------- In words

std::string Text(const Dictionary& values, const std::string& key) { return Data::Opt<std::string>(values, key); }

// ", missing 3 of 20 blue pieces". A walk to a goal has steps.
std::string WhatIsMissing(const Dictionary& values) {
    std::string missing;
    auto add = [&](const std::string& what) { missing += (missing.empty() ? ", missing " : ", ") + what; };
    int steps = Data::Opt<int>(values, "path_steps_remaining");
    if (steps > 0) add(Format("{0} steps", steps));
    for (auto [name, goal] : Data::Opt<Dictionary>(values, {"goals"}, Dictionary::New())) {
        if (Data::Opt<int>(goal, "remaining") < 1) continue;
        auto colour = Data::Opt<std::string>(goal, "color"), type = Data::Opt<std::string>(goal, "type");
        add(Format("{0} of {1} {2}{3}", Data::Opt<int>(goal, "remaining"), Data::Opt<int>(goal, "amount"),
                   colour == "NONE" ? "" : Lower(colour) + " ", type == "MATCH" ? "pieces" : Lower(type)));
    }
    return missing;
}

std::string RoundEnd(const Dictionary& values) {
    auto result = Text(values, "result_type");
    auto how = result == "win" ? "won" : result == "quit" ? "left" : "lost";
    return Format("{0} {1} at try {2}, {3} moves left{4}", Text(values, "room_id"), how, Text(values, "round_id"),
                  Text(values, "moves_left"), WhatIsMissing(values));
}

// Coins have an amount, all else a number of items.
std::string Bonus(const Dictionary& values) {
    auto amount = Text(values, "amount");
    return Format("got {0} {1} for {2}", amount.empty() ? Text(values, "item_qty") : amount, Text(values, "item_id"),
                  Text(values, "bundle_id"));
}

// What was told to the player, and how often he has skipped it. All else opens by itself or by a press.
std::string Press(const Dictionary& values) {
    auto told = Text(values, "story_name") + Text(values, "cutscene_name") + Text(values, "interaction_id");
    auto click = Text(values, "click_cd"), menu = Text(values, "popup_cd"), product = Text(values, "product_sku");
    if (menu == "ROARBURST_USED") return "the animal's power used";
    if (told.empty()) return Format("{0} in {1}{2}", click, menu, product.empty() ? "" : " for " + product);
    bool isSeen = click == "0" || click == "False";
    return Format("{0} {1}", told, isSeen ? "seen to its end" : "skipped");
}

// What is said of an event. Names in braces stand for its values.
constexpr std::pair<std::string_view, std::string_view> Sentences[] = {
    {"ROUND_START", "{room_id} begins, try {round_id}"},
    {"GAME_POWERUP", "{item_qty} {item_id} used, {item_bal} left"},
    {"GAME_TUTORIALSTEP", "came to {tutorial_name}"},
    {"GAME_ITEMBUY", "bought {item_qty} {item_id} for {amount} {currency_cd}"},
    {"GAME_ITEMUNLOCK", "{item_id}"},
    {"GAME_ACHIEVEMENT", "{achievement_id}"},
    {"LEVEL_UP", "level {level_cd} comes next"},
    {"APP_POPUP_SHOWED", "{popup_cd} opens"},
    {"APP_ITEM_CLICKED", "{item_id}"},
    {"APP_ITEM_SHOWED", "{item_id}"},
    {"APP_CONFIG", "{config_id} is {config_val}"},
    {"APP_ERROR", "{error_cd}: {error_desc}"},
    {"GAME_BALANCE", "{hc_bal} coins"},
    {"SOCIAL_CLICK", "from {social_ref}"},
    {"SOCIAL_CONNECT_START", "from {social_ref}"},
    {"ABTEST_GROUP", "{group_id} of {test_id}"},
};

std::string Filled(std::string_view sentence, const Dictionary& values) {
    std::string filled;
    while (!sentence.empty()) {
        auto start = std::min(sentence.find('{'), sentence.size());
        filled += sentence.substr(0, start);
        sentence.remove_prefix(start);
        if (sentence.empty()) break;
        auto end = sentence.find('}');
        filled += Text(values, std::string(sentence.substr(1, end - 1)));
        sentence.remove_prefix(end + 1);
    }
    return filled;
}

// What the app does by itself says nothing about the player. It only goes into the file.
constexpr std::string_view OfTheApp[] = {"USER_DATA",    "GAME_USER_STATE",    "APP_INIT_START",   "APP_INIT_END",
                                         "APP_TIMESPAN", "APP_ITEMLOAD_START", "APP_ITEMLOAD_END", "SESSION_DATA"};
bool TellsOfPlayer(const std::string& event, const Dictionary& values) {
    if (std::ranges::find(OfTheApp, event) != std::end(OfTheApp)) return false;
    if (event != "APP_POPUP_SHOWED") return true;
    // Banners, talks and tutorials come through the same door as menus. Their own events tell of them.
    auto name = Text(values, "popup_cd");
    bool isMenu = name.ends_with("Menu") || name.ends_with("Popup");
    return isMenu && !name.ends_with("TransitionMenu") && name != "LetterBoxingMenu";
}

std::string InWords(const std::string& event, const Dictionary& values) {
    if (event == "ROUND_END" && values.Has("result_type")) return event + ": " + RoundEnd(values);
    if (event == "GAME_BONUS") return event + ": " + Bonus(values);
    if (event == "APP_POPUP_CLICKED") return event + ": " + Press(values);
    auto known = std::ranges::find(Sentences, event, &std::pair<std::string_view, std::string_view>::first);
    return known == std::end(Sentences) ? event : event + ": " + Filled(known->second, values);
}

// ---------------------------------------------------------------------- What is known

// The names of all that this player has sent, as in "events[1700000000][3]". They are read from the file once.
class Journal {
public:
    Journal(Records& records, const std::string& user)
        : _records(records), _path(records.Folder() + "/tracked-" + HexOf(DigestOf(user)).substr(0, 16) + ".txt"),
          _user(user.size() > 4 ? "..." + user.substr(user.size() - 4) : user) {
        // This is only kept in memory.
        auto known = records.Shared("tracked");
        if (!known.Has(_path)) known.Set(_path, ReadNames());
        _names = known.Find(_path)->AsDictionary();
    }

    void Add(const std::string& name, const std::string& event, const Dictionary& values, const std::string& postedAt) {
        if (_names.Has(name)) return;
        std::ofstream file(_path, std::ios::app | std::ios::ate);
        auto end = file.tellp();
        file << JSON::Stringify(Data::Obj("name", name, "event", event, "posted", postedAt, "values", values)) << "\n";
        file.close();
        if (!file) {
            // Half a line would spoil the next one. The client sends the event again.
            std::error_code ignored;
            std::filesystem::resize_file(_path, std::uintmax_t(end), ignored);
            throw std::runtime_error("The event can't be written");
        }
        _names.Set(name, true);
        if (TellsOfPlayer(event, values)) _records.Print("    " + _user + " " + InWords(event, values));
    }

private:
    Dictionary ReadNames() const {
        auto names = Dictionary::New();
        std::ifstream file(_path);
        for (std::string line; std::getline(file, line);) {
            try {
                names.Set(Data::Get<std::string>(JSON::Parse<Dictionary>(line), "name"), true);
            } catch (const gs::Error&) {
                // A kill has cut this line. The client sends the event again.
            }
            // The next one begins on a line of its own.
            if (file.eof()) std::ofstream(_path, std::ios::app) << "\n";
        }
        return names;
    }

    Records& _records;
    const std::string _path, _user;
    Dictionary _names;
};

// ---------------------------------------------------------------------- Addresses

HttpAnswer Refused(const gs::Error& error) { return {.status = 400, .type = "text/plain", .body = error.Message()}; }

// A session begins with "json_val=…" and ends with "TIME=&json_val=…". An event is "event_cd=NAME&json_val=…".
void Take(Journal& journal, const Field& field, const std::string& postedAt) {
    constexpr std::string_view values = "json_val=";
    auto& [name, content] = field;
    auto start = content.find(values);
    if (start == content.npos) throw gs::FormatError("No values: " + name);
    auto record = JSON::Parse<Dictionary>(content.substr(start + values.size()));
    auto [key, value] = FieldIn(std::string_view(content).substr(0, start ? start - 1 : 0));
    if (name.starts_with("events["))
        journal.Add(name, value, record, postedAt);
    else if (key.empty())
        journal.Add(name, "The session begins", record, postedAt);
    else
        // One session can end several times, for a short pause doesn't end it for good.
        journal.Add(name + "[" + key + "]", "The session ends", record, postedAt);
}

const Address events("/lorvex_tracking/process_queue.php", [](Records& records, const HttpQuestion& question) {
    try {
        auto query = QueryOf(question);
        Journal journal(records, ValueOf(query, "user_cd"));
        for (auto& field : FieldsIn(BodyOf(question))) Take(journal, field, ValueOf(query, "user_dttm"));
        return HttpAnswer{.body = "{}"};
    } catch (const gs::Error& error) {
        return Refused(error);
    }
});

// Every product is known here.
const Address purchase("/android_microtransactions/record_transaction.php",
                       [](Records& records, const HttpQuestion& question) {
                           try {
                               auto fields = FieldsIn(BodyOf(question));
                               auto product = ValueOf(fields, "app_store_id");
                               records.Print(Format("    bought: {0} x {1}", ValueOf(fields, "quantity"), product));
                               auto known = JSON::Stringify(Data::Obj("product", Data::Obj("app_store_id", product)));
                               return HttpAnswer{.body = JSON::Stringify(Data::Obj("result", known))};
                           } catch (const gs::Error& error) {
                               return Refused(error);
                           }
                       });

const Address pushes("/lorvex_tracking/save_pushes.php", [](Records& records, const HttpQuestion& question) {
    auto query = QueryOf(question);
    records.Print(Format("    {0}: {1}", ValueOf(query, "event_cd"), ValueOf(query, "pushid")));
    return HttpAnswer{.body = "{}"};
});
}
}
