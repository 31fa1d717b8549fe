#pragma once
#include <string_view>

// Tells the stories of a graph, and keeps what the player has chosen. Both need the world, so it is written above that:
// story/script/story_teller.cpp.
class IStoryTeller {
public:
    virtual ~IStoryTeller() = default;

    // The node is complete afterwards. False when there is nothing to tell, or no world to tell it in.
    virtual bool PlayStory(std::string_view /*guid*/, std::string_view /*script*/) { return false; }

    // The form of a place that the player has tried out last.
    virtual void SaveSelection(std::string_view /*taskId*/) {}
};
