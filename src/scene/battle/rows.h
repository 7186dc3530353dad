// The rows of the tables `skill`, `buff` and `cflist` in the form that battles use. In the tables, a column can contain
// a number, a list or a list of lists, and 0, "", "#" or -1 can mean that a cell is empty. Each row is converted once,
// when it is first used. Fields have the names of their columns, which cfg/skills.md explains. If a row has no value
// for a field, the field is 0 or empty, or 1 if it is a factor.
#pragma once

#include "enginenames.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace battle {

// A value that can grow with the level of a skill.
struct ScaledValue {
    ScaledValue(const Value& cell, double missing = 0);
    double at(int level) const { return base + step * level; }
    double base, step = 0;
};

// One visual effect of a skill or buff: a skeleton with its animation and position. A bone can also be "-1" for the
// middle of the screen, or "-2" for the bone "shang" of the target.
struct Effect {
    std::string res, animation; // "-1" as `res` means the fighter's own skeleton
    std::vector<std::string> bones;
    double scale = 1, time = 0; // `time` in seconds: duration of a skill's effect, delay of a buff's effect
    int order = 0;              // whether the effect is drawn behind or in front of its owner; see zOf()
    bool follow = false, loop = false, clip = false;
    std::string tail, tailAnimation; // skeleton and animation at the end of a beam
};

// Converts the column that says whether an effect is drawn behind or in front of its owner. Returns the difference
// between the z of the effect and the z of the owner, or `other` for unknown values.
double zOf(int order, double other = 0);

inline bool contains(const std::vector<int>& ids, std::int64_t id) { return std::ranges::find(ids, id) != ids.end(); }

// These functions convert the cells of a table row to the fields of SkillRow, BuffRow and TriggerRow.
int toInteger(const Value& cell);
double number(const Value& cell, double missing = 0);
std::string textOf(const Value& cell); // returns "" for an empty cell
std::vector<int> toIntegers(const Value& cell); // a single number gives a list with this number, and 0 an empty list
std::vector<double> numbers(const Value& cell);
std::vector<std::string> texts(const Value& cell);
std::vector<std::pair<int, double>> groups(const Value& cell);
// Names of the columns that describe an effect. "" means that the table has no such column for this kind of effect.
struct EffectColumns {
    const char *res, *animation;
    const char *bones = "", *scale = "", *order = "", *follow = "", *time = "", *loop = "";
    const char *clip = "", *tail = "", *tailAnimation = "";
};
std::vector<Effect> effects(const Value& row, const EffectColumns& columns);

struct SkillRow {
    explicit SkillRow(const Value& from);
    Value row;

