/*
 * Keeps one node over each loaded task that has left INCOMPLETE and allows this mode, so that its
 * look can be chosen again. A tap hands over to the task's RedoTaskVisual and hides the nodes;
 * FinishRechoosingTaskEvent brings them back. Tasks that load or unload in the meantime add or
 * remove nodes through global events, and _isVisible decides how a late node starts. Each node
 * works out its own position every frame, and asks the menu to keep it clear of the close button.
 */
#include "world/choices/customization_mode_menu.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/util/display.h"
#include "core/util/lists.h"
#include "core/util/objects.h"
#include "engine/ui/image.h"
#include "engine/ui/ui_rect.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/steps/common_steps.h"
#include "ui/tutorials.h"
#include "world/choice_task.h"
#include "world/task_state_manager.h"

static const Register<CustomizationNode> node("CustomizationNode");
static const Register<CustomizationModeMenu> menu("CustomizationModeMenu");

// ---------------------------------------------------------------------- Over one place

void CustomizationNode::Describe(Fields& fields) {
    ENGINE_FIELDS(Icon);
    fields("onTap", &CustomizationNode::onTap);
}

void CustomizationNode::Init(const Ref<CustomizationModeMenu>& customizationMode, const Ref<ChoiceTask>& task) {
    _customizationMode = customizationMode;
    _task = task;
    _taskId = task->TaskId;
    // The middle is measured once. Later shifts of the place count only through BuildModeOffset,
    // which Place() adds.
    _place = CGUtil::GetObjectBounds(&task->Object()).center;
    setIcon();
    // The handler is not told which task has finished, so each node reads its own index again.
    GlobalEvent->FinishRechoosingTaskEvent.Register(this, &CustomizationNode::setIcon);
}
void CustomizationNode::OnDestroyed() {
    GlobalEvent->FinishRechoosingTaskEvent.UnRegister(this, &CustomizationNode::setIcon);
    // Still registered if the node goes between a tap and the end of the choice.
    GlobalEvent->FinishRechoosingTaskEvent.UnRegister(this, &CustomizationNode::onRechooseFinished);
}

// An index outside the choices, such as -1, leaves the picture as it is.
void CustomizationNode::setIcon() {
    int index = _task ? _task->GetChoiceIndex() : -1;
    if (_task && Icon && CGUtil::CheckIndex(_task->Choices, index))
        Icon->SetPicture(_task->Choices[std::size_t(index)].ChoiceSprite);
}

void CustomizationNode::OnLateUpdate() {
    auto camera = CameraManager->GetCamera();
    auto rect = Object().Find<engine::UIRect>();
    auto around = rect ? rect->ParentRect() : nullptr;
    if (!_task || !camera || !around) return;
    // The viewport runs from 0 to 1, so it is scaled by the parent's size: (0.5, 0.25) in a parent
    // of 1000 by 800 gives (500, 200).
    Vector3 at = camera->WorldToViewport(Place());
    Vector2 size = around->Size(), place(at.x * size.x, at.y * size.y);
    rect->SetPosition(_customizationMode ? _customizationMode->BesideClose(place) : place);
}

Vector3 CustomizationNode::Place() const { return _task ? _place + _task->BuildModeOffset : _place; }

// Needs a camera, which LeadToPlaces checks first. The free part runs from 0.2 to 1 in height, so
// its middle is 0.6 and its half is 0.4; times 1.25 that equals the half width of 0.5. A place at
// (0.5, 0.2) gives 2 * 0.4 * 1.25 = 1, one at (0.9, 0.6) gives 0.8.
float CustomizationNode::FromMiddle() const {
    Vector3 at = CameraManager->GetCamera()->WorldToViewport(Place());
    // The hint takes the lowest fifth.
    return 2 * std::max(std::abs(at.x - 0.5f), std::abs(at.y - 0.6f) * 1.25f);
}

