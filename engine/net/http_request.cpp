/*
 * Carries web requests on one background thread and hands their answers over on the main thread.
 * Send passes a request's transfer to that thread as a command, and the thread runs it in
 * libcurl's multi handle, whose callbacks fill the transfer's buffer and state under the
 * transfer's own mutex. A frame step then calls Update, which takes both over into the request,
 * feeds the receiver or the body, and lets a halted transfer go on. A "file:" address given to
 * Send is read through Files instead, and SendAndWait runs the transfer on the calling thread.
 * Requests are held weakly here and transfers are shared, so a request can vanish while the thread
 * still works on its transfer.
 */
#include "engine/net/http_request.h"
#include "engine/base/clock.h"
#include "engine/base/global.h"
#include "engine/base/text.h"
#include "engine/net/http_transfer.h"
#include "engine/net/url.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include <algorithm>
#include <condition_variable>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <thread>

namespace engine {

namespace {
// HttpReceiver::Receive promises blocks of at most this size, so both must change together.
constexpr std::size_t BlockSize = 16384;

// Callers may look for "user aborted" in the error, as Abort promises.
constexpr const char* Aborted = "The request was user aborted";

// The static runs the global setup once, even if two threads come here together. Its result is
// kept, so after a failure later calls throw too.
void LoadLibrary() {
    static const CURLcode isReady = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (isReady != CURLE_OK) throw std::runtime_error("The network library can't be used");
}

bool IsFileUrl(std::string_view url) { return ToLower(url.substr(0, 5)) == "file:"; }
}

// The thread that carries all requests, and the way to it.
class Transfers {
public:
    using Transfer = std::shared_ptr<HttpRequest::Transfer>;
    ~Transfers() { End(); }

    void Add(const std::shared_ptr<HttpRequest>& request) {
        _requests.push_back(request);
        Order(Command::Add, request->_transfer);
    }
    void Drop(const Transfer& transfer) { Order(Command::Drop, transfer); }
    void GoOn(const Transfer& transfer) { Order(Command::GoOn, transfer); }

    // Brings all requests up to date.
    void Tell() {
        // Whoever hears of an answer may send the next request. The copy keeps its room from frame to frame.
        _told = _requests;
        // The lock keeps the request alive during its Update, even if a receiver lets go of the
        // last other reference.
        for (auto& each : _told)
            if (auto request = each.lock()) request->Update();
        _told.clear();
        // Works on _requests and not on the copy, so that requests added during the updates stay
        // for the next frame.
        std::erase_if(_requests, [](auto& each) {
            auto request = each.lock();
            return !request || request->Done();
        });
    }

    // Takes a new number and waits until the thread has answered it. What arrived then lies in the
    // transfers; the requests see it only at the next Tell.
    int Settle() {
        if (_requests.empty()) return 0;
        std::unique_lock lock(_mutex);
        std::uint64_t asked = ++_asked;
        curl_multi_wakeup(_multi);
        _changed.wait(lock, [&] { return _settled >= asked; });
        return _underWay;
    }

    // The mutex is free again before the join, because the thread needs it to see _ending. After
    // the join nobody else touches the lists and handles, and each easy handle leaves the multi
    // handle before that one is cleaned up. A second call finds no thread and returns.
    void End() {
        if (!_thread.joinable()) return;
        {
            std::lock_guard lock(_mutex);
            _ending = true;
        }
        curl_multi_wakeup(_multi);
        _thread.join();
        for (auto& transfer : _running) {
            curl_multi_remove_handle(_multi, transfer->easy);
            transfer->Release();
        }
        _running.clear();
        _held.clear();
        _commands.clear();
        curl_multi_cleanup(std::exchange(_multi, nullptr));
        _ending = false;
    }

private:
    struct Command {
        enum Kind { Add, Drop, GoOn } kind;
        Transfer transfer;
    };

    // Without a thread there is nothing to drop or to continue, so only Add starts one. The new
    // thread waits at the mutex until its first command is in the list.
    void Order(Command::Kind kind, const Transfer& transfer) {
        std::lock_guard lock(_mutex);
        if (!_thread.joinable()) {
            if (kind != Command::Add) return;
            Begin();
        }
        _commands.push_back({kind, transfer});
        if (kind == Command::Add) _underWay++;
        curl_multi_wakeup(_multi);
    }

    void Begin() {
        // The thread must have ended before the library's own state goes at exit.
        [[maybe_unused]] static const bool endsAtExit = !std::atexit(EndAtExit);
        LoadLibrary();
        _multi = curl_multi_init();
        // Comes last, since Work uses _multi at once.
        _thread = std::thread([this] { Work(); });
    }
    static void EndAtExit();

