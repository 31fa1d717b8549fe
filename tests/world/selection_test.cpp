/*
 * Taps on zones that lie under fog and checks that the selection, the zone menu and the
 * ZoneSelection objects agree. The fixture brings up a world and shares its fogged tiles out to
 * two zones; the cases then go through world->UI and let frames run where the menu or the HUD
 * follows later.
 */
#include "core/constants/menus.h"
#include "engine/base/clock.h"
#include "engine/render/text/label.h"
#include "services/input_controller.h"
#include "tests/world/world_test.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "world/fog/boundary_mesh.h"
#include "world/zones/zone_info_popup.h"

namespace {

// The second ring of the land is still under fog. It has two zones.
class SelectionTest : public WorldTest {
protected:
    SelectionTest() {
        BeginWorld(3);
        MenuManager->Init();
        // The tile is added before its zone is chosen, so the size is odd for the first: fogged[0]
        // and fogged[2] are in zone 1 and fogged[1] is in zone 2.
        for (auto& tile : world->GetTiles())
            if (!tile->IsRevealed()) fogged.push_back(tile), tile->zone = fogged.size() % 2 ? 1 : 2;
    }
    static bool IsTold() { return bool(MenuManager->GetMenu(GameConst::Menu_ZoneInfoMenu)); }
    static std::size_t Lines() {
        engine::RunSeconds(1);
        return engine::FindObjects("ZoneSelection").size();
    }
    WorldTiles fogged;
};

TEST_F(SelectionTest, TheSecondTapOnAZoneClosesIt) {
    // A tap on the open zone closes it even when it hits another tile, as fogged[2] does after
    // fogged[0]. A tap on the other zone moves the selection over at once.
    struct {
        int tile;
        bool isSelected;
    } taps[] = {{0, false},
                {fogged[0]->index, true},
                {fogged[0]->index, false},
                {fogged[0]->index, true},
                {fogged[2]->index, false},
                {fogged[2]->index, true},
                {fogged[1]->index, true},
                {-1, false}};
    for (auto& [tile, isSelected] : taps) {
        SCOPED_TRACE(tile);
        world->UI.SelectTile(tile);
        EXPECT_EQ(world->UI.SelectedIndex, isSelected ? tile : -1);
        EXPECT_EQ(IsTold(), isSelected);
        EXPECT_EQ(Lines(), std::size_t(isSelected));
    }
}

TEST_F(SelectionTest, TheButtonsStayAwayWhenAnotherZoneIsPicked) {
    for (int tile : {fogged[0]->index, fogged[1]->index}) {
        world->UI.SelectTile(tile);
        engine::RunFrames(2);
        EXPECT_EQ(GameManager->HUDState(), HUDState::NONE);
    }
    world->UI.ClearSelection();
    engine::RunFrames(2);
    EXPECT_EQ(GameManager->HUDState(), HUDState::ALL);
}

TEST_F(SelectionTest, TheMenuMakesWayForTheMapAndForOthers) {
    auto select = [&] {
        world->UI.ClearSelection();
        world->UI.SelectTile(fogged[0]->index);
        engine::RunFrames(2);
        ASSERT_TRUE(IsTold());
    };
    select();
    EXPECT_NE(world->UI.CurrentZoneInfo->LockText->Text().find(std::to_string(fogged[0]->chapter - 1)),
              std::string::npos);
    MenuManager->PushMenu(GameConst::Menu_SettingsMenu);
    EXPECT_FALSE(IsTold());
    MenuManager->PopNow(GameConst::Menu_SettingsMenu);

    select();
    InputController::Now->Touching = true;
    // The way is summed with its sign, so these four moves come to 0 although they cover 0.24.
    // After them one frame makes 0.06 and leaves the menu open; the second makes 0.12 and closes
    // it.
    for (float way : {0.06f, -0.06f, 0.06f, -0.06f}) {
        InputController::Now->MoveDelta = {way, 0};
        engine::RunFrames(1);
    }
    EXPECT_TRUE(IsTold()) << "there and back";
    InputController::Now->MoveDelta = {0.06f, 0};
    engine::RunFrames(1);
    EXPECT_TRUE(IsTold());
    engine::RunFrames(1);
    EXPECT_FALSE(IsTold());
    InputController::Now->Touching = false;
    // Had the drag hidden only the menu and kept the selection, this tap would count as the second
    // one and close the zone.
    world->UI.SelectTile(fogged[0]->index);
    EXPECT_TRUE(IsTold()) << "one tap is enough";
}

} // namespace
