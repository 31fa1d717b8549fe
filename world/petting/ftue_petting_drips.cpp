/*
 * Runs one lesson at a time, whose state lies in one global that the static steps share with the
 * panel's component. PlayTutorial fills it and sends the camera off; after a delay ShowPanel locks
 * the buttons, starts the tutorial and moves the target to a layer that a second camera draws
 * above the interface. The panel hangs its canvas on that camera and keeps its button over the
 * target. Success, a press without result, an interruption and the panel's end all lead to
 * ReturnToNormalLayer, which undoes the steps.
 */
#include "world/petting/ftue_petting_drips.h"
#include "app/game/game_manager.h"
#include "app/player/player_tutorials.h"
#include "core/constants/layers.h"
#include "core/constants/menus.h"
#include "core/constants/tutorials.h"
#include "core/util/objects.h"
#include "engine/scene/frame.h"
#include "engine/ui/canvas.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/tutorials.h"
#include "ui/world_buttons.h"
#include "world/animals/animal_low_res.h"
#include "world/petting/petting_drip_controller.h"
#include "world/petting/petting_drip_location.h"
#include "world/petting/petting_drips_extensions.h"
#include "world/world_animal_animations.h"

static const Register<FTUEPettingDrips> registered("FTUEPettingDrips");

namespace {
// Holds what ReturnToNormalLayer needs to put everything back. An empty field stands for a step
// that wasn't reached, and is passed over there.
struct Lesson {
    Ref<PettingDripController> target;
    PettingDripsExtensions::LayerLinks foregroundList;
    Ref<engine::Camera> foregroundCamera;
    Ref<engine::Canvas> foregroundCanvas;

    // The hand at the play button, if it was there before.
    Ref<SceneObject> playHand;

    // From the camera's flight until everything is as it was.
    bool isRunning = false;
};
constinit Global<Lesson> lesson;

// Characters and places have a tutorial each, so completing one leaves the other to be shown.
const char* TutorialOf(const PettingDripController& drip) {
    return drip.type == PettingDripType::Characters ? GameConst::TUTORIAL_PettingDripsCharactersFTUE
                                                    : GameConst::TUTORIAL_PettingDripsLocationsFTUE;
}
bool IsShown(const char* tutorial) {
    auto tutorials = Tutorials::instance();
    return Tutorials::IsPlayingTutorial() && tutorials->CurrentlyPlaying->Name() == tutorial;
}
}

bool FTUEPettingDrips::CheckTutorialCompleted(const PettingDripController& controller) {
    return PlayerState::IsTutorialCompleted(TutorialOf(controller));
}
bool FTUEPettingDrips::IsRunning() { return lesson->isRunning; }

// ---------------------------------------------------------------------- Before the panel

void FTUEPettingDrips::PlayTutorial(const Ref<PettingDripController>& controller) {
    // A call during a lesson is ignored, or it would overwrite the references by which the first
    // one is undone.
    if (!controller || !Tutorials::instance() || lesson->isRunning || CheckTutorialCompleted(*controller)) return;
    bool isPlace = controller->type == PettingDripType::Locations;
    auto& object = controller->Object();
    bool hasTarget = isPlace ? bool(object.Find<PettingDripLocation>()) : bool(object.Find<WorldAnimalAnimations>());
    // Without a present at its end, it would have none.
    if (!hasTarget || !controller->CheckCooldown()) return;
    // TryReward otherwise refuses until this very tutorial is complete, and after that leaves it
    // to chance. Neither may stand between the first touch and its present.
    controller->overrideChance = true;
    *lesson = {.target = controller, .isRunning = true};
    // Needs the filled lesson: it stores the hidden hand there, and the end of the flight asks
    // whether the lesson still runs.
    CenterCamera(controller->Center(), isPlace);
    // A place takes two moves of 0.75 seconds, there and then above it, so its panel waits 1.5; an
    // animal takes only the first. No panel exists yet that could own the wait, so ShowPanel
    // itself checks whether the lesson has ended.
    engine::After(Nobody, isPlace ? 1.5f : 0.75f, &FTUEPettingDrips::ShowPanel);
}

