#pragma once
#include "engine/testing/integration_test.h"
#include <deque>

// A test in stages. Each acts once, and is then asked every frame until its check holds; then comes the next. After the
// last the test has passed.
class MultiStageTest : public engine::IntegrationTest {
public:
    void OnCreated() override { setupTest(); }
    void OnUpdate() override;

protected:
    // Creates the stages.
    virtual void setupTest() = 0;
    void createStage(std::string name, std::function<void()> action, std::function<bool()> check) {
        _stages.push_back({std::move(name), std::move(action), std::move(check)});
    }

private:
    struct Stage {
        std::string Name;
        std::function<void()> Action;
        std::function<bool()> Check;
    };
    std::deque<Stage> _stages;
    bool _isInProgress = false;
};
