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

constexpr double silence = 20;  // seconds without an answer, after which a request is sent anew
constexpr int mostSilences = 3; // to one request, before the player is asked
constexpr double retryTime = 0.5;
constexpr const char* diskIsFull = "服务器的磁盘已满或无法写入,请腾出空间后再试!";

int commandOf(const Value& packet) { return static_cast<int>(packet["cmd"].integer()); }

// Whether a sign-in asks for it by itself.
bool isOfSignIn(int command)
{
    constexpr int chain[] = {CLI_SERVERTIME_UPDATE, CLI_LOAD_USER, CLI_SELECT_USER, CLI_LOAD_LOOP_ACTIVE_MAIN, CLI_LOAD_SAVENDAY_ACTVE};
    return std::ranges::find(chain, command) != std::end(chain);
}

// The same for a role that plays, whose activities may have changed.
bool comesByItself(int command)
{
    return isOfSignIn(command) || command == CLI_AUTH || command == CLI_ACTIVITY_UPDATE || command == CLI_LOAD_LOOP_ACTIVE_SCRIPT;
}

// Whether the answer makes a sign-in go on.
bool leadsOn(int command)
{
    constexpr int steps[] = {CLI_AUTH, CLI_LOAD_USER, CLI_CREATE_USER, CLI_SELECT_USER, CLI_LOAD_SAVENDAY_ACTVE};
    return std::ranges::find(steps, command) != std::end(steps);
}

// What goes to the server: a copy, since the caller may change its record, or send it once more.
Value outgoing(const Value& request)
{
    const Value copy = Value::record();
    for (const auto& [field, value] : request.fields())
        if (field.view() != "tempData")
            copy.set(field, value.clone());
    return copy;
}

} // namespace

bool good(const Value& packet) { return packet["result"] == 0; }

std::int64_t resultOf(const Value& packet)
{
    const std::int64_t result = packet["result"].integer(-1);
    return result == 0 && !good(packet) ? -1 : result;
}

// --- requests ---

void GameConnection::ask(Node& who, const Value& request, Answered done, double lockDelay)
{
    askers_[serialNumCounter_ + 1] = {Weak<Node>(&who), std::move(done)};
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
    const Value sent = outgoing(request);
    sent.set("serialNum", number);
    sent.set("resend", true);
    if (const Value kept = request["tempData"]; !kept.missing())
        tempData_[{command, sent["serialNum"].integer()}] = kept;
    packList_.insert(command == CLI_AUTH ? packList_.begin() : packList_.end(), sent);
    if (lockDelay != nobodyWaits && isWaitedFor(sent))
        messageBlock(lockDelay);
    if (packList_.size() == 1 || sent.has("forceSend"))
        write(sent);
}

void GameConnection::write(const Value& request)
{
    if (isConnecting_)
        return; // the server wants to know first who asks; its answer brings this one's turn
    askedTime_ = clock::monotonic();
    printSendLog(request);
    client_.SendJsonS(writeJson(request));
}

// A guide answers some requests itself. These are not sent.
bool GameConnection::simulate(const Value& request, std::int64_t number)
{
    if (!gFun.plotEvent->isSim() || gFun.simNet->isExcludMsg(commandOf(request)))
        return false;
    const std::vector<Value> replies = gFun.simNet->getSimData(request);
    showLocked();
    for (const Value& reply : replies) {
        SendToThis(reply);
        if (commandOf(reply) == commandOf(request))
            own_.back().set("serialNum", number);
    }
    return true;
}

void GameConnection::SendToThis(const Value& packet) { own_.push_back(packet.clone()); }

void GameConnection::setCMDCallback(int command, std::function<void(const Value&)> function) { callback_ = {command, std::move(function)}; }

// --- packets ---

