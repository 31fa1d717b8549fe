#pragma once

// Takes the pictures of levels for the level editor, which registers it.
class IScreenshotDirector {
public:
    virtual ~IScreenshotDirector() = default;
};