    // Each round follows the commands, lets the library read and write, takes out what has
    // finished, and then sleeps until a socket, a timer of the library or a wakeup calls.
    void Work() {
        while (true) {
            std::vector<Command> commands;
            std::uint64_t asked;
            {
                std::lock_guard lock(_mutex);
                if (_ending) return;
                commands.swap(_commands);
                // Read under the same lock as the commands, so whatever was ordered before a call
                // of Settle has been followed when its number is answered.
                asked = _asked;
            }
            for (auto& command : commands) Follow(command);
            int running = 0;
            curl_multi_perform(_multi, &running);
            TakeFinished();
            // Transfers that have just been started need curl_multi_perform before there is
            // anything to poll for.
            if (StartHeld()) continue;
            // Somebody who waits for the thread wants to know when nothing more is there to be read.
            bool isAwaited = asked != _settled;
            int active = 0;
            // With somebody waiting it only looks and doesn't sleep. If _asked is 5 and _settled
            // 4, rounds follow without a pause until no socket is active; then _settled becomes 5.
            curl_multi_poll(_multi, nullptr, 0, isAwaited ? 0 : 60000, &active);
            if (!isAwaited || active) continue;
            std::lock_guard lock(_mutex);
            _settled = asked;
            _underWay = int(std::ranges::count_if(_running, [](auto& each) { return !each->IsHalted(); }));
            _underWay += int(_held.size());
            // Requests that were added during this round are neither running nor held yet.
            _underWay += int(std::ranges::count(_commands, Command::Add, &Command::kind));
            _changed.notify_all();
        }
    }

    // A transfer that has finished meanwhile is in neither list, so a late Drop or GoOn does
    // nothing.
    void Follow(const Command& command) {
        auto& transfer = command.transfer;
        auto found = std::ranges::find(_running, transfer);
        if (command.kind == Command::Add) {
            Start(transfer);
        } else if (found != _running.end() && command.kind == Command::GoOn) {
            // The library may call TakeBody from within this call, with the block that was refused
            // before.
            curl_easy_pause(transfer->easy, CURLPAUSE_CONT);
        } else if (found != _running.end()) {
            Remove(found);
        } else {
            std::erase(_held, transfer);
        }
    }

    // The library looks up each name on a thread of its own, and keeps what it finds for a minute. So while one request
    // looks for a server, the others to that server are held.
    void Start(const Transfer& transfer) {
        // Of three requests to one new server, the first starts and two are held. Once the first
        // has isNamed, the second starts, and holds the third back until it is named itself.
        auto isLookingToo = [&](const Transfer& other) { return !other->isNamed && other->Host() == transfer->Host(); };
        if (std::ranges::any_of(_running, isLookingToo)) {
            _held.push_back(transfer);
            return;
        }
        // The easy handle is made only here, so held transfers have none to release.
        transfer->Prepare();
        curl_multi_add_handle(_multi, transfer->easy);
        _running.push_back(transfer);
    }

    // Answers whether one of them could start.
    bool StartHeld() {
        std::size_t before = _held.size();
        // Start may put a transfer back into _held, so the loop runs over the old list, taken out
        // beforehand.
        for (auto& transfer : std::exchange(_held, {})) Start(transfer);
        return _held.size() < before;
    }

