/*
 * Keeps what players show of themselves in the shared records under "profiles" and serves the
 * operations that read or change it. Each operation that writes passes its own keys to Change,
 * which checks sizes, gets the player's entry from OwnProfile, edits it in place and saves. NameOf
 * and DisplayOf only read, and they have an answer for ids without an entry too.
 */
#include "backend/profile.h"
#include "backend/texts.h"
#include "gs/data/data.h"
#include "gs/data/json.h"

namespace backend {

using gs::data::Data, gs::data::JSON;

namespace {

constexpr const char* Subject = "profiles";

// Profiles are kept as their owners get them: {"n", "i", "d"}.
Dictionary Stored(Records& records, const std::string& playerId) {
    const Value* profile = records.Shared(Subject).Find(playerId);
    return profile ? profile->AsDictionary() : nullptr;
}

// A player who is new in a social network brings along the profile of the device.
Dictionary OwnProfile(Player& player) {
    auto profiles = player.Shared(Subject);
    // The treeKey goes first: once an entry stands there, the one under the device's id is no
    // longer looked at.
    if (auto known = Stored(player.All(), player.treeKey)) return known;
    auto before = Stored(player.All(), player.id);
    // A copy, so that later changes under the treeKey leave the device's own entry as it is.
    auto profile = before ? before.Copy() : Dictionary::New();
    profiles.Set(player.treeKey, profile);
    return profile;
}

// A key that is listed but missing in params is removed like a null one. So "id.setDisplay" with
// only "n" drops "i" and "d", while "id.name" leaves both alone.
Value Change(Player& player, const Dictionary& params, std::initializer_list<const char*> keys) {
    constexpr int tooLong = 1;
    // Counts the JSON text, quotes included: a plain text of 4094 letters just fits.
    constexpr std::size_t most = 4096;
    // All sizes are checked before the first change, so a refusal leaves the profile untouched.
    for (const char* key : keys)
        if (const Value* value = params.Find(key); value && JSON::Stringify(*value).size() > most)
            throw Refusal{tooLong, "DisplayError", "Nobody reads so much of a player"};
    auto profile = OwnProfile(player);
    for (const char* key : keys) {
        const Value* value = params.Find(key);
        if (value && !value->IsNull())
            profile.Set(key, *value);
        else
            profile.Remove(key);
    }
    player.SaveShared(Subject);
    return profile;
}

const Operation refresh("id.refresh", [](Player& player, const Dictionary&) { return Value(OwnProfile(player)); });
const Operation all("id.setDisplay", [](Player& player, const Dictionary& params) {
    return Change(player, params, {"n", "i", "d"});
});
const Operation name("id.name", [](Player& player, const Dictionary& params) { return Change(player, params, {"n"}); });
const Operation image("id.image",
                      [](Player& player, const Dictionary& params) { return Change(player, params, {"i"}); });
const Operation data("id.data", [](Player& player, const Dictionary& params) { return Change(player, params, {"d"}); });

const Operation others("id.display", [](Player& player, const Dictionary& params) {
    auto found = Dictionary::New();
    // Ids without a profile are left out. DisplayOf alone would make up a name for them.
    for (const Value& id : Data::Get<List>(params, "ids"))
        if (id.IsText() && Stored(player.All(), std::string(id.Text())))
            found.Set(id.Text(), DisplayOf(player.All(), std::string(id.Text())));
    return Value(Data::Obj("d", found));
});
}

std::string NameOf(Records& records, const std::string& playerId) {
    auto profile = Stored(records, playerId);
    // Without a name as text, the id loses its first character: "c123" becomes "ozm123". The min
    // lets an empty id give "ozm", where substr(1) would throw.
    const Value* name = profile ? profile.Find("n") : nullptr;
    return name && name->IsText() ? Shortened(name->Text(), LongestName)
                                  : "ozm" + playerId.substr(std::min<std::size_t>(1, playerId.size()));
}

Dictionary DisplayOf(Records& records, const std::string& playerId) {
    auto display = Data::Obj("name", NameOf(records, playerId));
    auto profile = Stored(records, playerId);
    if (!profile) return display;
    // "n" isn't copied here, as NameOf has already shortened or replaced it.
    for (auto [own, shown] : {std::pair("i", "img"), {"d", "data"}})
        if (const Value* value = profile.Find(own)) display.Set(shown, *value);
    return display;
}
}
