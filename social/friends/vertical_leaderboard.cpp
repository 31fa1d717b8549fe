/*
 * Animates the player's row from its old place up to the one earned by the new score. Begin
 * scrolls to the row and, for a new rank, starts a chain of ScaleUp, Rise and Land, each set off
 * by the end of the step before. Rise lets Pass move the rows and CountUp run the score. Items
 * keeps its old order throughout, so PlaceOf still gives the old place.
 */
#include "social/friends/vertical_leaderboard.h"
#include "core/constants/sfx_names.h"
#include "effects/effect_controller.h"
#include "effects/particle_manager.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"
#include "services/sound_manager.h"
#include <set>

static const Register<VerticalLeaderboard> registered("VerticalLeaderboard");

void VerticalLeaderboard::Describe(Fields& fields) {
    BasicLeaderboard::Describe(fields);
    ENGINE_FIELDS(ANIMATE_TIME, SCALEDOWN_TIME);
}

void VerticalLeaderboard::OnEnabled() {
    BasicLeaderboard::OnEnabled();
    Begin();
}
void VerticalLeaderboard::Init(Rows rows) {
    BasicLeaderboard::Init(std::move(rows));
    // The rows before may have been on their way.
    if (_gridLayoutGroup) _gridLayoutGroup->SetEnabled(true);
    if (ScrollRect) ScrollRect->SetEnabled(true);
    auto own = std::ranges::find_if(Items, [](auto& row) { return row && row->IsLocal; });
    _localPlayer = own == Items.end() ? nullptr : *own;
    Begin();
}

// ---------------------------------------------------------------------- Where the list stands

int VerticalLeaderboard::PlaceOf(const Ref<BasicLeaderboardItem>& row) const {
    return int(std::ranges::find(Items, row) - Items.begin());
}
float VerticalLeaderboard::Height() const {
    auto rect = _localPlayer->Object().Find<engine::UIRect>();
    return rect ? rect->Size().y : 0;
}

// With a view of 400 over a content of 1000, 600 are hidden; a bottom of 560 gives 1 - 160 / 600,
// about 0.73. The clamp keeps the view inside the list near either end.
float VerticalLeaderboard::PositionFor(float bottom) const {
    if (!ScrollRect || !ScrollRect->Content || !ScrollRect->View()) return 0;
    float view = ScrollRect->View()->Size().y, hidden = ScrollRect->Content->Size().y - view;
    // What fits into its view stays at the top.
    return hidden > 0 ? std::clamp(1 - (bottom - view) / hidden, 0.f, 1.f) : 1;
}

// ---------------------------------------------------------------------- The way up

void VerticalLeaderboard::Begin() {
    constexpr float look = 0.25f, breath = 0.1f;
    // Enabling and filling can come in either order, so both call this, and it goes on only when
    // both are done. Once a rise has begun, _animated makes later calls return before they even
    // scroll.
    if (!_enabled || _animated || !_localPlayer) return;
    _animated = _isNewRank;
    float top = _gridLayoutGroup ? _gridLayoutGroup->Top : 0;
    _itemHeight = _gridLayoutGroup ? _gridLayoutGroup->CellSize.y + _gridLayoutGroup->Spacing.y : Height();
    // Leaves half a row in view below the player's: at place 4, with 100 per row and 10 at the
    // top, the view ends at 100 * 5.5 + 10 = 560.
    _beginPos = PositionFor(_itemHeight * (float(PlaceOf(_localPlayer)) + 1.5f) + top);
    if (ScrollRect) ScrollRect->SetVerticalPosition(_beginPos);
    if (!_isNewRank) return;
    engine::After(&Object(), look, [this] {
        // Init may have put in other rows during the pause.
        if (!_isNewRank || !_localPlayer) return;
        if (ScrollRect) ScrollRect->SetEnabled(false);
        engine::After(&Object(), breath, [this] { ScaleUp(); });
    });
}

void VerticalLeaderboard::ScaleUp() {
    constexpr float grown = 1.15f, seconds = 0.25f;
    if (!_localPlayer) return;
    auto& row = _localPlayer->Object();
    // The grid has to be off before the sibling index changes, or it could lay the row out anew at
    // another place. It would also work against the tweens that move the rows.
    if (_gridLayoutGroup) _gridLayoutGroup->SetEnabled(false);
    row.SetSiblingIndex(std::numeric_limits<int>::max());
    _playerCanvas = row.Add<engine::Canvas>();
    _playerCanvas->ShowAtOnce();
    _playerCanvas->OwnSorting = true;
    _playerCanvas->SortingLayer = "AboveFTUE";
    _playerCanvas->SortingOrder = 20;
    engine::Scale(&row, grown, seconds).With(Ease::InOutQuad).Then(this, [this] { Rise(); });
}

// Goes up from the row above and stops at the first higher score, which relies on the best being
// first. A tie is passed as well: with 900, 700 and 500 above, a new score of 700 passes 500 and
// 700.
BasicLeaderboard::Rows VerticalLeaderboard::ItemsToKnockDown() const {
    Rows overtaken;
    for (int i = PlaceOf(_localPlayer) - 1; i >= 0; i--) {
        auto& row = Items[std::size_t(i)];
        if (!row || row->Score > _localPlayer->NewHighScore()) break;
        overtaken.push_back(row);
    }
    return overtaken;
}

