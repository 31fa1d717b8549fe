/*
 * Shows the locked zone's text and outline while hiding the rest of the interface. Init must
 * follow creation, as it supplies the manager and the tile, hides the HUD and announces the
 * chapter to listeners. A drag or the push of another menu closes it, and OnDestroyed then
 * releases the outline and brings the HUD back.
 */
#include "world/zones/zone_info_popup.h"
#include "app/config/world/story_graph.h"
#include "app/game/game_manager.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/ui/canvas.h"
#include "services/input_controller.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/text_fixer.h"
#include "world/fog/boundary_mesh.h"
#include "world/story_util.h"
#include "world/world_manager.h"

static const Register<ZoneSpline> spline("ZoneSpline");
static const Register<ZoneInfoPopup> popup("ZoneInfoPopup");

void ZoneSpline::Describe(Fields& fields) { ENGINE_FIELDS(Line); }

// Holds the popup created last, which OnDestroyed compares with itself to learn whether it has
// been replaced.
static constinit Global<Ref<ZoneInfoPopup>> latest;
Ref<ZoneInfoPopup> ZoneInfoPopup::instance() { return *latest; }
void ZoneInfoPopup::OnCreated() { *latest = this; }

void ZoneInfoPopup::Describe(Fields& fields) {
    ENGINE_FIELDS(UICanvas, LockText);
    fields("MoveCamera", &ZoneInfoPopup::MoveCamera);
    fields("ClearEffects", &ZoneInfoPopup::ClearEffects);
}

void ZoneInfoPopup::Init(const Ref<WorldManager>& manager, const TilePtr& tile) {
    _worldManager = manager;
    _tile = tile;
    GameManager->SetHUDState(HUDState::NONE);
    ResourcesHUD::ShowAll(false);
    if (UICanvas) UICanvas->Viewer = CameraManager->GetUICamera();
    // The text names the chapter before this one: a tile of chapter 5 gives 4.
    FixedText(LockText, Localizer::Key("zone_locked_desc", {std::to_string(tile->chapter - 1)}));
    auto* chapter = StoryUtil::GetChapterNode(tile->chapter);
    auto around = chapter && !chapter->ZoneSpline.empty() ? engine::FindObject(chapter->ZoneSpline) : nullptr;
    auto line = around ? around->Find<ZoneSpline>() : nullptr;
    // The spline is optional. Without a chapter node, a name or an object that has one, null is
    // passed instead.
    _boundaryMesh = manager->Render.CreateZoneSelection(tile->index, line ? &line->Line : nullptr);
    GlobalEvent->ChapterPressedEvent.Invoke(tile->chapter);
    MenuManager->MenuPushedEvent.Register(this, &ZoneInfoPopup::OnMenuPushed);
}

void ZoneInfoPopup::OnMenuPushed(const std::string& menuName) {
    // Its own menu's name is let through, or the popup would close itself when that push is
    // announced.
    if (menuName != GameConst::Menu_ZoneInfoMenu) Close();
}
void ZoneInfoPopup::Close() { MenuManager->PopNow(GameConst::Menu_ZoneInfoMenu); }

void ZoneInfoPopup::OnUpdate() {
    constexpr float dragged = 0.1f;
    if (!InputController::Now->Touching) return;
    // Movements add up as vectors, so a drag there and back cancels out. Steps of 0.06 and 0.05 in
    // one direction make 0.11 and close the popup.
    _cameraMoveAmount += InputController::Now->MoveDelta;
    if (engine::Length(_cameraMoveAmount) < dragged) return;
    // Starts afresh, so that Close isn't called again in the next frame of the same drag.
    _cameraMoveAmount = {};
    Close();
}

void ZoneInfoPopup::MoveCamera() {
    // The manager is unset until Init has run.
    if (!_worldManager) return;
    Vector3 centre = _worldManager->GetZoneCenter(_tile);
    centre.y = 0;
    Vector3 position = CameraManager->GetAimedCameraPosition(centre, 0);
    CameraManager->MoveTo(position, CameraManager->GetCameraRotation(position.y), 0.75f);
}
void ZoneInfoPopup::ClearEffects() {
    if (_worldManager) _worldManager->Render.ClearEffects();
}

void ZoneInfoPopup::OnDestroyed() {
    MenuManager->MenuPushedEvent.UnRegister(this, &ZoneInfoPopup::OnMenuPushed);
    if (_boundaryMesh) _boundaryMesh->Close();
    // Another zone may have been picked in the same moment.
    if (*latest != this) return;
    // Undoes what Init hid. A newer popup still needs it hidden, hence the check above.
    GameManager->SetHUDState(HUDState::ALL);
    ResourcesHUD::ShowAll(true);
}