    void TakeFinished() {
        int left = 0;
        while (CURLMsg* message = curl_multi_info_read(_multi, &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            // The message is no longer valid once its handle is removed, so the result is copied
            // first.
            CURLcode result = message->data.result;
            auto found = std::ranges::find(_running, message->easy_handle, [](auto& each) { return each->easy; });
            // This copy keeps the transfer alive when Remove erases the list's entry, which may be
            // the last one.
            Transfer transfer = *found;
            Remove(found);
            transfer->Finish(result);
        }
    }

    void Remove(std::vector<Transfer>::iterator found) {
        curl_multi_remove_handle(_multi, (*found)->easy);
        (*found)->Release();
        _running.erase(found);
    }

    // Only the main thread uses these.
    std::vector<std::weak_ptr<HttpRequest>> _requests, _told;
    std::thread _thread;

    // Made before the thread starts and cleaned up after it has ended. In between, other threads
    // may only call curl_multi_wakeup on it.
    CURLM* _multi = nullptr;

    // Only the thread uses these.
    std::vector<Transfer> _running, _held;

    // Guards what follows.
    std::mutex _mutex;
    std::condition_variable _changed;
    std::vector<Command> _commands;
    bool _ending = false;

    // How often somebody has waited for the thread, and up to which time that was answered.
    std::uint64_t _asked = 0, _settled = 0;

    int _underWay = 0;
};

namespace {
constinit Global<Transfers> Network;
const FrameStep arrivals(Phase::Routines, 50, [] {
    if (Network.Made()) Network->Tell();
});
}

void Transfers::EndAtExit() {
    if (Network.Made()) Network->End();
}

int SettleTransfers() { return Network.Made() ? Network->Settle() : 0; }

HttpRequest::HttpRequest(std::string url, bool isPost, std::string body) : _transfer(std::make_shared<Transfer>()) {
    _transfer->url = std::move(url);
    _transfer->isPost = isPost;
    _transfer->body = std::move(body);
}

// The constructor is private, so std::make_shared can't reach it. The request must belong to a
// shared_ptr, because Send calls shared_from_this.
std::shared_ptr<HttpRequest> HttpRequest::Get(std::string url) {
    return std::shared_ptr<HttpRequest>(new HttpRequest(std::move(url), false, {}));
}
std::shared_ptr<HttpRequest> HttpRequest::Post(std::string url, std::string body) {
    return std::shared_ptr<HttpRequest>(new HttpRequest(std::move(url), true, std::move(body)));
}
// The fields a = 1 and b = 2 become "a=1&b=2". Names and values are encoded, so a "&" or "="
// within them doesn't split a field.
std::shared_ptr<HttpRequest> HttpRequest::PostForm(std::string url, const Pairs& fields) {
    std::string body;
    for (auto& [name, value] : fields) {
        if (!body.empty()) body += '&';
        body += PercentEncoded(name) + "=" + PercentEncoded(value);
    }
    auto request = Post(std::move(url), std::move(body));
    request->SetHeader("Content-Type", "application/x-www-form-urlencoded");
    return request;
}

HttpRequest::~HttpRequest() {
    // The command shares the transfer, so the buffers that the library points to outlast this
    // request.
    if (_isSent && !_state.done && Network.Made()) Network->Drop(_transfer);
}

void HttpRequest::SetHeader(const std::string& name, const std::string& value) {
    // The length 3 is needed, or the string would end before its zero byte.
    auto isUnfit = [](const std::string& text) { return text.find_first_of(std::string("\r\n\0", 3)) != text.npos; };
    if (name.empty() || name.find_first_of(":; ") != name.npos || isUnfit(name) || isUnfit(value))
        throw std::invalid_argument("This header can't be sent: " + name.substr(0, name.find_first_of("\r\n")));
    auto& headers = _transfer->headers;
    // A header set again in other letter case replaces the earlier one and keeps its place.
    auto found = std::ranges::find_if(headers, [&](auto& each) { return EqualsIgnoringCase(each.first, name); });
    if (found == headers.end())
        headers.emplace_back(name, value);
    else
        *found = {name, value};
}

void HttpRequest::SetCookies(std::shared_ptr<CookieJar> jar) { _transfer->jar = std::move(jar); }
void HttpRequest::SetExpectContinue(bool allowed) { _transfer->expectContinue = allowed; }

void HttpRequest::SetLimit(std::int64_t bytes) { _transfer->limit = bytes; }
void HttpRequest::SetCautious() { _transfer->isCautious = true; }

void HttpRequest::Send() {
    if (std::exchange(_isSent, true)) return;
    // This and the limit must stand before Add, since the thread then reads them without a lock.
    _transfer->isStreamed = bool(_receiver);
    if (!_transfer->limit && !_receiver) _transfer->limit = UsualLimit;
    if (IsFileUrl(_transfer->url)) return ReadFile();
    Network->Add(shared_from_this());
}

// A request that was already sent answers true at once, without waiting. Other failures than the
// time limit answer true as well and show in Failed(). isStreamed isn't set here: TakeBody would
// halt a long body, and nobody could empty the buffer while this thread is blocked.
bool HttpRequest::SendAndWait(int timeOut) {
    if (std::exchange(_isSent, true)) return true;
    // Even what goes to a receiver is all in memory first.
    if (!_transfer->limit) _transfer->limit = UsualLimit;
    LoadLibrary();
    _transfer->Prepare();
    curl_easy_setopt(_transfer->easy, CURLOPT_TIMEOUT_MS, long(timeOut));
    CURLcode result = curl_easy_perform(_transfer->easy);
    _transfer->Finish(result);
    _transfer->Release();
    Update();
    return result != CURLE_OPERATION_TIMEDOUT;
}

Routine HttpRequest::Finish(float timeOut) {
    Send();
    double progress = 0;
    // As a frame counts at most 0.25 seconds, a timeOut of 10 needs more than 40 frames.
    float waited = 0;
    while (!Done()) {
        co_await NextFrame();
        // A single frame counts little, so that nothing fails just because the app was paused.
        waited += std::min(Time->UnscaledFrameTime(), 0.25f);
        if (std::exchange(progress, DownloadProgress()) != progress) waited = 0;
        if (waited > timeOut) Stop("The server doesn't answer any more");
    }
}

void HttpRequest::Abort() { Stop(Aborted); }

void HttpRequest::Stop(std::string error) {
    // The first end counts: an Abort after the answer changes nothing.
    if (_state.done) return;
    if (_isSent && Network.Made()) Network->Drop(_transfer);
    Fail(std::move(error));
}

void HttpRequest::Fail(std::string error) {
    _state.done = true;
    _state.failed = true;
    _state.error = std::move(error);
}

// Only what belongs to the app can be read, whatever the address says.
void HttpRequest::ReadFile() {
    std::string_view url = _transfer->url;
    std::string_view named = url.substr(5);
    // "//localhost/a" and "///a" both become "/a", while "/a" stays as it is.
    if (named.starts_with("//localhost/")) named.remove_prefix(11);
    if (named.starts_with("///")) named.remove_prefix(2);
    auto decoded = PercentDecoded(named);
    bool isOwn = false;
    std::string path;
    // Checked after decoding, so that an encoded zero byte or slash is seen as what it is.
    if (decoded && decoded->starts_with('/') && decoded->find('\0') == decoded->npos) {
        path = std::filesystem::weakly_canonical(*decoded).string();
        // Both sides are resolved, since ".." or a symbolic link could lead elsewhere. The added
        // "/" keeps "/data/app2/x" from passing as part of "/data/app".
        for (auto& folder : {Files->Content(), Files->Persistent(), Files->Temporary()})
            isOwn |= path.starts_with(std::filesystem::weakly_canonical(folder).string() + "/");
    }
    if (!isOwn) return Fail("The address is outside the app's own folders");
    Files->ReadAsync(this, path, [this](std::optional<std::string> bytes) {
        // The request may have been aborted while the file was read.
        if (_state.done) return;
        if (!bytes) return Fail("The file can't be read");
        // Status and length must be there before Take, which calls the receiver's Begin only with
        // both.
        _state.status = 200;
        _state.length = std::int64_t(bytes->size());
        _state.received = _state.length;
        Take(*bytes);
        if (_state.done) return;
        _state.done = true;
        if (_receiver) _receiver->End();
    });
}

void HttpRequest::Update() {
    if (_state.done) return;
    std::string arrived;
    State state;
    bool wasHalted = false;
    {
        // Held only for the exchange, so the receiver runs without the lock and the thread can go
        // on storing.
        std::lock_guard lock(_transfer->mutex);
        arrived.swap(_transfer->arrived);
        state = _transfer->state;
        wasHalted = std::exchange(_transfer->isHalted, false);
    }
    // Kept back until the body is handed over, because Take stops as soon as _state.done is true.
    bool isDone = std::exchange(state.done, false);
    bool hasFailed = state.failed;
    _state = std::move(state);
    if (wasHalted) Network->GoOn(_transfer);
    Take(arrived);
    // Whoever took the body may have ended the request.
    if (_state.done || !isDone) return;
    _state.done = true;
    if (_receiver && !hasFailed) _receiver->End();
}

void HttpRequest::Take(std::string_view bytes) {
    if (!_receiver) {
        _body += bytes;
        return;
    }
    if (_state.length >= 0 && _state.status && !std::exchange(_lengthTold, true)) _receiver->Begin(_state.length);
    // 40000 bytes go out as 16384, 16384 and 7232. The loop also ends when the receiver itself
    // aborts the request.
    for (std::size_t at = 0; at < bytes.size() && !_state.done; at += BlockSize)
        if (!_receiver->Receive(bytes.substr(at, BlockSize))) Stop("The receiver refused the answer");
}

double HttpRequest::UploadProgress() const {
    if (_state.done) return 1;
    if (!_isSent) return 0;
    std::size_t size = _transfer->body.size();
    // An empty body has nothing left to send, and would divide by zero.
    return size ? std::min(1., double(_state.sent) / double(size)) : 1;
}

double HttpRequest::DownloadProgress() const {
    if (_state.done) return 1;
    auto received = double(_state.received);
    // Without a length it gets ever closer to 1.
    double expected = _state.length >= 0 ? double(_state.length) + 1 : received + (1 << 20);
    return std::min(received, expected - 1) / expected;
}

// If a header occurs several times, this answers the first; Headers() has them all.
std::optional<std::string> HttpRequest::Header(std::string_view name) const {
    for (auto& [each, value] : _state.headers)
        if (EqualsIgnoringCase(each, name)) return value;
    return std::nullopt;
}
}
