/*
 * Fills the panel in its constructor: the server passed as last on top, then the whole list in
 * rows cloned from a model node. A tap on an entry hands its server to logindUI::choose() and
 * closes the panel.
 */
#include "scene/login/serverlistui.h"

#include "scene/login/logindui.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

namespace login {

serverListUI::serverListUI(logindUI& panel, const Value& servers, const Value& last)
    : baseUI("ui_Login/L_ServerList"), panel_(panel)
{
    const Node& box = getChildByName("Image_Bg");
    closedBy(box, {"Button_close"});
    Node& lastServerFrame = child(box, "DefineServer");
    Widget& top = lastServerFrame.add(widgetLayout("ui_Login/N_ServerListItem"));
    showEntry(top, last, true);

    constexpr int columns = 3;
    constexpr double left = 14, step = 365, bottom = 9;
    ListView& list = child<ListView>(box, "ServerList");
    Node& model = child(box, "ServerItemBg");
    // With 7 servers, the rows start at 0, 3 and 6, and the last row holds one entry. The columns
    // lie at x = 14, 379 and 744.
    for (std::size_t at = 0; at < servers.size(); at += columns) {
        const Ref<Node> row = model.clone();
        row->setVisible(true);
        for (std::size_t column = 0; column < columns && at + column < servers.size(); ++column) {
            Widget& entry = row->add(widgetLayout("ui_Login/N_ServerListItem"));
            entry.setPosition(left + step * static_cast<double>(column), bottom);
            showEntry(entry, servers[at + column], false);
        }
        list.push(row);
    }
    model.setVisible(false);
}

void serverListUI::showEntry(Widget& entry, const Value& server, bool selected)
{
    Widget& face = child<Widget>(entry, "Panel");
    showServer(face, server);
    child(face, "Image_select").setVisible(selected);
    child(face, "roleIcon").setVisible(false); // the server list has no data about the player's roles
    // Captures a copy of server, because the tap comes after the constructor's arguments may be
    // gone.
    face.onTap([this, server] {
        BUTTON_SOUND();
        panel_.choose(server);
        remove();
    });
}

} // namespace login
