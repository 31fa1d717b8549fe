#include "engine/net/http_transfer.h"
#include "engine/base/text.h"
#include <algorithm>
#include <sys/socket.h>

namespace engine {

// With so many bytes waiting for a receiver, the server has to wait too. A frame takes them all, so at 60 frames a second
// 15 MB can go through.
constexpr std::size_t MostWaiting = 1 << 18;

// Bytes of all headers of an answer, with those that led to it.
constexpr std::size_t MostHeaders = 1 << 20;

CookieJar::~CookieJar() { curl_share_cleanup(_cookies); }

std::size_t HttpRequest::Transfer::TakeHeader(char* text, std::size_t size, std::size_t count, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    std::string_view line(text, size * count);
    std::lock_guard lock(transfer.mutex);
    State& state = transfer.state;
    if (line.starts_with("HTTP/")) {
        // Another answer begins, after a redirection for example.
        state.headers.clear();
        state.length = -1;
        long status = 0;
        curl_easy_getinfo(transfer.easy, CURLINFO_RESPONSE_CODE, &status);
        state.status = int(status);
        return line.size();
    }
    transfer.headerSize += line.size();
    if (transfer.headerSize > MostHeaders) {
        transfer.isTooLong = true;
        return 0;
    }
    std::size_t colon = line.find(':');
    if (colon == line.npos) return line.size();
    std::string name(line.substr(0, colon));
    std::string value(Trimmed(line.substr(colon + 1)));
    if (EqualsIgnoringCase(name, "Content-Length")) state.length = ToInteger(value).value_or(-1);
    state.headers.emplace_back(std::move(name), std::move(value));
    return line.size();
}

std::size_t HttpRequest::Transfer::TakeBody(char* bytes, std::size_t size, std::size_t count, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    std::lock_guard lock(transfer.mutex);
    if (transfer.isStreamed && transfer.arrived.size() > MostWaiting) {
        transfer.isHalted = true;
        return CURL_WRITEFUNC_PAUSE;
    }
    transfer.state.received += std::int64_t(size * count);
    if (transfer.limit && transfer.state.received > *transfer.limit) {
        transfer.isTooLong = true;
        return 0;
    }
    // All that can wait gets its room at once. Growing, it would need twice as much.
    if (transfer.isStreamed) transfer.arrived.reserve(MostWaiting + CURL_MAX_WRITE_SIZE);
    transfer.arrived.append(bytes, size * count);
    return size * count;
}

std::size_t HttpRequest::Transfer::GiveBody(char* room, std::size_t size, std::size_t count, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    std::size_t taken = transfer.body.copy(room, size * count, transfer.given);
    transfer.given += taken;
    return taken;
}

int HttpRequest::Transfer::NoteProgress(void* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t sent) {
    auto& transfer = *static_cast<Transfer*>(self);
    std::lock_guard lock(transfer.mutex);
    transfer.state.sent = sent;
    return 0;
}

bool HttpRequest::Transfer::MayGoOn() {
    if (!isCautious) return true;
    const char* address = "";
    curl_easy_getinfo(easy, CURLINFO_EFFECTIVE_URL, &address);
    auto server = HostOf(address);
    if (EqualsIgnoringCase(server.substr(0, 8), "https://") || EqualsIgnoringCase(server, Host())) return true;
    std::lock_guard lock(mutex);
    isLedAstray = true;
    return false;
}

// The name of the server has been looked up.
curl_socket_t HttpRequest::Transfer::OpenSocket(void* self, curlsocktype, curl_sockaddr* address) {
    auto& transfer = *static_cast<Transfer*>(self);
    transfer.isNamed = true;
    if (!transfer.MayGoOn()) return CURL_SOCKET_BAD;
    return socket(address->family, address->socktype | SOCK_CLOEXEC, address->protocol);
}

// There is a connection, which may be an earlier one.
int HttpRequest::Transfer::NoteConnection(void* self, char*, char*, int, int) {
    auto& transfer = *static_cast<Transfer*>(self);
    transfer.isNamed = true;
    return transfer.MayGoOn() ? CURL_PREREQFUNC_OK : CURL_PREREQFUNC_ABORT;
}

// Only one thread uses the jar, so it needs no lock.
void HttpRequest::Transfer::OpenJar() {
    if (!jar->_cookies) {
        jar->_cookies = curl_share_init();
        curl_share_setopt(jar->_cookies, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
    }
    curl_easy_setopt(easy, CURLOPT_SHARE, jar->_cookies);
    // Without this, or the name of a file, cookies are ignored.
    curl_easy_setopt(easy, CURLOPT_COOKIEFILE, "");
}

void HttpRequest::Transfer::Prepare() {
    easy = curl_easy_init();
    auto set = [this](CURLoption option, auto value) { curl_easy_setopt(easy, option, value); };
    set(CURLOPT_URL, url.c_str());
    set(CURLOPT_NOSIGNAL, 1L);
    // Nobody waits for the lookup of a name that isn't needed any more.
    set(CURLOPT_QUICK_EXIT, 1L);
    set(CURLOPT_OPENSOCKETFUNCTION, &Transfer::OpenSocket);
    set(CURLOPT_OPENSOCKETDATA, this);
    set(CURLOPT_PREREQFUNCTION, &Transfer::NoteConnection);
    set(CURLOPT_PREREQDATA, this);
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    set(CURLOPT_DISALLOW_USERNAME_IN_URL, long(isCautious));
    set(CURLOPT_MAXREDIRS, 10L);
    // What is posted may be meant for this server only.
    set(CURLOPT_FOLLOWLOCATION, isPost ? 0L : 1L);
    set(CURLOPT_ERRORBUFFER, error);
    set(CURLOPT_PRIVATE, this);
    set(CURLOPT_HEADERFUNCTION, &Transfer::TakeHeader);
    set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_WRITEFUNCTION, &Transfer::TakeBody);
    set(CURLOPT_WRITEDATA, this);
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, &Transfer::NoteProgress);
    set(CURLOPT_XFERINFODATA, this);
    // Where http_proxy names a proxy for all programs, that one wouldn't find the servers of this machine.
    for (auto own : {"http://localhost", "http://127.0.0.1"})
        if (EqualsIgnoringCase(Host().substr(0, Host().find(':', 7)), own)) set(CURLOPT_PROXY, "");
    if (jar) OpenJar();
    if (isPost) {
        set(CURLOPT_POST, 1L);
        set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size()));
        set(CURLOPT_READFUNCTION, &Transfer::GiveBody);
        set(CURLOPT_READDATA, this);
        // When a connection breaks, the library sends again by itself. But the server may have done the work already,
        // so nothing is posted twice.
        curl_seek_callback refuse = [](void*, curl_off_t, int) { return CURL_SEEKFUNC_FAIL; };
        set(CURLOPT_SEEKFUNCTION, refuse);
    }

    auto add = [this](const std::string& line) { list = curl_slist_append(list, line.c_str()); };
    // The library leaves out a header without a value, unless it ends in a semicolon.
    for (auto& [name, value] : headers) add(value.empty() ? name + ";" : name + ": " + value);
    // These lines take away what the library would add by itself.
    bool hasType =
        std::ranges::any_of(headers, [](auto& header) { return EqualsIgnoringCase(header.first, "Content-Type"); });
    if (isPost && !hasType) add("Content-Type:");
    if (!expectContinue) add("Expect:");
    set(CURLOPT_HTTPHEADER, list);
}

void HttpRequest::Transfer::Finish(CURLcode result) {
    std::lock_guard lock(mutex);
    state.done = true;
    if (result == CURLE_OK) return;
    state.failed = true;
    state.error = *error ? error : curl_easy_strerror(result);
    if (isTooLong) state.error = "The answer is longer than it may be";
    if (isLedAstray) state.error = "The answer leads to another server without https";
}

void HttpRequest::Transfer::Release() {
    curl_easy_cleanup(std::exchange(easy, nullptr));
    curl_slist_free_all(std::exchange(list, nullptr));
}
}
