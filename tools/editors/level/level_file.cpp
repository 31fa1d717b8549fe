#include "tools/editors/level/level_file.h"
#include "board/level/board_util.h"
#include "board/level/files/level_json.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/board_model.h"
#include "engine/base/text.h"
#include "engine/platform/files.h"
#include "tools/editors/json_edit.h"

using engine::Json;

namespace {

// What a new level grows from. Its cells stand row by row.
constexpr std::string_view newLevel = R"({
  "EditorVersion": 3, "rev": 0, "FileName": "", "LevelNumber": 0, "World": 0, "Moves": 0,
  "BoardModel": {
    "TileHeight": 1, "TileWidth": 1,
    "InitialColorRatio": {"BLUE": 1.0, "RED": 1.0, "GREEN": 1.0, "ORANGE": 1.0, "PURPLE": 1.0, "YELLOW": 1.0},
    "Tiles": [ // from the bottom row up
      {"a": false}
    ]
  },
  "Goals": [{"GoalType": 0, "Color": 0, "BlockType": 0, "Value": 0}],
  "RewardScores": [500, 1000, 1500],
  "SuggestedAnimals": ["Lion", "Elephant", "Aardvark"]
}
)";

// Making a board makes it the current one of the game. Whoever shows one names it again.
class KeepsBoard {
public:
    ~KeepsBoard() {
        if (_board) BoardUtil::SetBoardModel(*_board);
    }

private:
    engine::Ref<::BoardModel> _board{BoardUtil::BoardModel()};
};

// The level as the program writes it, without its revision.
std::string ValuesOf(std::string text) {
    auto from = text.find("\"rev\": ");
    return text.erase(from, text.find('\n', from) - from);
}

std::string Written(const BlockModel& block) {
    JsonWriter writer;
    block.ToJson(writer);
    return writer.Text();
}

// Blocks that are like their prototypes have only a name: "box_3" in place of {"name": "box", "breaks": 3}.
std::optional<std::string> SpellBlock(const Json& value) {
    auto* name = value.kind == Json::Object ? value.Find("name") : nullptr;
    if (!name || name->kind != Json::Text) return {};
    auto block = BlockModel::FromJsonData(&value);
    if (!block) return {};
    auto text = Written(*block);
    // What a block alone doesn't know, such as the place of a basket, would be lost with the object.
    if (!SameJson(Json::Parse(text, "a block"), value)) return {};
    std::vector<std::string> names{name->text};
    for (auto& item : value.items)
        if (item.kind == Json::Number) names.push_back(name->text + "_" + item.text);
    for (auto& each : names)
        if (auto plain = NewBlock(each); plain && Written(*plain) == text) {
            std::string quoted;
            engine::AppendQuoted(quoted, each);
            return quoted;
        }
    return {};
}

int WidthOf(const Json& level) {
    auto* board = level.Find(LevelDefinition::BOARD_MODEL_KEY);
    auto* width = board ? board->Find("TileWidth") : nullptr;
    return width ? int(width->number) : 1;
}

std::string Change(std::string_view text, const std::string& before, const std::string& after, bool fillsGaps = false) {
    auto old = Json::Parse(before, "a level"), now = Json::Parse(after, "a level");
    JsonEdit edit{.Spell = SpellBlock, .Rows = JsonEdit::Grid{"Tiles", WidthOf(old), WidthOf(now)}};
    edit.FillsGaps = fillsGaps;
    return edit.Apply(text, old, now);
}

std::string ReadAndWritten(const std::string& text) { return LevelDefinition::FromJson(text)->ToJson(); }
}

// ---------------------------------------------------------------------- Its text

LevelFile::LevelFile() : _text(newLevel), _values(ValuesOf(Level()->ToJson())) {}

std::string LevelFile::PathOf(const std::string& name) {
    return engine::Files->Content() + "/JsonCompressed/" + name + ".json";
}
bool LevelFile::Exists(const std::string& name) { return engine::Files->Exists(PathOf(name)); }

std::string LevelFile::NextFreeName() {
    int highest = 0;
    for (auto& file : engine::Files->List(engine::Files->Content() + "/JsonCompressed"))
        if (file.starts_with("mt_") && file.ends_with(".json"))
            if (auto number = engine::ToInteger(std::string_view(file).substr(3, file.size() - 8)))
                highest = std::max(highest, int(*number));
    return "mt_" + std::to_string(highest + 1);
}

static std::optional<LevelFile> Fail(const std::string& error, std::string* why) {
    Log::Error("LevelFile", error);
    if (why) *why = error;
    return {};
}

std::optional<LevelFile> LevelFile::Open(const std::string& name, std::string* why) {
    auto text = engine::IsPlainPath(name) ? engine::Files->Read(PathOf(name)) : std::nullopt;
    if (!text) return Fail("There is no level " + name, why);
    auto file = Read(std::move(*text), name, why);
    if (file) file->_isInProject = true;
    return file;
}

std::optional<LevelFile> LevelFile::Read(std::string text, const std::string& name, std::string* why) {
    LevelFile file;
    file._name = name;
    file._text = std::move(text);
    try {
        auto level = file.Level();
        if (!level->BoardModel) throw engine::JsonError(name + " has no board");
        file._revision = level->Revision;
        file._innerName = level->FileName;
        file._values = ValuesOf(level->ToJson());
        return file;
    } catch (const std::exception& error) {
        return Fail(error.what(), why);
    }
}

std::shared_ptr<LevelDefinition> LevelFile::Level() const {
    KeepsBoard board;
    return LevelDefinition::FromJson(_text, true, _name);
}

bool LevelFile::WasChangedByOthers() const {
    auto now = _isInProject ? engine::Files->Read(PathOf(_name)) : std::nullopt;
    return now && *now != _text;
}

bool LevelFile::Differs(const std::string& level) const { return ValuesOf(level) != _values; }

std::string LevelFile::With(const LevelDefinition& level) const {
    KeepsBoard board;
    auto after = level.ToJson();
    auto whole = ReadAndWritten(after);
    auto asRead = [](const std::string& text) -> std::optional<std::string> {
        try {
            return ReadAndWritten(text);
        } catch (const engine::JsonError&) {
            return {};
        }
    };
    // What comes out of a spawner never can stand twice in a file, and is read twice then.
    auto isWhole = [&](const std::optional<std::string>& read) { return read == after || read == whole; };
    for (bool fillsGaps : {false, true}) {
        auto text = Change(_text, Level()->ToJson(), after, fillsGaps);
        auto read = asRead(text);
        // What the file has below a basket counts again once that is gone.
        if (read && !isWhole(read)) {
            text = Change(text, *read, after, fillsGaps);
            read = asRead(text);
        }
        if (isWhole(read)) return text;
    }
    // A file of an older form may not take a single value. Then it is written like a new one.
    LevelFile fresh;
    auto text = Change(fresh._text, fresh.Level()->ToJson(), after);
    // What a short form would lose is written at length.
    return isWhole(asRead(text)) ? text : after;
}
