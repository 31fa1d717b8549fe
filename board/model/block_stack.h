#pragma once
#include "board/model/block_model.h"
#include <bit>

// The blocks of a cell, one at most on each layer. The lowest layer is that of the piece. Most cells hold nothing else,
// and take no room for more.
class BlockStack {
public:
    static constexpr int Layers = 16;
    BlockStack() = default;
    BlockStack(const BlockStack& other) { *this = other; }
    BlockStack& operator=(const BlockStack& other) {
        for (int layer = 0; layer < Layers; layer++) Set(layer, other.Keep(layer));
        return *this;
    }

    bool Has(int layer) const { return _holds >> layer & 1; }

    // Whether there is one on any of these layers.
    template <class... Layer> bool HasAny(Layer... layers) const { return _holds & ((1 << layers) | ...); }
    bool HasMoreThanPiece() const { return _holds > 1; }
    bool Empty() const { return !_holds; }
    BlockModel* Get(int layer) const { return Has(layer) ? At(layer).get() : nullptr; }
    BlockPtr Keep(int layer) const { return Has(layer) ? At(layer) : nullptr; }

    // Asks about each block, from the highest layer down, until the operation answers true. Answers whether it did.
    template <class F> bool AnyFromTop(F&& op) const {
        for (unsigned left = _holds; left;) {
            int layer = int(std::bit_width(left)) - 1;
            left &= ~(1u << layer);
            if (op(*At(layer))) return true;
        }
        return false;
    }

    // Either may have none.
    static void SwapPieces(BlockStack& a, BlockStack& b) {
        a._piece.swap(b._piece);
        auto differs = (a._holds ^ b._holds) & 1;
        a._holds = std::uint16_t(a._holds ^ differs);
        b._holds = std::uint16_t(b._holds ^ differs);
    }

    void Set(int layer, BlockPtr block) {
        if (!block) return void(Take(layer));
        if (layer && !_others) _others = std::make_unique<Others>();
        _holds = std::uint16_t(_holds | 1 << layer);
        At(layer) = std::move(block);
    }

    // Answers what lay there.
    BlockPtr Take(int layer) {
        if (!Has(layer)) return nullptr;
        _holds = std::uint16_t(_holds & ~(1 << layer));
        return std::exchange(At(layer), nullptr);
    }

private:
    struct Others : engine::InRecycledMemory {
        std::array<BlockPtr, Layers - 1> blocks;
    };
    BlockPtr& At(int layer) { return layer ? _others->blocks[std::size_t(layer - 1)] : _piece; }
    const BlockPtr& At(int layer) const { return layer ? _others->blocks[std::size_t(layer - 1)] : _piece; }
    BlockPtr _piece;
    std::unique_ptr<Others> _others;

    // A bit for each layer.
    std::uint16_t _holds = 0;
};
