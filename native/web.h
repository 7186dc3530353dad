// Posts and downloads over http and https. Nothing here waits; what came back is handed over in
// deliver(), once a step, on the logic thread.
#pragma once

#include <functional>
#include <memory>
#include <string>

namespace native {

struct WebReply {
    int status = 0;    // 200 and so on; 0 when nothing came back
    std::string body;
    std::string error; // empty when all went well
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
    ~Web(); // drops what is under way
    Web(const Web&) = delete;
    Web& operator=(const Web&) = delete;

    void get(std::string url, Done done) { get(std::move(url), std::move(done), Limits()); }
    void get(std::string url, Done done, Limits limits);
    void post(std::string url, std::string body, Done done) { post(std::move(url), std::move(body), std::move(done), Limits()); }
    void post(std::string url, std::string body, Done done, Limits limits);
    void deliver();
    bool busy() const;
    std::size_t arriving() const; // bytes of answers that are not handed over yet

private:
    struct Shared;
    std::unique_ptr<Shared> shared_;
};

} // namespace native
