#include "net/gnet.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "data/globaldefine.h"
#include "net/packprocess/packanalymodule.h"
#include "rules/commands.h"
#include "tools/logtools.h"

#include "base/clock.h"
#include "base/json.h"
#include "engine/controls.h"
#include "engine/director.h"

#include <algorithm>

GameConnection gNet;
int SERVER_FLAG = 1;

namespace {

// Seconds to wait for a reply before the client reconnects and repeats the request.
constexpr double replyTimeoutSeconds = 20;
// Number of times that one request may stay without a reply before the player is asked what to do.
constexpr int maxMissingReplies = 3;
constexpr double retryTime = 0.5;
constexpr const char* diskIsFull = "服务器的磁盘已满或无法写入,请腾出空间后再试!";

int commandOf(const Value& packet) { return static_cast<int>(packet["cmd"].integer()); }

// Returns whether the client sends this command by itself in each sign-in.
bool isSignInCommand(int command)
{
    constexpr int chain[] = {
        CLI_SERVERTIME_UPDATE, CLI_LOAD_USER, CLI_SELECT_USER, CLI_LOAD_LOOP_ACTIVE_MAIN, CLI_LOAD_SAVENDAY_ACTVE};
    return std::ranges::find(chain, command) != std::end(chain);
}

// Returns whether the client sends this command by itself when it signs in again during the game. It then also requests
// the activities that have changed.
bool isSentAutomatically(int command)
{
    return isSignInCommand(command) || command == CLI_AUTH || command == CLI_ACTIVITY_UPDATE
        || command == CLI_LOAD_LOOP_ACTIVE_SCRIPT;
}

// Returns whether a reply to this command starts the next part of the sign-in.
bool continuesSignIn(int command)
{
    constexpr int steps[] = {CLI_AUTH, CLI_LOAD_USER, CLI_CREATE_USER, CLI_SELECT_USER, CLI_LOAD_SAVENDAY_ACTVE};
    return std::ranges::find(steps, command) != std::end(steps);
}

// Returns the record that is sent for a request: a copy without `tempData`. Requests wait in a queue, and the caller
// may change its own record meanwhile, or send it again.
Value copyForSending(const Value& request)
{
    const Value copy = Value::record();
    for (const auto& [field, value] : request.fields())
        if (field.view() != "tempData")
            copy.set(field, value.clone());
    return copy;
}

} // namespace

bool isSuccess(const Value& packet) { return packet["result"] == 0; }

std::int64_t resultOf(const Value& packet)
{
    const std::int64_t result = packet["result"].integer(-1);
    return result == 0 && !isSuccess(packet) ? -1 : result;
}

// --- requests ---

void GameConnection::request(Node& caller, const Value& request, ReplyHandler done, double lockDelay)
{
    replyHandlers_[serialNumCounter_ + 1] = {Weak<Node>(&caller), std::move(done)};
    SendPack(request, lockDelay);
}

void GameConnection::SendPack(const Value& request, double lockDelay)
{
    const int command = commandOf(request);
    const std::int64_t number = command == CLI_AUTH ? 0 : ++serialNumCounter_;
    if (simulate(request, number))
        return;
    if (!canReconnect_ || isNetStopped_)
        return logWarning("%s is not sent: the connection has ended", commandName(command));
    const Value sent = copyForSending(request);
    sent.set("serialNum", number);
    sent.set("resend", true);
    if (const Value tempData = request["tempData"]; !tempData.missing())
        tempData_[{command, sent["serialNum"].integer()}] = tempData;
    packList_.insert(command == CLI_AUTH ? packList_.begin() : packList_.end(), sent);
    if (lockDelay != withoutLock && blocksTouches(sent))
        messageBlock(lockDelay);
    if (packList_.size() == 1 || sent.has("forceSend"))
        write(sent);
}

void GameConnection::write(const Value& request)
{
    // The first packet of a connection must be the sign-in. The requests in the queue are sent after the reply to it.
    if (isConnecting_)
        return;
    requestTime_ = clock::monotonic();
    printSendLog(request);
    client_.SendJsonS(writeJson(request));
}