    int id = toInteger(row["id"]);
    std::string name = textOf(row["name"]);
    std::string icon = textOf(row["icon"]);
    bool showname = toInteger(row["showname"]) != 0;
    int unlockLevel = toInteger(row["unlockLevel"]);
    int unlockQuality = toInteger(row["unlockQuality"]);
    int unlockRarity = toInteger(row["unlockRarity"]);
    int unlocktalent = toInteger(row["unlocktalent"]);
    int type = toInteger(row["type"]);
    int cutPoint = toInteger(row["cutPoint"]);
    int addPoint = toInteger(row["addPoint"]);
    bool clearpoint = toInteger(row["clearpoint"]) != 0;
    double rageadd = number(row["rageadd"]);
    ScaledValue cd{row["cd"]};
    bool cdhaste = toInteger(row["cdhaste"]) != 0;
    double precd = number(row["precd"]);
    bool clearOutBattle = toInteger(row["clearOutBattle"]) != 0;
    int gcdg = toInteger(row["gcdg"]);
    // The cooldowns that this skill starts for whole groups of skills, as pairs of a group and seconds. Group 0 means
    // the skill's own group (`gcdg`).
    std::vector<std::pair<int, double>> gcd = groups(row["gcd"]);
    bool gcdhaste = toInteger(row["gcdhaste"]) != 0;
    int castPrelevel = toInteger(row["castPrelevel"]);
    std::vector<int> blockroleId = toIntegers(row["blockroleId"]);
    int buffIdLimit = toInteger(row["buffIdLimit"]);
    int bufflayerlimit = toInteger(row["bufflayerlimit"]);
    int spbuffIdlimit = toInteger(row["spbuffIdlimit"]); // when this buff is added, the skill's button is updated
    int hpchecktype = toInteger(row["hpchecktype"]);
    double needhpmin = number(row["needhpmin"]);
    double needhpmax = number(row["needhpmax"]);
    bool needdeathstate = toInteger(row["needdeathstate"]) != 0;
    bool needdebuff = toInteger(row["needdebuff"]) != 0;
    bool outcontrol = toInteger(row["outcontrol"]) != 0;
    bool deathbreak = toInteger(row["deathbreak"]) != 0;
    double locktime = number(row["locktime"]);
    double cdmornitortime = number(row["cdmornitortime"]);
    int atkradius = toInteger(row["atkradius"]);
    int origin = toInteger(row["origin"]);
    int forwardrange = toInteger(row["forwardrange"]);
    int backrange = toInteger(row["backrange"]);
    int targetType = toInteger(row["targetType"]);
    int targetneedbuffid = toInteger(row["targetneedbuffid"]);
    int targetlistsort = toInteger(row["targetlistsort"]);
    int targetnumMax = toInteger(row["targetnumMax"]);
    int curTargetSelected = toInteger(row["curTargetSelected"]);
    double secondaryPercent = number(row["secondaryPercent"], 1);
    int isCure = toInteger(row["isCure"]);
    int atkType = toInteger(row["atkType"]);
    int damageType = toInteger(row["damageType"]);
    double damageby = number(row["damageby"]);
    double damageadd = number(row["damageadd"]);
    double add_step = number(row["add_step"]);
    double dotdamageby = number(row["dotdamageby"]);
    double dotdamageadd = number(row["dotdamageadd"]);
    double add_dotstep = number(row["add_dotstep"]);
    int dotquickeffectType = toInteger(row["dotquickeffectType"]);
    bool aoeequ = toInteger(row["aoeequ"]) != 0;
    double exraspdamagerate = number(row["exraspdamagerate"]);
    double extrasptimadd = number(row["extrasptimadd"]);
    double damagehprate = number(row["damagehprate"]);
    std::vector<double> delaytime = numbers(row["delaytime"]);
    std::vector<int> beatback = toIntegers(row["beatback"]);
    std::vector<double> beattime = numbers(row["beattime"]);
    std::vector<double> beatdis = numbers(row["beatdis"]);
    std::vector<double> beatheight = numbers(row["beatheight"]);
    std::vector<double> yztime = numbers(row["yztime"]);
    bool deadbeatback = toInteger(row["deadbeatback"]) != 0;
    double deadbeattime = number(row["deadbeattime"]);
    double deadbeatdis = number(row["deadbeatdis"]);
    double deadbeatheight = number(row["deadbeatheight"]);
    double yubeiTime = number(row["yubeiTime"]);
    bool yubeipause = toInteger(row["yubeipause"]) != 0;
    double chanttime = number(row["chanttime"]);
    bool ychaste = toInteger(row["ychaste"]) != 0;
    bool chantpause = toInteger(row["chantpause"]) != 0;
    double ydtime = number(row["ydtime"]);
    bool hasydprocess = toInteger(row["hasydprocess"]) != 0;
    double firstefttime = number(row["firstefttime"]);
    double interval = number(row["interval"]);
    bool ydtimehaste = toInteger(row["ydtimehaste"]) != 0;
    bool ydjghaste = toInteger(row["ydjghaste"]) != 0;
    double ydtailtime = number(row["ydtailtime"]);
    bool yduishow = toInteger(row["yduishow"]) != 0;
    bool shifangpause = toInteger(row["shifangpause"]) != 0;
    double shifangpausetime = number(row["shifangpausetime"]);
    double actionanimationrate = number(row["actionanimationrate"]);
    double speed = number(row["speed"]);
    double calldelaytime = number(row["calldelaytime"]);
    int traceItemMax = toInteger(row["traceItemMax"]);
    bool trbrand = toInteger(row["trbrand"]) != 0;
    int cobegintype = toInteger(row["cobegintype"]);
    Value cobeginparam1 = row["cobeginparam1"];
    Value cobeginparam2 = row["cobeginparam2"];
    Value cobeginparam3 = row["cobeginparam3"];
    Value cobeginparam4 = row["cobeginparam4"];
    int thendtype = toInteger(row["thendtype"]);
    Value thendparam1 = row["thendparam1"];
    Value thendparam2 = row["thendparam2"];
    double trInitHeight = number(row["trInitHeight"]);
    double trMaxHeight = number(row["trMaxHeight"]);
    double lifeTime = number(row["lifeTime"]);
    double resettime = number(row["resettime"]);
    bool hitremove = toInteger(row["hitremove"]) != 0;
    int trigId = toInteger(row["trigId"]);
    double trigtime = number(row["trigtime"]);
    std::vector<int> callId = toIntegers(row["callId"]);
    std::vector<double> callOffset = numbers(row["callOffset"]);
    int callorigin = toInteger(row["callorigin"]);
    double callItemTime = number(row["callItemTime"]);
    std::vector<double> callroledelaytime = numbers(row["callroledelaytime"]);
    int relivetype = toInteger(row["relivetype"]);
    double relivehp = number(row["relivehp"]);
    int relivebuff = toInteger(row["relivebuff"]);
    std::string actionName = textOf(row["actionName"]);
    std::string actionSound = textOf(row["actionSound"]);
    bool aceffectOwner = toInteger(row["aceffectOwner"]) != 0;
    std::string skillPreEffect = textOf(row["skillPreEffect"]);
    std::string hitSound = textOf(row["hitSound"]);
    std::string yubeiAction = textOf(row["yubeiAction"]);
    std::string yubeiSound = textOf(row["yubeiSound"]);
    double yubeicamarascale = number(row["yubeicamarascale"]);
    std::string chantAction = textOf(row["chantAction"]);
    std::string chantSound = textOf(row["chantSound"]);
    std::string ydaction = textOf(row["ydaction"]);
    std::string ydSound = textOf(row["ydSound"]);
    std::string ydtailaction = textOf(row["ydtailaction"]);
    std::string particle = textOf(row["particle"]);
    bool tranglelock = toInteger(row["tranglelock"]) != 0;
    std::string flyobjhitshake = textOf(row["flyobjhitshake"]);
    std::string deadshake = textOf(row["deadshake"]);
    // The skill's cooldown group in the table. Triggers can move the skill to another group (`gcdg`) during a battle.
    int initgcdg = gcdg;

