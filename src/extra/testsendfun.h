// Not in use: the local server answers in its stead.
// Ready answers for driving screens without a server or an account service. `testSendFun::answer` makes what the game's
// server might say to a request; nothing for a command that it does not know. What it says about a role comes from
// sample data, which live as long as this.
//
//   testSendFun stub;
//   if (const Value reply = stub.answer(request); reply.isRecord())
//       gNet.SendToThis(reply);
#pragma once

#include "house.h"

#include "rules/commands.h"

#include <map>

class testSendFun {
public:
    testSendFun();
    Value answer(const Value& request);
    Value accountAnswer(int command) const { return PHPFunList[command]; } // AUTO_CREATE, AUTH_ACCOUNT, GET_SERVER_LIST, GET_ROLE_COUNT_LIST

    enum AccountCommand : int { AUTO_CREATE = 0x1001, AUTH_ACCOUNT = 0x1003, GET_SERVER_LIST = 0x4002, GET_ROLE_COUNT_LIST = 0x4003 };
    Value suserdata = Value::record();

private:
    using Builder = std::function<void(const Value& request, const Value& reply)>;
    void addRoles();
    void addSocial();
    void addHandbook();
    void addFights();
    void createRole(const Value& request);
    Value friends_ = Value::list(), recommended_ = Value::list(), gifts_ = Value::list(), PHPFunList = Value::record();
    std::map<int, Builder> builders_;
};
