#pragma once
#include "tools/editors/tutorial/edit_context.h"

// The panels of tutorials as files in the project's folder.
namespace TutorialFile {
std::string PathOf(const std::string& name);
std::vector<std::string> Names();

// The text of the file with what was changed on the panel: no other value, comment or line is touched.
std::string With(const std::string& text, const FtueBoardEditWrapper& edited, const SceneObject& original);
}
