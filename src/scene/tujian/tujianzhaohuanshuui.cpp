// The box with the summoning books: how many the player has of each kind, and after how many books a hero is
// guaranteed. A tap opens a book. TujianUI opens this box by its name if the player has books.
#include "common/gotosw.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "rules/gameconfigdata.h"
#include "rules/packs.h"
#include "scene/base/baseui.h"
#include "scene/base/promptbox.h"
#include "scene/common/keepuptodate.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "engine/label.h"
#include "engine/sprite.h"

namespace {

// The order follows the kinds, because `open` reads `books[kind - 1]`. A new kind needs its
// picture at the matching place.
constexpr const char* books[] = {"kb_lv", "kb_lan", "kb_zi", "kb_cheng"};

class tujianZhaohuanshuUI : public baseUI {
public:
    explicit tujianZhaohuanshuUI(Node* scene) : baseUI("ui_tujian/U_TujianZhaohuanShuUI", scene)
    {
        for (int kind = packs::Green; kind <= packs::Orange; ++kind)
            part<Widget>(format("Panel_%d", kind)).onTap([this, kind] {
                BUTTON_SOUND();
                open(kind);
            });
        part<Widget>("Button_1").onTap([] {
            BUTTON_SOUND();
            gotoMallByType(MALL_PAGE_TYPE::ADVICE);
        });
        part<Widget>("Button_back").onTap([this] {
            UI_CLOSE_SOUND();
            gTime.registerEvent("refreshUI");
            remove();
        });
        part<Widget>("help_btn").onTap([this] { showHelp(true); });
        part<Widget>("touch_panel").onTap([this] { showHelp(false); });
        // The panel takes taps only while the help is shown. Otherwise a tap on it would slide out
        // a help panel that is already hidden.
        part<Widget>("touch_panel").setTouchable(false);
        child<Label>(part("help_panel"), "get_method").setText(gCon.CallBookGetMethod);
        child<Label>(part("help_panel"), "desc_info").setText(gCon.CallBookDesc);
        keepUpToDate(*this, [this] { initZhaohuanShuInfo(); });
    }

private:
    template <class T = Node> T& part(std::string_view name) const { return child<T>(getChildByName("item_5"), name); }
    // Kinds count from 1 and the list from 0, so kind 4 reads entry 3. In an entry, value 0 is the
    // number of books the player has, and value 1 goes into the count of books until a hero.
    static Value book(int kind) { return ZhaohuanshuList.value()[kind - 1]; }

    void initZhaohuanShuInfo()
    {
        for (int kind = packs::Green; kind <= packs::Orange; ++kind)
            child<AtlasLabel>(part(format("Panel_%d", kind)), "num").setText(book(kind)[0].toText());
        // Only the orange entry counts towards the guaranteed hero. If it has no second value, -1
        // is passed on instead.
        const int left = packs::packsUntilHero(book(packs::Orange)[1].integer(-1),
            static_cast<int>(rule("openPackHeroTimes")));
        const Node& promise = part("Panel_5");
        // With one book left, `Image_1` stands alone. With 7 left, `Image_2` and the number 7 are
        // shown. At 0 or less, all three are hidden.
        child(promise, "Image_1").setVisible(left == 1);
        for (const char* name : {"Image_2", "num__"})
            child(promise, name).setVisible(left > 1);
        child<AtlasLabel>(promise, "num__").setText(std::to_string(left));
    }

    // Lets the book jump to the middle of the screen, and then shows the screen on which it is opened.
    void open(int kind)
    {
        constexpr double jumpSeconds = 0.3, jumpHeight = 200;
        // This check returns before the panel is locked below, so the panel can still be tapped
        // after the shop prompt.
        if (book(kind)[0].number() < 1) {
            const auto box = promptBoxGoShop("该类型卡包不足，前往商城购买", MALL_PAGE_TYPE::ADVICE);
            return void(sceneFun.getCurScene()->add(box, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true));
        }
        Widget& from = part<Widget>(format("Panel_%d", kind));
        // Locks this panel during the flight, so that a second tap can't send off another book of
        // the same kind. The callback at the end unlocks it.
        from.setTouchable(false);
        Sprite& flying = add(make<Sprite>(format("images/ui/common/%s.png", books[kind - 1])));
        flying.setPosition(fromScreen(from.centreInScreenSpace()));
        flying.setScale(0.8);
        const Vec2 middle = fromScreen(rootLayout()->centreInScreenSpace());
        // The jump and the growth from 0.8 to full size run together for 0.3 seconds. The callback
        // follows when both are done.
        flying.run(sequence({together({jumpTo(jumpSeconds, middle, jumpHeight), scaleTo(jumpSeconds, 1)}),
            [this, &flying, &from, kind] {
                from.setTouchable(true);
                flying.remove();
                Node* reveal = screens::show("open_callbook", Value::record({{"look", kind}}));
                // Opening a book changes the counts, so they are read again when the reveal
                // closes. The weak reference covers the case that this box is gone by then.
                if (auto* const panel = dynamic_cast<baseUI*>(reveal))
                    panel->onClosed([self = Weak<tujianZhaohuanshuUI>(this)] {
                        if (self)
                            self->initZhaohuanShuInfo();
                    });
            }}));
    }

    void showHelp(bool shown)
    {
        constexpr double distance = 230, slideSeconds = 0.2;
        Node& help = part("help_panel");
        BUTTON_SOUND();
        part<Widget>("help_btn").setTouchable(!shown);
        part<Widget>("touch_panel").setTouchable(shown);
        help.setVisible(true);
        if (shown) {
            // Both directions end at an offset of 0: showing goes down 230 at once and slides up
            // 230, and hiding slides down 230 and jumps back up once invisible. Without that last
            // jump, the panel would sink further each time.
            help.addOffset({0, -distance});
            help.run(moveBy(slideSeconds, {0, distance}).ease(sineOut));
        } else
            help.run(sequence({moveBy(slideSeconds, {0, -distance}).ease(sineIn), [&help] {
                                   help.setVisible(false);
                                   help.addOffset({0, distance});
                               }}));
    }
};

} // namespace

// The class is local to this file, so other code can reach it only through this name.
const screens::Registered<tujianZhaohuanshuUI> registered("tujianZhaohuanshuUI");
