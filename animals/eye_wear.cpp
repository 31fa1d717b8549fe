#include "core/engine.h"

// A mask, on the object that shows it: it stays before the eyes of whoever wears it, also when he turns his head.
class EyeWear : public Component {
public:
    void OnLateUpdate() override {
        if (!_left || !_right) return LookForEyes();
        auto parent = Object().Parent();
        auto place = Object().LocalPosition();
        place.x = (parent->ToLocal(_left->Position()).x + parent->ToLocal(_right->Position()).x) / 2;
        Object().SetLocalPosition(place);
    }

private:
    // A portrait has none: there the head is a picture.
    void LookForEyes() {
        for (auto above = Object().Parent(); above && !_left; above = above->Parent()) {
            _left = above->Child("Eyes/Left");
            _right = above->Child("Eyes/Right");
        }
    }
    Ref<SceneObject> _left, _right;
};
static const Register<EyeWear> registered("EyeWear");
