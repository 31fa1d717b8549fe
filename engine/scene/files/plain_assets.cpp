/*
 * Registers three loaders that turn the bytes of text, curve and record files into assets. Each is
 * a file-scope object that ties an asset class and its endings to a reading function. Curves and
 * records are parsed as JSON, while a text keeps its bytes as they are.
 */
#include "engine/base/log.h"
#include "engine/base/record.h"
#include "engine/scene/resources.h"

// Texts, curves and records as files of the content folder.

namespace engine {

namespace {

std::shared_ptr<Asset> ReadText(std::string bytes, std::string_view) {
    auto text = std::make_shared<Text>();
    text->Content = std::move(bytes);
    return text;
}
const AssetLoader texts(typeid(Text), ".txt .json .csv .bytes", ReadText);

std::shared_ptr<Asset> ReadCurve(std::string bytes, std::string_view file) {
    auto curve = std::make_shared<SharedCurve>();
    ReadOver(curve->Content, Json::Parse(bytes, file), file);
    return curve;
}
const AssetLoader curves(typeid(SharedCurve), ".curve", ReadCurve);

std::shared_ptr<Asset> ReadRecordFile(std::string bytes, std::string_view file) {
    auto json = Json::Parse(bytes, file);
    auto where = [&] { return std::string(file) + ":" + std::to_string(json.line) + ": "; };
    // The only key at the top names the class and its value holds the fields, as in {"Enemy":
    // {"speed": 3}}.
    if (json.keys.size() != 1) throw JsonError(where() + "expected one key, the class of the record");
    const Type* type = Type::Find(json.keys[0]);
    std::shared_ptr<Record> record(type ? type->MakeAs<Record>() : nullptr);
    if (!record) throw JsonError(where() + "no record class is called '" + json.keys[0] + "'");
    auto& fields = json.items[0];
    // An unknown field is logged and skipped, so the rest of the record still loads. A wrong class
    // throws instead.
    for (std::size_t i = 0; i < fields.keys.size(); i++)
        if (auto* field = type->FindField(fields.keys[i]))
            ReadValue(field->In(record.get()), *field->kind, fields.items[i], file, UnknownKeys::Report);
        else
            Log->Error(std::string(file) + ":" + std::to_string(fields.items[i].line) + ": " + json.keys[0] +
                       " has no field '" + fields.keys[i] + "'");
    return record;
}
const AssetLoader records(typeid(Record), ".record", ReadRecordFile);
}
}
