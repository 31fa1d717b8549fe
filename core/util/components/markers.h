#pragma once
#include "engine/scene/component.h"
#include <optional>

// Keeps its object, with all below it, when the scene is replaced.
class DoNotDestroyThisOnLoad : public engine::Component {
public:
    void OnCreated() override { Object().SetPersistent(true); }
};

// Marks an element of the interface that lets touches through to the world behind it.
class UIDontBlock : public engine::Component {};

// A property of a board piece that the level editor shows while the pointer rests on the piece. Declared once, at file
// scope, beside the class that names the property in its Describe:
//     static const LevelEditorVisible moves(typeid(TimedBlockModel), "MovesLeft", "Moves");
class LevelEditorVisible {
public:
    LevelEditorVisible(const std::type_info& owner, const char* property, const char* hudDisplayName);

    // For what Describe can't name. It answers none while there is nothing to show.
    using Reader = std::optional<std::string> (*)(const void* object);
    LevelEditorVisible(const std::type_info& owner, const char* hudDisplayName, Reader read);

    struct Line {
        const engine::Field* Property;
        std::string_view HudDisplayName;
        Reader Read;

        // For example "Moves: 5". What is no number stands alone.
        std::optional<std::string> Text(const void* object) const;
    };

    // The visible properties of a type, those of its base classes too.
    static std::vector<Line> Of(const engine::Type& type);

private:
    const std::type_info& _owner;
    std::string_view _property, _hudDisplayName;
    Reader _read = nullptr;
    const LevelEditorVisible* _next;
    inline static const LevelEditorVisible* _first = nullptr;
};
