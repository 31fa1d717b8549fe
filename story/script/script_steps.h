#pragma once
#include "core/flow/fsm.h"

// What stands around the steps of a story script, and what scripts do to themselves.

class ActionStoryBegin : public FSMBase {
public:
    explicit ActionStoryBegin(std::string storyGuid) : _storyGUID(std::move(storyGuid)) {}
    void OnEnter() override;

private:
    std::string _storyGUID;
};

class ActionStoryEnd : public FSMBase {
public:
    ActionStoryEnd(std::string nodeGuid, bool complete) : _nodeGuid(std::move(nodeGuid)), _complete(complete) {}
    void OnEnter() override;

private:
    std::string _nodeGuid;
    bool _complete;
};

// From here on the story can be skipped, or can't. The latter also ends a skip.
class ActionSetSkippable : public FSMBase {
public:
    explicit ActionSetSkippable(bool canSkip) : _canSkip(canSkip) {}
    void OnEnter() override;

private:
    bool _canSkip;
};

class ActionSetStoryValue : public FSMBase {
public:
    explicit ActionSetStoryValue(std::string key) : _key(std::move(key)) {}
    void OnEnter() override;

private:
    std::string _key;
};

// Plays a script as a part of a flow, and waits for its end. No node is complete by it.
class ActionPlayStory : public FSMBase {
public:
    explicit ActionPlayStory(std::string storyCommands) : _storyCmds(std::move(storyCommands)) {}
    void OnEnter() override;
    void OnExit() override;

private:
    void OnStoryEnded(const std::string& guid);
    std::string _storyGuid, _storyCmds;
};

// The same with a story of the chapters' lists.
class ActionPlayNodeByName : public ActionPlayStory {
public:
    explicit ActionPlayNodeByName(std::string_view storyName);
};

// Starts a story of the chapters' lists as if the story had come to it, already when the step is made.
class ActionPlayStoryByName : public FSMBase {
public:
    explicit ActionPlayStoryByName(std::string_view storyName);
    void OnEnter() override { ExitState(); }
};