    std::vector<Effect> yubeieffect = effects(row,
        {"yubeieffect", "yubeieffectanimation", "yubeieffectbone", "yubeiscale", "yubeiorder", "yubeifollow"});
    std::vector<Effect> chanteffect = effects(row,
        {"chanteffect", "chantefanimation", "chanteffectbone", "chantscale"});
    std::vector<Effect> ydeffect = effects(row,
        {"ydeffect", "ydeffectanimation", "ydeffectbone", "ydscale", "ydorder", "", "", "", "ydclip", "ydtail",
            "ydtailanimation"});
    std::vector<Effect> ydtaileffect = effects(row,
        {"ydtaileffect", "ydtailefanimation", "ydtaileffectbone", "ydtailscale", "ydtailorder", "ydtailfollow"});
    std::vector<Effect> actionEffect = effects(row,
        {"actionEffect", "actionEffectAnimation", "aeBone", "actionscale", "shifangorder", "actionfollow",
            "actionLastTime"});
    std::vector<Effect> hiteffect = effects(row,
        {"hiteffect", "hiteffectani", "hitbone", "hiteffectscale", "hiteffectlayer"});
    std::vector<Effect> res = effects(row, {"res", "resAnimation", "", "scale"}); // skeletons of the missile
    std::vector<Effect> deadres = effects(row, {"deadres", "deadresanimation", "", "deadresscale", "deadresorder"});
    std::vector<Effect> trigres = effects(row, {"trigres", "trigresAnimation", "", "", "trigresLayer"});
};

struct BuffRow {
    explicit BuffRow(const Value& from);
    Value row;