Value GameConnection::PopPack()
{
    const bool own = !own_.empty(); // what a guide lends comes before the server books it
    const std::string text = own ? "" : client_.PopPackS();
    if (text.empty() && !own)
        return {};
    const Value packet = own ? own_.front() : readJson(text, "a packet from the server");
    if (own)
        own_.pop_front();
    if (!packet.isRecord())
        return {};
    const bool answers = release(packet);
    if (callback_.second && callback_.first == commandOf(packet)) {
        // Emptied first: the function may set the next one.
        const auto function = std::exchange(callback_, {}).second;
        guarded("callback of a packet", nullptr, [&] { function(packet); });
    }
    printNetLog(packet);
    if (packet.has("_sys_recvsize") && packet["_sys_recvsize"].integer() <= 0) {
        client_.Disconnect();
        return {};
    }
    if (packet.has("cmd") && !own)
        reconnectRetry_ = 0;
    if (endsConnection(packet))
        return {};
    if (!answers && !own && leadsOn(commandOf(packet)))
        return {}; // it comes a second time, and must not start a second sign-in
    if (const auto held = tempData_.find({commandOf(packet), packet["serialNum"].integer(-1)}); held != tempData_.end()) {
        packet.set("tempData", held->second);
        tempData_.erase(held);
    }
    analyPack(packet);
    tellWhoAsked(packet);
    if (answers && resultOf(packet) == notKept && !comesByItself(commandOf(packet)))
        director().after(0, [] { gFun.scene->toast(diskIsFull); }); // in place of what the screen says: trying again is no use
    return packet;
}

void GameConnection::tellWhoAsked(const Value& packet)
{
    const auto asked = askers_.extract(packet["serialNum"].integer());
    if (!asked)
        return;
    const auto& [who, done] = asked.mapped();
    if (const Ref<Node> there = who.lock())
        guarded("reply", there.get(), [&] { done(packet); });
}

// The reply to the request in flight lets the next one go. Whether it is one.
bool GameConnection::release(const Value& packet)
{
    if (packList_.empty() || !packet.has("cmd"))
        return false;
    const Value head = packList_.front();
    const int command = commandOf(packet);
    if (commandOf(head) != command || (command != CLI_GM_PROXY && !(head["serialNum"] == packet["serialNum"])))
        return false;
    packList_.pop_front();
    silences_.erase(command);
    if (command == CLI_AUTH && good(packet) && packet["reconnect"].integer() == 0) // the chain begins anew: a second one would enter the game twice
        std::erase_if(packList_, [](const Value& one) { return isOfSignIn(commandOf(one)); });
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
        checkReconnect(dt);
        const bool asked = !packList_.empty() && !isConnecting_ && client_.IsConnect();
        if (asked && packet_.missing() && clock::monotonic() - askedTime_ > silence)
            hearsNothing();
    }
    pdata = packet_;
}

// Other packets say nothing about what was asked for, so each command has its own count. It goes on
// when the sign-in begins anew, which asks for the same once more.
void GameConnection::hearsNothing()
{
    const int command = commandOf(packList_.front());
    logInfo("net", "no answer to %s for %s seconds: connecting anew", commandName(command), silence);
    client_.Disconnect();
    canReconnect_ = true;
    reconnectRetry_ = 0;
    const int silences = ++silences_[command];
    if (silences % mostSilences != 0)
        return;
    // The server knows us each time, and has no answer: asking on would never end.
    if (silences > mostSilences && command != CLI_AUTH)
        return endInLogin();
    askPlayer();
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
    if ((client_.IsConnect() && !isConnecting_) || reconnectRetry_ >= RECONNECT_RETRY_TIME || !canReconnect_)
        return;
    reconnectWait_ += dt;
    const bool first = !isConnecting_ && reconnectRetry_ == 0, there = isConnecting_ && client_.IsConnect();
    if (!first && !there && reconnectWait_ <= retryTime)
        return; // a server that starts again is not to be stormed
    isConnecting_ = !ConnectTo(AccountData["IP"].view(), static_cast<int>(AccountData["Port"].id()));
    if (!isConnecting_) {
        reconnectWait_ = 0;
        if (goesOnTrying())
            authenticateAgain();
    } else if (reconnectWait_ > retryTime) {
        reconnectWait_ = 0;
        goesOnTrying();
    }
}

// Tries count until the server has said something. After the last one, the player is asked.
bool GameConnection::goesOnTrying()
{
    reconnectRetry_ += retryTime;
    if (reconnectRetry_ < RECONNECT_RETRY_TIME)
        return true;
    askPlayer();
    return false;
}

void GameConnection::askPlayer()
{
    reconnectRetry_ = RECONNECT_RETRY_TIME; // nothing is tried until he has answered
    client_.Disconnect();
    isConnecting_ = false;
    messageUnblock();
    gFun.scene->showNetError([this] {
        reconnectRetry_ = 0;
        showLocked();
    });
}

