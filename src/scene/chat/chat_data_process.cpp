#include "scene/chat/chat_data_process.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "progress/friends.h"
#include "refresh/refreshnode.h"
#include "rules/cells.h"

#include "base/file.h"
#include "base/json.h"
#include "engine/files.h"

#include <algorithm>
#include <filesystem>

namespace {

constexpr std::size_t maxMessages = 300; // how many messages of a conversation are kept

std::string folder() { return format("%schat_recond/%d/", files::writableFolder(), gROLEDATA["UserID"].id()); }

void removeOldest(const Value& messages)
{
    while (messages.size() > maxMessages)
        messages.removeAt(messages.size() - 1);
}

} // namespace

Value blockedPlayers()
{
    const Value list = gLocal.getRoleParam({"Message_Screen_Tab"});
    return list.isList() ? list : Value::list();
}

bool isBlocked(const Value& playerId)
{
    return !playerId.isNull()
        && anyOf(blockedPlayers(), [&](const Value& blocked) { return blocked["id"] == playerId; });
}

void blockPlayer(const Value& playerId, const Value& name)
{
    const Value list = blockedPlayers();
    if (isBlocked(playerId))
        return gFun.scene->toast("已屏蔽该玩家");
    list.push(Value::record({{"id", playerId}, {"name", name}}));
    gLocal.setRoleParam(list, {"Message_Screen_Tab"});
}

void unblockPlayer(const Value& playerId)
{
    const Value remaining = Value::list();
    for (const Value& player : blockedPlayers().items())
        if (!(player["id"] == playerId))
            remaining.push(player);
    gLocal.setRoleParam(remaining, {"Message_Screen_Tab"});
}

// --- unread messages ---

void ChatData::readNewMess()
{
    const std::string file = folder() + "new_chat_data";
    if (file == file_)
        return;
    file_ = file;
    const Value arrived = gNewChatData; // messages that arrived before the file was read
    gNewChatData = Value::record();
    if (const auto text = readFile(file_)) {
        const Value saved = readJson(*text, file_);
        saved.isRecord() ? void(gNewChatData = saved) : renameBrokenFile(file_);
    }
    for (const auto& [peer, messages] : arrived.fields())
        for (std::size_t at = messages.size(); at-- > 0;)
            addDataToNewMessData(messages[at], peer);
}

void ChatData::saveNewMess()
{
    if (!file_.empty())
        writeFile(file_, writeJson(gNewChatData), true);
}

void ChatData::addDataToNewMessData(const Value& message, const Value& peer)
{
    const Value messages = gNewChatData.ensureList(peer.toText());
    messages.insert(0, message);
    removeOldest(messages);
    gFun.refreshNodes->refresh(MOD_FRIENDS);
}

// Saves a private message from another player. The reply to the player's own message has the same command, but no
// sender, so it is skipped.
void ChatData::processPrivateMess(const Value& packet)
{
    if (packet["playerId"].id() <= 0 || packet["playerId"] == gROLEDATA["UserID"]
        || (packet.has("result") && !isSuccess(packet)))
        return;
    const Value message = Value::record({{"playerId", packet["playerId"].id()}, {"name", packet["name"]},
        {"content", packet["mess"]}, {"recvtime", packet["time"]}});
    for (const char* field : {"QualityLv", "RoleType", "Lev"})
        message.set(field, packet[field]);
    message.set("isMe", 0);
    readNewMess();
    addDataToNewMessData(message, message["playerId"]);
    saveNewMess(); // at once, because the game may be closed at any time
}

// Saves the messages that were sent while the player was offline. Messages that this device already has are skipped.
// The server may send a message twice if the connection broke just after the message had arrived.
void ChatData::processOffLineMess(const Value& reply)
{
    readNewMess();
    std::vector<Value> fresh;
    for (const Value& entry : reply["data"].items()) {
        const Value attachment = readJson(entry["attach"].view(),
            "attachment of a chat message that arrived while offline");
        const Value packet = attachment.isRecord() ? attachment : Value::record();
        packet.set("playerId", entry["from"]);
        packet.set("name", entry["sender"]);
        packet.set("mess", entry["content"]);
        const auto same = [&](const Value& message) {
            return message["isMe"].integer() == 0 && message["content"] == packet["mess"]
                && message["recvtime"] == packet["time"];
        };
        if (!anyOf(getNewMessDataById(packet["playerId"]), same) && !anyOf(readMessById(packet["playerId"]), same))
            fresh.push_back(packet);
    }
    for (const Value& packet : fresh)
        processPrivateMess(packet);
}

