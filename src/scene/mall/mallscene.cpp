#include "scene/mall/mallscene.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/buyobj.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/mall/mallmodule.h"
#include "scene/scenefun.h"
#include "tools/anitools.h"
#include "tools/soundtools.h"

#include "engine/layout.h"
#include "engine/scroll.h"

namespace {

bool hasSomethingFree(int page)
{
    switch (page) {
    case MALL_PAGE_TYPE::ADVICE: return mallModule::checkTuijianFreeTime();
    case MALL_PAGE_TYPE::REWARD: return mallModule::checkFanli();
    case MALL_PAGE_TYPE::WMCARDS: return mallModule::checkMonthWeek();
    default: return false;
    }
}

constexpr const char* pageNames[] = {"chongzhiUI", "tuijianUI", "heishiUI", "rexiaoUI", "fanliUI", "wmcardUI"};
constexpr double pageZ = 0; // z order of the pages; the list of pages and the top bar have 1, so they are in front

// Loads a page's layout into an empty panel, which becomes the root node. baseUI stretches the root node over the whole
// screen, but the page inside the panel keeps its size.
Ref<Widget> loadInFrame(std::string_view layout)
{
    const Ref<Panel> frame = make<Panel>();
    frame->add(loadLayout(layout));
    return frame;
}

} // namespace

const screens::Registered<mallScene> registered("mallScene");

mallPage::mallPage(std::string_view layout, Node* mall)
    : baseUI(loadInFrame(layout), mall), page_(rootLayout()->children().front().get())
{
}

mallScene& mallPage::mall() const { return dynamic_cast<mallScene&>(*owner()); }

Node& mallScene::entry(int page) const
{
    return *child<ListView>(scenebg(), "leftlist").item(static_cast<std::size_t>(page) - 1);
}

mallScene::mallScene() : baseScene("ui_mall/mallScene")
{
    setName("mallScene");
    ListView& list = child<ListView>(scenebg(), "leftlist");
    list.onSelect([this](std::size_t place) {
        BUTTON_SOUND();
        changePage(static_cast<int>(place) + 1);
    });
    list.onScroll([this](ScrollView::Event) { showScrollArrows(); });
    getChildByName<Widget>("close").onTap([] {
        UI_CLOSE_SOUND();
        sceneFun.popScene();
    });
    money_ = &binding<goldAndToken>(getChildByName("money"));
    money_->showFenChen();
    const int wantedPage = std::exchange(QUICK_VIP, 0);
    changePage(wantedPage ? wantedPage : MALL_PAGE_TYPE::ADVICE);
    keepUpToDate(*this, [this] { updateInfo(); });
    every(1, [this] { updateInfo(); }); // shows new red dots when a pack becomes free or a new day begins
    after(0, [this] { showScrollArrows(); });
    slideIn(scenebg(), {-200, 0});
    slideIn(getChildByName("money"), {0, 60});
    UI_OPEN_SOUND();
}

// Closes all open boxes. Otherwise a box with a link to another page would stay in front of that page. Announcements
// and tutorials have a higher z order and stay open.
void mallScene::closeBoxes()
{
    for (const Ref<Node>& node : std::vector(children())) {
        if (node->z() >= LOCAL_ACHIEVEMENT_BOX)
            continue;
        if (auto* const panel = dynamic_cast<baseUI*>(node.get()))
            panel->close();
        else if (auto* const box = node->findAttachment<buyObjNode>())
            box->close();
    }
}

void mallScene::changePage(int page)
{
    closeBoxes();
    for (const Ref<mallPage>& other : pages_)
        if (other)
            other->setVisible(false);
    for (int at = 1; at <= pages; ++at) {
        child(entry(at), "push").setVisible(at == page);
        child(entry(at), "gray").setVisible(at != page);
    }
    // On the recharge page, a tap on the diamonds does nothing. Otherwise, a double tap in the city would open two
    // malls.
    child<Widget>(money_->getChildByName("PanelBase"), "Panel_Token").setTouchable(page != MALL_PAGE_TYPE::CHARGE);
    page_ = 0;
    if (page < 1 || page > pages)
        return;
    Ref<mallPage>& chosen = pages_[static_cast<std::size_t>(page) - 1];
    if (!chosen) {
        chosen = Ref<mallPage>(dynamic_cast<mallPage*>(screens::panel(pageNames[page - 1]).get()));
        rootNode()->add(chosen, pageZ).setPosition(0, 0);
    }
    child<ListView>(scenebg(), "leftlist").scrollTo(0, (page - 1) * 100.0 / (pages - 1), 0.2);
    getChildByName("tent").setVisible(page == MALL_PAGE_TYPE::BLACK_MARKET);
    page_ = page;
    chosen->show();
    chosen->setOpacity(0);
    chosen->run(fadeIn(0.15));
}

void mallScene::updateInfo()
{
    money_->updateInfo();
    for (int page = 1; page <= pages; ++page)
        child(entry(page), "tishi").setVisible(hasSomethingFree(page));
}

void mallScene::showScrollArrows()
{
    const ListView& list = child<ListView>(scenebg(), "leftlist");
    const double place = list.inner().y();
    child(scenebg(), "up").setVisible(place > list.height() - list.inner().height() + 0.5);
    child(scenebg(), "down").setVisible(place < -0.5);
}

void mallScene::update(double dt)
{
    baseScene::update(dt);
    const Value packet = gNet.pdata;
    if (!packet.isRecord())
        return;
    for (const Ref<mallPage>& page : pages_)
        if (page)
            page->receive(packet);
    updateInfo();
}

void mallScene::dispatchEvent(std::string_view name, const Value& data)
{
    if (name == "changePage" && !data.isNull())
        changePage(static_cast<int>(data.integer()));
    else if (name == "goldChange" || name == "kejinChange")
        updateInfo();
}
