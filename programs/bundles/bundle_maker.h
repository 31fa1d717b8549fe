#pragma once
#include <string>

// Makes the bundles of an app, and the two manifests by which the game finds its templates in them, from one list. An
// entry of the list names its folders, and a file goes into the bundle that names it most closely:
//     {"bundles": [
//         {"bundleName": "common", "folders": ["Figures"]},
//         {"bundleName": "world2", "folders": ["Figures/Whale"], "resident": false, "chapter": 2}
//     ]}
// Resident bundles name the files that lie in content/ anyway. The others hold theirs. The game finds templates by their
// bare names, so no two may share one, except in folders that the list names as "byPath".
struct BundleMaker {
    // The text of the list.
    std::string list;

    // Where the folders lie, and where the manifests and resident bundles go.
    std::string source, content;

    // Where the others go, and the address of that folder.
    std::string downloads, address;

    // The platform of the bundles.
    std::string prefix = "and_";

    // Files that haven't changed are left alone. Throws with a text that says what is wrong.
    void Make() const;
};
