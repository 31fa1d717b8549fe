/*
 * Wraps computing, applying and showing a delta, so that failures in those steps become text
 * instead of exceptions. The constructors all end in Load, whether the delta was just computed or
 * comes from outside. Try keeps the message of a failure in _errorMessage, and IsReady then stops
 * later transforms. The static Transform has no object to keep a failure in and answers it
 * directly.
 */
#include "gs/data/jxform/jxform.h"
#include "gs/data/jxform/calculate.h"
#include "gs/data/jxform/text.h"
#include "gs/data/jxform/transform.h"
#include <istream>
#include <iterator>
#include <ostream>

namespace gs::data::jxform {

using msgpack::StreamInput;
using msgpack::StreamOutput;
using msgpack::StringOutput;

namespace {
// Serves an empty delta, where the output equals the source. It copies from the current position
// in blocks: 10000 bytes go as 4096, 4096 and 1808.
void CopyRest(std::istream& from, std::ostream& to) {
    StreamOutput output(to);
    char bytes[4096];
    while (std::streamsize count = from.rdbuf()->sgetn(bytes, sizeof bytes)) output.Write({bytes, std::size_t(count)});
}
}

// Does a step and keeps the message if it fails. False means that.
template <class F> bool JXform::Try(F step) {
    try {
        step();
        return true;
    } catch (...) {
        // IsError goes only by whether this text is empty.
        _errorMessage = MessageOf(std::current_exception());
        return false;
    }
}

JXform::JXform(std::string_view base, std::string_view output, const JXformOptions& options) {
    Calculate(base, output, options);
}
JXform::JXform(std::istream& base, std::istream& output, const JXformOptions& options) {
    Calculate(base, output, options);
}
template <class Source> void JXform::Calculate(Source& base, Source& output, const JXformOptions& options) {
    Try([&] {
        // The unpackers are made inside the step, so that a failure while making them is kept as
        // well.
        JXformUnpacker from(base, options.ComputeBaseFP);
        JXformUnpacker to(output, options.ComputeOutputFP);
        Load(jxform::Calculate(from, to, options));
    });
}

JXform::JXform(std::string delta) {
    Try([&] { Load(std::move(delta)); });
}
JXform::JXform(std::istream& delta) {
    Try([&] {
        // The bytes must be out of the stream before it is closed.
        std::string bytes(std::istreambuf_iterator<char>(delta), {});
        StreamInput(delta).Close();
        Load(std::move(bytes));
    });
}
void JXform::Load(std::string delta) {
    // The header is read before the data is kept. If that throws, _data stays empty, which is why
    // the transforms ask IsReady before IsEmpty: a failed delta must not pass for one between
    // equal documents.
    if (!delta.empty()) _header = JXformUnpacker(delta).ReadHeader();
    _data = std::move(delta);
}

bool JXform::IsReady() {
    if (IsError()) _errorMessage = "Invalid transform attempt: " + _errorMessage;
    return !IsError();
}

std::optional<std::string> JXform::Transform(std::string_view source) {
    std::string output;
    bool isDone = IsReady() && Try([&] {
                      // An empty delta has no header to read, so it must be dealt with before an
                      // unpacker is made for it. The source is passed on without being parsed.
                      if (IsEmpty()) {
                          output = source;
                          return;
                      }
                      JXformUnpacker from(source);
                      // The delta is read with fingerprinting, because only its header tells
                      // whether there is a fingerprint to compare.
                      JXformUnpacker delta(_data, true);
                      jxform::Transform(from, delta, std::make_unique<StringOutput>(output));
                  });
    // What was written before a failure is dropped here, whereas the stream version has already
    // passed it on.
    return isDone ? std::optional(std::move(output)) : std::nullopt;
}

bool JXform::Transform(std::istream& source, std::ostream& output) {
    return IsReady() && Try([&] {
               if (IsEmpty()) return CopyRest(source, output);
               JXformUnpacker from(source);
               JXformUnpacker delta(_data, true);
               jxform::Transform(from, delta, std::make_unique<StreamOutput>(output));
           });
}

std::optional<std::string> JXform::Transform(std::istream& source, std::istream& delta, std::ostream& output) {
    try {
        JXformUnpacker from(source);
        JXformUnpacker by(delta, true);
        jxform::Transform(from, by, std::make_unique<StreamOutput>(output));
        return std::nullopt;
    } catch (...) {
        std::exception_ptr error = std::current_exception();
        return std::string(TypeName(error)) + ": " + MessageOf(error);
    }
}

std::string JXform::GetString(bool pretty, bool detailed) const {
    // Comes before the test for emptiness, since a delta that failed to load is empty too.
    if (IsError()) return _errorMessage;
    if (IsEmpty()) return "{}";
    try {
        JXformUnpacker delta(_data);
        return Show(delta, pretty, detailed);
    } catch (...) {
        // Answers the message without keeping it, so a delta that can't be shown isn't marked as
        // failed.
        return MessageOf(std::current_exception());
    }
}
}
