/*
 * Plays through the album of animals and its pages as a player would, and checks what is saved,
 * shown and worn afterwards. A test begins either with ReachWorld, for a player to whom the album
 * is new, or with OpenKnownAlbum, which completes its tutorials and hands out animals and outfits
 * first. RunSeconds and RunUntil let the game go on between the presses, so the length of a wait
 * is often part of what is tested. Outfits go by ID: 32 is the straw hat, 33 the pyjamas, 35 the
 * wool hat. The last test builds single parts of other screens by hand.
 */
#include "animals/animal_base.h"
#include "animals/care/care_widgets.h"
#include "animals/collection/animal_profile_menu_controller.h"
#include "animals/collection/animal_profile_parts.h"
#include "animals/collection/collection_cards.h"
#include "animals/collection/collection_menu_controller.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/player/player_tutorials.h"
#include "app/player/state_key.h"
#include "app/player/story_progress.h"
#include "app/store/inventory_cosmetics.h"
#include "core/constants/state_keys.h"
#include "core/text/script_localization.h"
#include "core/util/objects.h"
#include "engine/audio/audio.h"
#include "engine/base/work.h"
#include "engine/render/particles.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "gs/data/data.h"
#include "hud/status_menu.h"
#include "story/story_script_manager.h"
#include "tests/animals/care_test.h"
#include "ui/resources_hud.h"
#include "ui/tutorials.h"

namespace {

class AlbumTest : public CareTest {
protected:
    static void OpenAlbum() {
        StatusMenu::instance()->CollectionPressed();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_CollectionsMenu); }, 5));
        ASSERT_TRUE(engine::RunUntil([] { return !TransitionManager::HasTransition(); }, 10));
    }
    static void Tap(float x, float y) {
        Touch(x, y);
        Release();
    }
    static void PressCard(int index) {
        auto cards = engine::FindComponents<CollectionAnimalEntryController>();
        // The index is a place in the list as it stands at the moment, and whoever joins can shift
        // it: the zebra is card 1 in EachAnimalComesOnceAndItsCardIsTurnedOnce, but card 2 once
        // the golden lion stands beside the lion.
        ASSERT_GT(cards.size(), std::size_t(index));
        cards[std::size_t(index)]->Pressed();
        engine::RunSeconds(1);
    }

    // The album of a player who knows it, and has met all who live in the world.
    void OpenKnownAlbum(int chapter = 1) {
        Launch();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        // The chapter is set in the main menu, before the world is entered, and tutorials and
        // animals before the album opens. So the album finds everything in place and has no first
        // lesson to give.
        StoryUtil::SetPlayerChapter(chapter);
        EnterWorld();
        for (auto* tutorial :
             {GameConst::TUTORIAL_RosterFTUE_2, GameConst::TUTORIAL_RosterFTUE_3, GameConst::TUTORIAL_RosterFTUE_4})
            PlayerState::TutorialCompleted(tutorial, true, false);
        for (auto* animal : {"Lion", "Zebra", "GirlParakeet"}) PlayerState::UnlockAnimalCollection(animal);
        for (int outfit : {32, 33, 35}) InventoryManager::UnlockOutfit(outfit);
        OpenAlbum();
        engine::RunSeconds(2);
    }
    // This hands out the list in the config itself, so a test that writes to it changes what the
    // pages offer. The name must be one in AnimalList, since what the search finds is used at
    // once.
    static std::vector<int>& OutfitsOf(const std::string& animal) {
        return std::ranges::find(AnimalConfig::instance()->AnimalList, animal, &AnimalData::Name)->Outfits;
    }
    static void Wear(int outfit) {
        for (auto& entry : engine::FindComponents<AnimalProfileOutfitSelect>())
            if (entry->GetOutfitdata() && entry->GetOutfitdata()->ID == outfit) return entry->Pressed();
        FAIL() << "the page has no outfit " << outfit;
    }
    // Who stands behind the page, with what it wears.
    static std::string Standing() {
        // A second gives clothes time to arrive. The names are joined as they come: a lion in a
        // straw hat gives "pfLion pfStrawHat(Clone)", while pyjamas are a figure of their own and
        // give "pfLionPyjamas". Two figures shown at once would run together and match no expected
        // text.
        engine::RunSeconds(1);
        std::string found;
        for (auto& figure : Figures(Hidden::Skip)) {
            found += figure->Name();
            for (auto& hat : CGUtil::FindChildRecursive(figure, "hat_locator")->Children()) found += " " + hat->Name();
        }
        return found;
    }
    // Hidden::Include also finds figures that were made and then put away, so it tells how many
    // there are in all. Hidden::Skip leaves those on show.
    static std::vector<Ref<SceneObject>> Figures(Hidden hidden) {
        std::vector<Ref<SceneObject>> found;
        for (auto& played : engine::FindComponents<InteractAnimalAnimations>(hidden))
            found.emplace_back(played->Animal()->Object());
        return found;
    }
};

