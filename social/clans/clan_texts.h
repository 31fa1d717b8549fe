#pragma once
#include "ui/text_fixer.h"

namespace ClanTexts {
// A clan or a player in a message: in a colour of its own, and as it was typed.
inline std::string Name(const std::string& name) { return "<color=#0D4142FF>" + WithoutTags(name) + "</color>"; }
}
