#pragma once
#include "gs/data/jxform/format.h"
#include <iosfwd>

namespace gs::data::jxform {

// A binary delta: what turns one MessagePack document into another. It names only what has changed, so it is short, and
// it is applied without making trees of the documents.
//     JXform delta(oldDocument, newDocument);
//     std::string same = *delta.Transform(oldDocument);
// Both documents must be maps with sorted keys, as JSONValueTemplate::Instance() writes them. Nothing here raises an
// error. A JXform that has failed says so in ErrorMessage and never works again.
class JXform {
public:
    // Computes the delta between two documents. Streams must be able to go back.
    JXform(std::string_view base, std::string_view output, const JXformOptions& options = {});
    JXform(std::istream& base, std::istream& output, const JXformOptions& options = {});

    // Takes a delta that was computed before. A stream is read to its end and closed if it is a file.
    explicit JXform(std::string delta);
    explicit JXform(std::istream& delta);

    bool IsError() const { return !_errorMessage.empty(); }
    const std::string& ErrorMessage() const { return _errorMessage; }

    // Equal documents have an empty delta.
    bool IsEmpty() const { return _data.empty(); }

    // None if the delta is empty.
    const std::optional<JXformHeader>& GetHeader() const { return _header; }

    // Empty if the delta is, and after a failure.
    std::string ToByteArray() const { return IsError() ? std::string() : _data; }

    // Applies the delta. None and false mean that it has failed.
    std::optional<std::string> Transform(std::string_view source);
    bool Transform(std::istream& source, std::ostream& output);

    // Applies a delta as it is read. Answers none, or the text of the failure. After a failure the output holds a part of
    // the document. This may run on any thread.
    static std::optional<std::string> Transform(std::istream& source, std::istream& delta, std::ostream& output);

    // Shows the delta as JSON, on one line or indented, and with its header if that is wanted.
    std::string GetString(bool pretty, bool detailed) const;

private:
    template <class F> bool Try(F step);
    template <class Source> void Calculate(Source& base, Source& output, const JXformOptions& options);
    void Load(std::string delta);

    // Whether there has been no failure. Asking after one makes the message longer.
    bool IsReady();

    std::string _data;
    std::optional<JXformHeader> _header;
    std::string _errorMessage;
};
}
