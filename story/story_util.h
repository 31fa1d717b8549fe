#pragma once

// What menus ask about the story.
namespace StoryUtil {

// Whether the player's leaves suffice for a task that is open. The story has none yet.
inline bool IsTaskAffordable() { return false; }
}