// Nobody presents them. Who comes later is presented.
TEST_F(AlbumTest, WhomThePlayerKnowsIsInTheNewAlbum) {
    ReachWorld();
    PlayerState::UnlockAnimal("Zebra");
    // The step roster_ftue is passed over unless this tutorial is completed.
    // NobodyIsSentThereBeforeThereIsAWay runs it without.
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_WashFTUE_2, true, false);
    StoryScriptManager::PlayStory("album", false, "roster_ftue\nshow_hud true\n");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::TUTORIAL_RosterButton_1); }, 10));
    OpenAlbum();
    auto isRevealed = [](const std::string& animal) {
        return PlayerState::GetBool("main.collection_animated." + animal);
    };
    // Lion and zebra are known before the album is first opened, so both have to count as revealed
    // without a press on their cards. The parakeet isn't known, which shows that not simply
    // everyone is marked.
    EXPECT_TRUE(engine::RunUntil([&] { return isRevealed("Lion") && isRevealed("Zebra"); }, 10));
    EXPECT_FALSE(isRevealed("GirlParakeet"));
    Take("album_new");
}

// The lion's card turns over, he has a hat for the player, and wears it from then on.
TEST_F(AlbumTest, TheFirstVisitBringsAHat) {
    ReachWorld();
    PlayerState::UnlockAnimalCollection("Lion");
    OpenAlbum();
    Take("album_begins");
    auto close = MenuManager->GetMenu(GameConst::Menu_CollectionsMenu)->Child("Screen/Panel/Close");
    // While the lion's card has still to turn over there is no way out. The button must be there
    // once it has turned.
    EXPECT_FALSE(close->Active());
    engine::RunSeconds(3);
    EXPECT_TRUE(close->Active());
    EXPECT_TRUE(PlayerState::GetBool("main.collection_animated.Lion"));
    Take("album_lion");
    // With a finger: the tutorials let through only what they point at.
    Tap(190, 490);
    ASSERT_TRUE(IsOpen(GameConst::Menu_AnimalProfileMenu));
    Take("page_begins");
    engine::RunSeconds(2);
    Press("RosterFTUE-3", "ContinueButton");
    engine::RunSeconds(2);
    Take("page_hat");
    // The two taps are 0.2 seconds apart, like those of an impatient finger. The second must not
    // undo the first.
    for (int tap = 0; tap < 2; tap++) {
        Tap(752, 262);
        engine::RunSeconds(0.2f);
    }
    engine::RunSeconds(2);
    ASSERT_TRUE(InventoryManager::GetCurrentOutfitData(1)) << "a double tap takes it off again";
    EXPECT_EQ(InventoryManager::GetCurrentOutfitData(1)->ID, 32);
    Take("page");
    Press(GameConst::Menu_AnimalProfileMenu, "Close");
    engine::RunSeconds(1);
    Take("album");
    Press(GameConst::Menu_CollectionsMenu, "Close");
    EXPECT_TRUE(engine::RunUntil(IsOver, 10));
    Take("album_over");
    Tutorials::instance()->PlayTutorial(GameConst::TUTORIAL_PlayButton_2, false, false);
    engine::RunSeconds(2);
    Take("album_lesson");
    // He stands beside the board from then on.
    PlayerState::SetMaxLevelCompleted(15);
    Press(GameConst::Menu_StatusBanner, "Play");
    engine::RunSeconds(2);
    Take("album_pregame");
    Press(GameConst::Menu_PregameMenu, "Play");
    ASSERT_TRUE(Reach(GameState::BOARD));
    engine::RunSeconds(4);
    Take("album_level");
}

