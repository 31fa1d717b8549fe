#pragma once
#include "progression/adventure_menu.h"
#include "tests/support/game_test.h"
#include "tests/support/told_chapters.h"
#include "ui/rewards_menu.h"
#include "world/choices/customization_widget.h"

// A test of the whole game in which a player with leaves goes through the story.
template <class Test> class StoryPlayer : public Test {
protected:
    // What such a player does next: reads on, takes what there is, and begins the first task of the journal.
    static void GoOn() {
        if (auto box = ZkDialogBox::Find()) return box->ContinuePressed();
        if (auto menu = engine::FindComponent<RewardsMenu>()) return menu->Tap();
        if (Test::LeavesAnimals() || CaresForBaby() || MenuManager->PopNow(GameConst::Menu_AppRaterMenu) ||
            MenuManager->PopNow(GameConst::Menu_EndOfContentPopup))
            return;
        if (auto choice = engine::FindComponent<CustomizationWidget>()) {
            choice->ChoicePressed(0);
            return choice->SubmitPressed();
        }
        if (auto journal = engine::FindComponent<AdventureMenuController>()) {
            // The next task comes a little later than the journal can be closed.
            auto buttons = journal->Object().template FindAllBelow<engine::Button>();
            auto isBegin = [](auto& button) { return button->Object().Name() == "Begin"; };
            auto begin = std::ranges::find_if(buttons, isBegin);
            if (!journal->IsAnimating() && begin != buttons.end()) (*begin)->Press();
        } else if (ServiceManager::WorldTouch().IsWorldIdle() && GameManager->HUDState() == HUDState::ALL &&
                   !MenuManager->HasModal()) {
            Test::Press(GameConst::Menu_StatusBanner, "Journal");
        }
    }
};
