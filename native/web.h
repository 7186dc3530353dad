// HTTP and HTTPS requests. No function here waits for the network. deliver() must be called on the logic thread in
// every step of the main loop. It calls the `done` functions of the requests that have finished.
#pragma once

#include <functional>
#include <memory>
#include <string>

namespace native {

struct WebReply {
    int status = 0;    // HTTP status, e.g. 200; 0 if no reply was received
    std::string body;
    std::string error; // empty if a complete reply was received
    bool good() const { return error.empty() && status >= 200 && status < 300; }
};

class Web {
public:
    struct Limits {
        double seconds = 15;
        std::size_t bytes = 8 << 20;
    };
    using Done = std::function<void(const WebReply&)>;

    Web();
    ~Web(); // cancels requests that are still running
    Web(const Web&) = delete;
    Web& operator=(const Web&) = delete;

    void get(std::string url, Done done) { get(std::move(url), std::move(done), Limits()); }
    void get(std::string url, Done done, Limits limits);
    void post(std::string url, std::string body, Done done)
    {
        post(std::move(url), std::move(body), std::move(done), Limits());
    }
    void post(std::string url, std::string body, Done done, Limits limits);
    void deliver();
    bool busy() const;
    std::size_t receivedBytes() const; // bytes received so far for requests whose `done` has not been called yet

private:
    struct Shared;
    std::unique_ptr<Shared> shared_;
};

} // namespace native