// He lives in the vale since the end of chapter 1, also for those who had finished it before he had a page.
TEST_F(AlbumTest, WhoCameThroughTheGateHasAPage) {
    OpenKnownAlbum(2);
    // OpenKnownAlbum unlocks the lion, the zebra and the parakeet by hand, but not the tortoise,
    // so card 3 has to come from the chapter.
    PressCard(3);
    EXPECT_EQ(Standing(), "pfTortoiseFriend");
    Take("page_tortoise");
}

// Whoever likes the golden lion best plays with him in place of the lion, and must find both again.
TEST_F(AlbumTest, EachPageOffersAFavourite) {
    OpenKnownAlbum();
    Press(GameConst::Menu_CollectionsMenu, "Close");
    ASSERT_TRUE(engine::RunUntil(IsOver, 10));
    PlayerState::UnlockAnimal("LionGold");
    PlayerState::SetFavoriteAnimal("LionGold");
    OpenAlbum();
    engine::RunSeconds(3);
    Take("album_gold");
    auto choose = [](int card) {
        PressCard(card);
        Press(GameConst::Menu_AnimalProfileMenu, "Favourite");
        if (card == 2) Take("page_favourite");
        Press(GameConst::Menu_AnimalProfileMenu, "Close");
        engine::RunSeconds(1);
        auto cards = engine::FindComponents<CollectionAnimalEntryController>();
        // Looking at each card, and not just at the chosen one, shows that the mark has moved and
        // wasn't merely added.
        for (int i = 0; i < int(cards.size()); i++)
            EXPECT_EQ(cards[std::size_t(i)]->FavoriteMark->Active(), i == card) << i;
        return PlayerState::GetFavoriteAnimal();
    };
    // The golden lion is the favourite at the start, so the first choice already changes
    // something, and the last one proves that he can be chosen again.
    EXPECT_EQ(choose(0), "Lion");
    EXPECT_EQ(choose(2), "Zebra");
    EXPECT_EQ(choose(1), "LionGold");
}

// Heads of those who haven't joined, and names that fit, also when all are there.
TEST_F(AlbumTest, GrowsWithTheStory) {
    OpenKnownAlbum();
    struct {
        const char* name;
        int chapter;
    } albums[] = {{"lion", 0}, {"half", 4}, {"all", 7}};
    auto& animals = AnimalConfig::instance()->AnimalList;
    for (auto& [name, chapter] : albums)
        for (std::string language : {"English", "German"}) {
            Press(GameConst::Menu_CollectionsMenu, "Close");
            ASSERT_TRUE(engine::RunUntil(IsOver, 10));
            ASSERT_TRUE(ScriptLocalization::SetCurrentLanguage(language));
            GameConfig::instance().MaxReleaseChapter = 7;
            StoryUtil::SetPlayerChapter(std::max(chapter, 1));
            for (auto& animal : animals) {
                // An animal with UnlockChapter 0 stays away from all three albums, unless it is
                // the lion. At chapter 4 an animal with UnlockChapter 3 is there and one with 5
                // isn't; at chapter 0 the lion is alone.
                bool isThere =
                    animal.Name == AnimalConfig::LION || (animal.UnlockChapter && animal.UnlockChapter <= chapter);
                // Writing false matters as much as true: it takes out those that OpenKnownAlbum or
                // the round before put in. With both keys alike, no animal is in the album with
                // its card still to be turned.
                for (auto* key : {GameConst::PLAYER_ANIMALS_VIEWABLE_IN_COLLECTION,
                                  GameConst::PLAYER_ANIMALS_ANIMATED_IN_COLLECTION})
                    PlayerState::SetValue(StateKey(key, animal.Name), isThere);
            }
            OpenAlbum();
            engine::RunSeconds(3);
            Take("album_" + std::string(name) + "_" + language);
        }
}