// A role that plays is loaded anew each midnight, and who has asked for nothing shall not feel it.
void GameConnection::authenticateAgain()
{
    isReconnecting_ = true;
    isQuiet_ = gFun.scene->isJoinedMainScene() && !isWaitedFor();
    bool comesBack = true; // a first sign-in that got no answer is made again as it was
    if (!packList_.empty()) // when this is not answered either, it is the same silence
        silences_[CLI_AUTH] = std::max(silences_[CLI_AUTH], silences_[commandOf(packList_.front())]);
    if (!packList_.empty() && commandOf(packList_.front()) == CLI_AUTH) {
        comesBack = packList_.front()["reconnect"].integer() != 0;
        packList_.pop_front();
    }
    const Value request = gFun.sdk->workAuthMark();
    if (comesBack) {
        request.set("reconnect", SERVER_FLAG);
        request.set("platform", 0);
    }
    request.set("forceSend", true);
    SendPack(request, 0);
}

// The server knows the last sign-in no more. Asking again and again would never end.
void GameConnection::reconnectRefused()
{
    if (isReconnecting_)
        endInLogin();
}

void GameConnection::endInLogin()
{
    dispose();
    gFun.scene->showNetBox("登录已失效,请重新登录", [] { gFun.scene->reLogin(); });
}

void GameConnection::reconnectOk()
{
    isReconnecting_ = false;
    showLocked(); // a request that was sent anew may still be in flight
}

void GameConnection::dispose()
{
    if (netLockLayer_)
        netLockLayer_->remove();
    netLockLayer_.reset();
    packList_.clear();
    silences_.clear();
    tempData_.clear();
    askers_.clear();
    own_.clear();
    isReconnecting_ = isConnecting_ = isQuiet_ = false;
    callback_ = {};
    reconnectRetry_ = reconnectWait_ = 0;
    client_.Disconnect();
    canReconnect_ = false;
}

// --- the lock ---

bool GameConnection::isLock() const { return netLockLayer_ && netLockLayer_->visible(); }

bool GameConnection::isWaitedFor(const Value& request) const { return !isQuiet_ || !comesByItself(commandOf(request)); }
bool GameConnection::isWaitedFor() const
{
    return std::ranges::any_of(packList_, [this](const Value& one) { return isWaitedFor(one); });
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
    if (isLock()) // what the old scene had running ended with it
        dim(netLockLayer_->children()[0]->visible() ? 0 : 1);
}

// --- the web, and messages for later ---

void GameConnection::PostToCurl(std::string url, const Value& record, std::function<void(const Value&)> done)
{
    PostForm(std::move(url), record.empty() ? "" : "data=" + writeJson(record), std::move(done));
}

void GameConnection::PostForm(std::string url, std::string body, std::function<void(const Value&)> done)
{
    constexpr double patience = 3; // seconds
    if (!web_) {
        web_ = std::make_unique<native::Web>();
        director().onDeliver([this] { web_->deliver(); });
    }
    post(std::move(url), std::move(body), std::move(done), clock::monotonic() + patience);
}

// A server that begins anew leaves without a word, and is there again in a moment.
void GameConnection::post(const std::string& url, const std::string& body, std::function<void(const Value&)> done, double until)
{
    web_->post(url, body, [this, url, body, done = std::move(done), until](const native::WebReply& reply) {
        if (reply.status == 0 && clock::monotonic() < until) {
            director().after(retryTime, [this, url, body, done, until] { post(url, body, done, until); });
            return;
        }
        if (!reply.good())
            logError("a web service did not answer: %s %s", reply.status, reply.error);
        constexpr int takesNothing = 503;
        whyNoAnswer_ = reply.status == takesNothing ? diskIsFull : "网络繁忙,请稍候重试!";
        done(reply.good() && !reply.body.empty() ? readJson(reply.body, "a web service's answer") : Value());
    });
}

// They come while the game is away, too.
void GameConnection::PushTimeTask(const Value& tasks)
{
    if (!std::exchange(notifies_, true))
        director().onDeliver([this] { notifications_.update(); });
    notifications_.PushTimeTask(writeJson(tasks));
}
