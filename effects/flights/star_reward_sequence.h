#pragma once
#include "core/engine.h"

namespace engine {
class Image;
class Label;
}

// A star that was won whirls in, squashes for joy, and flies to its place. Destroys its object when that is over.
class StarRewardSequenceController : public Component {
public:
    void Describe(Fields& fields) override;

    // Answers how many seconds it takes. Stars of all ranks fly alike.
    float Init(Vector3 destPos, int rank);

    Ref<engine::Image> StarImage;
    Ref<engine::Label> StarText;

private:
    float ScaleAndFly();
    void Squash();
    void Fly(float seconds);
    Vector3 _destPos;
};
