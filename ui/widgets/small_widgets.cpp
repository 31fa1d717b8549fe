#include "app/game/game_manager.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/base/random.h"
#include "engine/render/renderer.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "services/input_controller.h"
#include "ui/notification_icon.h"
#include "ui/widgets/sprite_array_object.h"

static const Register<NotificationIcon> notificationIcon("NotificationIcon");
static const Register<SpriteArrayObject> spriteArrayObject("SpriteArrayObject");

void NotificationIcon::Describe(Fields& fields) { ENGINE_FIELDS(Icon, Text); }
void NotificationIcon::SetNotificationCount(int numNotifications) {
    if (!Icon || !Text) return;
    Icon->SetActive(numNotifications != 0);
    if (numNotifications) Text->SetText(std::to_string(numNotifications));
}

void SpriteArrayObject::Describe(Fields& fields) { ENGINE_FIELDS(Icons); }

// These are named only by templates.
namespace {

// Puts a renderer into the order of its layer.
class SpriteSortingLayer : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(ThisRenderer, SortingLayer); }
    void OnStart() override {
        if (ThisRenderer) ThisRenderer->SetSortingOrder(SortingLayer);
    }
    Ref<engine::Renderer> ThisRenderer;
    int SortingLayer = 0;
};
const Register<SpriteSortingLayer> spriteSortingLayer("SpriteSortingLayer");

// Lies over all that can't be touched while a menu is open. Below two others nobody sees it any more, so it fades as much
// as the second of them has come.
class MenuDim : public Component {
public:
    void OnEnabled() override { shown->push_back(this); }
    void OnDisabled() override { std::erase(*shown, this); }
    void OnUpdate() override {
        auto group = Object().Find<engine::CanvasGroup>();
        auto above = shown->end() - std::ranges::find(*shown, this) - 1;
        if (group) group->Alpha = above < 2 ? 1 : 1 - shown->end()[1 - above]->Strength();
    }

private:
    float Strength() const {
        // A menu that has just opened may still wait for its pictures.
        auto canvas = Object().FindAbove<engine::Canvas>();
        if (canvas && !canvas->Root()->Shows()) return 0;
        auto image = Object().Find<engine::Renderer>();
        float strength = image ? image->Alpha() : 1;
        for (auto above = Object().Parent(); above; above = above->Parent())
            if (auto group = above->Find<engine::CanvasGroup>()) strength *= group->Alpha;
        return strength;
    }
    static constinit Global<std::vector<MenuDim*>> shown;
};
constinit Global<std::vector<MenuDim*>> MenuDim::shown;
const Register<MenuDim> menuDim("MenuDim");

// Clicks a button as soon as a finger slides onto it, when it has come far enough.
class ButtonSwipeCheck : public Component, public engine::PointerListener {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(SwipeThreshold, ThisButton); }
    void OnPointerEnter(const engine::PointerEvent&) override {
        if (ThisButton && InputController::Now->MoveDist > SwipeThreshold) ThisButton->Press();
    }

    // In shares of the screen.
    float SwipeThreshold = 0.5f;

    Ref<engine::Button> ThisButton;
};
const Register<ButtonSwipeCheck> buttonSwipeCheck("ButtonSwipeCheck");

// Points at a thing on the map. In the world there is no price beside it.
class NodeTutorialArrow : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(CostLabel, CostLeaf); }
    void OnStart() override {
        if (!CostLabel || !CostLeaf || !GameManager->CurrentWorld) return;
        CostLabel->Object().SetActive(false);
        CostLeaf->SetActive(false);
    }
    Ref<engine::Label> CostLabel;
    Ref<SceneObject> CostLeaf;
};
const Register<NodeTutorialArrow> nodeTutorialArrow("NodeTutorialArrow");

// Lets a state of an animator pick one of several ways to go on.
class RandomizeIntParam : public engine::StateHook {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(ParamName, UpperLimit); }
    void OnEntered(engine::Animator& animator, int) override {
        if (UpperLimit > 0) animator.SetInt(ParamName, engine::Chance->Range(1, UpperLimit + 1));
    }
    std::string ParamName;
    int UpperLimit = 1;
};
const Register<RandomizeIntParam> randomizeIntParam("RandomizeIntParam");
}