std::vector<std::int64_t> ChatData::getStrangerIdFromeNewMess() const
{
    std::vector<std::int64_t> strangers;
    if (friends::all().isList())
        for (const auto& [peer, messages] : gNewChatData.fields())
            if (peer.id() != gROLEDATA["UserID"].id() && friends::isStranger(friends::find(peer.id())))
                strangers.push_back(peer.id());
    return strangers;
}

// --- conversations ---

std::string ChatData::fileOf(std::int64_t peer) const { return folder() + std::to_string(peer); }

Value ChatData::getNewMessDataById(const Value& peer) const { return gNewChatData[peer.toText()]; }

Value ChatData::readMessById(const Value& peer)
{
    if (const Value stored = gChatData[peer.toText()]; stored.isList())
        return stored; // not from the file, because it may not have the newest messages yet
    Value messages;
    if (const auto text = readFile(fileOf(peer.id()));
        text && !(messages = readJson(*text, fileOf(peer.id()))).isList())
        renameBrokenFile(fileOf(peer.id()));
    gChatData.set(peer.toText(), messages.isList() ? messages : Value::list());
    return gChatData[peer.toText()];
}

void ChatData::addMessToMessData(const Value& peer)
{
    const Value fresh = getNewMessDataById(peer), read = readMessById(peer);
    for (std::size_t at = fresh.size(); at-- > 0;)
        read.insert(0, fresh[at]);
    removeOldest(read);
    gNewChatData.remove(peer.toText());
    if (!fresh.isList())
        return;
    // Saves both files at once, because the game may be closed at any time. The conversation comes first, so that no
    // message is missing from both files in between.
    saveConversation(peer.id(), read);
    saveNewMess();
    gFun.refreshNodes->refresh(MOD_FRIENDS);
}

void ChatData::removeRecondById(const Value& peer)
{
    gChatData.remove(peer.toText());
    gNewChatData.remove(peer.toText());
    std::error_code missing;
    std::filesystem::remove(fileOf(peer.id()), missing);
    saveNewMess();
    gFun.refreshNodes->refresh(MOD_FRIENDS);
}

void ChatData::saveConversation(std::int64_t peer, const Value& messages) const
{
    if (!messages.empty())
        writeFile(fileOf(peer), writeJson(messages), true);
}

void ChatData::saveMess()
{
    for (const auto& [peer, messages] : gChatData.fields())
        saveConversation(peer.id(), messages);
    gChatData = Value::record();
}

// --- the public channels ---

bool ChatData::processPublicMessage(const Value& packet)
{
    constexpr std::size_t shown = 150; // how many lines of a channel the chat window shows
    const auto channel = packet["type"].integer();
    if (channel < 1 || channel > 4 || (packet.has("result") && !isSuccess(packet)) || isBlocked(packet["playerId"]))
        return false;
    const Value queue = gROLEDATA["messageData"][channel - 1];
    if (!queue.isList())
        return false;
    queue.insert(0, packet);
    if (queue.size() > shown)
        queue.removeAt(queue.size() - 1);
    return true;
}

Value ChatData::getPublicMessByChannelId(int channel)
{
    const Value queue = gROLEDATA["messageData"][channel - 1];
    if (queue.empty())
        return {};
    const Value oldest = queue[queue.size() - 1];
    queue.removeAt(queue.size() - 1);
    return oldest;
}

bool ChatData::hasPublicMess(int channel) const { return !gROLEDATA["messageData"][channel - 1].empty(); }

void ChatData::dispose()
{
    saveMess();
    saveNewMess();
    file_.clear();
}