void CustomizationNode::onTap() {
    if (!_task || !_customizationMode || !_isTapEnabled) return;
    // Registered from the tap until the end of the choice, so only the node that was tapped shows
    // the menu again.
    GlobalEvent->FinishRechoosingTaskEvent.Register(this, &CustomizationNode::onRechooseFinished);
    _task->RedoTaskVisual();
    _customizationMode->SetVisible(false);
}
void CustomizationNode::onRechooseFinished() {
    GlobalEvent->FinishRechoosingTaskEvent.UnRegister(this, &CustomizationNode::onRechooseFinished);
    if (_customizationMode) _customizationMode->SetVisible(true);
}

static void Grow(const Ref<SceneObject>& object, float size, bool visible) {
    constexpr float Seconds = 0.5f;
    if (!object) return;
    // What is still on its way out must not be hidden at its end.
    engine::CancelTweens(object);
    object->SetActive(true);
    // Starts from the full opposite state, even if a cancelled tween had stopped halfway.
    object->SetLocalScale(visible ? 0 : size);
    auto scale = engine::Scale(object, visible ? size : 0, Seconds).With(visible ? Ease::OutBack : Ease::InBack);
    if (!visible) scale.Then(object, [object] { object->SetActive(false); });
}
void CustomizationNode::SetVisible(bool visible) {
    // Taps end as soon as the node begins to shrink, so a second one can't start another choice
    // during that half second.
    _isTapEnabled = visible;
    Grow(&Object(), 0.6f, visible);
}

// ---------------------------------------------------------------------- Over all of them

void CustomizationModeMenu::Describe(Fields& fields) {
    ENGINE_FIELDS(NodePrefab, Nodes, CloseButton);
    fields("ClosePressed", &CustomizationModeMenu::ClosePressed);
}

void CustomizationModeMenu::OnStart() {
    ResourcesHUD::ShowAll(false);
    GameManager->SetHUDState(HUDState::NONE);
    // The nodes must exist before LeadToPlaces, which does nothing without any.
    createNodes();
    // A lesson may have taken the camera, and be about to begin. Without it, that waits.
    CameraManager->Lock(false);
    LeadToPlaces();
    // What was loaded before has its node by now; the events bring the changes from here on.
    GlobalEvent->ChoiceTaskLoaded.Register(this, &CustomizationModeMenu::handleChoiceTaskLoaded);
    GlobalEvent->ChoiceTaskUnloaded.Register(this, &CustomizationModeMenu::handleChoiceTaskUnloaded);
    GlobalEvent->ReloadEvent.Register(this, &CustomizationModeMenu::handleReload);
}
void CustomizationModeMenu::OnDestroyed() {
    GlobalEvent->ChoiceTaskLoaded.UnRegister(this, &CustomizationModeMenu::handleChoiceTaskLoaded);
    GlobalEvent->ChoiceTaskUnloaded.UnRegister(this, &CustomizationModeMenu::handleChoiceTaskUnloaded);
    GlobalEvent->ReloadEvent.UnRegister(this, &CustomizationModeMenu::handleReload);
}

void CustomizationModeMenu::createNodes() {
    for (auto& task : TaskStateManager::GetLoadedChoiceTasks()) handleChoiceTaskLoaded(task);
}
void CustomizationModeMenu::handleChoiceTaskLoaded(const Ref<ChoiceTask>& task) {
    // Both the first round and the later events pass through here, so the same condition holds for
    // both.
    if (task && TaskStateManager::GetState(task->TaskId) != TaskState::INCOMPLETE) createNode(task);
}
void CustomizationModeMenu::createNode(const Ref<ChoiceTask>& task) {
    if (!NodePrefab || task->DisableBuildMode) return;
    auto node = engine::Instantiate(NodePrefab, Nodes)->Find<CustomizationNode>();
    node->Init(this, task);
    // A node made while a choice is open stays inactive, with taps off, until SetVisible(true)
    // reaches it.
    if (_isVisible)
        node->SetVisible(true);
    else
        node->Object().SetActive(false);
    _nodes.push_back(node);
}
void CustomizationModeMenu::handleChoiceTaskUnloaded(const std::string& taskId) {
    // Compares with the node's own copy of the id, which does not depend on the task still being
    // there.
    auto node = std::ranges::find_if(_nodes, [&](auto& each) { return each && each->TaskId() == taskId; });
    if (node == _nodes.end()) return;
    // Nobody will choose a look for it any more.
    bool isAwaited = (*node)->Task() && (*node)->Task()->IsRechoosing();
    // Destroyed and taken off the list before SetVisible goes through it.
    engine::Destroy(&(*node)->Object());
    _nodes.erase(node);
    if (isAwaited) SetVisible(true);
}
void CustomizationModeMenu::destroyNodes() {
    // The list is emptied before the objects go, so createNodes can fill it afresh.
    for (auto& node : std::exchange(_nodes, {}))
        if (node) engine::Destroy(&node->Object());
}

