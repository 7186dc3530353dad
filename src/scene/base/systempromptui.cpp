/*
 * Shows one toast at a time: create() removes the previous one, which it finds by its node name in
 * the current scene, and adds a new one. The constructor fits the background to the text, and
 * show() runs the animation that finally removes the toast.
 */
#include "scene/base/systempromptui.h"

#include "common/gfun.h"

#include "base/utf8.h"
#include "engine/director.h"
#include "engine/rich_text.h"

#include <algorithm>

namespace {

constexpr double maxWidth = 616, fontSize = 34, openSeconds = 0.2, secondsPerCharacter = 0.1;
constexpr int toastZ = 10000;
constexpr const char* toastName = "toast";

} // namespace

void systemPromptUI::create(std::string_view text, double seconds)
{
    Node* scene = gFun.scene->getCurScene();
    if (!scene)
        return;
    if (Node* last = scene->find(toastName))
        last->remove();
    const auto toast = make<systemPromptUI>(text);
    toast->setName(toastName);
    scene->add(toast, toastZ);
    // The longer time wins: 25 characters stay for 2.5 s even if `seconds` is 1.
    toast->show(std::max(seconds, static_cast<double>(utf8::length(text)) * secondsPerCharacter));
}

systemPromptUI::systemPromptUI(std::string_view text) : baseUI("ui_common/N_SystemUI") { layOut(text); }

void systemPromptUI::layOut(std::string_view text)
{
    Widget& bg = getChildByName<Widget>("bg");
    Label& line = child<Label>(bg, "txt");
    line.setText(text);
    // A single line that fits stays in the layout's label. Otherwise the label is hidden and a
    // wrapping text takes its place.
    if (line.naturalWidth() > maxWidth || line.lineCount() > 1) {
        line.setVisible(false);
        const auto wrapped = make<RichText>(maxWidth, fontSize);
        wrapped->add(text);
        wrapped->setAlign(Align::Middle);
        const double height = wrapped->height();
        // A text 80 high gets a background 182 high, which leaves 51 above and below it. The text
        // is centred afterwards, because that uses the new height.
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
    // Starts flat and unfolds vertically. With the opening and the closing, the toast is on the
    // screen for `seconds` plus 0.4 s.
    bg.setScale(1, 0);
    setVisible(true);
    bg.run(sequence({scaleTo(openSeconds, 1, 1), delay(seconds), scaleTo(openSeconds, 1, 0), [this] { remove(); }}));
}
