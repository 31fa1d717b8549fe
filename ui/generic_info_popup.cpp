/*
 * Fills a popup with a text and closes it again. Init puts the names in before it sets the label,
 * then chooses whether the tap area and the dark are shown. Close lets a visited animal go on,
 * starts the outro and takes the popup off the menus.
 */
#include "ui/generic_info_popup.h"
#include "app/player/player_names.h"
#include "core/constants/color_words.h"
#include "core/constants/menus.h"
#include "core/constants/story_words.h"
#include "core/util/objects.h"
#include "core/util/text.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"

static const Register<GenericInfoPopup> registered("GenericInfoPopup");

void GenericInfoPopup::Describe(Fields& fields) {
    ENGINE_FIELDS(MainAnim, Text, Dim, Tap);
    fields("Close", &GenericInfoPopup::Close);
}

void GenericInfoPopup::Init(std::string text, bool tapToClose, bool dimScreen) {
    // Tags are taken out of the name first, so that only the colour set here styles it.
    auto insert = [&](std::string_view mark, const std::string& name) {
        text = CGUtil::ReplaceAll(std::move(text), mark,
                                  "<color=" + std::string(GameConst::COLOR_TEXT_HIGHLIGHT_GREEN) + ">" +
                                      WithoutTags(name) + "</color>");
    };
    insert(GameConst::PLAYER_REPLACE, PlayerState::GetPlayerName());
    insert(GameConst::BABY_REPLACE, PlayerState::GetBabyName());
    CGUtil::SetText(Text, std::move(text));
    CGUtil::SetActive(Tap, tapToClose);
    CGUtil::SetActive(Dim, dimScreen);
}

void GenericInfoPopup::Close() {
    // An animal that was being looked after had stopped to listen.
    if (auto visit = MenuManager->GetMenu(GameConst::Menu_Animal_Interact)) visit->Send("ResumeAnimalFullAnimation");
    // Without an animator only the outro is missed. The menu is popped all the same.
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}
