#include "engine/scene/component.h"

using namespace engine;

namespace {

// The scenes that ship name these components of the game, which the engine doesn't know.
class LocalizeStandIn : public Component {
public:
    std::string Term;
    void Describe(Fields& fields) override { ENGINE_FIELDS(Term); }
};
const Register<LocalizeStandIn> localize("Localize");

class SafeAreaScaleStandIn : public Component {};
const Register<SafeAreaScaleStandIn> safeAreaScale("SafeAreaScale");
}
