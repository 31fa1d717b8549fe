#pragma once
#include "core/engine.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"

// A bar that fills, with what it stands for written on it: "4/8", or "50%".
class BaseMeter : public Component {
public:
    static constexpr int Percent = -1;

    // Shows a share, from 0 to 1, at once. The label counts up to the denominator.
    void SetFill(float fillPercent, int denom = Percent);

    // Fills from what it shows now.
    void AnimateFill(float fillPercent, float delay = 0);

    float FillPercent() const { return _fillPercent; }

    void Describe(Fields& fields) override;

    Ref<engine::Image> Fill;
    Ref<engine::Label> FillText;

    // Elsewhere, and filled to the same share.
    Ref<engine::Image> Picture;

private:
    void setTextAndFill(float fillPercent);

    // Where it is, or will be once it has filled.
    float _fillPercent = 0;

    int _denom = Percent;
};
