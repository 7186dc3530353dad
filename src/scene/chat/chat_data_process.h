// ChatData stores chat messages. Private messages are saved on this device, with one file for each conversation. Lines
// of the public channels are kept only until the chat window shows them.
//
// A private message is a record {playerId: the other player's id, name, content, recvtime, QualityLv, RoleType, Lev,
// isMe: 1 for the player's own messages}. The newest message comes first in all lists.
#pragma once

#include "common/gfun.h"

#include <vector>

class ChatData : public ChatStore {
public:
    void readNewMess(); // loads the role's unread messages from their file; does nothing if they are loaded
    void saveNewMess();

    void processPrivateMess(const Value& packet) override;
    void processOffLineMess(const Value& reply) override;
    bool processPublicMessage(const Value& packet) override;
    // Removes the oldest line that the chat window has not shown yet, and returns it. Returns a missing value if there
    // is none.
    Value getPublicMessByChannelId(int channel);
    bool hasPublicMess(int channel) const;

    // --- private messages; `peer` is the id of the other player ---
    void addDataToNewMessData(const Value& message, const Value& peer);
    Value getNewMessDataById(const Value& peer) const; // the unread messages, or a missing value if there are none
    Value readMessById(const Value& peer);             // the messages that have been read
    void addMessToMessData(const Value& peer);         // marks all unread messages as read
    void removeRecondById(const Value& peer);
    void saveMess(); // saves all conversations that were opened, and unloads them
    // Returns the ids of players who have sent unread messages, but are not friends.
    std::vector<std::int64_t> getStrangerIdFromeNewMess() const;

    void dispose() override;

private:
    std::string fileOf(std::int64_t peer) const;
    void saveConversation(std::int64_t peer, const Value& messages) const;
    std::string file_; // file of the unread messages; "" until they are loaded
};

inline ChatData chat_data_process;

// Returns the players whose messages in public channels are hidden from this player, as a list of {id, name}.
Value blockedPlayers();
bool isBlocked(const Value& playerId);
void blockPlayer(const Value& playerId, const Value& name);
void unblockPlayer(const Value& playerId);