void FTUEPettingDrips::CenterCamera(Vector3 position, bool zoom) {
    constexpr float seconds = 0.75f;
    Vector3 place = CameraManager->GetAimedCameraPosition({position.x, 0, position.z}, 0);
    CameraManager->MoveTo(place, CameraManager->GetCameraRotation(place.y), seconds, Nobody, [zoom] {
        // If the lesson has ended during the flight, the camera is the player's again and must not
        // be moved.
        if (zoom && lesson->isRunning) ElevateCamera();
    });
    CameraManager->Lock(true);
    auto hud = WorldButtons::instance();
    if (!hud) return;
    // One hand that points is enough.
    auto hand = hud->PlayButtonTutorialArrow;
    // Only a hand that was visible is remembered, so the end of the lesson doesn't show one that
    // was hidden before.
    if (!hand || !hand->Active()) return;
    hand->SetActive(false);
    lesson->playHand = hand;
}

void FTUEPettingDrips::ElevateCamera() {
    if (!lesson->target) return;
    Vector3 center = lesson->target->Center();
    CameraManager->MoveAbove({center.x, 0, center.z}, 1, 0.75f);
}

void FTUEPettingDrips::ShowPanel() {
    if (!lesson->isRunning) return;
    auto target = lesson->target;
    // A story may have begun meanwhile, or the player has pressed a button: they can be used until the dark comes. Whoever
    // has closed a menu again has the camera, too, and may look at something else.
    if (!target || GameManager->State() != GameState::WORLD || GameManager->HasAction() || MenuManager->HasModal() ||
        WorldButtons::IsLooksOpen() || !CameraManager->IsLocked())
        return ReturnToNormalLayer();
    // Locked from here on, so the return below has to go through ReturnToNormalLayer, which
    // unlocks them.
    if (auto hud = WorldButtons::instance()) hud->LockButtons(true);
    auto* tutorial = TutorialOf(*target);
    Tutorials::instance()->PlayTutorial(tutorial, false, true);
    // Asks whether the tutorial really plays: without its panel there would be no button to press,
    // and the locks would stay.
    if (!IsShown(tutorial)) return ReturnToNormalLayer();
    if (auto animal = target->Object().Find<WorldAnimalAnimations>()) animal->TapInteract(true);
    std::vector<Ref<SceneObject>> lit{&target->Object()};
    if (auto place = target->Object().Find<PettingDripLocation>()) {
        // Replaces the target's own object: of a place, only the listed things and the coin come
        // above the dark.
        lit = place->targetList;
        lit.push_back(place->Coin);
    }
    MoveToForeground(lit);
}

// ---------------------------------------------------------------------- Above the dark

void FTUEPettingDrips::CreateForegroundCamera() {
    auto world = CameraManager->GetCamera();
    if (!world) return;
    // A sibling of the world's camera with the same position, rotation and lens, so that what it
    // draws lies exactly where it was seen before.
    auto object = SceneObject::Make("PettingDripsCamera", world->Object().Parent());
    object->SetPosition(world->Object().Position());
    object->SetRotation(world->Object().Rotation());
    auto camera = object->Add<engine::Camera>();
    camera->Orthographic = world->Orthographic;
    camera->Size = world->Size;
    camera->FieldOfView = world->FieldOfView;
    camera->Near = world->Near;
    camera->Far = world->Far;
    // Clearing only the depth keeps the picture drawn so far, and lets the lit things appear in
    // front even where something in the world stands before them.
    camera->Clear = engine::CameraClear::Depth;
    camera->Mask = engine::MaskOf({GameConst::UL_PETTINGDRIPS});
    camera->Depth = engine::Camera::OverInterface;
    lesson->foregroundCamera = camera;
}

void FTUEPettingDrips::MoveToForeground(const std::vector<Ref<SceneObject>>& objects) {
    using namespace PettingDripsExtensions;
    CreateForegroundCamera();
    // The links pair each object with the layer it had, from which ReturnToNormalLayer restores
    // it.
    for (auto& object : objects)
        if (object) Merge(lesson->foregroundList, SetLayersRecursivelyAndLink(object, GameConst::UL_PETTINGDRIPS));
}

void FTUEPettingDrips::EndTutorial() {
    auto target = lesson->target;
    if (!lesson->isRunning || !target || CheckTutorialCompleted(*target)) return;
    // Must be marked before the return, which sends an animal on again only if its tutorial isn't
    // complete.
    PlayerState::TutorialCompleted(TutorialOf(*target), true, false);
    ReturnToNormalLayer();
}