void VerticalLeaderboard::Rise() {
    if (!_localPlayer) return;
    auto overtaken = ItemsToKnockDown();
    // Set before CountUp and the landing's delay read it. With nobody to pass, the row lands after
    // 0.2 seconds plus SCALEDOWN_TIME.
    if (overtaken.empty())
        ANIMATE_TIME = 0.2f;
    else
        Pass(overtaken);
    CountUp();
    engine::Scale(&_localPlayer->Object(), 1, SCALEDOWN_TIME)
        .Delay(ANIMATE_TIME)
        .With(Ease::InOutBack)
        .Then(this, [this] { Land(); });
}

void VerticalLeaderboard::Pass(const Rows& overtaken) {
    auto& row = _localPlayer->Object();
    auto count = float(overtaken.size());
    if (ScrollRect) {
        float cell = _gridLayoutGroup ? _gridLayoutGroup->CellSize.y : _itemHeight;
        float top = _gridLayoutGroup ? _gridLayoutGroup->Top : 0;
        float view = ScrollRect->View() ? ScrollRect->View()->Size().y : 0;
        // The view should begin one row height above the last row passed. At place 2, with cells
        // and rows of 100, 10 at the top and a view of 400, it ends at 510 and begins at 110. The
        // larger position is the higher one, so the list never scrolls down here.
        float end = PositionFor(cell * float(PlaceOf(overtaken.back())) + top - Height() + view);
        engine::Scroll(ScrollRect, std::max(_beginPos, end), ANIMATE_TIME).With(Ease::OutExpo);
    }
    float height = Height() * row.WorldScale().y;
    auto trail = ParticleManager::CreateInterfaceEffect(EffectId::LeaderBoardItemMagicDustEffect,
                                                        row.Position() - Vector3(0, height, 0), &row);
    SoundManager::PlaySFX(SFXNames::LEADERBOARD_RISE);
    engine::MoveLocalY(&row, row.LocalPosition().y + _itemHeight * count, ANIMATE_TIME)
        .With(Ease::OutExpo)
        .Then(this, [trail] {
            if (trail) trail->StopEffect();
        });
    engine::Schedule
        ->Value(&row, float(_localPlayer->Rank), float(_localPlayer->MyModel.NewRank), ANIMATE_TIME,
                [this](float rank) {
                    _localPlayer->Rank = int(rank);
                    _localPlayer->BasicLeaderboardItem::SetRank();
                })
        .With(Ease::OutExpo);
    for (std::size_t i = 0; i < overtaken.size(); i++) {
        auto other = overtaken[i];
        auto& object = other->Object();
        // The fourth power crowds the starts at the beginning, when the rising row is fastest. For
        // four rows and one second they come at 0, 0.004, 0.06 and 0.32.
        engine::MoveLocalY(&object, object.LocalPosition().y - _itemHeight, SCALEDOWN_TIME)
            .Delay(ANIMATE_TIME * std::pow(float(i) / count, 4.f))
            .With(Ease::InOutQuad)
            .Then(other, [this, other] { RankAnew(*other); });
    }
}

// Counts distinct better scores, so equal rows share a rank and leave no gap: behind 900, 900 and
// 800, a row of 700 is third. The player counts with the new score, since Score may still be
// running up.
void VerticalLeaderboard::RankAnew(BasicLeaderboardItem& row) {
    std::set<std::int64_t> better;
    for (auto& other : Items) {
        if (!other) continue;
        auto score = other == _localPlayer ? other->NewHighScore() : other->Score;
        if (score > row.Score) better.insert(score);
    }
    row.Rank = int(better.size()) + 1;
    row.SetRank();
}

void VerticalLeaderboard::CountUp() {
    // Shares of the way, since a float can't hold every score.
    auto from = _localPlayer->Score, way = _localPlayer->NewHighScore() - from;
    engine::Schedule
        ->Value(&_localPlayer->Object(), 0.f, 1.f, ANIMATE_TIME,
                [this, from, way](float share) {
                    // From 1000 to 1005, a share of 0.5 shows 1003, and a share of 1 the exact new
                    // score.
                    _localPlayer->Score = from + std::int64_t(std::ceil(double(share) * double(way)));
                    _localPlayer->SetScore();
                })
        .With(Ease::OutExpo);
}

void VerticalLeaderboard::Land() {
    if (!_localPlayer) return;
    auto& row = _localPlayer->Object();
    float height = Height() * row.WorldScale().y;
    ParticleManager::CreateInterfaceEffect(EffectId::LeaderBoardItemMagicPuffEffect,
                                           row.Position() - Vector3(0, height / 2, 0), &row);
    SoundManager::PlaySFX(SFXNames::LEADERBOARD_LAND);
    // Sets the final rank also when nobody was passed and so no rank was counted.
    _localPlayer->Rank = _localPlayer->MyModel.NewRank;
    _localPlayer->SetRank();
    // Who had as many points as the player before is alone there now.
    for (auto i = std::size_t(PlaceOf(_localPlayer)) + 1; i < Items.size(); i++)
        if (Items[i]) RankAnew(*Items[i]);
    auto& label = _localPlayer->RankText;
    if (label && _localPlayer->Rank >= 1 && _localPlayer->Rank <= 3)
        ParticleManager::CreateInterfaceEffect(EffectId::TotemMedalRevealEffect, label->Object().Position(), &row);
    // Without its own canvas the row is drawn among the others again. The grid stays off until the
    // next Init, so it can't shift the rows.
    if (_playerCanvas) engine::Destroy(_playerCanvas);
    if (ScrollRect) ScrollRect->SetEnabled(true);
}
