#pragma once
#include "engine/base/routine.h"
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace engine {

// Takes the body of an answer while it arrives, on the main thread.
class HttpReceiver {
public:
    virtual ~HttpReceiver() = default;

    // Comes first, if the server announces a length.
    virtual void Begin(std::int64_t) {}

    // Takes at most 16384 bytes. False stops the transfer.
    virtual bool Receive(std::string_view block) = 0;

    // Everything has arrived.
    virtual void End() {}
};

// What servers have set as cookies. Requests that share a jar send them back, each to the server that it came from. They
// last as long as the jar.
class CookieJar {
public:
    CookieJar() = default;
    ~CookieJar();
    CookieJar(const CookieJar&) = delete;

private:
    friend class HttpRequest;

    // Made and used by the network's thread, as long as there is a request with this jar.
    void* _cookies = nullptr;
};

// A request to a web server, and its answer.
//     auto request = HttpRequest::Get("https://example.org/news.json");
//     request->Send();
//     co_await For(request);
//     if (!request->Failed() && request->Status() == 200) Read(request->Body());
// Any number of them run at once on one thread, which goes on while the app is paused. What a request answers changes
// only between frames: in phase 6, before the routines go on. A "file:" address reads one of the app's own files.
class HttpRequest : public Pending, public std::enable_shared_from_this<HttpRequest> {
public:
    using Pairs = std::vector<std::pair<std::string, std::string>>;

    static std::shared_ptr<HttpRequest> Get(std::string url);
    static std::shared_ptr<HttpRequest> Post(std::string url, std::string body = {});

    // Sends the fields of a form.
    static std::shared_ptr<HttpRequest> PostForm(std::string url, const Pairs& fields);

    // One that nobody holds any longer is aborted.
    ~HttpRequest() override;

    // Everything that describes the request is set before Send.

    // Headers are sent in the order in which they were first set. A name or value with line breaks or zero bytes is an
    // std::invalid_argument.
    void SetHeader(const std::string& name, const std::string& value);

    // The body goes there instead of into Body().
    void SetReceiver(std::shared_ptr<HttpReceiver> receiver) { _receiver = std::move(receiver); }

    // Takes cookies along, and takes new ones in. Without a jar there are none.
    void SetCookies(std::shared_ptr<CookieJar> jar);

    // Whether a long body may wait until the server has agreed to take it. It may, unless this says otherwise.
    void SetExpectContinue(bool allowed);

    // How many bytes the body of an answer may have. A longer one fails while it arrives.
    void SetLimit(std::int64_t bytes);

    // For addresses that come from outside: redirections lead only to https or to the very same server, and no
    // address names a user.
    void SetCautious();

    // The limit of bodies that are kept in memory, unless another one is set. What goes to a receiver has none.
    static constexpr std::int64_t UsualLimit = 32 << 20;

    void Send();

    // Sends the request and waits for its end. It fails when for so many seconds nothing more has arrived.
    Routine Finish(float timeOut);

    // Sends the request and blocks this thread until its end, without any frame. False if that takes longer than so many
    // milliseconds; 0 sets no limit.
    bool SendAndWait(int timeOut);

    // Ends the request as failed. Its error then contains "user aborted".
    void Abort();

    bool Done() const override { return _state.done; }

    // There was no whole answer. An answer with an error status is none of these failures.
    bool Failed() const override { return _state.failed; }
    std::string Error() const override { return _state.error; }
    float Progress() const override { return float(DownloadProgress()); }

    // 1 as soon as nothing is left to send.
    double UploadProgress() const;

    // Grows with every block that arrives, also if the length is unknown. It is 1 only at the end.
    double DownloadProgress() const;

    // 0 as long as there is no answer.
    int Status() const { return _state.status; }

    // In the order of the answer.
    const Pairs& Headers() const { return _state.headers; }

    // Finds a header in any letter case.
    std::optional<std::string> Header(std::string_view name) const;

    const std::string& Body() const { return _body; }

private:
    friend class Transfers;
    struct Transfer;

    // What is known of the answer.
    struct State {
        int status = 0;
        Pairs headers;

        // Bytes. A length of -1 is unknown.
        std::int64_t sent = 0, received = 0, length = -1;

        bool done = false;
        bool failed = false;
        std::string error;
    };

    HttpRequest(std::string url, bool isPost, std::string body);
    void ReadFile();
    void Update();
    void Take(std::string_view bytes);
    void Stop(std::string error);
    void Fail(std::string error);

    std::shared_ptr<Transfer> _transfer;
    std::shared_ptr<HttpReceiver> _receiver;
    State _state;
    std::string _body;
    bool _isSent = false;
    bool _lengthTold = false;
};

// For tests whose server runs in the same process: waits until everything that has arrived so far is taken in. Answers
// how many requests are still under way. Those that wait for their receiver don't count.
int SettleTransfers();
}
