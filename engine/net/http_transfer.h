#pragma once
#include "engine/net/http_request.h"
#include <curl/curl.h>
#include <mutex>

namespace engine {

// The part of a request that the network's thread works on.
struct HttpRequest::Transfer {
    // Fixed once the request is sent.
    std::string url, body;
    bool isPost = false;
    bool expectContinue = true;
    bool isStreamed = false;
    bool isCautious = false;
    Pairs headers;
    std::shared_ptr<CookieJar> jar;

    // Bytes of the body. None for any number.
    std::optional<std::int64_t> limit;

    // Only the thread uses these.
    CURL* easy = nullptr;
    curl_slist* list = nullptr;
    std::size_t given = 0, headerSize = 0;

    // The address of the server is known.
    bool isNamed = false;

    char error[CURL_ERROR_SIZE] = {};

    // Guards what follows.
    std::mutex mutex;
    State state;

    // The part of the body that the main thread hasn't taken yet.
    std::string arrived;

    bool isTooLong = false;

    // A redirection led to where a cautious request doesn't go.
    bool isLedAstray = false;

    // The server waits until the receiver has taken what arrived.
    bool isHalted = false;

    static std::size_t TakeHeader(char* text, std::size_t size, std::size_t count, void* self);
    static std::size_t TakeBody(char* bytes, std::size_t size, std::size_t count, void* self);
    static std::size_t GiveBody(char* room, std::size_t size, std::size_t count, void* self);
    static int NoteProgress(void* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t sent);
    static curl_socket_t OpenSocket(void* self, curlsocktype, curl_sockaddr* address);
    static int NoteConnection(void* self, char*, char*, int, int);

    // The server of an address with its port, such as "https://example.org:8443".
    static std::string_view HostOf(std::string_view address) {
        return address.substr(0, address.find_first_of("/?#", address.find("://") + 3));
    }
    std::string_view Host() const { return HostOf(url); }

    // Whether a request may go to the server that it has come to, which may be that of a redirection.
    bool MayGoOn();

    void Prepare();
    void OpenJar();
    void Finish(CURLcode result);
    void Release();
    bool IsHalted() {
        std::lock_guard lock(mutex);
        return isHalted;
    }
};
}
