#include "scene/base/systempromptui.h"

#include "common/gfun.h"

#include "base/utf8.h"
#include "engine/director.h"
#include "engine/rich_text.h"

#include <algorithm>

namespace {

// `opening` is in seconds, `reading` in seconds for each character.
constexpr double widest = 616, fontSize = 34, opening = 0.2, reading = 0.1;
constexpr int order = 10000;
constexpr const char* itsName = "toast";

} // namespace

void systemPromptUI::create(std::string_view text, double seconds)
{
    Node* scene = gFun.scene->getCurScene();
    if (!scene)
        return;
    if (Node* last = scene->find(itsName))
        last->remove();
    const auto toast = make<systemPromptUI>(text);
    toast->setName(itsName);
    scene->add(toast, order);
    toast->show(std::max(seconds, static_cast<double>(utf8::length(text)) * reading));
}

systemPromptUI::systemPromptUI(std::string_view text) : baseUI("ui_common/N_SystemUI") { layOut(text); }

void systemPromptUI::layOut(std::string_view text)
{
    Widget& bg = getChildByName<Widget>("bg");
    Label& line = child<Label>(bg, "txt");
    line.setText(text);
    if (line.naturalWidth() > widest || line.lineCount() > 1) {
        line.setVisible(false);
        const auto wrapped = make<RichText>(widest, fontSize);
        wrapped->add(text);
        wrapped->setAlign(Align::Middle);
        const double height = wrapped->height();
        bg.setSize(bg.width(), height + height + 22);
        wrapped->setAnchor(0.5, 0.5);
        wrapped->setPosition(bg.width() / 2, bg.height() / 2);
        bg.add(wrapped);
    }
    setPosition(0, 0);
    bg.setAnchor(0.5, 0.5);
    rootLayout()->setSize(bg.size());
    rootLayout()->setPosition((canvasSize.width - bg.width()) / 2, (canvasSize.height - bg.height()) / 2);
    bg.setPosition(bg.width() / 2, bg.height() / 2);
}

void systemPromptUI::show(double seconds)
{
    Node& bg = getChildByName("bg");
    bg.setScale(1, 0);
    setVisible(true);
    bg.run(sequence({scaleTo(opening, 1, 1), delay(seconds), scaleTo(opening, 1, 0), [this] { remove(); }}));
}
