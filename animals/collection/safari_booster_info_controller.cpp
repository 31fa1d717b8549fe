/*
 * Places a small sign, writes what an animal's power does and lets it grow, stand and shrink until
 * it switches itself off. Init may be called again while the sign still shows, because Stop ends
 * the running tweens first. Disabling or destroying the component ends them as well.
 */
#include "animals/collection/safari_booster_info_controller.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/ui_rect.h"
#include "ui/text_fixer.h"

static const Register<SafariBoosterInfoController> registered("SafariBoosterInfoController");

void SafariBoosterInfoController::Describe(Fields& fields) { ENGINE_FIELDS(Label, ThisPanel, Arrow, MainPanel); }
void SafariBoosterInfoController::Stop() {
    if (MainPanel) engine::CancelTweens(MainPanel);
}

void SafariBoosterInfoController::Init(Vector2 place, const std::string& info, const std::string& animalKey,
                                       bool isTop) {
    constexpr float removeDelay = 2, screenMult = 3.6f, arrowMax = 240, xOffsetMax = 70, above = 20, size = 0.4f;
    // Within 70 to either side the panel stays in the middle and only the arrow moves. A place.x
    // of 100 puts the panel at 100 - 70 = 30 and the arrow at 360, cut to 240.
    float aside = std::clamp(place.x, -xOffsetMax, xOffsetMax), flip = isTop ? -1 : 1;
    if (ThisPanel) ThisPanel->SetPosition({place.x - aside, place.y + above});
    if (Arrow) Arrow->SetPosition({std::clamp(place.x * screenMult, -arrowMax, arrowMax), Arrow->Position().y});
    if (Label) {
        FixedText(Label, Localizer::Key("powerup_sign_info", {info, Localizer::WithArticle(animalKey)}));
        Label->Object().SetLocalScale({1, flip, 1});
    }
    Object().SetLocalScale({size, size * flip, size});
    Object().SetActive(true);
    if (!MainPanel) return;
    Stop();
    MainPanel->SetLocalScale(0);
    engine::Scale(MainPanel, 0.7f, 0.2f).With(Ease::OutExpo);
    // The delay counts from now, so it covers the growing too: shrinking begins after 2.2 seconds.
    engine::Scale(MainPanel, 0, 0.3f).Delay(0.2f + removeDelay).With(Ease::InBack).Then(this, [this] {
        Object().SetActive(false);
    });
}