// All that he throws is one heap, which has one picture.
TEST_F(AlbumTest, TheRamsPageShowsHisSnowballs) {
    OpenKnownAlbum();
    auto* ram = AnimalConfig::Find(AnimalConfig::RAM);
    // The last card is given the ram, whoever it belonged to, so he needn't have joined for his
    // page to open.
    auto card = engine::FindComponents<CollectionAnimalEntryController>().back();
    card->Init(ram, true);
    engine::RunSeconds(2);
    card->Pressed();
    engine::RunSeconds(1);
    auto page = MenuManager->GetMenu(GameConst::Menu_AnimalProfileMenu)->Find<AnimalProfileMenuController>();
    EXPECT_EQ(page->PowerIconReward->GetPicture(), ram->AdditiveRoarburst->IconOverride);
    EXPECT_FALSE(page->PowerIcon2Reward->Object().Active());
}

// He presses the lion's card before it has turned over, and the hat before it is offered.
TEST_F(AlbumTest, WhoCantWaitCanLeaveAllTheSame) {
    ReachWorld();
    PlayerState::UnlockAnimalCollection("Lion");
    OpenAlbum();
    auto close = MenuManager->GetMenu(GameConst::Menu_CollectionsMenu)->Child("Screen/Panel/Close");
    Tap(190, 490);
    ASSERT_TRUE(IsOpen(GameConst::Menu_AnimalProfileMenu));
    engine::RunSeconds(1);
    ASSERT_TRUE(IsOpen("RosterFTUE-3"));
    // Unlike in TheFirstVisitBringsAHat, ContinueButton wasn't pressed, so the lesson is still at
    // its first panel when the hat is touched. The hat must be put on all the same, and page and
    // album must let the player go.
    Tap(752, 262);
    engine::RunSeconds(1);
    EXPECT_TRUE(InventoryManager::GetCurrentOutfitData(1));
    Press(GameConst::Menu_AnimalProfileMenu, "Close");
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen(GameConst::Menu_AnimalProfileMenu));
    EXPECT_TRUE(close->Active());
}

// He presses another card just before the lion's turns over. On a slow phone the list still shows by then.
TEST_F(AlbumTest, WhoPressesAnotherCardFirstCanLeave) {
    ReachWorld();
    for (auto* animal : {"Lion", "Zebra"}) PlayerState::UnlockAnimalCollection(animal);
    OpenAlbum();
    engine::RunSeconds(0.7f);
    engine::Screen->SetShown(true);
    *engine::WorkLag = 60;
    for (auto& card : engine::FindComponents<CollectionAnimalEntryController>())
        if (card->IsAboutToReveal("Zebra")) card->Pressed();
    engine::RunSeconds(2);
    EXPECT_TRUE(IsOpen("RosterFTUE-3")) << "nothing else gives the page its button to close";
}

// The state of another device comes while the hat is offered.
TEST_F(AlbumTest, TheFirstHatIsThePlayersWhateverComesMeanwhile) {
    ReachWorld();
    PlayerState::UnlockAnimalCollection("Lion");
    // The copy is made after the lion is unlocked but before the album gives anything. So the
    // state that arrives at ReceiveState knows the lion, but no hat.
    auto other = gs::data::Data::Clone(client->State());
    OpenAlbum();
    PressCard(0);
    Press("RosterFTUE-3", "ContinueButton");
    engine::RunSeconds(1);
    client->ReceiveState(other);
    Wear(32);
    engine::RunSeconds(1);
    InventoryManager::ValidateOutfits();
    EXPECT_TRUE(InventoryManager::GetCurrentOutfitData(1)) << "nobody would offer it again";
}

