// The rows of the tables `skill`, `buff` and `cflist` in the form that battles use. In the tables, a column can contain
// a number, a list or a list of lists, and 0, "", "#" or -1 can mean that a cell is empty. Each row is converted once,
// when it is first used. Fields have the names of their columns. If a row has no value for a field, the field gets a
// value that has no effect.
#pragma once

#include "house.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace battle {

// A value that can grow with the level of a skill.
struct Scaled {
    Scaled(const Value& cell, double missing = 0);
    double at(int level) const { return base + step * level; }
    double base, step = 0;
};

// One visual effect of a row: a skeleton with its animation and position. A bone can also be "-1" for the middle of the
// screen, or "-2" for the bone "shang" of the target.
struct Effect {
    std::string res, animation; // "-1" as `res` means the fighter's own skeleton
    std::vector<std::string> bones;
    double scale = 1, time = 0; // `time` in seconds: duration of a skill's effect, delay of a buff's effect
    int order = 0;              // see zOf()
    bool follow = false, loop = false, clip = false;
    std::string tail, tailAnimation; // skeleton and animation at the end of a beam
};

// Converts an effect's order in a table to its z distance from the effect's owner. Returns `other` for unknown orders.
double zOf(int order, double other = 0);

inline bool holds(const std::vector<int>& ids, std::int64_t id) { return std::ranges::find(ids, id) != ids.end(); }

// These functions convert the cells of a row to the fields below.
int whole(const Value& cell);
double number(const Value& cell, double missing = 0);
std::string textOf(const Value& cell); // returns "" for an empty cell
std::vector<int> wholes(const Value& cell); // a single number gives a list with this number, and 0 an empty list
std::vector<double> numbers(const Value& cell);
std::vector<std::string> texts(const Value& cell);
std::vector<std::pair<int, double>> groups(const Value& cell);
// Names of the columns that describe an effect. "" means that the table has no such column for this kind of effect.
struct EffectColumns {
    const char *res, *animation, *bones = "", *scale = "", *order = "", *follow = "", *time = "", *loop = "", *clip = "", *tail = "", *tailAnimation = "";
};
std::vector<Effect> effects(const Value& row, const EffectColumns& columns);

struct SkillRow {
    explicit SkillRow(const Value& from);
    Value row;

