#include "scene/chat/chat_data_process.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "data/datadefine.h"

#include "base/file.h"
#include "base/json.h"
#include "engine/files.h"

void ChatData::readNewMess()
{
    const std::string file = format("%schat_recond/%d/new_chat_data", files::writableFolder(), gROLEDATA["UserID"].id());
    if (file == file_)
        return;
    file_ = file;
    const Value arrived = gNewChatData; // since the role was chosen
    gNewChatData = Value::record();
    if (const auto text = readFile(file_)) {
        const Value kept = readJson(*text, file_);
        kept.isRecord() ? void(gNewChatData = kept) : setAside(file_);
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
    const std::string key = peer.shown();
    if (!gNewChatData[key].isList())
        gNewChatData.set(key, Value::list());
    gNewChatData[key].insert(0, message);
}

void ChatData::processPrivateMess(const Value& packet)
{
    const Value message = Value::record({{"playerId", packet["playerId"]}, {"name", packet["name"]}, {"content", packet["mess"]}, {"recvtime", packet["time"]}});
    for (const char* field : {"QualityLv", "RoleType", "Lev"})
        message.set(field, packet[field]);
    message.set("isMe", 0);
    addDataToNewMessData(message, packet["playerId"]);
}

void ChatData::processOffLineMess(const Value& reply)
{
    for (const Value& entry : reply["data"].items()) {
        const Value about = readJson(entry["attach"].view(), "an earlier message"), packet = about.isRecord() ? about : Value::record();
        packet.set("playerId", entry["from"]);
        packet.set("name", entry["sender"]);
        packet.set("mess", entry["content"]);
        processPrivateMess(packet);
    }
    if (!reply["data"].empty())
        saveNewMess(); // they are told only once
}

bool ChatData::processPublicMessage(const Value& packet)
{
    constexpr std::size_t longest = 150; // what the chat window shows of a channel
    for (const Value& blocked : gLocal.getRoleParam({"Message_Screen_Tab"}).items())
        if (!packet["playerId"].isNull() && blocked["id"] == packet["playerId"])
            return false;
    const Value queue = gROLEDATA["messageData"][packet["type"].integer() - 1];
    if (!queue.isList())
        return false;
    queue.insert(0, packet);
    if (queue.size() > longest)
        queue.removeAt(queue.size() - 1);
    return true;
}

void ChatData::dispose()
{
    saveNewMess();
    file_.clear();
}
