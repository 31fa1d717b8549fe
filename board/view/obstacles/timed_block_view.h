#pragma once
#include "board/view/block_view.h"

class TimedBlockModel;

// A piece that counts the player's moves: it shows how many are left.
class TimedBlockView : public BlockView {
public:
    TimedBlockModel* TimedModel() const;
    void InitFromBlockModel(BlockModel& model) override;
    void DrawTimerNumber();
    void OnDespawned() override;
    void SetAlpha(float alpha) override;
    void SetSpriteSortingLayer(std::string_view layer) override;

protected:
    void RegisterForEvents() override;

private:
    void AddTimerAttachment();
    void OnTimerTick();
    Ref<engine::Label> TimeText;
};

// A gift that must be opened in time.
class MysteryBoxView : public TimedBlockView {};