// If a tutorial that simulates the server is running, answers the request in place of the server and returns true. Such
// a request must not be sent.
bool GameConnection::simulate(const Value& request, std::int64_t number)
{
    if (!gFun.plotEvent->isSim() || gFun.simNet->isExcludMsg(commandOf(request)))
        return false;
    const std::vector<Value> replies = gFun.simNet->getSimData(request);
    updateLockLayer();
    for (const Value& reply : replies) {
        SendToThis(reply);
        if (commandOf(reply) == commandOf(request))
            simulatedPackets_.back().set("serialNum", number);
    }
    return true;
}

void GameConnection::SendToThis(const Value& packet) { simulatedPackets_.push_back(packet.clone()); }

void GameConnection::setCMDCallback(int command, std::function<void(const Value&)> function)
{
    callback_ = {command, std::move(function)};
}

// --- packets ---

Value GameConnection::PopPack()
{
    // Packets from SendToThis() come first. With them, a tutorial gives temporary items to the player. They must arrive
    // before the server's packets, which replace them with real items.
    const bool isSimulated = !simulatedPackets_.empty();
    const std::string text = isSimulated ? "" : client_.PopPackS();
    if (text.empty() && !isSimulated)
        return {};
    const Value packet = isSimulated ? simulatedPackets_.front() : readJson(text, "a packet from the server");
    if (isSimulated)
        simulatedPackets_.pop_front();
    if (!packet.isRecord())
        return {};
    const bool isReply = finishRequest(packet);
    if (callback_.second && callback_.first == commandOf(packet)) {
        // `callback_` is cleared before the call, because the called function may set a new callback.
        const auto function = std::exchange(callback_, {}).second;
        callAndLogErrors("packet callback", nullptr, [&] { function(packet); });
    }
    printNetLog(packet);
    if (packet.has("_sys_recvsize") && packet["_sys_recvsize"].integer() <= 0) {
        client_.Disconnect();
        return {};
    }
    if (packet.has("cmd") && !isSimulated)
        retrySeconds_ = 0;
    if (endsConnection(packet))
        return {};
    // Ignores a second reply to the same request, because its handler would start a second sign-in.
    if (!isReply && !isSimulated && continuesSignIn(commandOf(packet)))
        return {};
    if (const auto tempData = tempData_.find({commandOf(packet), packet["serialNum"].integer(-1)});
        tempData != tempData_.end()) {
        packet.set("tempData", tempData->second);
        tempData_.erase(tempData);
    }
    analyPack(packet);
    callReplyHandler(packet);
    // The server could not save the change, because its disk is full. This message is shown in the next step of the
    // game loop, so that it replaces the screen's own message, which may advise the player to try again.
    if (isReply && resultOf(packet) == notSaved && !isSentAutomatically(commandOf(packet)))
        director().after(0, [] { gFun.scene->toast(diskIsFull); });
    return packet;
}

void GameConnection::callReplyHandler(const Value& packet)
{
    const auto entry = replyHandlers_.extract(packet["serialNum"].integer());
    if (!entry)
        return;
    const auto& [caller, done] = entry.mapped();
    if (const Ref<Node> node = caller.lock())
        callAndLogErrors("reply handler", node.get(), [&] { done(packet); });
}

// If the packet is the reply to the first request in the queue, removes that request, sends the next one and returns
// true.
bool GameConnection::finishRequest(const Value& packet)
{
    if (packList_.empty() || !packet.has("cmd"))
        return false;
    const Value head = packList_.front();
    const int command = commandOf(packet);
    if (commandOf(head) != command || (command != CLI_GM_PROXY && !(head["serialNum"] == packet["serialNum"])))
        return false;
    packList_.pop_front();
    missingReplies_.erase(command);
    // A new session starts, and the handler of this reply will send all requests of a sign-in. Removes requests that
    // are left from an earlier sign-in; otherwise the game would be entered twice.
    if (command == CLI_AUTH && isSuccess(packet) && packet["reconnect"].integer() == 0)
        std::erase_if(packList_, [](const Value& request) { return isSignInCommand(commandOf(request)); });
    if (packList_.empty()) {
        messageUnblock();
    } else {
        packList_.front().set("forceSend", true);
        write(packList_.front());
    }
    return true;
}

