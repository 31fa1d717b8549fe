#include "animals/collection/collection_cards.h"
#include "app/config/animals/outfit_config.h"
#include "app/player/player_tutorials.h"
#include "app/store/inventory_cosmetics.h"
#include "hud/status_menu.h"
#include "tests/animals/care_test.h"
#include "ui/tutorials.h"

namespace {

class AlbumTest : public CareTest {
protected:
    static void OpenAlbum() {
        StatusMenu::instance()->CollectionPressed();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_CollectionsMenu); }, 5));
        ASSERT_TRUE(engine::RunUntil([] { return !TransitionManager::HasTransition(); }, 10));
    }
    static void PressCard(int index) {
        auto cards = engine::FindComponents<CollectionAnimalEntryController>();
        ASSERT_GT(cards.size(), std::size_t(index));
        cards[std::size_t(index)]->Pressed();
        engine::RunSeconds(1);
    }
};

// The lion's card turns over, he has a hat for the player, and wears it from then on.
TEST_F(AlbumTest, TheFirstVisitBringsAHat) {
    ReachWorld();
    PlayerState::UnlockAnimalCollection("Lion");
    OpenAlbum();
    Take("album_begins");
    auto close = MenuManager->GetMenu(GameConst::Menu_CollectionsMenu)->Child("Screen/Panel/Close");
    EXPECT_FALSE(close->Active());
    engine::RunSeconds(3);
    EXPECT_TRUE(close->Active());
    EXPECT_TRUE(PlayerState::GetBool("main.collection_animated.Lion"));
    Take("album_lion");
    PressCard(0);
    Take("page_begins");
    engine::RunSeconds(2);
    Press("RosterFTUE-3", "ContinueButton");
    engine::RunSeconds(2);
    Take("page_hat");
    auto hat = MenuManager->GetMenu(GameConst::Menu_AnimalProfileMenu)->FindAllBelow<engine::Button>();
    for (auto& button : hat)
        if (button->Object().Name().starts_with("AlbumOutfit") && button->Object().Active()) button->Press();
    engine::RunSeconds(2);
    ASSERT_TRUE(InventoryManager::GetCurrentOutfitData(1));
    EXPECT_EQ(InventoryManager::GetCurrentOutfitData(1)->ID, 32);
    Take("page");
    Press(GameConst::Menu_AnimalProfileMenu, "Close");
    engine::RunSeconds(1);
    Take("album");
    Press(GameConst::Menu_CollectionsMenu, "Close");
    EXPECT_TRUE(engine::RunUntil(IsOver, 10));
    Take("album_over");
}
}
