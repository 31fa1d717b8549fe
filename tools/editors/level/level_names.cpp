/*
 * Checks level names, keeps a level's number in step with the one in its name, and picks the name
 * to show for the working level.
 */
#include "tools/editors/level/level_names.h"
#include "engine/base/text.h"
#include "tools/editors/level/level_editing.h"

bool LevelNames::IsValid(const std::string& name) {
    auto parts = engine::Split(name, '_');
    auto isPlain = [](std::string_view text) {
        return !text.empty() && std::ranges::all_of(text, [](unsigned char c) { return std::isalnum(c); });
    };
    // "mt_22" passes with the parts "mt" and "22". "mt_22_b" has three parts and fails.
    return parts.size() == 2 && isPlain(parts[0]) && isPlain(parts[1]) && engine::ToInteger(parts[1]);
}

static int NumberIn(const std::string& name) {
    auto number = LevelNames::IsValid(name) ? engine::ToInteger(engine::Split(name, '_')[1]) : std::nullopt;
    return int(number.value_or(0));
}

// The number follows the name until somebody gives the level another one.
void LevelNames::Give(LevelDefinition& level, const std::string& name) {
    // Level 22 called "mt_22" becomes 23 when it is named "mt_23". With the number 7 it would keep
    // its 7.
    bool follows = level.LevelNumber == 0 || level.LevelNumber == NumberIn(level.FileName);
    if (follows && IsValid(name)) level.LevelNumber = NumberIn(name);
    level.FileName = name;
}

std::string LevelNames::Current() {
    auto& file = Editing->File;
    auto& name = Editing->LevelDef->FileName;
    return !file.Name().empty() && name == file.InnerName() ? file.Name() : name;
}
