/*
 * Fills in a chapter's sign and lets it react to events from elsewhere. Init and InitPOI both end
 * in Show, which stores the tile and registers the handlers; OnDestroyed takes them off again.
 * When the chapter is pressed, the sign plays its swelling and fades in the unlock text, which
 * fades out once the zone menu is popped. The pressed flag decides whether the animation or the
 * camera's zoom sets the scale.
 */
#include "world/zones/zone_info_ui.h"
#include "app/config/world/story_graph.h"
#include "app/game/game_manager.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"
#include "world/story_util.h"

static const Register<ZoneInfoUI> registered("ZoneInfoUI");

void ZoneInfoUI::Describe(Fields& fields) {
    ENGINE_FIELDS(WorldUIObject, ScalePanel, DescText, ChapterText, UnlockText, Icon);
}

void ZoneInfoUI::OnCreated() { *instance = this; }
void ZoneInfoUI::OnDestroyed() {
    GlobalEvent->ChapterPressedEvent.UnRegister(this, &ZoneInfoUI::ChapterPressed);
    GlobalEvent->ChapterRevealedEvent.UnRegister(this, &ZoneInfoUI::ChapterUnlocked);
    GlobalEvent->HUDStateChanged.UnRegister(this, &ZoneInfoUI::HUDChanged);
    // Registered only while the unlock text is up, but the sign may be destroyed during that time.
    MenuManager->MenuPoppedEvent.UnRegister(this, &ZoneInfoUI::onMenuPopped);
}

void ZoneInfoUI::Init(const TilePtr& tile, Vector3 pos) {
    auto* chapter = StoryUtil::GetChapterNode(tile->chapter);
    // For an unknown chapter the empty text and null picture make Show leave the label and the
    // icon as they are.
    Show(tile, pos, chapter ? chapter->LocKey : "", chapter ? chapter->AnimalIcon : nullptr);
}
void ZoneInfoUI::InitPOI(const TilePtr& tile, Vector3 pos, const ChapterPOI& poi) {
    bool isKnown = StoryUtil::GetChapterNode(tile->chapter);
    Show(tile, pos, isKnown ? poi.Name : "", isKnown ? poi.Icon : nullptr);
}

void ZoneInfoUI::Show(const TilePtr& tile, Vector3 pos, const std::string& descTerm,
                      const std::shared_ptr<engine::Picture>& icon) {
    _tile = tile;
    if (WorldUIObject) WorldUIObject->SetPosition(pos);
    if (!descTerm.empty()) FixedText(DescText, Localizer::Key(descTerm));
    FixedText(ChapterText, Localizer::Key("chapter_num", {std::to_string(tile->chapter)}));
    if (Icon && icon) Icon->SetPicture(icon);
    GlobalEvent->ChapterPressedEvent.Register(this, &ZoneInfoUI::ChapterPressed);
    GlobalEvent->ChapterRevealedEvent.Register(this, &ZoneInfoUI::ChapterUnlocked);
    GlobalEvent->HUDStateChanged.Register(this, &ZoneInfoUI::HUDChanged);
}

void ZoneInfoUI::Close() { MenuManager->PopMenu(&Object()); }

// ---------------------------------------------------------------------- What happens around it

void ZoneInfoUI::OnUpdate() {
    // During the swelling the animation owns the scale, and writing the zoom here would overwrite
    // it each frame.
    if (ScalePanel && !_pressed) ScalePanel->SetLocalScale(CameraManager->GetCurrentZoomLevel());
}

// The pressed sign stays visible while the popup has the HUD hidden; the others disappear.
void ZoneInfoUI::HUDChanged() { CGUtil::SetActive(ScalePanel, _pressed || GameManager->HUDState() != HUDState::NONE); }

void ZoneInfoUI::ChapterUnlocked(int chapter) {
    // A later chapter counts too: a sign for chapter 4 closes when 5 is revealed, but not when 3
    // is.
    if (_tile && chapter >= _tile->chapter) Close();
}

void ZoneInfoUI::ChapterPressed(int chapter) {
    if (!_tile || _tile->chapter != chapter) return;
    setUnlockText();
    if (!ScalePanel) return;
    _pressed = true;
    // ZoneInfoPopup sets the HUD state to NONE before it announces the press, so HUDChanged may
    // already have hidden this panel.
    ScalePanel->SetActive(true);
    // Grows to 1.15 and springs back to 1. The flag drops only at the end of the second step, and
    // from then on OnUpdate follows the zoom again.
    engine::Scale(ScalePanel, 1.15f, 0.15f).Delay(0.1f).Then(this, [this] {
        engine::Scale(ScalePanel, 1, 0.7f).With(Ease::OutBack).Then(this, [this] { _pressed = false; });
    });
}

void ZoneInfoUI::setUnlockText() {
    if (!UnlockText) return;
    MenuManager->MenuPoppedEvent.Register(this, &ZoneInfoUI::onMenuPopped);
    std::string text = UnlockText->Text(), chapter = std::to_string(_tile->chapter - 1);
    // Each # becomes the number of the chapter before: for chapter 11 it is 10, and the search
    // goes on two characters further, behind the inserted digits. The label keeps the result, so a
    // later press finds no # and shows the same number.
    for (std::size_t at = 0; (at = text.find('#', at)) != std::string::npos; at += chapter.size())
        text.replace(at, 1, chapter);
    UnlockText->SetText(text);
    UnlockText->Object().SetActive(true);
    FadeUnlockText(0, 1);
}
void ZoneInfoUI::onMenuPopped(const std::string& menuName) {
    if (menuName != GameConst::Menu_ZoneInfoMenu) return;
    // One pop is enough; setUnlockText registers again at the next press.
    MenuManager->MenuPoppedEvent.UnRegister(this, &ZoneInfoUI::onMenuPopped);
    FadeUnlockText(1, 0);
}
void ZoneInfoUI::FadeUnlockText(float from, float to) {
    // Sets the first value at once, so the text doesn't flash at its old tint before the fade
    // begins.
    UnlockText->SetTint({from, from, from, from});
    // The function holds its own reference to the label and uses nothing of the sign.
    engine::Schedule->Value(UnlockText, from, to, 0.5f, [text = UnlockText](float v) { text->SetTint({v, v, v, v}); });
}
