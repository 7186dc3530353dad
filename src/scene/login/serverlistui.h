// The list of all servers, with three in each row.
#pragma once

#include "scene/base/baseui.h"

namespace login {

class logindUI;

class serverListUI : public baseUI {
public:
    serverListUI(logindUI& panel, const Value& servers, const Value& last);

private:
    void showEntry(Widget& entry, const Value& server, bool selected);
    logindUI& panel_;
};

} // namespace login
