/*
 * Puts hats on screen in two places: as a posed model in a list entry, and as a picture with a
 * name in the menu that announces a new one. Whoever creates either component hands it its hat
 * through Init. The menu then waits for Pressed, which Describe makes known by name.
 */
#include "animals/hat_screens.h"
#include "app/config/animals/hat_config.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/assets/asset_loader.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"

static const Register<HatUIItemController> item("HatUIItemController");
static const Register<HatUnlockMenuController> unlock("HatUnlockMenuController");

void HatUIItemController::Init(const std::string& hatPrefab) {
    // An entry without a template name stays empty.
    if (hatPrefab.empty()) return;
    AssetLoader::Spawn<AssetLoader>(&Object(), hatPrefab, [this](Ref<SceneObject> hat) {
        if (!hat) return;
        CGUtil::SetLayerAll(hat, "UI");
        hat->SetParent(&Object());
        hat->SetLocalPosition({0, -15, -20});
        hat->SetLocalRotation(engine::FromAngles({8, 140, -5}));
        hat->SetLocalScale(80);
    });
}

void HatUnlockMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainAnim, TitleLabel, HatIcon);
    fields("Pressed", &HatUnlockMenuController::Pressed);
}
void HatUnlockMenuController::Init(const HatData* data) {
    if (!data) return;
    if (HatIcon) HatIcon->SetPicture(data->HatIcon);
    // The hat's name is translated first and then set into the text of animal_unlock.
    FixedText(TitleLabel, Localizer::Key("animal_unlock", {Localizer::Key(data->NameLocalizerKey)}));
}
void HatUnlockMenuController::Pressed() {
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}
