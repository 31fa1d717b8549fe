/*
 * Declares the show for matches, rockets, strikes and fusions. Its handlers are private and are
 * bound to the events of the board in Listen.
 */
#pragma once
#include "board/view/shows/board_show.h"

// What special pieces look like when they go off: rockets that fly, and two pieces that strike together.
class SpecialAnimations : public BoardShow {
public:
    using BoardShow::BoardShow;

private:
    using Reaches = BoardEvents::Reaches;
    void Listen() override;
    void OnMatchCombo(MatchCombo* combo);
    void OnSpecialSounds(MatchCombo::SpecialCombos combo, float delay);
    void OnFireRocket(TileModel* start, TileModel* destination, BlockModel* carried, float delay, bool launch,
                      bool bonus);
    // The list must hold exactly two reaches here and three for the asterisk, or nothing is shown.
    void OnCrossBreak(BlockModel* piece, TileModel* source, const std::vector<Reaches>& reaches, float delay);
    void OnAsteriskBreak(BlockModel* piece, TileModel* source, const std::vector<Reaches>& reaches);
    void OnDoubleBombBreak(TileModel* source, const BlockQueue& pieces);
    void OnCrossBombBreak(TileModel* source, const BlockQueue& pieces, const std::vector<Reaches>& reaches);
    void OnXBombBreak(TileModel* source, const BlockQueue& pieces, const Reaches& reaches);
    void OnSpecialComboFusion(TileModel* t1, TileModel* t2, float delay);
};