bool GameConnection::endsConnection(const Value& packet)
{
    const auto leave = [] { director().end(); };
    switch (packet["result"].integer()) {
    case LOGIN_AGAIN:
        dispose();
        SERVER_FLAG = 0;
        canReconnect_ = true;
        return true;
    case LOGIN_ELSEWHERE:
        dispose();
        gFun.scene->showNetBox("账号已在其他设备登录,点击关闭游戏", leave);
        return true;
    case DISCONNECTED:
        client_.Disconnect();
        isNetStopped_ = true;
        gFun.scene->showNetBox("您已从服务器断开,点击关闭客户端", leave);
        return true;
    default: return false;
    }
}

void GameConnection::update(double dt)
{
    packet_ = {};
    if (!isNetStopped_) {
        packet_ = PopPack();
        handleWaitingLines();
        checkReconnect(dt);
        const bool isWaiting = !packList_.empty() && !isConnecting_ && client_.IsConnect();
        if (isWaiting && packet_.missing() && clock::monotonic() - requestTime_ > replyTimeoutSeconds)
            handleTimeout();
    }
    pdata = packet_;
}

// While the window is minimized, packets wait until the player returns. After some hours, there are hundreds of chat
// lines and news. With one packet in each step of the game loop, the reply to the player's first request would come
// many seconds late. So all chat lines and news that follow each other are handled in one step. `packet_` is then the
// last chat line, because some screens react to chat lines, but none to news.
void GameConnection::handleWaitingLines()
{
    const auto isLine = [](const Value& packet) {
        return !packet.has("serialNum")
            && (commandOf(packet) == CLI_CHAT_PUBLIC || commandOf(packet) == CLI_SYSTEM_GUANGBO);
    };
    while (simulatedPackets_.empty() && isLine(packet_)) {
        const std::string next = client_.nextText();
        if (next.empty() || !isLine(readJson(next).value))
            return;
        if (const Value line = PopPack(); commandOf(line) == CLI_CHAT_PUBLIC)
            packet_ = line;
    }
}

// Reconnects because the first request in the queue got no reply in time. Missing replies are counted separately
// for each command, because a reply to another command does not show that this one will be answered. The count
// continues when the client signs in again, because that repeats the same requests.
void GameConnection::handleTimeout()
{
    const int command = commandOf(packList_.front());
    logInfo("net", "no reply to %s within %s seconds: reconnecting", commandName(command), replyTimeoutSeconds);
    client_.Disconnect();
    canReconnect_ = true;
    retrySeconds_ = 0;
    const int missing = ++missingReplies_[command];
    if (missing % maxMissingReplies != 0)
        return;
    // After `maxMissingReplies` missing replies, the player is asked whether to try again. If as many are missing again
    // after that, the client gives up: the server accepts its sign-ins, but does not answer this request. Only the
    // sign-in itself (CLI_AUTH) can be tried again any number of times, because the server may just be unreachable.
    if (missing > maxMissingReplies && command != CLI_AUTH)
        return returnToLogin();
    askPlayerToRetry();
}

// --- connecting ---

bool GameConnection::ConnectTo(std::string_view host, int port)
{
    if (client_.ConnectToS(host, port) == -1)
        return false;
    canReconnect_ = true;
    isConnecting_ = false;
    return true;
}

void GameConnection::checkReconnect(double dt)
{
    if ((client_.IsConnect() && !isConnecting_) || retrySeconds_ >= RECONNECT_RETRY_TIME || !canReconnect_)
        return;
    sinceLastAttempt_ += dt;
    const bool isFirstAttempt = !isConnecting_ && retrySeconds_ == 0;
    const bool isConnected = isConnecting_ && client_.IsConnect();
    // Waits between two attempts, so that a server that is restarting does not get too many of them.
    if (!isFirstAttempt && !isConnected && sinceLastAttempt_ <= retryTime)
        return;
    isConnecting_ = !ConnectTo(AccountData["IP"].view(), static_cast<int>(AccountData["Port"].id()));
    if (!isConnecting_) {
        sinceLastAttempt_ = 0;
        if (countAttempt())
            authenticateAgain();
    } else if (sinceLastAttempt_ > retryTime) {
        sinceLastAttempt_ = 0;
        countAttempt();
    }
}

