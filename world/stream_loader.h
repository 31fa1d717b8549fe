#pragma once
#include "core/engine.h"
#include "core/util/pose.h"

// A place in the world that scripts know by name.
struct StreamLocator {
    std::string Id;
    PRTransform Location;
};

// Makes the place of its object known under the object's name.
class StreamObject : public Component {
public:
    virtual std::vector<StreamLocator> GetLocators() const;

protected:
    PRTransform Pose() const { return {Object().Position(), Object().Rotation()}; }
};

// Knows the named places of the world that it stands in:
//     if (StreamLoader::HasLocator("lionbed", true)) lion->GoTo(StreamLoader::GetLocator("lionbed", true).pos);
// Upper and lower case are the same, but an object that isn't one of those places is only found by its exact name.
class StreamLoader : public Component {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    // The world is there as far as it is seen.
    static bool HasUpdated();

    static bool HasLocator(std::string_view id, bool allowFindObject);

    // All zero for an unknown place.
    static PRTransform GetLocator(std::string_view id, bool allowFindObject);

    // Without a "_pf(Clone)" at its end.
    static std::string_view TrimExtension(std::string_view name);
};
