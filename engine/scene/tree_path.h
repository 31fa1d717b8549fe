#pragma once
#include "engine/base/registry.h"
#include "engine/scene/object.h"
#include <string>
#include <string_view>

// Paths between the objects of a tree, as data writes them. They begin at the object whose component holds them:
//     "Bottom/Play"     an object below it
//     "."               itself
//     ".."              its parent
//     "../Icon"         a sibling
//     "/"               the root of the file
//     "/Bottom/Play"    an object below the root
// Of equally named siblings "Star#2" is the second, and "#3" is the third child whatever its name. A component is found
// on its object by its class; "Speaker:AudioSource#2" names the second of that class.

namespace engine {

// The object at a path, or null.
SceneObject* ObjectAt(std::string_view path, const SceneObject& from, const SceneObject& root);

// Sets a reference to what is at a path. False when nothing there fits.
bool ReferTo(void* reference, const Kind& kind, std::string_view path, const SceneObject& from,
             const SceneObject& root);

// How a path is written: as a person would, or by places alone ("../#2"), which is the same in a contained template and
// in the tree that contains it.
enum class PathBy { Names, Places };

// The path to an object, or to what a reference points to. Empty when that lies outside the tree.
std::string PathTo(const SceneObject& target, const SceneObject& from, const SceneObject& root,
                   PathBy by = PathBy::Names);
std::string PathTo(const void* reference, const Kind& kind, const SceneObject& from, const SceneObject& root,
                   PathBy by = PathBy::Names);

// A name with its number: "AudioSource#2" is the second of its kind, and one without a number the first.
struct NumberedName {
    std::string_view name;
    int number = 1;
    explicit NumberedName(std::string_view text);
};
}