// Counts an attempt to connect. After the last allowed attempt, asks the player what to do and returns false. The count
// starts again at 0 when a packet from the server arrives.
bool GameConnection::countAttempt()
{
    retrySeconds_ += retryTime;
    if (retrySeconds_ < RECONNECT_RETRY_TIME)
        return true;
    askPlayerToRetry();
    return false;
}

void GameConnection::askPlayerToRetry()
{
    retrySeconds_ = RECONNECT_RETRY_TIME; // stops all attempts to connect until the player has answered
    client_.Disconnect();
    isConnecting_ = false;
    messageUnblock();
    gFun.scene->showNetError([this] {
        retrySeconds_ = 0;
        updateLockLayer();
    });
}

// Signs in again after a reconnection. This also happens each midnight, when the server makes the client load its role
// again. If the player is not waiting for a reply, the sign-in is quiet: it does not block touches.
void GameConnection::authenticateAgain()
{
    isReconnecting_ = true;
    isQuiet_ = gFun.scene->isJoinedMainScene() && !blocksTouches();
    // Whether the server should continue the last session. False if the client has already asked for a new session, but
    // got no reply. It then asks for a new session again.
    bool continuesSession = true;
    // The sign-in takes over the number of unanswered attempts from the request that is waiting. If it started at 0,
    // and the server did not answer the sign-in either, it would take too long until the player is asked what to do.
    if (!packList_.empty())
        missingReplies_[CLI_AUTH] = std::max(missingReplies_[CLI_AUTH], missingReplies_[commandOf(packList_.front())]);
    if (!packList_.empty() && commandOf(packList_.front()) == CLI_AUTH) {
        continuesSession = packList_.front()["reconnect"].integer() != 0;
        packList_.pop_front();
    }
    const Value request = gFun.sdk->workAuthMark();
    if (continuesSession) {
        request.set("reconnect", SERVER_FLAG);
        request.set("platform", 0);
    }
    request.set("forceSend", true);
    SendPack(request, 0);
}

// The server no longer accepts the session. The player has to sign in again, because more attempts would fail, too.
void GameConnection::reconnectRefused()
{
    if (isReconnecting_)
        returnToLogin();
}

void GameConnection::returnToLogin()
{
    dispose();
    gFun.scene->showNetBox("登录已失效,请重新登录", [] { gFun.scene->reLogin(); });
}

void GameConnection::reconnectOk()
{
    isReconnecting_ = false;
    updateLockLayer(); // blocks touches if the player still waits for a reply, because its request is sent again now
}

void GameConnection::dispose()
{
    if (netLockLayer_)
        netLockLayer_->remove();
    netLockLayer_.reset();
    packList_.clear();
    missingReplies_.clear();
    tempData_.clear();
    replyHandlers_.clear();
    simulatedPackets_.clear();
    isReconnecting_ = isConnecting_ = isQuiet_ = false;
    callback_ = {};
    retrySeconds_ = sinceLastAttempt_ = 0;
    client_.Disconnect();
    canReconnect_ = false;
}

// --- the layer that blocks touches ---

bool GameConnection::isLock() const { return netLockLayer_ && netLockLayer_->visible(); }

bool GameConnection::blocksTouches(const Value& request) const
{
    return !isQuiet_ || !isSentAutomatically(commandOf(request));
}
bool GameConnection::blocksTouches() const
{
    return std::ranges::any_of(packList_, [this](const Value& request) { return blocksTouches(request); });
}

