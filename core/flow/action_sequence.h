#pragma once
#include <functional>
#include <vector>

// Steps that run one by one: each call of Next runs one, and each step calls Next when it has finished.
class ActionSequence {
public:
    ActionSequence() = default;
    explicit ActionSequence(std::vector<std::function<void()>> actions) : _actions(std::move(actions)) {}

    void Add(std::function<void()> action) { _actions.push_back(std::move(action)); }
    void Next() {
        if (_actions.empty()) return;
        auto action = std::move(_actions.front());
        _actions.erase(_actions.begin());
        if (action) action();
    }

private:
    std::vector<std::function<void()>> _actions;
};
