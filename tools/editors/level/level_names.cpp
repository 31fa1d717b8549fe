#include "tools/editors/level/level_names.h"
#include "engine/base/text.h"
#include "tools/editors/level/level_editing.h"

bool LevelNames::IsValid(const std::string& name) {
    auto parts = engine::Split(name, '_');
    auto isPlain = [](std::string_view text) {
        return !text.empty() && std::ranges::all_of(text, [](unsigned char c) { return std::isalnum(c); });
    };
    return parts.size() == 2 && isPlain(parts[0]) && isPlain(parts[1]) && engine::ToInteger(parts[1]);
}

void LevelNames::Give(LevelDefinition& level, const std::string& name) {
    level.FileName = name;
    if (level.LevelNumber == 0 && IsValid(name))
        level.LevelNumber = int(engine::ToInteger(std::string_view(name).substr(name.find('_') + 1)).value_or(0));
}

std::string LevelNames::Current() {
    auto& file = Editing->File;
    auto& name = Editing->LevelDef->FileName;
    return !file.Name().empty() && name == file.InnerName() ? file.Name() : name;
}
