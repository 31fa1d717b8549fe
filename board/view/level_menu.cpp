/*
 * Looks the menu up anew on each call, hidden ones included, and stores no pointer.
 */
#include "board/view/level_menu.h"

LevelMenu* LevelMenu::instance() { return engine::FindComponent<LevelMenu>(Hidden::Include).Get(); }