    int id = toInteger(row["id"]);
    std::string name = textOf(row["name"]);
    std::string icon = textOf(row["icon"]);
    std::string txt = textOf(row["txt"]);
    int txtnum = toInteger(row["txtnum"]);
    Value txtcolor1 = row["txtcolor1"];
    Value txtcolor2 = row["txtcolor2"];
    bool upordown = toInteger(row["upordown"]) != 0;
    Value propertyDesc = row["propertyDesc"];
    int type = toInteger(row["type"]);
    int effectTimes = toInteger(row["effectTimes"]);
    double effectTime = number(row["effectTime"]);
    bool hasteEnable = toInteger(row["hasteEnable"]) != 0;
    bool skillDamage = toInteger(row["skillDamage"]) != 0;
    int bufftype = toInteger(row["bufftype"]);
    int buffpri = toInteger(row["buffpri"]);
    int mutexType = toInteger(row["mutexType"]);
    int layers = toInteger(row["layers"]);
    int maxlayers = toInteger(row["maxlayers"]);
    bool islayerby = toInteger(row["islayerby"]) != 0;
    int growskill = toInteger(row["growskill"]);
    bool deathremove = toInteger(row["deathremove"]) != 0;
    bool disengaging = toInteger(row["disengaging"]) != 0;
    std::vector<int> dispeltype = toIntegers(row["dispeltype"]);
    int dispelpri = toInteger(row["dispelpri"]);
    std::vector<int> immunitytype = toIntegers(row["immunitytype"]);
    int immunitypri = toInteger(row["immunitypri"]);
    int hurtcutlayer = toInteger(row["hurtcutlayer"]);
    bool isstun = toInteger(row["isstun"]) != 0;
    bool actionlock = toInteger(row["actionlock"]) != 0;
    bool isSilence = toInteger(row["isSilence"]) != 0;
    std::string deformres = textOf(row["deformres"]);
    std::string deformbegin = textOf(row["deformbegin"]);
    std::string deformloop = textOf(row["deformloop"]);
    double deformscale = number(row["deformscale"]);
    bool ignorebback = toInteger(row["ignorebback"]) != 0;
    bool ignoreinterrupt = toInteger(row["ignoreinterrupt"]) != 0;
    ScaledValue apadd{row["apadd"]};
    ScaledValue aprate{row["aprate"]};
    ScaledValue spadd{row["spadd"]};
    ScaledValue spkrate{row["spkrate"]};
    ScaledValue critadd{row["critadd"]};
    ScaledValue critlvladd{row["critlvladd"]};
    ScaledValue critrate{row["critrate"]};
    ScaledValue hasteadd{row["hasteadd"]};
    ScaledValue hastelvladd{row["hastelvladd"]};
    ScaledValue hasterate{row["hasterate"]};
    ScaledValue msadd{row["msadd"]};
    ScaledValue mslvladd{row["mslvladd"]};
    ScaledValue msrate{row["msrate"]};
    ScaledValue blockadd{row["blockadd"]};
    ScaledValue blocklvladd{row["blocklvladd"]};
    ScaledValue blockrate{row["blockrate"]};
    ScaledValue armoraddnum{row["armoraddnum"]};
    ScaledValue armoraddrate{row["armoraddrate"]};
    ScaledValue ignorearmornum{row["ignorearmornum"]};
    ScaledValue ignorearmorrate{row["ignorearmorrate"]};
    ScaledValue hitchanceadd{row["hitchanceadd"]};
    ScaledValue dogderateadd{row["dogderateadd"]};
    ScaledValue cutgetcritrate{row["cutgetcritrate"]};
    ScaledValue natkhasterate{row["natkhasterate"]};
    ScaledValue chataddrate{row["chataddrate"]};
    ScaledValue toplifeadd{row["toplifeadd"]};
    ScaledValue topliferate{row["topliferate"]};
    ScaledValue cureAddRate{row["cureAddRate"]};
    ScaledValue getCureAddRate{row["getCureAddRate"]};
    ScaledValue damageaddrate{row["damageaddrate"]};
    ScaledValue damagedvrate{row["damagedvrate"]};
    ScaledValue rangeatkcutrate{row["rangeatkcutrate"]};
    ScaledValue absorbparam{row["absorbparam"]};
    ScaledValue teamabsorbrate{row["teamabsorbrate"]};
    ScaledValue hotaddrate{row["hotaddrate"]};
    ScaledValue hotaddnum{row["hotaddnum"]};
    ScaledValue useskillgcd{row["useskillgcd"]};
    ScaledValue chatbyrate{row["chatbyrate"], 1};
    double critparamadd = number(row["critparamadd"]);
    std::vector<int> damageaddtype = toIntegers(row["damageaddtype"]);
    std::vector<int> damagedvtype = toIntegers(row["damagedvtype"]);
    int absorbtype = toInteger(row["absorbtype"]);
    double absortbackrate = number(row["absortbackrate"]);
    int cfdotId = toInteger(row["cfdotId"]);
    double cfdotTime = number(row["cfdotTime"]);
    bool isteamabsorb = toInteger(row["isteamabsorb"]) != 0;
    bool hurtrecivecure = toInteger(row["hurtrecivecure"]) != 0;
    bool hurtrecivedamage = toInteger(row["hurtrecivedamage"]) != 0;
    bool hurtreflectdamage = toInteger(row["hurtreflectdamage"]) != 0;
    bool hotneedskillhiteffect = toInteger(row["hotneedskillhiteffect"]) != 0;
    int useskill = toInteger(row["useskill"]);
    int skillpointchange = toInteger(row["skillpointchange"]);
    int effectskillid = toInteger(row["effectskillid"]);
    bool clearskillcd = toInteger(row["clearskillcd"]) != 0;
    bool useskillnocd = toInteger(row["useskillnocd"]) != 0;
    bool freeskillsp = toInteger(row["freeskillsp"]) != 0;
    int bufftimeovertype = toInteger(row["bufftimeovertype"]);
    std::string bufftimeovereffect = textOf(row["bufftimeovereffect"]);
    double bufftimeovereffectscale = number(row["bufftimeovereffectscale"]);
    int deadinfectType = toInteger(row["deadinfectType"]);
    std::string deadinfectEffect = textOf(row["deadinfectEffect"]);
    double deadinfectEffectscale = number(row["deadinfectEffectscale"]);
    bool scalebyrolesize = toInteger(row["scalebyrolesize"]) != 0;
    double scale = number(row["scale"], 1);
    std::vector<int> changecolor = toIntegers(row["changecolor"]);
    int changeopacity = toInteger(row["changeopacity"]);
    double changetime = number(row["changetime"]);