    int id = whole(row["id"]);
    std::string name = textOf(row["name"]);
    std::string icon = textOf(row["icon"]);
    bool showname = whole(row["showname"]) != 0;
    int unlockLevel = whole(row["unlockLevel"]);
    int unlockQuality = whole(row["unlockQuality"]);
    int unlockRarity = whole(row["unlockRarity"]);
    int unlocktalent = whole(row["unlocktalent"]);
    int type = whole(row["type"]);
    int cutPoint = whole(row["cutPoint"]);
    int addPoint = whole(row["addPoint"]);
    bool clearpoint = whole(row["clearpoint"]) != 0;
    double rageadd = number(row["rageadd"]);
    Scaled cd{row["cd"]};
    bool cdhaste = whole(row["cdhaste"]) != 0;
    double precd = number(row["precd"]);
    bool clearOutBattle = whole(row["clearOutBattle"]) != 0;
    int gcdg = whole(row["gcdg"]);
    // Pairs of a cooldown group and seconds. Group 0 means the skill's own group (`gcdg`).
    std::vector<std::pair<int, double>> gcd = groups(row["gcd"]);
    bool gcdhaste = whole(row["gcdhaste"]) != 0;
    int castPrelevel = whole(row["castPrelevel"]);
    std::vector<int> blockroleId = wholes(row["blockroleId"]);
    int buffIdLimit = whole(row["buffIdLimit"]);
    int bufflayerlimit = whole(row["bufflayerlimit"]);
    int spbuffIdlimit = whole(row["spbuffIdlimit"]); // when this buff is added, the skill's button is updated
    int hpchecktype = whole(row["hpchecktype"]);
    double needhpmin = number(row["needhpmin"]);
    double needhpmax = number(row["needhpmax"]);
    bool needdeathstate = whole(row["needdeathstate"]) != 0;
    bool needdebuff = whole(row["needdebuff"]) != 0;
    bool outcontrol = whole(row["outcontrol"]) != 0;
    bool deathbreak = whole(row["deathbreak"]) != 0;
    double locktime = number(row["locktime"]);
    double cdmornitortime = number(row["cdmornitortime"]);
    int atkradius = whole(row["atkradius"]);
    int origin = whole(row["origin"]);
    int forwardrange = whole(row["forwardrange"]);
    int backrange = whole(row["backrange"]);
    int targetType = whole(row["targetType"]);
    int targetneedbuffid = whole(row["targetneedbuffid"]);
    int targetlistsort = whole(row["targetlistsort"]);
    int targetnumMax = whole(row["targetnumMax"]);
    int curTargetSelected = whole(row["curTargetSelected"]);
    double secondaryPercent = number(row["secondaryPercent"], 1);
    int isCure = whole(row["isCure"]);
    int atkType = whole(row["atkType"]);
    int damageType = whole(row["damageType"]);
    double damageby = number(row["damageby"]);
    double damageadd = number(row["damageadd"]);
    double add_step = number(row["add_step"]);
    double dotdamageby = number(row["dotdamageby"]);
    double dotdamageadd = number(row["dotdamageadd"]);
    double add_dotstep = number(row["add_dotstep"]);
    int dotquickeffectType = whole(row["dotquickeffectType"]);
    bool aoeequ = whole(row["aoeequ"]) != 0;
    double exraspdamagerate = number(row["exraspdamagerate"]);
    double extrasptimadd = number(row["extrasptimadd"]);
    double damagehprate = number(row["damagehprate"]);
    std::vector<double> delaytime = numbers(row["delaytime"]);
    std::vector<int> beatback = wholes(row["beatback"]);
    std::vector<double> beattime = numbers(row["beattime"]);
    std::vector<double> beatdis = numbers(row["beatdis"]);
    std::vector<double> beatheight = numbers(row["beatheight"]);
    std::vector<double> yztime = numbers(row["yztime"]);
    bool deadbeatback = whole(row["deadbeatback"]) != 0;
    double deadbeattime = number(row["deadbeattime"]);
    double deadbeatdis = number(row["deadbeatdis"]);
    double deadbeatheight = number(row["deadbeatheight"]);
    double yubeiTime = number(row["yubeiTime"]);
    bool yubeipause = whole(row["yubeipause"]) != 0;
    double chanttime = number(row["chanttime"]);
    bool ychaste = whole(row["ychaste"]) != 0;
    bool chantpause = whole(row["chantpause"]) != 0;
    double ydtime = number(row["ydtime"]);
    bool hasydprocess = whole(row["hasydprocess"]) != 0;
    double firstefttime = number(row["firstefttime"]);
    double interval = number(row["interval"]);
    bool ydtimehaste = whole(row["ydtimehaste"]) != 0;
    bool ydjghaste = whole(row["ydjghaste"]) != 0;
    double ydtailtime = number(row["ydtailtime"]);
    bool yduishow = whole(row["yduishow"]) != 0;
    bool shifangpause = whole(row["shifangpause"]) != 0;
    double shifangpausetime = number(row["shifangpausetime"]);
    double actionanimationrate = number(row["actionanimationrate"]);
    double speed = number(row["speed"]);
    double calldelaytime = number(row["calldelaytime"]);
    int traceItemMax = whole(row["traceItemMax"]);
    bool trbrand = whole(row["trbrand"]) != 0;
    int cobegintype = whole(row["cobegintype"]);
    Value cobeginparam1 = row["cobeginparam1"];
    Value cobeginparam2 = row["cobeginparam2"];
    Value cobeginparam3 = row["cobeginparam3"];
    Value cobeginparam4 = row["cobeginparam4"];
    int thendtype = whole(row["thendtype"]);
    Value thendparam1 = row["thendparam1"];
    Value thendparam2 = row["thendparam2"];
    double trInitHeight = number(row["trInitHeight"]);
    double trMaxHeight = number(row["trMaxHeight"]);
    double lifeTime = number(row["lifeTime"]);
    int frames = whole(row["frames"]);
    double resettime = number(row["resettime"]);
    bool hitremove = whole(row["hitremove"]) != 0;
    int trigId = whole(row["trigId"]);
    double trigtime = number(row["trigtime"]);
    std::vector<int> callId = wholes(row["callId"]);
    std::vector<double> callOffset = numbers(row["callOffset"]);
    int callorigin = whole(row["callorigin"]);
    double callItemTime = number(row["callItemTime"]);
    std::vector<double> callroledelaytime = numbers(row["callroledelaytime"]);
    int relivetype = whole(row["relivetype"]);
    double relivehp = number(row["relivehp"]);
    int relivebuff = whole(row["relivebuff"]);
    std::string actionName = textOf(row["actionName"]);
    std::string actionSound = textOf(row["actionSound"]);
    bool aceffectOwner = whole(row["aceffectOwner"]) != 0;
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
    bool tranglelock = whole(row["tranglelock"]) != 0;
    std::string flyobjhitshake = textOf(row["flyobjhitshake"]);
    std::string deadshake = textOf(row["deadshake"]);
    int initgcdg = gcdg; // the table's value, because triggers may change `gcdg` during a battle

