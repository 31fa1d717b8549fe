#pragma once
#include "engine/base/routine.h"
#include "engine/scene/template.h"
#include <memory>
#include <string_view>
#include <vector>

namespace engine {

// How large things without a canvas will be shown.
struct SeenFrom {
    // Against their own size.
    float scale = 1;

    // In the world, where 1 is how sharp all begins. What the camera stands near to is wanted sharper.
    bool inPerspective = false;
};

// Has pictures drawn before they are shown, so that a screen or a piece is whole in the first frame in which it
// appears. What was drawn stays as long as somebody holds the answer:
//     _menu = engine::DrawAhead("Menus/Shop");
//     ...
//     co_await engine::For(_menu);
// Of a template all pictures are drawn that it shows or that its components name, those of the templates and animations
// they name included. Each gets the size that it will have on the screen, as far as that can be told before.
std::shared_ptr<Pending> DrawAhead(const std::vector<std::shared_ptr<Asset>>& templatesAndPictures, SeenFrom from = {});

// The path of a template or a picture.
std::shared_ptr<Pending> DrawAhead(std::string_view path, ResourceStore::Asker asker = ResourceStore::Asker::current());

// Has the graphics chip learn how to draw with a material, pictures or plain shapes. That takes a moment, and otherwise
// the first frame that needs it waits.
void LearnAhead(const class Material& material, bool hasPicture);
}