// The same while a story presents a friend, who would have no page in any chapter.
TEST_F(AlbumTest, WhoWasPresentedHasAPageWhateverComesMeanwhile) {
    ReachWorld();
    // Taken before the story runs, this state knows nothing of Trickster. It arrives while the
    // unlock menu is open, so the friend must be in the collection after Close, whatever was saved
    // when the menu opened.
    auto other = gs::data::Data::Clone(client->State());
    StoryScriptManager::PlayStory("friend", false, "save_animal Trickster\n");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_AnimalUnlockMenu); }, 10));
    client->ReceiveState(other);
    engine::FindComponent<AnimalUnlockMenu>()->Close();
    EXPECT_TRUE(PlayerState::IsAnimalUnlockedForCollection("Trickster"));
}

// What follows opens on a free screen.
TEST_F(AlbumTest, AStoryThatLeadsThereGoesOnAfterwards) {
    ReachWorld();
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_WashFTUE_2, true, false);
    StoryScriptManager::PlayStory("album", false, "roster_ftue\nopen_tasks");
    // Just before, the player still asks what the leaves are for.
    ASSERT_TRUE(engine::RunUntil([] { return GameManager->HUDState() == HUDState::ALL; }, 5));
    // This is late enough for the HUD to be there and early enough that the panel for the album
    // button hasn't come. The popup opened by LeavesPressed must then hold that panel back for the
    // whole 3 seconds.
    engine::RunSeconds(0.5f);
    StatusMenu::instance()->ResourcesHUD->LeavesPressed();
    engine::RunSeconds(3);
    EXPECT_FALSE(IsOpen(GameConst::TUTORIAL_RosterButton_1));
    Press(GameConst::Menu_GameLoopPopup, "Close");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::TUTORIAL_RosterButton_1); }, 10));
    engine::RunSeconds(1);
    StatusMenu::instance()->CollectionPressed();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_CollectionsMenu); }, 5));
    engine::RunSeconds(3);
    Press(GameConst::Menu_CollectionsMenu, "Close");
    // This menu belongs to open_tasks, the line after roster_ftue. It has to wait until the album
    // has been visited and closed.
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_AdventureMenu); }, 10));
    engine::RunSeconds(2);
    EXPECT_FALSE(TransitionManager::HasTransition());
}

// The script is that of AStoryThatLeadsThereGoesOnAfterwards, but the wash tutorial isn't
// completed. The story must go straight on to the tasks, and the lesson it passed over must not
// count as completed.
TEST_F(AlbumTest, NobodyIsSentThereBeforeThereIsAWay) {
    ReachWorld();
    StoryScriptManager::PlayStory("album", false, "roster_ftue\nopen_tasks");
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_AdventureMenu); }, 10));
    EXPECT_FALSE(PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_RosterButton_1));
}

TEST_F(AlbumTest, WhoLeavesAsNewClothesComeIsWavedGoodbye) {
    OpenKnownAlbum();
    PressCard(0);
    Wear(33);
    // The pyjamas are still loading here, so there is no view yet. The wait below ends as soon as
    // the new figure has one, and both menus are then closed at once, in the middle of its
    // arrival.
    ASSERT_FALSE(AnimalInteractManager::Now->InteractView);
    ASSERT_TRUE(engine::RunUntil([] { return bool(AnimalInteractManager::Now->InteractView); }, 5));
    for (auto* menu : {GameConst::Menu_AnimalProfileMenu, GameConst::Menu_CollectionsMenu}) Press(menu, "Close");
    EXPECT_TRUE(engine::RunUntil(IsOver, 8)) << "without a tap";
}

TEST_F(AlbumTest, TheLastChoiceIsWorn) {
    OpenKnownAlbum();
    PressCard(0);
    EXPECT_EQ(Standing(), "pfLion");
    constexpr int hat = 32, pyjamas = 33, woolHat = 35;
    // He is there at once, his pyjamas have still to be loaded.
    Wear(pyjamas);
    // The hat is chosen while the pyjamas are still loading. When they arrive they must not push
    // out the lion in his hat, though they come last.
    Wear(hat);
    EXPECT_EQ(Standing(), "pfLion pfStrawHat(Clone)");
    Wear(pyjamas);
    EXPECT_EQ(Standing(), "pfLionPyjamas");
    Wear(woolHat);
    EXPECT_EQ(Standing(), "pfLion pfWoolHat(Clone)");
    // Four choices have made two figures, the lion and the lion in pyjamas. Both are kept and
    // shown in turn, and the hats are hung on the first.
    EXPECT_EQ(Figures(Hidden::Include).size(), 2u);
    // Whoever comes back neither glows nor sings.
    for (auto& part : Figures(Hidden::Skip).at(0)->FindAllBelow<engine::Emitter>())
        EXPECT_FALSE(part->Playing()) << part->Object().Parent()->Name();
}

