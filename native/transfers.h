// Lets a program that contains both the client and the server run them in turns. CClient and Web send and receive in
// threads of their own. On a busy machine, these threads may run late, so a reply would come some game steps later than
// usual. Tests and `walk` prevent this with
//
//   do
//       native::finishTransfers();
//   while (server.serve(0));
//
// In rare cases, a reply of more than 64 KB still comes some steps later, because the operating system passes it on in
// several parts.
#pragma once

#include <functional>

namespace native {

// Waits until the threads of all CClient and Web objects have sent and received everything that they can send and
// receive at this moment. If a CClient is connecting to a server, also waits until this has succeeded or failed.
void finishTransfers();

// finishTransfers() waits for all objects of this class. Each thread that uses the network has one.
class TransferThread {
public:
    explicit TransferThread(std::function<void()> wake); // `wake` must let the thread call isAwaited()
    ~TransferThread();
    TransferThread(const TransferThread&) = delete;
    TransferThread& operator=(const TransferThread&) = delete;

    // Returns whether finishTransfers() is waiting for this thread. The thread must then call setFinished() as soon as
    // it has nothing left to send or receive.
    bool isAwaited() const;
    void setFinished();

private:
    friend void finishTransfers();

    std::function<void()> wake_;
    bool isAwaited_ = false;
};

} // namespace native
