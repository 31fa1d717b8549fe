#pragma once
#include "app/game/level_selection.h"
#include <string>
#include <vector>

// A level to be photographed. The suffix comes after its name in the name of the picture.
struct ScreenshotLevel {
    std::shared_ptr<ILevelSelection> Level;
    std::string FileSuffix;
};

// Takes the pictures of levels for the level editor, which registers it.
class IScreenshotDirector {
public:
    virtual ~IScreenshotDirector() = default;

    // One after another, on the test board. Then the editor is back.
    virtual void GenerateShots(std::vector<ScreenshotLevel> /*levels*/) {}

    // Shows the folder with the pictures.
    virtual void OpenScreenshotsFolder() {}
};