    std::vector<Effect> effect = effects(row,
        {"effect", "animation", "efbone", "efscale", "eflayer", "", "efdelaytime", "efloop"});
};

// A trigger: a rule that is checked at one kind of event (`checkgate`, a value of CF_CHECK_TYPE).
struct TriggerRow {
    explicit TriggerRow(const Value& from);
    Value row;

    int id = toInteger(row["id"]);
    std::vector<int> owner = toIntegers(row["owner"]);
    int battletype = toInteger(row["battletype"]);
    int checkgate = toInteger(row["checkgate"]);
    ScaledValue rate{row["rate"]};
    ScaledValue cd{row["cd"]};
    int learnskill = toInteger(row["learnskill"]);
    std::string discrip = textOf(row["discrip"]);
    std::string needSound = textOf(row["needSound"]);
    std::vector<int> needskill = toIntegers(row["needskill"]);
    std::vector<int> needteskill = toIntegers(row["needteskill"]);
    std::vector<int> forbidtalent = toIntegers(row["forbidtalent"]);
    int needsex = toInteger(row["needsex"]);
    std::vector<int> needarmortype = toIntegers(row["needarmortype"]);
    std::vector<int> needjob = toIntegers(row["needjob"]);
    std::vector<int> needlivingtype = toIntegers(row["needlivingtype"]);
    std::vector<int> needfriendID = toIntegers(row["needfriendID"]);
    std::vector<int> forbidfriendID = toIntegers(row["forbidfriendID"]);
    bool needlearnskill = toInteger(row["needlearnskill"]) != 0;
    int needrolelevel = toInteger(row["needrolelevel"]);
    int hpchecktype = toInteger(row["hpchecktype"]);
    double needhpmin = number(row["needhpmin"]);
    double needhpmax = number(row["needhpmax"]);
    bool singleskill = toInteger(row["singleskill"]) != 0;
    int needskillrolelevel = toInteger(row["needskillrolelevel"]);
    int srcbufftype = toInteger(row["srcbufftype"]);
    int needbuff = toInteger(row["needbuff"]);
    int needbufflayers = toInteger(row["needbufflayers"]);
    int forbidbuff = toInteger(row["forbidbuff"]);
    int srcbuff = toInteger(row["srcbuff"]);
    int needexpendsp = toInteger(row["needexpendsp"]);
    bool needcritical = toInteger(row["needcritical"]) != 0;
    bool needsp = toInteger(row["needsp"]) != 0;
    int needspmin = toInteger(row["needspmin"]);
    int needspmax = toInteger(row["needspmax"]);
    bool needblock = toInteger(row["needblock"]) != 0;
    std::vector<int> excepttype = toIntegers(row["excepttype"]);
    int targetType = toInteger(row["targetType"]);
    int targetId = toInteger(row["targetId"]);
    int relive = toInteger(row["relive"]);
    int needtargetbuff = toInteger(row["needtargetbuff"]);
    int needtargetbufflayers = toInteger(row["needtargetbufflayers"]);
    bool needtargetbuffiswho = toInteger(row["needtargetbuffiswho"]) != 0;
    int removebuff = toInteger(row["removebuff"]);
    int removebufflayers = toInteger(row["removebufflayers"]);
    int buffId = toInteger(row["buffId"]);
    ScaledValue lasttime{row["lasttime"]};
    int addbuffbylevel = toInteger(row["addbuffbylevel"]);
    int hotstrongbuff = toInteger(row["hotstrongbuff"]);
    double hotstrongbyrate = number(row["hotstrongbyrate"], 1);
    int spadd = toInteger(row["spadd"]);
    int rageadd = toInteger(row["rageadd"]);
    double cutcdTime = number(row["cutcdTime"]);
    std::vector<int> cutcdSkills = toIntegers(row["cutcdSkills"]);
    int lessspcost = toInteger(row["lessspcost"]);
    ScaledValue criticalrateadd{row["criticalrateadd"]};
    ScaledValue criticalrateby{row["criticalrateby"], 1};
    ScaledValue hitrateadd{row["hitrateadd"]};
    ScaledValue hitrateby{row["hitrateby"], 1};
    ScaledValue curebyrate{row["curebyrate"], 1};
    double pdamagebyrate = number(row["pdamagebyrate"], 1);
    double skillCDrate = number(row["skillCDrate"], 1);
    ScaledValue ignorearmornum{row["ignorearmornum"]};
    ScaledValue ignorearmorrate{row["ignorearmorrate"]};
    std::vector<int> dtohptype = toIntegers(row["dtohptype"]);
    ScaledValue dtohprate{row["dtohprate"]};
    bool equalDIvide = toInteger(row["equalDIvide"]) != 0;
    ScaledValue damagereboundrate{row["damagereboundrate"]};
    std::vector<int> damagereboundtype = toIntegers(row["damagereboundtype"]);
    ScaledValue hpaddrate{row["hpaddrate"]};
    std::string changeskin = textOf(row["changeskin"]);
    bool interruptskill = toInteger(row["interruptskill"]) != 0;
    std::string talk = textOf(row["talk"]);
    int changegcdg = toInteger(row["changegcdg"]);
    int changegcdgskill = toInteger(row["changegcdgskill"]);
    double ydtimeadd = number(row["ydtimeadd"]);
    double ydtimeaddmax = number(row["ydtimeaddmax"]);
    std::vector<int> buffinfectfromsrc = toIntegers(row["buffinfectfromsrc"]);
    int useskillId = toInteger(row["useskillId"]);
    ScaledValue damagetimesrate{row["damagetimesrate"], 1};
    ScaledValue chatbyrate{row["chatbyrate"], 1};
};

// A row of the table `skill`. All fighters share the same row, so it must not be changed. Only a skill slot that has
// its own copy of the row may change this copy.
using SkillRef = std::shared_ptr<SkillRow>;
using BuffRef = std::shared_ptr<const BuffRow>;
using TriggerRef = std::shared_ptr<const TriggerRow>;

// These return rows of the tables, or null for an unknown id. A row is read once and then shared.
SkillRef skillRow(std::int64_t id);
BuffRef buffRow(std::int64_t id);
const std::vector<TriggerRef>& triggerRows(); // all rows of `cflist`, sorted by id
void clearRowCache();                         // must be called after tables have been loaded again

} // namespace battle
