#pragma once
#include "engine/base/registry.h"
#include <tuple>

// Registers a test for each row of a table, under the row's Name. Test is constructed from its row.
//     const TestRows<HitsTargetTest, groups> registered;
template <class Test, const auto& rows, class Indexes = std::make_index_sequence<std::size(rows)>> struct TestRows;
template <class Test, const auto& rows, std::size_t... Indexes>
struct TestRows<Test, rows, std::index_sequence<Indexes...>> {
    template <std::size_t Index> struct OfRow : Test {
        OfRow() : Test(rows[Index]) {}
    };
    std::tuple<engine::Register<OfRow<Indexes>>...> registered{rows[Indexes].Name...};
};
