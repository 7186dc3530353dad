/*
 * Builds a panel with a coloured name and a description, and fits the panel's height to the text.
 * at() creates the panel, lets the caller's function fill it through one of the public setters,
 * and then shows it beside the touched node. The setters end in setName() and setText(), which can
 * be called again to replace the content.
 */
#include "scene/common/heroes/skillinfo.h"

#include "data/cfgloader.h"
#include "progress/oldgods.h"
#include "progress/skilltexts.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"
#include "scene/common/presstip.h"

namespace {

constexpr double textSize = 26, rowSpace = 7, textWidth = 660, panelWidth = 700;
constexpr int godColour = 5;

} // namespace

void skillInfo::onAttach()
{
    panel_ = &getChildByName<Widget>("Panel_main");
    nameText_ = &child<Label>(*panel_, "TextName");
    nameText_->setOutline(2, {0, 0, 0});
    // Read once from the layout, because setText() later resizes this node to fit its text.
    textArea_ = child(*panel_, "PanelCon").size();
}

void skillInfo::setName(std::string_view name, int colour)
{
    // Removes the "locked" mark that settalentInfo() may have added to the label for an earlier
    // talent.
    nameText_->removeChildren();
    nameText_->setText(name);
    nameText_->setColour(gCon.Role_qualityColor(colour));
}

void skillInfo::setSkill(const Value& skillId, int colour, double attack, double spell)
{
    setName(cfg("skill", skillId)["name"].view(), colour);
    setText(getSkillDescById(skillId, attack, spell, textSize, textArea_, colouredWords("skilldesccolor")));
}

void skillInfo::setInfo(const Value& skillId, int colour, const Value& roleId)
{
    constexpr int attackPower = 101, spellPower = 102;
    const RoleAttributeCalc role = RoleAttribute(roleId, gCon.role_attributeCalculate_init);
    setSkill(skillId, colour, role.value(attackPower), role.value(spellPower));
}

void skillInfo::setOldGodSkill(const Value& skillId)
{
    setSkill(skillId, godColour, getOldSkillAttack(), getOldSkillAttack());
}

void skillInfo::settalentInfo(const Value& talentId, int colour, const Value& lockLevel)
{
    const Value talent = cfg("talent", talentId);
    setName(talent["name"].view(), colour);
    if (lockLevel.integer() != 0) {
        // The mark is a child of the name and starts 6 units after its end, so setName() must have
        // set the text, and with it the width, before this.
        const Ref<Label> locked = make<Label>("(未解锁)", nameText_->fontSize(), Colour(255, 0, 0));
        locked->setBold(true);
        locked->setOutline(2, {0, 0, 0});
        locked->setAnchor(0, 0.5);
        locked->setPosition(nameText_->width() + 6, nameText_->height() / 2);
        nameText_->add(locked);
    }
    const auto text = richText::create(textSize, {}, textArea_, rowSpace);
    text->setStringWithKeyword(talent["des"].view(), colouredWords("skilldesccolor"));
    // Has to come before setText(), which derives the whole layout from the text's height.
    text->adaptHeight();
    setText(text);
}

void skillInfo::setText(const Ref<richText>& text)
{
    // A text 100 high gives a holder 110 high at y 125, a panel 170 high and the name at y 157.
    const double height = text->height();
    Node& holder = child(*panel_, "PanelCon");
    holder.removeChildren();
    holder.setSize(textWidth, height + 10);
    holder.setPosition(23, height + 25);
    panel_->setSize(panelWidth, height + 70);
    panel_->relayout();
    nameText_->setPosition(23, height + 57);
    text->setAnchor(0, 0);
    text->setPosition(0, 0);
    holder.add(text);
}

void skillInfo::at(const Node& touched, const std::function<void(skillInfo&)>& fill)
{
    const Ref<Widget> tip = makeWidget<skillInfo>();
    skillInfo& info = *tip->findAttachment<skillInfo>();
    // Must run before the size is read below, since filling the panel sets its height.
    fill(info);
    showPressTip(tip, info.panel().size(), touched);
}
