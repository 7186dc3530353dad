/*
 * Steps through a list of `missiontalk` ids and shows each line on the left or right side of a
 * dialogue box. onEnter() shows the first line. A tap on the panel above the box calls next(),
 * which advances at_ and returns to talk(). After the last line, the node removes itself and then
 * calls done_.
 */
#include "scene/battle/bosstalk.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "scene/common/dialoguebox.h"
#include "tools/soundtools.h"

#include "engine/controls.h"

BossTalk::BossTalk(const Value& lines, std::function<void()> done)
    : lines_(lines), box_(screens::panel("dialogueUI", Value::record({{"left", 200}}))),
      dialogue_(dynamic_cast<DialogueBox&>(*box_)), done_(std::move(done))
{
    add(box_);
    box_->setVisible(true);
    dialogue_.hideMaskUI();
    Panel& taps = add(make<Panel>(canvasSize), 1);
    taps.onTap([this] {
        BUTTON_SOUND();
        if (dialogue_.isFinish())
            next();
    });
}

void BossTalk::onEnter()
{
    // A node can enter a scene more than once. begun_ keeps a second entry from running talk()
    // again.
    if (!std::exchange(begun_, true))
        talk();
}

void BossTalk::next()
{
    ++at_;
    talk();
}

void BossTalk::talk()
{
    const Value line = cfg("missiontalk", lines_[at_]);
    if (at_ >= lines_.size()) {
        // remove() may release the last other reference to this node, and done_ is still needed
        // after it.
        const Ref<Node> keepAlive(this);
        remove();
        return done_ ? done_() : void();
    }
    // An id without a row is skipped without waiting for a tap.
    if (line.missing())
        return next();
    const std::int64_t speaker = line["bsx"].id() != 0 ? line["bsx"].id() : gPLAYER.getRoleID();
    const std::string text = line["talkcontent"].text();
    if (line["isleft"].integer() == 1) {
        dialogue_.resetId(speaker, 0);
        dialogue_.setLeftText(text);
    } else {
        dialogue_.resetId(0, speaker);
        dialogue_.setRightText(text);
    }
    dialogue_.setRoleScale(line["scale"].number(1));
    dialogue_.setOffset({line["offsetX"].number(), line["offsetY"].number()});
    if (line["action"].isText())
        dialogue_.play(line["action"].view(), line["actionType"].integer() == 1);
}
