#pragma once
#include "gs/data/value.h"
#include <string>
#include <vector>

// The language in which clients search for clans. A filter is one of these:
//     PATH = NUMBER
//     id = 'TEXT'
//     PATH like 'TEXT' escape '\'
//     lower(PATH) like 'TEXT' escape '\'
// or several of them in brackets: (id = 'clan:1' or id = 'clan:2'). A path is "id", which is "clan:" and the clan's id, or
// leads into its document, as in "d.name". In a text, a quote is doubled. For "like", % stands for any characters and _ for
// one, unless a \ stands before them.
//
// An order is PATH or poly_length(PATH), which counts what is there; with "desc" behind it the greatest comes first.

namespace backend {

struct FoundClan {
    std::string id;
    gs::data::Dictionary document;
};

// Keeps the clans that pass all filters, in the order that the first of the orderings gives, at a tie the next one. Anything
// else than the above is a Refusal.
void Search(std::vector<FoundClan>& clans, const gs::data::List& filters, const gs::data::List& orderings);
}