TEST_F(AlbumTest, ATapPokesAndAHoldStrokes) {
    OpenKnownAlbum();
    PressCard(0);
    ASSERT_TRUE(engine::RunUntil(IsIdle, 5));
    auto plays = [] { return AnimalInteractManager::Now->InteractView->Object().Find<engine::Animator>()->State(); };
    // Recording has to be on before the tap, as the voice is counted in Played further down: one
    // poke, one voice.
    engine::Audio->Recording = true;
    Tap(340, 320);
    EXPECT_EQ(plays(), "INT_Poke_01");
    ASSERT_TRUE(engine::RunUntil(IsIdle, 5));
    EXPECT_EQ(std::ranges::count(engine::Audio->Played, "Sounds/Voices/Lion", &engine::PlayedSound::path), 1);
    Touch(340, 320);
    engine::RunSeconds(1);
    EXPECT_EQ(plays(), "INT_Pet_Loop_01");
    auto hearts = engine::FindObject("HeartStream(Clone)");
    ASSERT_TRUE(hearts);
    EXPECT_FALSE(hearts->FindBelow<engine::Emitter>()->Particles().empty());
    // Hearts behind the camera would have particles too, but nobody would see them. A z above 0
    // rules that out.
    EXPECT_GT(AnimalInteractUtil::SceneCamera()->WorldToScreen(hearts->Position()).z, 0) << "before the camera";
    Release();
    EXPECT_EQ(plays(), "INT_Pet_End_01");
}

// It still stands there when the list or a question lies over it.
TEST_F(AlbumTest, FingersReachTheAnimalOnlyThroughItsPage) {
    OpenKnownAlbum();
    // The zebra, animal 2, gets the straw hat, so that choosing it for the lion raises a question,
    // which then lies over the page.
    InventoryManager::EquipOutfit(2, 32, true);
    engine::RunSeconds(1);
    PressCard(0);
    ASSERT_TRUE(engine::RunUntil(IsIdle, 5));
    auto strokes = [] {
        Touch(340, 320);
        engine::RunSeconds(0.5f);
        bool isStroked = !IsIdle();
        // The finger is drawn away before it is lifted, so that the release doesn't fall on the
        // place it touched.
        Put(340, 20);
        Release();
        return isStroked;
    };
    Wear(32);
    engine::RunSeconds(1);
    EXPECT_FALSE(strokes());
    Press(GameConst::Menu_WarningPopup, "Decline");
    engine::RunSeconds(1);
    Press(GameConst::Menu_AnimalProfileMenu, "Close");
    engine::RunSeconds(1);
    EXPECT_FALSE(strokes());
}

TEST_F(AlbumTest, EachAnimalComesOnceAndItsCardIsTurnedOnce) {
    OpenKnownAlbum();
    // Counts the cards whose effect is on at this moment. On the first opening it must reach 3,
    // for the lion, the zebra and the parakeet. On the second it must be 0, as they have had their
    // turn.
    auto turning = [] {
        return std::ranges::count_if(engine::FindComponents<CollectionAnimalEntryController>(),
                                     [](auto& card) { return card->UnlockEffect && card->UnlockEffect->Active(); });
    };
    EXPECT_TRUE(engine::RunUntil([&] { return turning() == 3; }, 10));
    for (auto [card, figure] : {std::pair(1, "pfZebra"), {0, "pfLion"}, {1, "pfZebra"}}) {
        PressCard(card);
        EXPECT_EQ(Standing(), figure);
        Press(GameConst::Menu_AnimalProfileMenu, "Close");
        engine::RunSeconds(1);
    }
    // Three visits, two figures: the zebra of the first visit is shown again on the third and not
    // made anew.
    EXPECT_EQ(Figures(Hidden::Include).size(), 2u);
    Press(GameConst::Menu_CollectionsMenu, "Close");
    ASSERT_TRUE(engine::RunUntil(IsOver, 10));
    OpenAlbum();
    engine::RunSeconds(2);
    EXPECT_EQ(turning(), 0);
}