    std::vector<Effect> yubeieffect = effects(row, {"yubeieffect", "yubeieffectanimation", "yubeieffectbone", "yubeiscale", "yubeiorder", "yubeifollow"});
    std::vector<Effect> chanteffect = effects(row, {"chanteffect", "chantefanimation", "chanteffectbone", "chantscale"});
    std::vector<Effect> ydeffect = effects(row, {"ydeffect", "ydeffectanimation", "ydeffectbone", "ydscale", "ydorder", "", "", "", "ydclip", "ydtail", "ydtailanimation"});
    std::vector<Effect> ydtaileffect = effects(row, {"ydtaileffect", "ydtailefanimation", "ydtaileffectbone", "ydtailscale", "ydtailorder", "ydtailfollow"});
    std::vector<Effect> actionEffect = effects(row, {"actionEffect", "actionEffectAnimation", "aeBone", "actionscale", "shifangorder", "actionfollow", "actionLastTime"});
    std::vector<Effect> hiteffect = effects(row, {"hiteffect", "hiteffectani", "hitbone", "hiteffectscale", "hiteffectlayer"});
    std::vector<Effect> res = effects(row, {"res", "resAnimation", "", "scale"}); // skeletons of the missile
    std::vector<Effect> deadres = effects(row, {"deadres", "deadresanimation", "", "deadresscale", "deadresorder"});
    std::vector<Effect> trigres = effects(row, {"trigres", "trigresAnimation", "", "", "trigresLayer"});
};

struct BuffRow {
    explicit BuffRow(const Value& from);
    Value row;