void CustomizationModeMenu::LeadToPlaces() const {
    auto camera = CameraManager->GetCamera();
    // After the first words about it, it is on its way already.
    if (_nodes.empty() || !camera || CameraManager->IsTweening()) return;
    // 0.9 rather than 1: a node right at the rim does not count as seen.
    if (std::ranges::any_of(_nodes, [](auto& node) { return node->FromMiddle() < 0.9f; })) return;
    // The land behind a point, as the camera looks down.
    Vector3 ahead = camera->Object().Rotation() * Vector3(0, 0, 1);
    // Slides a point along the view until its height is 0. From (0, 10, 0) with ahead at (0, -0.5,
    // 0.87) it goes 20 steps, to (0, 0, 17.4). Camera and nodes are compared there, so that height
    // does not distort the distance.
    auto behind = [ahead](Vector3 point) { return point + ahead * (point.y / -ahead.y); };
    Vector3 aim = behind(camera->Object().Position());
    auto away = [&](auto& node) { return Distance(behind(node->Place()), aim); };
    // There is an element to take, as an empty list has returned above.
    auto nearest = *std::ranges::min_element(_nodes, {}, away);
    CameraManager->Follow({});
    CameraManager->MoveAbove(behind(nearest->Place()), CameraManager->GetCurrentZoomLevel(), 0.75f);
}

void CustomizationModeMenu::SetVisible(bool visible) {
    // Remembered for nodes that are created later.
    _isVisible = visible;
    for (auto& node : _nodes)
        if (node) node->SetVisible(visible);
    Grow(CloseButton, 1, visible);
}

// Both axes must be nearer than 84 before a node is moved, and then it goes the shorter way, left
// or down. With the button at (900, 700), a node at (850, 690) lacks 34 to the left and 74
// downwards, so it goes to (816, 690). One at (890, 640) lacks 74 and 24, and goes to (890, 616).
// A node right of the button goes down.
Vector2 CustomizationModeMenu::BesideClose(Vector2 place) const {
    constexpr float Apart = 84;
    auto around = Nodes ? Nodes->Find<engine::UIRect>() : nullptr;
    if (!around || !CloseButton) return place;
    auto corner = around->LocalRect();
    // Taking off the corner of the rect makes the lower left the origin, as it is for place.
    Vector2 close = Nodes->ToLocal(CloseButton->Position()).XY() - Vector2(corner.x, corner.y), way = place - close;
    float left = Apart - std::abs(way.x), down = Apart - std::abs(way.y);
    if (left <= 0 || down <= 0) return place;
    if (way.x < 0 && left < down) return {close.x - Apart, place.y};
    return {place.x, close.y - Apart};
}

void CustomizationModeMenu::randomizeChoices() {
    // An open widget holds a pick of its own, so nothing is changed beneath it.
    if (MenuManager->GetMenu(GameConst::Menu_CustomizationWidget)) return;
    // Goes over a copy, so the list may change while the tasks take their new looks.
    for (auto& node : std::vector(_nodes))
        if (node && node->Task()) node->Task()->RandomizeChoice();
    destroyNodes();
    createNodes();
}

void CustomizationModeMenu::handleReload() { MenuManager->PopMenu(&Object()); }

void CustomizationModeMenu::ClosePressed() {
    // A running tutorial keeps the mode open.
    if (Tutorials::IsPlayingTutorial()) return;
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    MenuManager->PopMenu(&Object(), 0.15f);
    auto& machine = GameManager->ActionFSM;
    machine->Chain(std::make_shared<ActionShowResourcesHUD>(true));
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::ALL));
    machine->PushChain();
}