// The last friends stand at the end of the album. Somebody looks at another page before the new card has turned over.
TEST_F(AlbumTest, ANewFriendsCardTurnsOverInView) {
    OpenKnownAlbum(7);
    Press(GameConst::Menu_CollectionsMenu, "Close");
    ASSERT_TRUE(engine::RunUntil(IsOver, 10));
    // Unlocking between two openings leaves Trickster's card to be turned on the second. The
    // search below must find a card, as its result is read at once.
    PlayerState::UnlockAnimalCollection("Trickster");
    OpenAlbum();
    auto cards = engine::FindComponents<CollectionAnimalEntryController>();
    auto card = *std::ranges::find_if(cards, [](auto& each) { return each->IsAboutToReveal(); });
    cards[8]->Pressed();
    engine::RunSeconds(1);
    Press(GameConst::Menu_AnimalProfileMenu, "Close");
    // It waits for its portrait.
    EXPECT_TRUE(engine::RunUntil([&] { return card->UnlockEffect->Active(); }, 10));
    engine::RunSeconds(0.5f);
    Take("album_new_friend");
    EXPECT_FALSE(card->IsAboutToReveal());
    Vector3 seen[4], corners[4];
    CollectionMenuController::instance()->AnimalScrollView->View()->WorldCorners(seen);
    card->Rect->WorldCorners(corners);
    // Corner 0 of the card has to lie higher than corner 0 of the view. For a card at the end of a
    // long list this means that the list has moved to show it.
    EXPECT_GT(corners[0].y, seen[0].y);
}

// The lion explains his card, and the first page a hat. Neither may be there.
TEST_F(AlbumTest, ANewPlayerCanLeaveWhoeverHeHasMet) {
    ReachWorld();
    PlayerState::UnlockAnimalCollection("GirlParakeet");
    // With the starter hat out of the list the parakeet's page has no first hat to offer, and the
    // lion isn't unlocked to explain his card. Both Close buttons must work though neither lesson
    // can run.
    std::erase(OutfitsOf("GirlParakeet"), STARTER_HAT);
    OpenAlbum();
    engine::RunSeconds(2);
    PressCard(2);
    Press(GameConst::Menu_AnimalProfileMenu, "Close");
    engine::RunSeconds(1);
    Press(GameConst::Menu_CollectionsMenu, "Close");
    EXPECT_TRUE(engine::RunUntil(IsOver, 10));
}

TEST_F(AlbumTest, ArrowsShowThatThereAreMoreClothes) {
    OpenKnownAlbum();
    // Three outfits need no arrows, a fourth brings both. The list is replaced before the page
    // opens, so each round sees a page made for it.
    for (auto [outfits, hasArrows] : {std::pair(std::vector{32, 33, 35}, false), {{32, 33, 35, 36}, true}}) {
        OutfitsOf("Lion") = outfits;
        PressCard(0);
        auto page = engine::FindComponent<AnimalProfileMenuController>();
        EXPECT_EQ(page->ArrowLeft->Active(), hasArrows);
        EXPECT_EQ(page->ArrowRight->Active(), hasArrows);
        page->ClosePressed();
        engine::RunSeconds(1);
    }
}

