/*
 * Turns a tap on the map into a selected tile, moves the camera above its zone and opens the zone
 * menu. UpdateTileSelection filters the tap and finds the tile on the ground, then SelectTile
 * replaces the old selection. The selected index and the popup reference belong together and are
 * reset together by ClearSelection.
 */
#include "world/zones/world_ui.h"
#include "app/config/game_config.h"
#include "app/game/world_touch.h"
#include "core/constants/menus.h"
#include "services/input_controller.h"
#include "services/service_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/world_buttons.h"
#include "world/story_util.h"
#include "world/world_manager.h"
#include "world/zones/zone_info_popup.h"

// ---------------------------------------------------------------------- The selection

TilePtr WorldUI::GetSelectedTile() const { return Manager->GetTile(SelectedIndex); }

void WorldUI::ClearSelection() {
    MenuManager->PopNow(GameConst::Menu_ZoneInfoMenu);
    CurrentZoneInfo = nullptr;
    SelectedIndex = -1;
}

void WorldUI::SelectTile(int tileIndex) {
    // Must be read before ClearSelection, which resets the index it depends on.
    auto before = GetSelectedTile();
    auto tile = Manager->GetTile(tileIndex);
    // Once the menu has made way for the map, a tap opens it again.
    bool isSecondTap = CurrentZoneInfo && before && tile && before->zone == tile->zone;
    ClearSelection();
    // Nobody can say when the fog over a chapter lifts that isn't released.
    bool canOpen = tile && tile->zone != 0 && tile->chapter <= GameConfig::MaxChapter();
    if (!canOpen || tile->IsRevealed() || isSecondTap) return;
    SelectedIndex = tileIndex;
    Vector3 centre = Manager->GetZoneCenter(tile);
    centre.y = 0;
    CameraManager->MoveAbove(centre, 1, 0.75f);
    auto menu = MenuManager->PushMenu(GameConst::Menu_ZoneInfoMenu, true);
    CurrentZoneInfo = menu ? menu->Find<ZoneInfoPopup>() : nullptr;
    if (CurrentZoneInfo) CurrentZoneInfo->Init(Manager, tile);
}

void WorldUI::UpdateTileSelection() {
    auto& input = *InputController::Now;
    Vector2 pixel = input.TapPixel();
    // Remembered from the start of the touch, so a touch that began on a button selects nothing
    // when it ends on the map. The place where it ends is checked below as well.
    if (input.TapDown) _hasUI = InputController::HasUI(pixel);
    if (!input.TapUp || !input.IsTap() || _hasUI || !ServiceManager::WorldTouch().IsInteractive() ||
        StoryUtil::GetCurrentChapterNum() <= 2 || WorldButtons::IsLooksOpen() || InputController::HasUI(pixel))
        return;
    auto camera = CameraManager->GetCamera();
    if (!camera) return;
    auto ray = camera->ScreenToRay(pixel);
    // A ray that is level or points upwards never meets the ground, and a level one would divide
    // by zero below.
    if (ray.direction.y >= 0) return;
    // The ground is the plane at height 0. From height 20 with a downward direction of -0.5 the
    // distance is 40, since 20 - 0.5 * 40 = 0.
    auto tile = GetNearestTile(ray.At(-ray.origin.y / ray.direction.y));
    // A tap beyond all land passes -1, the index for no selection.
    SelectTile(tile ? tile->index : -1);
}

// ---------------------------------------------------------------------- Tiles

WorldTiles WorldUI::GetSelectableTiles() const {
    WorldTiles selectable;
    for (auto& tile : Manager->State.GetTiles())
        if (CanSelectTile(*tile)) selectable.push_back(tile);
    return selectable;
}

TilePtr WorldUI::GetNearestTile(Vector3 place) const {
    TilePtr nearest;
    float least = std::numeric_limits<float>::max();
    for (auto& tile : Manager->State.GetTiles()) {
        auto middle = tile->position();
        float distance = engine::Distance(Vector2(middle.x, middle.z), Vector2(place.x, place.z));
        // Height is ignored, and a place outside a tile's own size doesn't match it however near
        // it is.
        if (distance >= tile->size || distance >= least) continue;
        nearest = tile;
        least = distance;
    }
    return nearest;
}

Ref<SceneObject> WorldUI::getZoneLocator(const WorldTile& tile) const {
    auto* zone = Manager->State.DataSet().GroupedZoneOf(tile);
    return zone ? engine::FindObject(zone->name + "_MarkerLoc") : nullptr;
}
