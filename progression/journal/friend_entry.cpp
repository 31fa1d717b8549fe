/*
 * Fills the journal's friend entries and the page that a press on one of them opens. Init works
 * out from story progress whether an entry is locked, and that result governs the name, the tint,
 * the notice and whether Pressed does anything. Pressed notes that the page has been seen, pushes
 * the page's menu and hands its controller the same FriendData.
 */
#include "progression/journal/friend_entry.h"
#include "app/player/player_flags.h"
#include "app/player/story_progress.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/sound_manager.h"
#include "ui/menu_base.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"

namespace {

// The page of a friend: who it is, and what there is to know.
class AdventureFriendInfoController : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(NameLabel, JobTitleLabel, DescLabel, AnimalIcon, FunFacts);
        fields("ClosePressed", &AdventureFriendInfoController::ClosePressed);
    }
    void Init(const FriendData& data) {
        SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
        FixedText(NameLabel, WithNames(Localizer::Key(data.NameLocalizerKey), false));
        FixedText(JobTitleLabel, Localizer::Key(data.TitleLocalizerKey));
        FixedText(DescLabel, Localizer::Key(data.DescriptionLocalizerKey));
        if (AnimalIcon) AnimalIcon->SetPicture(data.Sprite);
        // The number of labels sets the limit: with three labels and two facts the third label is
        // hidden, and with four facts the last one isn't shown.
        for (std::size_t i = 0; i < FunFacts.size(); i++) {
            bool isThere = i < data.FunFactLocalizerKeys.size();
            CGUtil::SetActive(FunFacts[i], isThere);
            if (isThere) FixedText(FunFacts[i], Localizer::Key(data.FunFactLocalizerKeys[i]));
        }
    }
    void ClosePressed() {
        SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
        Object().Find<MenuBase>()->Close();
    }

    Ref<engine::Label> NameLabel, JobTitleLabel, DescLabel;
    Ref<engine::Image> AnimalIcon;
    std::vector<Ref<engine::Label>> FunFacts;
};
const Register<AdventureFriendInfoController> page("AdventureFriendInfoController");
const Register<AdventureFriendEntry> entry("AdventureFriendEntry");
}

void AdventureFriendEntry::Describe(Fields& fields) {
    ENGINE_FIELDS(NameLabel, TitleLabel, AnimalIcon, NewNotice, LockedBacker);
    fields("Pressed", &AdventureFriendEntry::Pressed);
}

void AdventureFriendEntry::Init(const FriendData& data) {
    constexpr Color shadow{0, 0, 0, 0.3f}, plain{1, 1, 1, 1};
    // Kept because Pressed needs the record later, for the seen flag as well as for the page.
    _data = data;
    // An empty TaskUnlock means that the friend is open from the start. This is worked out only
    // here, so a task finished later shows after another Init.
    _locked = !data.TaskUnlock.empty() && !StoryUtil::IsTaskComplete(data.TaskUnlock);
    CGUtil::SetText(NameLabel, _locked ? "???" : WithNames(Localizer::Key(data.NameLocalizerKey), false));
    CGUtil::SetText(TitleLabel, Localizer::Key(data.TitleLocalizerKey));
    CGUtil::SetActive(TitleLabel, !_locked);
    CGUtil::SetActive(NewNotice, !_locked && !PlayerState::HasSeenFriendPage(data.NameLocalizerKey));
    CGUtil::SetActive(LockedBacker, _locked);
    // The icon comes last, since a missing one ends the method here, with the labels and notices
    // already set.
    if (!AnimalIcon) return;
    AnimalIcon->SetPicture(data.Sprite);
    AnimalIcon->SetTint(_locked ? shadow : plain);
}

void AdventureFriendEntry::Pressed() {
    if (_locked) return;
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    // An active notice stands for a page not yet seen, so the flag is saved on the first press and
    // not on later ones. It goes under the same key that Init asks for.
    if (NewNotice && NewNotice->Active()) {
        PlayerState::SawFriendPage(_data.NameLocalizerKey);
        NewNotice->SetActive(false);
    }
    auto menu = MenuManager->PushMenu(GameConst::Menu_AdventureFriendInfoMenu, true);
    if (auto info = menu ? menu->Find<AdventureFriendInfoController>() : nullptr) info->Init(_data);
}
