// A role on a server of its own, and its commands called as a client's requests call them.
#pragma once

#include "server/accounts.h"
#include "server/commands.h"
#include "server/features/features.h"

#include "base/clock.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace server {

class Playing : public testing::Test {
protected:
    Playing()
    {
        registerFeatures();
        player.send = [this](const Value& push) { pushes.push(push.clone()); };
        ask(CLI_CREATE_USER, {{"RoleName", "测试勇者"}, {"RoleType", 400}});
    }
    ~Playing() override { std::filesystem::remove_all(folder); }

    // The reply, with its result.
    Value ask(Command command, std::initializer_list<Value::Entry> fields = {})
    {
        const Value reply = Value::record();
        reply.set("result", (*answerTo(command))(player, Value::record(fields), reply));
        return reply;
    }
    // The last push of this kind.
    Value told(Command command) const
    {
        Value last;
        for (const Value& push : pushes.items())
            if (push["cmd"].integer() == command)
                last = push;
        return last;
    }

    base::clock::Held time{1'766'400'000}; // 2025-12-22 18:40 at UTC+8
    std::string folder = testing::TempDir() + "playing" + std::to_string(::getpid()) + "/";
    Accounts accounts{folder};
    Tables tables{"cfg/"};
    Clock clock;
    Player player{accounts, tables, clock, accounts.create("tester", "secret"), {}};
    Value pushes = Value::list();
};

} // namespace server
