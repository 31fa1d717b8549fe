/*
 * Turns a friend's record into a dictionary and back. What isn't known is left out when writing,
 * and a key that is missing or of another type leaves the default when reading.
 */
#include "social/friends/friend.h"
#include "gs/data/convert.h"
#include "gs/data/format.h"

using gs::data::Dictionary, gs::data::Value;

Dictionary Friend::ToObject() const {
    auto object = Dictionary::New();
    // Zero counts as known: a score of 0 is written, -1 is not.
    if (Score >= 0) object.Set("score", Score);
    if (!Id.empty()) object.Set("id", Id);
    if (CreatureId >= 0) object.Set("creature", CreatureId);
    if (Level >= 0) object.Set("level", Level);
    return object;
}

Friend Friend::FromObject(const Value& object) {
    Friend record;
    auto fields = object.AsDictionary();
    if (!fields) return record;
    auto number = [&](const char* key, int& field) {
        const Value* value = fields.Find(key);
        // A number that can't be converted to int leaves the field at -1.
        if (value && value->IsInteger()) field = gs::data::TryConvert<int>(*value).value_or(field);
    };
    number("score", record.Score);
    number("creature", record.CreatureId);
    number("level", record.Level);
    if (const Value* id = fields.Find("id"); id && id->IsText()) record.Id = id->Text();
    return record;
}

std::string Friend::ToString() const {
    return gs::data::Format("[Friend] Id: {0} Creature: {1} Score: {2} Level: {3}", Id, CreatureId, Score, Level);
}