    int id = whole(row["id"]);
    std::string name = textOf(row["name"]);
    std::string icon = textOf(row["icon"]);
    std::string txt = textOf(row["txt"]);
    int txtnum = whole(row["txtnum"]);
    Value txtcolor1 = row["txtcolor1"];
    Value txtcolor2 = row["txtcolor2"];
    bool upordown = whole(row["upordown"]) != 0;
    Value propertyDesc = row["propertyDesc"];
    int type = whole(row["type"]);
    int effectTimes = whole(row["effectTimes"]);
    double effectTime = number(row["effectTime"]);
    bool hasteEnable = whole(row["hasteEnable"]) != 0;
    bool skillDamage = whole(row["skillDamage"]) != 0;
    int bufftype = whole(row["bufftype"]);
    int buffpri = whole(row["buffpri"]);
    int mutexType = whole(row["mutexType"]);
    int layers = whole(row["layers"]);
    int maxlayers = whole(row["maxlayers"]);
    bool islayerby = whole(row["islayerby"]) != 0;
    int growskill = whole(row["growskill"]);
    bool deathremove = whole(row["deathremove"]) != 0;
    bool disengaging = whole(row["disengaging"]) != 0;
    std::vector<int> dispeltype = wholes(row["dispeltype"]);
    int dispelpri = whole(row["dispelpri"]);
    std::vector<int> immunitytype = wholes(row["immunitytype"]);
    int immunitypri = whole(row["immunitypri"]);
    int hurtcutlayer = whole(row["hurtcutlayer"]);
    bool isstun = whole(row["isstun"]) != 0;
    bool actionlock = whole(row["actionlock"]) != 0;
    bool isSilence = whole(row["isSilence"]) != 0;
    std::string deformres = textOf(row["deformres"]);
    std::string deformbegin = textOf(row["deformbegin"]);
    std::string deformloop = textOf(row["deformloop"]);
    double deformscale = number(row["deformscale"]);
    bool ignorebback = whole(row["ignorebback"]) != 0;
    bool ignoreinterrupt = whole(row["ignoreinterrupt"]) != 0;
    Scaled apadd{row["apadd"]};
    Scaled aprate{row["aprate"]};
    Scaled spadd{row["spadd"]};
    Scaled spkrate{row["spkrate"]};
    Scaled critadd{row["critadd"]};
    Scaled critlvladd{row["critlvladd"]};
    Scaled critrate{row["critrate"]};
    Scaled hasteadd{row["hasteadd"]};
    Scaled hastelvladd{row["hastelvladd"]};
    Scaled hasterate{row["hasterate"]};
    Scaled msadd{row["msadd"]};
    Scaled mslvladd{row["mslvladd"]};
    Scaled msrate{row["msrate"]};
    Scaled blockadd{row["blockadd"]};
    Scaled blocklvladd{row["blocklvladd"]};
    Scaled blockrate{row["blockrate"]};
    Scaled armoraddnum{row["armoraddnum"]};
    Scaled armoraddrate{row["armoraddrate"]};
    Scaled ignorearmornum{row["ignorearmornum"]};
    Scaled ignorearmorrate{row["ignorearmorrate"]};
    Scaled hitchanceadd{row["hitchanceadd"]};
    Scaled dogderateadd{row["dogderateadd"]};
    Scaled cutgetcritrate{row["cutgetcritrate"]};
    Scaled natkhasterate{row["natkhasterate"]};
    Scaled chataddrate{row["chataddrate"]};
    Scaled toplifeadd{row["toplifeadd"]};
    Scaled topliferate{row["topliferate"]};
    Scaled cureAddRate{row["cureAddRate"]};
    Scaled getCureAddRate{row["getCureAddRate"]};
    Scaled damageaddrate{row["damageaddrate"]};
    Scaled damagedvrate{row["damagedvrate"]};
    Scaled rangeatkcutrate{row["rangeatkcutrate"]};
    Scaled absorbparam{row["absorbparam"]};
    Scaled teamabsorbrate{row["teamabsorbrate"]};
    Scaled hotaddrate{row["hotaddrate"]};
    Scaled hotaddnum{row["hotaddnum"]};
    Scaled useskillgcd{row["useskillgcd"]};
    Scaled chatbyrate{row["chatbyrate"], 1};
    double critparamadd = number(row["critparamadd"]);
    std::vector<int> damageaddtype = wholes(row["damageaddtype"]);
    std::vector<int> damagedvtype = wholes(row["damagedvtype"]);
    int absorbtype = whole(row["absorbtype"]);
    double absortbackrate = number(row["absortbackrate"]);
    int cfdotId = whole(row["cfdotId"]);
    double cfdotTime = number(row["cfdotTime"]);
    bool isteamabsorb = whole(row["isteamabsorb"]) != 0;
    bool hurtrecivecure = whole(row["hurtrecivecure"]) != 0;
    bool hurtrecivedamage = whole(row["hurtrecivedamage"]) != 0;
    bool hurtreflectdamage = whole(row["hurtreflectdamage"]) != 0;
    bool hotneedskillhiteffect = whole(row["hotneedskillhiteffect"]) != 0;
    int useskill = whole(row["useskill"]);
    int skillpointchange = whole(row["skillpointchange"]);
    int effectskillid = whole(row["effectskillid"]);
    bool clearskillcd = whole(row["clearskillcd"]) != 0;
    bool useskillnocd = whole(row["useskillnocd"]) != 0;
    bool freeskillsp = whole(row["freeskillsp"]) != 0;
    int bufftimeovertype = whole(row["bufftimeovertype"]);
    std::string bufftimeovereffect = textOf(row["bufftimeovereffect"]);
    double bufftimeovereffectscale = number(row["bufftimeovereffectscale"]);
    int deadinfectType = whole(row["deadinfectType"]);
    std::string deadinfectEffect = textOf(row["deadinfectEffect"]);
    double deadinfectEffectscale = number(row["deadinfectEffectscale"]);
    bool scalebyrolesize = whole(row["scalebyrolesize"]) != 0;
    double scale = number(row["scale"], 1);
    std::vector<int> changecolor = wholes(row["changecolor"]);
    int changeopacity = whole(row["changeopacity"]);
    double changetime = number(row["changetime"]);
    Scaled initiativeskilladd{row["initiativeskilladd"]};

