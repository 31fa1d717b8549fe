#pragma once
#include "core/engine.h"

class ChapterNode;
namespace engine {
class Label;
}

// Tells that a chapter begins, and goes by itself. A tap is enough as soon as it can be read.
class ChapterBannerMenu : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const ChapterNode* chapter);
    void Tapped();

    Ref<engine::Label> TitleText, SubTitleText;

private:
    void Remove();
    bool _dismissed = false, _enableTap = false;
};
