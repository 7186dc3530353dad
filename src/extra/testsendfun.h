// Prepared replies for trying screens without a server or an account service. This class is not in use, because the
// local server answers all requests. `testSendFun::answer` returns a reply that the game's server might
// send to a request, or a missing value for an unknown command. The replies come from sample data in this object.
//
//   testSendFun stub;
//   if (const Value reply = stub.answer(request); reply.isRecord())
//       gNet.SendToThis(reply);
#pragma once

#include "enginenames.h"

#include "rules/commands.h"

#include <map>

class testSendFun {
public:
    testSendFun();
    Value answer(const Value& request);
    Value accountAnswer(int command) const { return PHPFunList[command]; } // `command`: a value of PhpPlatform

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
