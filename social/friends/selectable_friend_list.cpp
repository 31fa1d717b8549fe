/*
 * Shows friends as rows with toggles and keeps which of them are picked. That state is held by row
 * number in _friends and _selected, not in the rows, and the fill function copies it into a
 * FriendElement when a row is filled. A press comes back through OnElementSelected or
 * OnSelectAllToggled, which change _selected, bring the toggles into line silently and broadcast
 * whether anybody is picked.
 */
#include "social/friends/selectable_friend_list.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/render/text/label.h"
#include "engine/ui/toggle.h"
#include "engine/ui/ui_rect.h"
#include "services/sound_manager.h"
#include "social/friends/name_field_detection.h"
#include "social/friends/other_players.h"
#include "ui/long_list.h"
#include "ui/profile_picture.h"

static const Register<FriendElement> element("FriendElement");
static const Register<SelectableFriendList> list("SelectableFriendList");

void FriendElement::Describe(Fields& fields) {
    ENGINE_FIELDS(MyToggle, MyText, FriendImageUpdater);
    fields("OnSelected", &FriendElement::OnSelected);
}

void FriendElement::Init(const SocialFriend& contact, bool isSelected) {
    // The contact is kept before the parts are checked, so Context holds even for a row that lacks
    // one of them.
    _context = contact;
    if (!FriendImageUpdater || !MyToggle || !MyText || !MyText->Label) return;
    SetSelected(isSelected);
    MyText->Label->SetText(contact.Name);
    MyText->TextUpdated();
    OtherPlayers::ShowPortrait(FriendImageUpdater, contact);
}
void FriendElement::SetSelected(bool isSelected) {
    if (MyToggle) MyToggle->SetSilently(isSelected);
}

void SelectableFriendList::Describe(Fields& fields) {
    ENGINE_FIELDS(SelectAllToggle, ScrollContent, FriendPrefab);
    fields("OnSelectAllToggled", &SelectableFriendList::OnSelectAllToggled);
}

// Friends are added to those already there, so a caller that wants a new list calls Clear first.
void SelectableFriendList::Init(const std::vector<SocialFriend>& friends) {
    constexpr float friendHeight = 30;
    if (!FriendPrefab || !SelectAllToggle || !ScrollContent) return;
    auto list = LongList::On(ScrollContent);
    auto fill = [this](SceneObject& object, int number) {
        auto row = object.Find<FriendElement>();
        if (!row) return;
        row->Row = number;
        row->Init(_friends.at(number), IsSelected(number));
        row->OnElementSelected.Register(this, &SelectableFriendList::OnElementSelected);
    };
    for (auto& contact : friends) _friends[list->Add(FriendPrefab, CGUtil::SafeAction(this, fill))] = contact;
    // Two stand side by side.
    _count = int(_friends.size() + 1) / 2 * 2;
    // Five friends make _count 6 and the content 180 high.
    ScrollContent->SetSize({ScrollContent->Size().x, friendHeight * float(_count)});
    CGUtil::SetActive(SelectAllToggle, _count > 0);
    SelectAllToggle->SetSilently(true);
    // This goes before ShowRows, so that rows filled there find themselves picked.
    SelectAll(true);
    list->ShowRows();
    Broadcast();
}

void SelectableFriendList::Clear() {
    _friends.clear();
    _selected.clear();
    if (ScrollContent) LongList::On(ScrollContent)->Clear();
}

std::vector<SocialFriend> SelectableFriendList::SelectedFriends() const {
    std::vector<SocialFriend> friends;
    for (int row : _selected) friends.push_back(_friends.at(row));
    return friends;
}

void SelectableFriendList::SelectAll(bool on) {
    _selected.clear();
    for (auto& [row, contact] : _friends) {
        if (on) _selected.push_back(row);
        // A row out of sight has no object to update. It gets its state from IsSelected when it is
        // filled.
        auto shown = LongList::On(ScrollContent)->RowOf(row);
        if (auto element = shown ? shown->Find<FriendElement>() : nullptr) element->SetSelected(on);
    }
}
void SelectableFriendList::Broadcast() const { GlobalEvent->FriendSelectionUpdated.Invoke(!_selected.empty()); }

void SelectableFriendList::OnSelectAllToggled(bool on) {
    if (!Object().ActiveInTree()) return;
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    SelectAll(on);
    Broadcast();
}
void SelectableFriendList::OnElementSelected(FriendElement& element, bool on) {
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    // Erasing first keeps a row from being listed twice and moves a friend picked again to the
    // end: from 0, 1, 2, switching row 1 off and on gives 0, 2, 1.
    std::erase(_selected, element.Row);
    if (on) _selected.push_back(element.Row);
    if (SelectAllToggle) SelectAllToggle->SetSilently(_selected.size() == _friends.size());
    Broadcast();
}