void FTUEPettingDrips::ReturnToNormalLayer() {
    // Takes the state out and empties it first. A call that comes while the rest is undone, such
    // as from the panel's OnDestroyed, then finds nothing running and leaves.
    auto past = std::exchange(*lesson, {});
    if (!past.isRunning) return;
    CameraManager->Lock(false);
    if (auto hud = WorldButtons::instance()) hud->LockButtons(false);
    if (past.playHand) past.playHand->SetActive(true);
    if (past.foregroundCamera) engine::Destroy(&past.foregroundCamera->Object());
    if (past.foregroundCanvas) engine::Destroy(&past.foregroundCanvas->Object());
    for (auto& [object, layer] : past.foregroundList)
        if (object) object->SetLayer(layer);
    // Nobody has petted it, so nothing else will send it on.
    if (past.target && !CheckTutorialCompleted(*past.target))
        if (auto animal = past.target->Object().Find<AnimalLowRes>()) animal->RestartAnimation();
    auto tutorials = Tutorials::instance();
    // Asks for both names, as the target that would tell which one it was may be gone. A tutorial
    // that isn't one of these two is left playing.
    bool isOurs = IsShown(GameConst::TUTORIAL_PettingDripsCharactersFTUE) ||
                  IsShown(GameConst::TUTORIAL_PettingDripsLocationsFTUE);
    if (isOurs) tutorials->EndCurrentTutorial(false, false);
}

// ---------------------------------------------------------------------- The panel

void FTUEPettingDrips::Describe(Fields& fields) {
    ENGINE_FIELDS(ForegroundCanvasObject, Target, Offset);
    fields("TargetPressed", &FTUEPettingDrips::TargetPressed);
}

// Counts on the camera that ShowPanel makes after starting the tutorial. If there is none yet, the
// canvas stays as it is.
void FTUEPettingDrips::OnStart() {
    if (ForegroundCanvasObject) lesson->foregroundCanvas = ForegroundCanvasObject->Find<engine::Canvas>();
    AlignForegroundCanvas();
}

void FTUEPettingDrips::AlignForegroundCanvas() {
    auto canvas = lesson->foregroundCanvas;
    auto camera = lesson->foregroundCamera;
    if (!canvas || !camera) return;
    canvas->Object().SetParent(&camera->Object(), Keep::LocalValues);
    canvas->Mode = engine::CanvasMode::Camera;
    canvas->Viewer = camera;
    // The camera's mask has this layer alone, so the canvas would be invisible on its own.
    PettingDripsExtensions::SetLayerRecursively(&canvas->Object(), GameConst::UL_PETTINGDRIPS);
    canvas->Fit();
}

void FTUEPettingDrips::OnUpdate() {
    // What opens meanwhile, such as the present of another place, couldn't be reached below the dark. Only a message lies
    // above it.
    bool hasOther = GameManager->HasAction() && !MenuManager->GetMenu(GameConst::Menu_WarningPopup);
    if (lesson->isRunning && (!lesson->target || hasOther)) ReturnToNormalLayer();
    // A message that comes meanwhile would lie behind whoever is pointed at.
    if (auto& camera = lesson->foregroundCamera) camera->Object().SetActive(!MenuManager->HasModal());
}

void FTUEPettingDrips::OnLateUpdate() {
    auto& target = lesson->target;
    auto& camera = lesson->foregroundCamera;
    if (!target || !camera || !Target) return;
    auto place = target->Object().Find<PettingDripLocation>();
    // Offset is added only where there is no coin; the coin's position is taken as it is.
    Vector3 lit = place && place->Coin ? place->Coin->Position() : target->Object().Position() + Offset;
    Vector3 pixel = camera->WorldToScreen(lit);
    auto above = Target->ParentRect();
    // Goes from the world to a pixel, and from there to a point in the rectangle of the button's
    // parent. When there is no such point, the button stays where it was.
    if (auto point = above ? above->PointAt(pixel.XY(), camera) : std::nullopt) Target->SetPosition(*point);
}

void FTUEPettingDrips::OnDestroyed() {
    if (!engine::ShuttingDown()) ReturnToNormalLayer();
}

void FTUEPettingDrips::TargetPressed() {
    if (!lesson->target) return;
    // If this leads to EndTutorial, the lesson is empty afterwards and the return below does
    // nothing.
    lesson->target->Object().Send("PettingDrip");
    // Nothing came of it. The map is the player's again, and the tutorial comes another time.
    ReturnToNormalLayer();
}