TEST_F(AlbumTest, AHatChangesItsHeadAfterAQuestion) {
    OpenKnownAlbum();
    constexpr int lion = 1, zebra = 2, hat = 32;
    InventoryManager::EquipOutfit(zebra, hat, true);
    engine::RunSeconds(1);
    EXPECT_TRUE(InventoryManager::IsOutfitNew(hat));
    PressCard(0);
    EXPECT_FALSE(InventoryManager::IsOutfitNew(hat)) << "no page would show what is new";
    // Declining comes first, as it must leave the lion bareheaded and let the question be asked
    // again. Accepting then gives him the hat and takes it from the zebra, for one hat sits on one
    // head.
    for (std::string answer : {"Decline", "Accept"}) {
        Wear(hat);
        engine::RunSeconds(1);
        EXPECT_FALSE(InventoryManager::GetCurrentOutfitData(lion));
        if (answer == "Accept") Take("album_question");
        Press(GameConst::Menu_WarningPopup, answer);
        engine::RunSeconds(1);
        EXPECT_EQ(bool(InventoryManager::GetCurrentOutfitData(lion)), answer == "Accept");
    }
    EXPECT_FALSE(InventoryManager::GetCurrentOutfitData(zebra));
}

// Parts that any screen can have. They are fields of others, so each gets a text or a picture of its own here.
TEST_F(AlbumTest, OtherScreensTellOfAnimalsAndHats) {
    ReachWorld();
    auto text = [] { return engine::Instantiate("Interface/Text")->Find<engine::Label>(); };
    auto picture = [] { return SceneObject::Make("Picture")->Add<engine::Image>(); };

    auto& lion = *std::ranges::find(AnimalConfig::instance()->AnimalList, "Lion", &AnimalData::Name);
    using enum BlockTypes;
    // Two row breakers and a bomb breaker have to read ×3 and ×1, three row breakers ×3 and
    // nothing. The second picture goes with the second label: *extra is its first character, which
    // is 0 for an empty text.
    for (auto [output, times, extra] : {std::tuple(std::vector{ROW_BREAKER, ROW_BREAKER, BOMB_BREAKER}, "×3", "×1"),
                                        {{ROW_BREAKER, ROW_BREAKER, ROW_BREAKER}, "×3", ""}}) {
        lion.AdditiveRoarburst->Output = output;
        auto power = SceneObject::Make("Power")->Add<AnimalPowerupSprite>();
        power->PowerRewardLabel = text();
        power->ExtraPowerRewardLabel = text();
        power->PowerIcon2Reward = picture();
        engine::RunFrames(1);
        EXPECT_EQ(power->PowerRewardLabel->Text(), times);
        EXPECT_EQ(power->ExtraPowerRewardLabel->Text(), extra);
        EXPECT_EQ(power->PowerIcon2Reward->Object().Active(), *extra != 0);
    }

    lion.Passives.resize(1);
    lion.Passives[0].NameLocalizerKey = "animal_lion";
    lion.Passives[0].unlockLevel = 7;
    // Slot 0 takes its level from the passive set just above, hence 7. Slot 1 must leave the label
    // empty, and slot 2 has to name level 30.
    for (auto [slot, level] : {std::pair(0, "Unlocks at level 7"), {1, ""}, {2, "Unlocks at level 30"}}) {
        auto ability = SceneObject::Make("Ability")->Add<AnimalInteractDetailAbility>();
        ability->Ability = AnimalInteractDetailAbility::AbilitySlot(slot);
        ability->AbilityLockLabel = text();
        ability->Init(&lion);
        EXPECT_EQ(ability->AbilityLockLabel->Text(), level);
    }
    auto row = SceneObject::Make("Row")->Add<AnimalAbilityFields>();
    row->Title = text();
    row->Rank = text();
    row->UpdateData(&lion.Passives[0], true, false);
    EXPECT_EQ(row->Title->Text() + " " + row->Rank->Text(), "Lion Rank 7");

    InventoryManager::UnlockOutfit(STARTER_HAT);
    for (auto [hat, title, isOpen] : {std::tuple(35, "???", false), {STARTER_HAT, "Straw hat", true}}) {
        auto card = SceneObject::Make("Hat")->Add<CollectionHatEntryController>();
        card->HatTitle = text();
        card->HatIcon = picture();
        card->Init(AnimalOutfitConfig::instance()->GetOutfit(hat));
        EXPECT_EQ(card->HatTitle->Text(), title);
        card->Pressed();
        engine::RunSeconds(0.5f);
        EXPECT_EQ(IsOpen(GameConst::Menu_ItemDetailMenu), isOpen);
    }
}
}
