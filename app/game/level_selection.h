#pragma once
#include <memory>
#include <optional>
#include <string>

// Where a level comes from: a name, and the text of its file.
class ILevelSelection {
public:
    virtual ~ILevelSelection() = default;
    virtual std::string Name() const = 0;

    // None where there is no text.
    virtual std::optional<std::string> GetJson() const = 0;
};

// A level that ships with the app. Without a file of that name it is level 1_1.
class ResourceLevel : public ILevelSelection {
public:
    explicit ResourceLevel(std::string levelName, bool ignoreServerChanges = false)
        : OverlayOTAChanges(!ignoreServerChanges), _name(std::move(levelName)) {}
    std::string Name() const override { return _name; }
    std::optional<std::string> GetJson() const override;

    // Whether the server's changes of the level are laid over the file.
    bool OverlayOTAChanges;

protected:
    std::string _name;

    // The file to read when it isn't called like the level.
    std::string _alternateJsonName;
};

// A level in a file anywhere on the device, called like the file.
class FileLevel : public ILevelSelection {
public:
    explicit FileLevel(std::string path);
    std::string Name() const override { return _name; }
    std::optional<std::string> GetJson() const override;

private:
    std::string _path, _name;
};

// A level whose text is known already.
class CachedLevel : public ILevelSelection {
public:
    CachedLevel(std::string levelName, std::string json) : _json(std::move(json)), _name(std::move(levelName)) {}
    std::string Name() const override { return _name; }
    std::optional<std::string> GetJson() const override { return _json; }

private:
    std::string _json, _name;
};