void GameConnection::messageBlock(double delayed)
{
    if (!netLockLayer_) {
        Node* scene = gFun.scene->getCurScene();
        if (!scene)
            return;
        const auto layer = make<Panel>(canvasSize);
        layer->setName("netLockLayer");
        layer->setTouchable(true);
        layer->setVisible(false);
        for (const auto& [place, scale] : {std::pair{Vec2{633, 514}, 1.0}, {Vec2{687, 478}, 0.7}}) {
            Sprite& wheel = layer->create<Sprite>("images/common/wheel.png");
            wheel.setPosition(place);
            wheel.setScale(scale);
        }
        netLockLayer_ = layer;
        scene->add(netLockLayer_, LOCAL_ZORDER_NET);
    }
    if (netLockLayer_->visible())
        return;
    auto& layer = static_cast<Panel&>(*netLockLayer_);
    layer.setVisible(true);
    layer.setTouchable(true);
    layer.setColour({0, 0, 0, 0});
    for (const Ref<Node>& wheel : layer.children())
        wheel->setVisible(false);
    dim(delayed);
}

void GameConnection::dim(double delayed)
{
    netLockLayer_->stopActions();
    netLockLayer_->run(sequence({delay(delayed), [this] {
                                     static_cast<Panel&>(*netLockLayer_).setColour({0, 0, 0, 125});
                                     const auto& wheels = netLockLayer_->children();
                                     for (const Ref<Node>& wheel : wheels) {
                                         wheel->stopActions();
                                         wheel->setVisible(true);
                                     }
                                     wheels[0]->run(forever(rotateBy(3, 360)));
                                     wheels[1]->run(forever(rotateBy(2.1, -360)));
                                 }}));
}

void GameConnection::messageUnblock()
{
    if (!isLock())
        return;
    netLockLayer_->setVisible(false);
    static_cast<Panel&>(*netLockLayer_).setTouchable(false);
    netLockLayer_->stopActions();
    for (const Ref<Node>& wheel : netLockLayer_->children())
        wheel->stopActions();
}

void GameConnection::switchToNewScene(Node& scene)
{
    if (!netLockLayer_ || netLockLayer_->parent() == &scene)
        return;
    scene.add(netLockLayer_, LOCAL_ZORDER_NET);
    // If a reply takes long, an action dims the screen. This action has ended together with the old scene, so it is
    // started again.
    if (isLock())
        dim(netLockLayer_->children()[0]->visible() ? 0 : 1);
}

// --- web services and notifications ---

void GameConnection::PostToCurl(std::string url, const Value& record, std::function<void(const Value&)> done)
{
    PostForm(std::move(url), record.empty() ? "" : "data=" + writeJson(record), std::move(done));
}

void GameConnection::PostForm(std::string url, std::string body, std::function<void(const Value&)> done)
{
    constexpr double maxRetrySeconds = 3;
    if (!web_) {
        web_ = std::make_unique<native::Web>();
        director().deliverEachStep([this] { web_->deliver(); });
    }
    post(std::move(url), std::move(body), std::move(done), clock::monotonic() + maxRetrySeconds);
}

// Posts to a web service. If no HTTP reply comes at all, tries again until the time `until` (of the monotonic clock),
// because a server that restarts is available again after a moment.
void GameConnection::post(const std::string& url, const std::string& body, std::function<void(const Value&)> done,
    double until)
{
    web_->post(url, body, [this, url, body, done = std::move(done), until](const native::WebReply& reply) {
        if (reply.status == 0 && clock::monotonic() < until) {
            director().after(retryTime, [this, url, body, done, until] { post(url, body, done, until); });
            return;
        }
        if (!reply.good())
            logError("a request to a web service failed: status %s %s", reply.status, reply.error);
        constexpr int cannotSave = 503;
        couldServerSave_ = reply.status != cannotSave;
        done(reply.good() && !reply.body.empty() ? readJson(reply.body, "a web service's answer") : Value());
    });
}

std::string GameConnection::lastPostError(std::string_view networkError) const
{
    return std::string(couldServerSave_ ? networkError : diskIsFull);
}

// Notifications must also appear while the game is in the background. The director is paused then, but still calls the
// functions that were registered with deliverEachStep(), so one of them updates the notifications.
void GameConnection::PushTimeTask(const Value& tasks)
{
    if (!std::exchange(notifies_, true))
        director().deliverEachStep([this] { notifications_.update(); });
    notifications_.PushTimeTask(writeJson(tasks));
}
