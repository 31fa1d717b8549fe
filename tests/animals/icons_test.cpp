/*
 * Checks how icons get the portrait of an animal. Icons of one look share a texture that a
 * temporary camera takes, AnimalIconManager keeps it while an icon shows it, and a changed outfit
 * or player state asks for a new one. Show makes an icon and starts loading, Wait runs the engine
 * until the picture has come, and PictureOf reads it from the icon. The last test turns to
 * LoadAnimalInLocator, which puts whole animals into a scene.
 */
#include "animals/animal_base.h"
#include "animals/animal_icon.h"
#include "animals/animal_icon_camera.h"
#include "animals/animal_icon_manager.h"
#include "animals/load_animal_in_locator.h"
#include "app/config/animals/animal_config.h"
#include "app/store/inventory_cosmetics.h"
#include "board/model/game_resource_manager.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/screen.h"
#include "engine/render/texture.h"
#include "engine/ui/image.h"
#include "tests/support/player_test.h"

namespace {
class IconsTest : public PlayerTest {
protected:
    IconsTest() { engine::Instantiate(engine::Resources->Load<Template>("Board/GameResources")); }
    // Returns without waiting. The picture is there at once if it was taken before; otherwise the
    // icon is still loading and the caller has to Wait.
    static Ref<AnimalIcon> Show(std::string animal) {
        auto icon = engine::Instantiate(engine::Resources->Load<Template>("Interface/AnimalIcon"))->Find<AnimalIcon>();
        icon->Init(std::move(animal), false, false);
        return icon;
    }
    static std::shared_ptr<engine::Texture> PictureOf(const Ref<AnimalIcon>& icon) { return icon->AnimalImage->Source; }
    // Hidden cameras count too, so 0 means that they are gone and not just switched off.
    static std::size_t Cameras() { return engine::FindComponents<AnimalIconCamera>(engine::Hidden::Include).size(); }
    static bool Wait(const Ref<AnimalIcon>& icon) {
        return engine::RunUntil([&] { return icon->IsAnimalLoaded(); }, 5);
    }
};

TEST_F(IconsTest, IconsOfOneLookShareAPicture) {
    auto first = Show("Lion"), second = Show("Lion"), third = Show("Lion");
    EXPECT_EQ(Cameras(), 1u);
    EXPECT_FALSE(first->AnimalImage->Enabled()) << "it would be a plain area";

    // The one that takes the picture goes. Another one takes over.
    engine::Destroy(&first->Object());
    // The camera's first owner is destroyed before the picture exists, so these two finish only if
    // the work is handed on.
    ASSERT_TRUE(Wait(second) && Wait(third));
    EXPECT_TRUE(PictureOf(second));
    EXPECT_EQ(PictureOf(second), PictureOf(third));
    engine::RunFrames(2);
    EXPECT_EQ(Cameras(), 0u);
    EXPECT_EQ(PictureOf(Show("Lion")), PictureOf(second)) << "it is there at once";

    // A picture stays as long as somebody shows it.
    auto& icons = AnimalIconManager::instance();
    // The zebra's icon has no variable here but stays in the scene, so its picture is in use as
    // well. That is why two textures survive the first Clear.
    ASSERT_TRUE(Wait(Show("Zebra")));
    // A weak pointer, since a shared one would itself keep the picture alive and expired would
    // never be true.
    std::weak_ptr<engine::Texture> shown = PictureOf(second);
    icons.Clear(false);
    EXPECT_EQ(icons.TextureCount(), 2u);
    for (auto& icon : engine::FindComponents<AnimalIcon>()) icon->Unload();
    icons.Clear(false);
    EXPECT_EQ(icons.TextureCount(), 0u);
    EXPECT_TRUE(shown.expired());
}

// It is kept, so it waits for the workers. Here nobody takes in what they have drawn, as if they were busy for long.
TEST_F(IconsTest, APortraitIsWhole) {
    // SDL reads this when its video starts, so it has to be set before the window opens.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Device->ScreenWidth = 160;
    engine::Device->ScreenHeight = 90;
    engine::Window->Open("Test");
    engine::Screen->SetShown(false);
    auto icon = Show("Lion");
    ASSERT_TRUE(Wait(icon));
    auto pixels = PictureOf(icon)->ReadPixels();
    std::size_t painted = 0;
    // Four values make a pixel and the fourth is its opacity, hence the start at 3. Dividing the
    // size by 4 gives the pixels, and by 4 again a quarter of them: of 10000 pixels more than 2500
    // have to be nearly opaque.
    for (std::size_t i = 3; i < pixels.size(); i += 4) painted += pixels[i] > 200;
    EXPECT_GT(painted, pixels.size() / 4 / 4);
}

TEST_F(IconsTest, AHundredOutfitsLeaveOnePicture) {
    constexpr int lion = 1, pyjamas = 33;
    auto icon = Show("Lion"), other = Show("Lion");
    ASSERT_TRUE(Wait(icon) && Wait(other));
    std::vector<std::weak_ptr<engine::Texture>> taken{PictureOf(icon)};
    for (int i = 0; i < 100; i++) {
        // Even rounds put the pyjamas on and odd ones take them off, so the look changes in every
        // round, and after round 99 the lion is undressed.
        if (i % 2)
            InventoryManager::UnequipCurrentOutfit(lion, true);
        else
            InventoryManager::EquipOutfit(lion, pyjamas, true);
        EXPECT_EQ(PictureOf(icon), taken.back().lock()) << "the old one stays until then";
        ASSERT_TRUE(Wait(icon) && Wait(other)) << i;
        EXPECT_EQ(PictureOf(icon), PictureOf(other));
        taken.emplace_back(PictureOf(icon));
    }
    // The list holds 101 entries, the first picture and one for each round. If an earlier look
    // were kept and used again, its entries would all count as alive, so 1 also shows that each
    // change took a new picture.
    EXPECT_EQ(std::ranges::count_if(taken, [](auto& texture) { return !texture.expired(); }), 1);

    // Nor does an outfit come back that changed while nobody looked.
    icon->Unload();
    other->Unload();
    InventoryManager::EquipOutfit(lion, pyjamas, true);
    auto dressed = Show("Lion");
    EXPECT_TRUE(dressed->IsAnimalLoading());

    // Or on another device of the player.
    ASSERT_TRUE(Wait(dressed));
    // The outfit is still the same here; the event alone has to make the kept picture invalid.
    PlayerState::PlayerStateChanged().Invoke();
    EXPECT_TRUE(Show("Lion")->IsAnimalLoading());
}

TEST_F(IconsTest, WithoutItsTemplateAnAnimalHoldsNobodyUp) {
    auto& lion = AnimalConfig::instance()->AnimalList.front();
    // The configuration is shared, so the real name is kept and put back below. The last line then
    // shows that the failure isn't remembered.
    auto model = std::exchange(lion.HiResPrefabName, "pfNobody.prefab");
    auto first = Show("Lion"), second = Show("Lion");
    engine::RunSeconds(1);
    EXPECT_FALSE(first->IsAnimalLoading() || second->IsAnimalLoading());
    // No time passes here: an animal that isn't in the configuration must not even begin to load.
    EXPECT_FALSE(Show("Nobody")->IsAnimalLoading());
    EXPECT_EQ(Cameras(), 0u);
    lion.HiResPrefabName = model;
    EXPECT_TRUE(Wait(Show("Lion")));
}

TEST_F(IconsTest, AScreenShowsOneAnimalAtATime) {
    auto place = engine::SceneObject::Make("Locator")->Add<LoadAnimalInLocator>();
    // Gives half a second for loading, then lists the names of the animals that stand below the
    // locator.
    auto shown = [&] {
        engine::RunSeconds(0.5f);
        std::string names;
        for (auto& animal : place->Object().FindAllBelow<AnimalBase>()) names += animal->Object().Name() + " ";
        return names;
    };
    // The first one is still on its way when the second is asked for.
    place->Init("Lion", {}, 2);
    place->Init("Zebra", {}, 2);
    auto zebra = shown();
    ASSERT_TRUE(place->Animal);
    EXPECT_EQ(place->Animal->Object().LocalScale().x, 2);
    // The lion was asked for first and may arrive late; it must not be put beside the zebra.
    EXPECT_EQ(zebra.find("Lion"), zebra.npos);
    // An unknown name still clears the place, so the zebra goes and nobody follows.
    place->Init("Nobody", {}, 2);
    EXPECT_EQ(shown(), "");
}
}