    std::vector<Effect> effect = effects(row, {"effect", "animation", "efbone", "efscale", "eflayer", "", "efdelaytime", "efloop"});
};

// A trigger: a rule that is checked at one kind of event (`checkgate`, a value of CF_CHECK_TYPE).
struct TriggerRow {
    explicit TriggerRow(const Value& from);
    Value row;

    int id = whole(row["id"]);
    std::vector<int> owner = wholes(row["owner"]);
    int battletype = whole(row["battletype"]);
    int checkgate = whole(row["checkgate"]);
    Scaled rate{row["rate"]};
    Scaled cd{row["cd"]};
    int learnskill = whole(row["learnskill"]);
    std::string discrip = textOf(row["discrip"]);
    std::string needSound = textOf(row["needSound"]);
    std::vector<int> needskill = wholes(row["needskill"]);
    std::vector<int> needteskill = wholes(row["needteskill"]);
    std::vector<int> forbidtalent = wholes(row["forbidtalent"]);
    int needsex = whole(row["needsex"]);
    std::vector<int> needarmortype = wholes(row["needarmortype"]);
    std::vector<int> needjob = wholes(row["needjob"]);
    std::vector<int> needlivingtype = wholes(row["needlivingtype"]);
    std::vector<int> needfriendID = wholes(row["needfriendID"]);
    std::vector<int> forbidfriendID = wholes(row["forbidfriendID"]);
    bool needlearnskill = whole(row["needlearnskill"]) != 0;
    int needrolelevel = whole(row["needrolelevel"]);
    int hpchecktype = whole(row["hpchecktype"]);
    double needhpmin = number(row["needhpmin"]);
    double needhpmax = number(row["needhpmax"]);
    bool singleskill = whole(row["singleskill"]) != 0;
    int needskillrolelevel = whole(row["needskillrolelevel"]);
    int srcbufftype = whole(row["srcbufftype"]);
    int needbuff = whole(row["needbuff"]);
    int needbufflayers = whole(row["needbufflayers"]);
    int forbidbuff = whole(row["forbidbuff"]);
    int srcbuff = whole(row["srcbuff"]);
    int needexpendsp = whole(row["needexpendsp"]);
    bool needcritical = whole(row["needcritical"]) != 0;
    bool needsp = whole(row["needsp"]) != 0;
    int needspmin = whole(row["needspmin"]);
    int needspmax = whole(row["needspmax"]);
    bool needblock = whole(row["needblock"]) != 0;
    std::vector<int> excepttype = wholes(row["excepttype"]);
    int targetType = whole(row["targetType"]);
    int targetId = whole(row["targetId"]);
    int relive = whole(row["relive"]);
    int needtargetbuff = whole(row["needtargetbuff"]);
    int needtargetbufflayers = whole(row["needtargetbufflayers"]);
    bool needtargetbuffiswho = whole(row["needtargetbuffiswho"]) != 0;
    int removebuff = whole(row["removebuff"]);
    int removebufflayers = whole(row["removebufflayers"]);
    int buffId = whole(row["buffId"]);
    Scaled lasttime{row["lasttime"]};
    int addbuffbylevel = whole(row["addbuffbylevel"]);
    int hotstrongbuff = whole(row["hotstrongbuff"]);
    double hotstrongbyrate = number(row["hotstrongbyrate"], 1);
    int spadd = whole(row["spadd"]);
    int rageadd = whole(row["rageadd"]);
    double cutcdTime = number(row["cutcdTime"]);
    std::vector<int> cutcdSkills = wholes(row["cutcdSkills"]);
    int lessspcost = whole(row["lessspcost"]);
    Scaled criticalrateadd{row["criticalrateadd"]};
    Scaled criticalrateby{row["criticalrateby"], 1};
    Scaled hitrateadd{row["hitrateadd"]};
    Scaled hitrateby{row["hitrateby"], 1};
    Scaled curebyrate{row["curebyrate"], 1};
    double pdamagebyrate = number(row["pdamagebyrate"], 1);
    double skillCDrate = number(row["skillCDrate"], 1);
    Scaled ignorearmornum{row["ignorearmornum"]};
    Scaled ignorearmorrate{row["ignorearmorrate"]};
    std::vector<int> dtohptype = wholes(row["dtohptype"]);
    Scaled dtohprate{row["dtohprate"]};
    bool equalDIvide = whole(row["equalDIvide"]) != 0;
    Scaled damagereboundrate{row["damagereboundrate"]};
    std::vector<int> damagereboundtype = wholes(row["damagereboundtype"]);
    Scaled hpaddrate{row["hpaddrate"]};
    std::string changeskin = textOf(row["changeskin"]);
    bool interruptskill = whole(row["interruptskill"]) != 0;
    std::string talk = textOf(row["talk"]);
    int changegcdg = whole(row["changegcdg"]);
    int changegcdgskill = whole(row["changegcdgskill"]);
    double ydtimeadd = number(row["ydtimeadd"]);
    double ydtimeaddmax = number(row["ydtimeaddmax"]);
    std::vector<int> buffinfectfromsrc = wholes(row["buffinfectfromsrc"]);
    int useskillId = whole(row["useskillId"]);
    Scaled damagetimesrate{row["damagetimesrate"], 1};
    Scaled chatbyrate{row["chatbyrate"], 1};
};

// Points to a slot's own copy of a row, or to the shared row of the table, which must not be changed.
using SkillRef = std::shared_ptr<SkillRow>;
using BuffRef = std::shared_ptr<const BuffRow>;
using TriggerRef = std::shared_ptr<const TriggerRow>;

// These return rows of the tables, or null for an unknown id. A row is read once and then shared.
SkillRef skillRow(std::int64_t id);
BuffRef buffRow(std::int64_t id);
const std::vector<TriggerRef>& triggerRows(); // all rows of `cflist`, sorted by id
void forgetRows();                            // must be called after tables have been loaded again

} // namespace battle
