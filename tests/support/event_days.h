#pragma once
#include "engine/scene/frame.h"
#include "tests/support/days.h"
#include "ui/menu_manager.h"
#include "ui/novelty.h"
#include <map>
#include <string>

// The menus with which events introduce themselves while the game stays open, one for each return to the world. "see" gets
// the name of each one when it opens for the first time. Answers how often each has come.
template <class See> std::map<std::string, int> WatchEventDays(int days, See see) {
    std::map<std::string, int> seen;
    for (int day = 0; day < days; day++) {
        GoToDay(day);
        engine::RunSeconds(2);
        while (true) {
            // The player comes back from a level.
            Novelty::BeginReturn();
            engine::RunSeconds(2);
            auto menu = MenuManager->TopActiveMenu();
            std::string name(menu ? menu->Name() : "");
            name = name.substr(0, name.find('('));
            if (!name.ends_with("EventMenu") && !name.ends_with("EventPopup")) break;
            if (seen[name]++ == 0) see(name);
            MenuManager->PopMenu(menu);
            engine::RunSeconds(2);
        }
    }
    return seen;
}
