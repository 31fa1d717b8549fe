#pragma once
#include "gs/data/value.h"
#include <memory>
#include <string>
#include <vector>

namespace engine {
class Texture;
}

// What a promotion may be. Its texts, pictures and links all come from outside. Whatever is beyond these limits is left
// out with a line in the log, and the game goes on as without it.
namespace gs::crm {

struct Limits {
    // Of an answer.
    static constexpr std::size_t AnswerBytes = 1 << 20;
    static constexpr int Depth = 32, Promotions = 200, Triggers = 100;

    // Of each promotion.
    static constexpr std::size_t Formulas = 20, FormulaLength = 1000;

    // Of a popup, at scale 1.
    static constexpr int Side = 4096, Place = 8192, Elements = 64;

    static constexpr std::int64_t PictureBytes = 2 << 20, AllPictureBytes = 20 << 20;
    static constexpr int PictureSide = 2048;

    // How many promotions one check looks at.
    static constexpr int Checked = 1000;
};

// Reads an answer of the service. One that is too large or can't be read is an APIError.
data::Dictionary ReadAnswer(std::string_view body);

// These raise an APIError or a DataError, which says what is wrong. A popup can only show the pictures that are fetched
// for it.
void CheckFormulas(const data::List& formulas);
void CheckPopup(const data::Dictionary& popup, const std::vector<std::string>& fetched);

// Where one of the pictures of a popup's part comes from. Empty if there is none, or none that can be read.
std::string AddressIn(const data::Dictionary& part, std::string_view name);

// Whether a picture may come from there: by https, or from the server that has sent the answer.
bool IsPictureAddress(std::string_view address, std::string_view server);

// The name under which the file behind an address is kept: its decoded path, without the server. Empty if there is none
// or if it could lead out of a folder.
std::string FileNameOf(std::string_view address);

// Whether a file really lies where its path says, and not behind a link that leads elsewhere.
bool IsInPlace(const std::string& path, const std::string& name);

// Decodes a PNG or JPEG. Null for anything else, and for one that is too large.
std::shared_ptr<engine::Texture> ReadPicture(std::string bytes);

// Deletes a downloaded file that turned out to be no picture, so that the next answer of the service brings it anew.
void DropPicture(const std::string& path);

// Whether a link may be opened: a web page, or an address of the app that has this scheme, if there is one.
bool MayOpen(std::string_view link, std::string_view appScheme);
}
