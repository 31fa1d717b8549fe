#pragma once
#include "core/engine.h"
#include <functional>

namespace engine {
class Canvas;
class Label;
}

// Asks a question during a level, such as whether to leave what an event has begun.
class AcceptDeclineController : public Component {
public:
    // None is a callback that keeps the one of an earlier call.
    using Callback = std::function<void()>;

    void Describe(Fields& fields) override;
    virtual void Init(Callback accept, Callback decline, const std::string& text);
    void PlayOnPressed();
    void CloseButtonPressed();

    Ref<engine::Label> TextLabel;
    Ref<engine::Canvas> MyCanvas;

private:
    void Close(const Callback& answer);
    Callback _acceptCallback, _declineCallback;
};
