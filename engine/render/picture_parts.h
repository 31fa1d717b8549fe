#pragma once
#include "engine/render/picture.h"

namespace engine {

// The same picture without the group of shapes that has this id in its file, as <g id="UnderHat">. Itself when there is no
// such group. What refers to a gradient in that group needs one of its own.
std::shared_ptr<Picture> WithoutPart(const std::shared_ptr<Picture>& picture, std::string_view id);
}
