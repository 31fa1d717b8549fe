#pragma once
#include "board/level/level_definition.h"

// A level's file in the project's folder: its text, and what the editor read from it. A save changes only the values that
// differ from those.
//     if (auto file = LevelFile::Open("mt_6")) text = file->With(*level);
class LevelFile {
public:
    // Of a new level, which has no file yet.
    LevelFile();

    // None when the file can't be read, which is logged. `why` tells the same.
    static std::optional<LevelFile> Open(const std::string& name, std::string* why = nullptr);
    static std::optional<LevelFile> Read(std::string text, const std::string& name, std::string* why = nullptr);

    static std::string PathOf(const std::string& name);
    static bool Exists(const std::string& name);

    // The first name of the kind "mt_22" that no level has.
    static std::string NextFreeName();

    // Empty for a new level.
    const std::string& Name() const { return _name; }
    const std::string& Text() const { return _text; }

    // Others come from elsewhere, so a save makes a file for them.
    bool IsInProject() const { return _isInProject; }

    // What the file itself says.
    const std::string& InnerName() const { return _innerName; }
    int Revision() const { return _revision; }

    std::shared_ptr<LevelDefinition> Level() const;

    // Whether somebody has written the project's file since it was read.
    bool WasChangedByOthers() const;

    // Whether the level has other values than the file, whatever its revision is.
    bool Differs(const LevelDefinition& level) const { return Differs(level.ToJson()); }
    bool Differs(const std::string& level) const;

    // The text of the file with the level's values.
    std::string With(const LevelDefinition& level) const;

private:
    std::string _name, _innerName, _text;

    // The level as the program writes it, without the revision.
    std::string _values;
    int _revision = 0;
    bool _isInProject = false;
};
