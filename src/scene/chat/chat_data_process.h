// What others have said: private messages that wait to be read, which the device keeps for each role, and the
// lines of the public channels until the chat window shows them.
#pragma once

#include "common/gfun.h"

class ChatData : public ChatStore {
public:
    void readNewMess(); // once for each role: what has come since is newer
    void saveNewMess();

    void processPrivateMess(const Value& packet) override;
    void processOffLineMess(const Value& reply) override;
    bool processPublicMessage(const Value& packet) override;
    void addDataToNewMessData(const Value& message, const Value& peer);

    void dispose() override;

private:
    std::string file_; // "" until it has been read
};

inline ChatData chat_data_process;
