#pragma once

// Tests that repeat something many times, or go through many cases, ask here for their number. Under the sanitizers, where
// all takes five times as long, a fifth is enough: a fault of memory shows at its first sight.
//     for (int round = 0; round < Rounds(50); round++)
//     for (std::size_t i = 0; i < cases.size(); i += Stride)
#ifdef SANITIZE
inline constexpr int Stride = 5;
#else
inline constexpr int Stride = 1;
#endif
constexpr int Rounds(int usually) { return (usually + Stride - 1) / Stride; }
