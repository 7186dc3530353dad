// What others have said: private messages, one conversation for each peer, in files of this device, and the
// lines of the public channels until the chat window shows them.
//
// A message: {playerId: the peer, name, content, recvtime, QualityLv, RoleType, Lev, isMe: 1 for the player's own}.
// The newest come first everywhere.
#pragma once

#include "common/gfun.h"

#include <vector>

class ChatData : public ChatStore {
public:
    void readNewMess(); // once for each role: what has come since is newer
    void saveNewMess();

    void processPrivateMess(const Value& packet) override;
    void processOffLineMess(const Value& reply) override;
    bool processPublicMessage(const Value& packet) override;
    Value getPublicMessByChannelId(int channel); // takes the oldest line that waits; missing for none
    bool publicMessWaits(int channel) const;

    // --- one conversation ---
    void addDataToNewMessData(const Value& message, const Value& peer);
    Value getNewMessDataById(const Value& peer) const; // what has not been read; missing for nothing
    Value readMessById(const Value& peer);             // what has been read
    void addMessToMessData(const Value& peer);         // reads what is new
    void removeRecondById(const Value& peer);
    void saveMess(); // all conversations that were opened
    std::vector<std::int64_t> getStrangerIdFromeNewMess() const; // who wrote and is no friend

    void dispose() override;

private:
    std::string fileOf(std::int64_t peer) const;
    std::string file_; // "" until it has been read
};

inline ChatData chat_data_process;

// Players whom this one does not hear in the public channels: [{id, name}, ...].
Value blockedPlayers();
bool isBlocked(const Value& playerId);
void blockPlayer(const Value& playerId, const Value& name);
void unblockPlayer(const Value& playerId);
