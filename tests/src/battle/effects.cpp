// Tests that each kind of effect changes a complete cast, from its start until the caster can cast again. An effect is
// an attribute of a fighter, or a column of a buff, a trigger or a skill. cfg/skills.md explains the columns.
#include "tests/src/battle/duel.h"

namespace {

// The effects that a fighter has: fields of its record, columns of a buff, and columns of a trigger.
struct FighterEffects {
    // Each string is a list of JSON members without the outer braces, because it is joined to
    // other columns before it is parsed. An empty string means that the fighter has no such
    // effect; the code tests the first character for this, so the pointers must not be null.
    const char *record = "", *buff = "", *trigger = "";
};

// What happens from the start of a cast to the start of the next one. The values below are those of a strike that
// nothing changes.
struct Result {
    // The total over the whole period, not just the first hit. It is 100 because the strike has
    // "damageby":1 and the caster an attack of 100; a skill that hits three times is expected to
    // give 300.
    double amount = 100;   // health that the victim loses, or that the receiver of a heal gets
    // Comes from the "yubeiTime":1 that cast() puts into the skill. A haste of 1 doubles the speed
    // and gives 0.5. A case in which the victim's health never changes must expect 0 here, as the
    // dodged strikes do.
    double hitSeconds = 1; // from the start of the cast to the hit
    // Comes from the "cd":4 in cast(), also counted from the start of the cast. Haste leaves it
    // alone unless the skill has "cdhaste":1, which gives 2. A longer lock takes over:
    // "locktime":6 starts after the first second, so the next cast comes at 7, and with a haste of
    // 1 a lock of 11 ends at 0.5 + 5.5 = 6.
    double nextCastSeconds = 4;
    // Changes of the caster.
    double ownHealth = 0, rage = 0, points = 0;
    // Positive when the victim moves away from the caster, which stands to its left.
    double pushed = 0; // distance by which the victim is pushed back
};

// One row of the table below. A row names only what differs from a plain strike, and everything it
// leaves out keeps the defaults, including the expected result. The designated initialisers must
// follow the order in which the fields are declared, so moving a field here breaks the rows that
// use it.
struct Case {
    // In a heal, `victim` is the receiver and stands in the caster's team, while `friendOfVictim`
    // stays on the other side.
    FighterEffects caster, victim, friendOfVictim;
    std::string skill;          // columns of the skill that differ from a plain strike
    // Row 9 is written for each case, even when this is empty. Triggers name it in "buffId", and a
    // shield can name it in "cfdotId".
    const char* givenBuff = ""; // columns of buff 9, which triggers can give
    // Talent 202 needs another type of battle before it counts, just as talent 201 needs
    // `againstBoss`.
    int battleType = BATTLE_TYPE::SINGLE_DT;
    bool againstBoss = false;
    Result result;
};

// A spell takes its amount from "magic" instead of "atk" and is reduced by "spellDef" instead of
// "pdef". Several rows pair an effect with a plain strike and then with `spell`, to show that it
// works on one kind only. A chant adds its 2 seconds to the first one, so the hit comes at 3.
const std::string spell = R"("damageType":2,"atkType":2)", chant = R"("chanttime":2)";
// Heals the member of the own team with the least health. This is the fighter `victim`.
const std::string heal = R"("isCure":1,"targetType":1,"targetlistsort":1,"curTargetSelected":0,"origin":0,
    "forwardrange":300,"backrange":300)";

// The empty first row checks the baseline that the others build on. Some sums behind the expected
// values: "ydtime":2.5 with an interval of 1 hits at once and after 1 and 2 seconds, which makes
// 300, and with the interval halved by haste it hits six times. A trigger that doubles damage with
// a "cd" of 1 meets hits at 0, 0.5 and 2 seconds and changes the first and the last, so 200 + 100
// + 200 = 500. "aprate":[0.4,0.3] at skill level 2 is 0.4 + 2 * 0.3 = 1, which doubles the attack.
const Case cases[] = {
    {},
    {.skill = heal},
    {.skill = chant, .result = {.hitSeconds = 3}},

    // --- attributes ---
    {.caster = {.record = R"("atk":200)"}, .result = {.amount = 200}},
    {.caster = {.record = R"("magic":200)"}, .skill = spell, .result = {.amount = 200}},
    {.caster = {.record = R"("initcritical":1)"}, .result = {.amount = 100 * CRIT_PARAM}},
    {.caster = {.record = R"("initcritical":1)"}, .skill = heal, .result = {.amount = 100 * CRIT_PARAM}},
    {.caster = {.record = R"("initmultistrike":1)"}, .result = {.amount = 100 + 200 * MS_PARAM}},
    {.caster = {.record = R"("initmultistrike":1)"}, .skill = heal, .result = {.amount = 100 + 200 * MS_PARAM}},
    {.victim = {.record = R"("initblock":1)"}, .result = {.amount = 100 - 100 * DANG_PARAM}},
    {.victim = {.record = R"("pdef":100)"}, .result = {.amount = 50}},
    {.victim = {.record = R"("pdef":100)"}, .skill = spell},
    {.victim = {.record = R"("spellDef":100)"}, .skill = spell, .result = {.amount = 50}},
    {.victim = {.record = R"("spellDef":100)"}},

    // The talents have the ids of the attributes that they double: damage to bosses, damage in the arena, versatility.
    {.caster = {.record = R"("StudiedTalent":[201])"}},
    {.caster = {.record = R"("StudiedTalent":[201])"}, .againstBoss = true, .result = {.amount = 200}},
    {.caster = {.record = R"("StudiedTalent":[202])"}},
    {.caster = {.record = R"("StudiedTalent":[202])"}, .battleType = BATTLE_TYPE::JINGJICHANG,
        .result = {.amount = 200}},
    {.caster = {.record = R"("StudiedTalent":[203])"}, .result = {.amount = 200}},
    {.victim = {.record = R"("StudiedTalent":[203])"}, .result = {.amount = 0, .hitSeconds = 0}},

    // --- haste ---
    {.caster = {.record = R"("inithaste":1)"}, .result = {.hitSeconds = 0.5}},
    {.caster = {.record = R"("inithaste":1)"}, .skill = R"("cdhaste":1)",
        .result = {.hitSeconds = 0.5, .nextCastSeconds = 2}},
    {.caster = {.buff = R"("hasteadd":1)"}, .result = {.hitSeconds = 0.5}},
    {.caster = {.buff = R"("hastelvladd":100)"}, .result = {.hitSeconds = 0.5}},
    {.caster = {.buff = R"("hasterate":1)"}, .result = {.hitSeconds = 0.5}},
    {.caster = {.buff = R"("natkhasterate":1)"}, .result = {.nextCastSeconds = 2}},
    {.caster = {.buff = R"("hasterate":1)"}, .skill = R"("gcd":6)",
        .result = {.hitSeconds = 0.5, .nextCastSeconds = 6}},
    {.caster = {.buff = R"("hasterate":1)"}, .skill = R"("gcd":12,"gcdhaste":1)",
        .result = {.hitSeconds = 0.5, .nextCastSeconds = 6}},
    {.skill = R"("locktime":6)", .result = {.nextCastSeconds = 7}},
    {.caster = {.buff = R"("hasterate":1)"}, .skill = R"("locktime":11)",
        .result = {.hitSeconds = 0.5, .nextCastSeconds = 6}},
    {.caster = {.buff = R"("hasterate":1)"}, .skill = chant, .result = {.hitSeconds = 2.5}},
    {.caster = {.buff = R"("hasterate":1)"}, .skill = chant + R"(,"ychaste":1)", .result = {.hitSeconds = 1.5}},
    {.caster = {.buff = R"("chataddrate":1)"}, .skill = chant, .result = {.hitSeconds = 2}},
    {.caster = {.trigger = R"("checkgate":10,"chatbyrate":0.5)"}, .skill = chant, .result = {.hitSeconds = 2}},
    {.caster = {.buff = R"("hasterate":1)"}, .skill = R"("delaytime":[2],"actionanimationrate":0)",
        .result = {.hitSeconds = 2.5}},
    {.caster = {.buff = R"("hasterate":1)"}, .skill = R"("delaytime":[2])", .result = {.hitSeconds = 1.5}},
    {.caster = {.buff = R"("hasterate":1)"}, .skill = R"("type":2,"traceItemMax":1,"speed":4000,"calldelaytime":2)",
        .result = {.hitSeconds = 1.6}},
    {.skill = R"("ydtime":2.5,"hasydprocess":1,"interval":1)", .result = {.amount = 300}},
    {.caster = {.buff = R"("hasterate":1)"}, .skill = R"("ydtime":2.5,"hasydprocess":1,"interval":1,"ydjghaste":1)",
        .result = {.amount = 600, .hitSeconds = 0.5}},

    // --- buffs ---
    {.caster = {.buff = R"("aprate":1)"}, .result = {.amount = 200}},
    {.caster = {.buff = R"("aprate":0.5,"layers":2,"islayerby":1)"}, .result = {.amount = 200}},
    {.caster = {.record = R"("StudiedSkill":{"5":2})", .buff = R"("aprate":[0.4,0.3],"growskill":5)"},
        .result = {.amount = 200}},
    {.caster = {.buff = R"("spkrate":1)"}, .skill = spell, .result = {.amount = 200}},
    {.caster = {.buff = R"("damageaddtype":[1],"damageaddrate":1)"}, .result = {.amount = 200}},
    {.caster = {.buff = R"("damageaddtype":[1],"damageaddrate":1)"}, .skill = spell},
    {.victim = {.buff = R"("damagedvtype":[1],"damagedvrate":0.5)"}, .result = {.amount = 50}},
    {.victim = {.buff = R"("damagedvtype":[1],"damagedvrate":0.5)"}, .skill = spell},
    {.victim = {.buff = R"("rangeatkcutrate":0.5)"}, .skill = R"("targetnumMax":3)", .result = {.amount = 50}},
    {.victim = {.buff = R"("rangeatkcutrate":0.5)"}},
    {.victim = {.buff = R"("armoraddnum":100)"}, .result = {.amount = 50}},
    {.victim = {.record = R"("pdef":50)", .buff = R"("armoraddrate":1)"}, .result = {.amount = 50}},
    {.caster = {.buff = R"("ignorearmornum":100)"}, .victim = {.record = R"("pdef":100)"}},
    {.caster = {.buff = R"("ignorearmorrate":1)"}, .victim = {.record = R"("pdef":100)"}},
    {.caster = {.buff = R"("critadd":1)"}, .result = {.amount = 100 * CRIT_PARAM}},
    {.caster = {.buff = R"("critlvladd":100)"}, .result = {.amount = 100 * CRIT_PARAM}},
    {.caster = {.buff = R"("critadd":0.5,"critrate":1)"}, .result = {.amount = 100 * CRIT_PARAM}},
    {.caster = {.buff = R"("critadd":1,"critparamadd":1)"}, .result = {.amount = 100 * CRIT_PARAM + 100}},
    {.caster = {.buff = R"("critadd":1)"}, .victim = {.buff = R"("cutgetcritrate":1)"}},
    {.caster = {.buff = R"("msadd":1)"}, .result = {.amount = 100 + 200 * MS_PARAM}},
    {.caster = {.buff = R"("mslvladd":100)"}, .result = {.amount = 100 + 200 * MS_PARAM}},
    {.caster = {.buff = R"("msadd":0.5,"msrate":1)"}, .result = {.amount = 100 + 200 * MS_PARAM}},
    {.victim = {.buff = R"("blockadd":1)"}, .result = {.amount = 100 - 100 * DANG_PARAM}},
    {.victim = {.buff = R"("blockadd":0.5,"blocklvladd":100)"}, .result = {.amount = 100 - 100 * DANG_PARAM}},
    {.victim = {.buff = R"("blockadd":0.5,"blockrate":1)"}, .result = {.amount = 100 - 100 * DANG_PARAM}},
    {.caster = {.buff = R"("hitchanceadd":-1)"}, .result = {.amount = 0, .hitSeconds = 0}},
    {.caster = {.buff = R"("hitchanceadd":1)"}, .victim = {.buff = R"("dogderateadd":1)"}},
    {.caster = {.buff = R"("cureAddRate":1)"}, .skill = heal, .result = {.amount = 200}},
    {.victim = {.buff = R"("getCureAddRate":-0.5)"}, .skill = heal, .result = {.amount = 50}},
    {.skill = R"("beatback":[1],"beattime":[0.2],"beatdis":[60])", .result = {.pushed = 60}},
    {.victim = {.buff = R"("ignorebback":1)"}, .skill = R"("beatback":[1],"beattime":[0.2],"beatdis":[60])"},

    // --- shields and answers to hits ---
    {.victim = {.buff = R"("absorbtype":1,"absorbparam":50)"}, .result = {.amount = 50}},
    {.victim = {.buff = R"("absorbtype":2,"absorbparam":0.005)"}, .result = {.amount = 50}},
    {.victim = {.record = R"("atk":200)", .buff = R"("absorbtype":3,"absorbparam":0.25)"}, .result = {.amount = 50}},
    {.victim = {.record = R"("magic":200)", .buff = R"("absorbtype":4,"absorbparam":0.25)"}, .result = {.amount = 50}},
    {.victim = {.buff = R"("absorbtype":1,"absorbparam":50,"absortbackrate":1)"},
        .result = {.amount = 50, .ownHealth = -50, .rage = 5}},
    {.victim = {.buff = R"("absorbtype":1,"absorbparam":50,"cfdotId":9,"cfdotTime":1)"},
        .givenBuff = R"("type":1,"effectTimes":1)", .result = {.amount = 50, .ownHealth = -50, .rage = 5}},
    {.friendOfVictim = {.buff = R"("isteamabsorb":1,"teamabsorbrate":0.5)"}, .result = {.amount = 50}},
    {.victim = {.buff = R"("damagedvtype":[1],"damagedvrate":0.5,"hurtcutlayer":1)"}, .skill = R"("delaytime":[0,1])",
        .result = {.amount = 150}},
    {.victim = {.record = R"("atk":50)", .trigger = R"("checkgate":2,"targetType":1,"buffId":9,"lasttime":1)"},
        .givenBuff = R"("hurtrecivecure":1)", .result = {.amount = 50}},
    {.caster = {.trigger = R"("checkgate":12,"targetType":2,"buffId":9,"lasttime":1)"},
        .givenBuff = R"("hurtrecivedamage":1)", .result = {.amount = 200}},
    {.victim = {.trigger = R"("checkgate":2,"targetType":1,"buffId":9,"lasttime":1)"},
        .givenBuff = R"("hurtreflectdamage":1)", .result = {.ownHealth = -100, .rage = 10}},

    // --- buffs with effects at intervals ---
    {.victim = {.buff = R"("type":2,"effectTime":3,"hotaddnum":20,"layers":2)"}, .result = {.amount = 60}},
    {.caster = {.buff = R"("type":2,"effectTime":3,"skillpointchange":2)"}, .result = {.points = 2}},
    {.caster = {.trigger = R"("checkgate":1,"targetType":2,"buffId":9,"lasttime":2)"},
        .givenBuff = R"("type":1,"effectTimes":2)", .result = {.amount = 200}},
    {.caster = {.trigger = R"("checkgate":1,"targetType":2,"buffId":9,"lasttime":2)"}, .skill = R"("dotdamageby":0.5)",
        .givenBuff = R"("type":2,"effectTime":1,"skillDamage":1)", .result = {.amount = 200}},
    {.caster = {.trigger = R"("checkgate":1,"targetType":2,"buffId":9,"lasttime":2)"}, .skill = heal,
        .givenBuff = R"("type":2,"effectTime":1,"hotaddrate":0.005)", .result = {.amount = 200}},
    {.caster = {.trigger = R"("checkgate":1,"needskill":[1],"targetType":2,"buffId":9,"lasttime":2.5)"},
        .givenBuff = R"("type":2,"effectTime":1,"useskill":2)", .result = {.amount = 200}},
    {.caster = {.trigger = R"("checkgate":12,"targetType":2,"buffId":9,"lasttime":2)"},
        .skill = R"("dotquickeffectType":1)", .givenBuff = R"("type":2,"effectTime":1)",
        .result = {.amount = 300}},
    {.caster = {.trigger = R"("checkgate":1,"targetType":2,"buffId":9,"lasttime":1.3)"},
        .givenBuff = R"("type":1,"effectTimes":1,"bufftimeovertype":2)",
        .result = {.amount = 200, .ownHealth = -100, .rage = 10}},
    {.victim = {.trigger = R"("checkgate":3,"targetType":2,"buffId":9,"lasttime":5)"}, .givenBuff = R"("isstun":1)",
        .result = {.nextCastSeconds = 6}},

    // --- triggers ---
    {.caster = {.trigger = R"("checkgate":12,"damagetimesrate":2)"}, .result = {.amount = 200}},
    {.caster = {.record = R"("StudiedSkill":{"5":2})",
        .trigger = R"("checkgate":12,"damagetimesrate":[1,0.5],"learnskill":5)"},
        .result = {.amount = 200}},
    {.caster = {.trigger = R"("checkgate":12,"damagetimesrate":2,"cd":1)"}, .skill = R"("delaytime":[0,0.5,2])",
        .result = {.amount = 500}},
    {.caster = {.trigger = R"("checkgate":12,"pdamagebyrate":2)"}, .result = {.amount = 200}},
    {.caster = {.trigger = R"("checkgate":12,"pdamagebyrate":2)"}, .skill = spell},
    {.victim = {.trigger = R"("checkgate":2,"damagetimesrate":0.5)"}, .result = {.amount = 50}},
    {.caster = {.trigger = R"("checkgate":12,"ignorearmornum":100)"}, .victim = {.record = R"("pdef":100)"}},
    {.caster = {.trigger = R"("checkgate":12,"ignorearmorrate":1)"}, .victim = {.record = R"("pdef":100)"}},
    {.caster = {.trigger = R"("checkgate":12,"hitrateadd":1)"}, .victim = {.buff = R"("dogderateadd":1)"}},
    {.caster = {.trigger = R"("checkgate":12,"curebyrate":2)"}, .skill = heal, .result = {.amount = 200}},
    {.caster = {.trigger = R"("checkgate":12,"criticalrateadd":1)"}, .skill = heal,
        .result = {.amount = 100 * CRIT_PARAM}},
    {.caster = {.trigger = R"("checkgate":7,"targetType":1,"hpaddrate":0.01)"}, .result = {.ownHealth = 100}},
    {.caster = {.trigger = R"("checkgate":7,"targetType":1,"hpaddrate":-0.01)"},
        .result = {.ownHealth = -100, .rage = 10}},
    {.caster = {.trigger = R"("checkgate":7,"targetType":3,"hpaddrate":0.01)"}, .skill = heal,
        .result = {.amount = 200, .ownHealth = 100}},
    {.caster = {.trigger = R"("checkgate":7,"targetType":4,"hpaddrate":-0.01)"}, .result = {.amount = 200}},
    {.caster = {.trigger = R"("checkgate":7,"targetType":8,"hpaddrate":0.01)"}, .skill = heal,
        .result = {.amount = 200}},
    {.caster = {.trigger = R"("checkgate":16,"targetType":1,"rageadd":10)"}, .victim = {.buff = R"("dogderateadd":1)"},
        .result = {.amount = 0, .hitSeconds = 0, .rage = 10}},
    {.victim = {.record = R"("initblock":1)", .trigger = R"("checkgate":19,"targetType":2,"hpaddrate":-0.01)"},
        .result = {.amount = 100 - 100 * DANG_PARAM, .ownHealth = -100, .rage = 10}},
    {.victim = {.buff = R"("absorbtype":1,"absorbparam":50)",
        .trigger = R"("checkgate":9,"targetType":4,"hpaddrate":-0.01)"},
        .result = {.amount = 50, .ownHealth = -100, .rage = 10}},
    {.victim = {.buff = R"("type":2,"effectTime":3,"hotaddrate":-0.01)",
        .trigger = R"("checkgate":20,"targetType":4,"hpaddrate":-0.01)"},
        .result = {.amount = 200, .ownHealth = -100, .rage = 10}},
    {.caster = {.trigger = R"("checkgate":6,"targetType":1,"dtohptype":[1],"dtohprate":0.5)"},
        .result = {.ownHealth = 50}},
    {.victim = {.trigger = R"("checkgate":3,"damagereboundtype":[1],"damagereboundrate":0.5)"},
        .result = {.ownHealth = -50, .rage = 5}},
    {.caster = {.trigger = R"("checkgate":7,"targetType":1,"rageadd":10,"spadd":2)"},
        .result = {.rage = 10, .points = 2}},
    {.caster = {.trigger = R"("checkgate":7,"needskill":[1],"useskillId":2)"}, .result = {.amount = 150}},
    {.caster = {.trigger = R"("checkgate":7,"cutcdSkills":[1],"cutcdTime":1)"}, .result = {.nextCastSeconds = 3}},
    {.caster = {.trigger = R"("checkgate":13,"skillCDrate":0.5)"}, .result = {.nextCastSeconds = 2}},
    {.caster = {.trigger = R"("checkgate":13,"lessspcost":1)"}, .skill = R"("cutPoint":1)"},
    {.caster = {.trigger = R"("checkgate":7,"targetType":2,"removebuff":2,"removebufflayers":-1)"},
        .victim = {.buff = R"("damagedvtype":[1],"damagedvrate":0.5)"}, .skill = R"("delaytime":[1])",
        .result = {.hitSeconds = 2}},
    {.caster = {.buff = R"("bufftype":1)", .trigger = R"("checkgate":7,"targetType":1,"buffId":9,"lasttime":2,
            "hotstrongbuff":1,"hotstrongbyrate":2)"},
        .givenBuff = R"("type":2,"effectTime":1,"hotaddrate":0.005)", .result = {.ownHealth = 200}},

    // --- other columns of the skill ---
    {.skill = R"("rageadd":0.1)", .result = {.rage = 10}},
    {.skill = R"("addPoint":1)", .result = {.points = 1}},
    {.caster = {.record = R"("StudiedSkill":{"1":2})"}, .skill = R"("cd":[8,-1])", .result = {.nextCastSeconds = 6}},
    // The caster has half of its health, and the victim 40 %.
    {.skill = R"("hpchecktype":2,"needhpmin":0.45,"needhpmax":1)"},
    {.skill = heal + R"(,"hpchecktype":3,"needhpmax":0.45)"},
};

// Plays one cast for each row of `cases`. The constructor replaces the tables that are the same
// for all rows, and cast() replaces those for buffs, triggers and skills and starts a new battle
// each time, so that no fighter or effect of one row reaches the next.
struct Effects : Duel {
    // The numbers matter beyond this enum: one row removes the victim's buff with "removebuff":2,
    // so Victim must stay 2. A role must not become 9 either, the id of the buff that triggers
    // give.
    enum Role { Caster = 1, Victim, FriendOfVictim }; // also the ids of their buffs and triggers, and in `rolelist`

    Effects()
    {
        const Value roles = Value::record();
        for (const int id : {Caster, Victim, FriendOfVictim}) {
            // Cloned so that each role has a row of its own and the shared row 10010 keeps its
            // values.
            const Value row = cfg("rolelist", 10010).clone();
            row.set("id", id);
            row.set("atkId", 0);
            // Only the caster has a skill. The victim and its friend just stand there, so what
            // changes the victim's health is the cast or an effect under test.
            row.set("skill1", id == Caster ? 1 : 0);
            // Losing 1 % of the full health gives 10 rage. This is why rows that expect an
            // `ownHealth` of -100, out of 10000, also expect 10 rage, and those with -50 expect 5.
            row.set("HPtransformRage", 10);
            row.set("createValue", 1); // a fighter of a player, who can have talents
            roles.set(std::to_string(id), row);
        }
        replaceTable("rolelist", writeJson(roles));
        // With these values, a rating of 100 gives a chance of 1, and 100 armour halve the damage.
        replaceTable("roleLevel", R"({"1":{"critParam":1,"hasteParam":1,"multistrikeParam":1,"blockParam":1,
            "defParam":1,"spellDefParam":1}})");
        // Each talent adds 1 to a rate. For an attacker the factor becomes 1 + 1, so 100 turns
        // into 200. For a victim with talent 203 it becomes 1 - 1, so nothing is left of the
        // strike.
        replaceTable("talent", R"({"201":{"addAttriType":[201],"addAttri":[1]},
            "202":{"addAttriType":[202],"addAttri":[1]},"203":{"addAttriType":[203],"addAttri":[1]}})");
    }

    // The id is set after the columns are parsed, so it always agrees with the key under which the
    // row is stored.
    static void addRow(const Value& table, int id, const std::string& columns)
    {
        const Value row = json(columns);
        row.set("id", id);
        table.set(std::to_string(id), row);
    }
    // An empty `more` must not leave a comma at the end, which would not be valid JSON. The result
    // can name a column twice, as in "cd":4 followed by "cd":[8,-1]. The cases count on the later
    // one, so the defaults have to come first.
    static std::string joined(const std::string& columns, const std::string& more)
    {
        return more.empty() ? columns : columns + "," + more;
    }

    // Adds a fighter that has half of its health and does not walk.
    roleBase& addFighterWith(const FighterEffects& has, Role role, int team, double x)
    {
        // With a full health of 10000, a rate of 0.01 in a buff or trigger is worth 100, the same
        // as one plain strike. The role serves as the role id, which selects the fighter's row in
        // `rolelist`.
        roleBase& added = fighter(team, x, joined(R"("hp":10000)", has.record), role);
        // Half health leaves room in both directions: a heal is not cut off at the maximum, and no
        // expected loss comes near to killing the fighter.
        added.hp = 5000;
        // Walking would change the distances and be mistaken for a push. The skill's "atkradius"
        // of 2000 covers the gap, so nobody needs to move.
        added.speed = added.initspeed = 0;
        added.forceAttribute = false; // otherwise, talents would not count
        // Has to come after the flag is cleared, because this calculation is what brings the
        // talents in.
        added.attributes.calculate();
        // Each role has a row in the buff table, even without an effect, so the text decides
        // whether the fighter gets the buff. That row must already be in the table.
        if (*has.buff)
            added.addBuff(role, -1, 0, &added);
        return added;
    }

    // Runs one case in a battle of its own and measures it. It writes the tables, sets up the
    // three fighters, waits for the first cast, notes the caster's and victim's state, and steps
    // on until the second cast. The result is mostly the difference between the two moments, so
    // effects that work at intervals count as often as they occur in between.
    Result cast(const Case& test)
    {
        const Value buffs = Value::record(), triggers = Value::record(), skills = Value::record();
        for (const auto& [role, has] :
            {std::pair{Caster, test.caster}, {Victim, test.victim}, {FriendOfVictim, test.friendOfVictim}}) {
            // "layers":1 is only a default; a case can raise it with its own "layers".
            addRow(buffs, role, joined(R"("layers":1)", has.buff));
            // A trigger row is written only for a role that has one. "owner" ties it to the
            // fighter with this id, so the same kind of trigger can be tested on the caster or on
            // the victim.
            if (*has.trigger)
                addRow(triggers, role, joined(format(R"("owner":[%d],"rate":1)", role), has.trigger));
        }
        addRow(buffs, 9, joined(R"("layers":1)", test.givenBuff));
        // "yubeiTime" and "cd" set the 1 and 4 seconds that Result expects by default. The case's
        // columns come last and can override them.
        const SkillRef strike = skill(joined(R"("yubeiTime":1,"cd":4,"damageby":1)", test.skill));
        skills.set("1", strike->row);
        // Does half the damage of the strike and is used only through an effect. A trigger that
        // adds it once makes 100 + 50 = 150; a buff that uses it each second for 2.5 seconds makes
        // 100 + 2 * 50 = 200.
        skills.set("2", skill(R"("id":2,"damageby":0.5)")->row);
        replaceTable("buff", writeJson(buffs));
        replaceTable("cflist", writeJson(triggers));
        replaceTable("skill", writeJson(skills));

        // Started after the tables are replaced, so that the fighters are built from the rows of
        // this case. The state that the Duel constructor set belonged to the previous battle and
        // has to be set again.
        begin(make<BattleBase>(map, "", test.battleType));
        battle().setState(GAME_STATE::FIGHT);
        roleBase& caster = addFighterWith(test.caster, Caster, RED, 400);
        // A heal looks for its target in the caster's own team, so the receiver has to join it.
        roleBase& victim = addFighterWith(test.victim, Victim, strike->isCure ? RED : BLUE, 600);
        // At 900 this fighter is 300 away from the victim, outside the strike's range of 100
        // around its target. A strike with "targetnumMax":3 therefore still hits the victim alone.
        addFighterWith(test.friendOfVictim, FriendOfVictim, BLUE, 900);
        // Less than the caster's 5000, so that a heal, which picks the member with the least
        // health, chooses this fighter and not the caster. It also gives the 40 % on which the
        // last row of the table depends.
        victim.hp = 4000;
        victim.isBoss = test.againstBoss;
        // The victim has no skill of its own that would make it choose a target, yet some of its
        // triggers answer the fighter that strikes it.
        victim.setTarget(&caster);
        battle().activeTeam(RED);
        battle().activeTeam(BLUE);

        int casts = 0;
        // The comparison adds 1 only for the caster, so a cast by anyone else would not end the
        // measurement.
        battle().setSkillBeUsedCallBack([&](const roleBase& role, std::int64_t) { casts += &role == &caster; });
        // A failure here does not stop the function, so the callback is still removed below.
        EXPECT_TRUE(until([&] { return casts == 1; }, 1));
        // Noted when the first cast starts, so that whatever happened while the battle was being
        // set up is left out.
        const double health = victim.hp, ownHealth = caster.hp, place = victim.x();
        const int points = caster.skillPoint;
        // The two times have to be cleared because the defaults of Result are expected values, not
        // zeros. The other fields are all overwritten after the loop.
        Result result{.hitSeconds = 0, .nextCastSeconds = 0};
        // `nextCastSeconds` doubles as the clock of this loop. The first change of the victim's
        // health, up or down, copies it to `hitSeconds`, and later hits leave that alone because
        // it is no longer 0. If no second cast comes, the loop gives up after 20 seconds, and the
        // comparison of `nextCastSeconds` reports it.
        until([&] {
            if (result.hitSeconds == 0 && victim.hp != health)
                result.hitSeconds = result.nextCastSeconds;
            result.nextCastSeconds += stepTime;
            return casts == 2;
        }, 20);
        // The callback holds references to `casts` and `caster`, and the battle lives on after
        // this function returns. Left in place, it could write to a variable that no longer
        // exists.
        battle().setSkillBeUsedCallBack({});
        // The sign is turned so that both a strike and a heal give a positive amount. Healing in
        // between is subtracted from a strike: a buff that restores 20 for each of its 2 layers,
        // once within the 4 seconds, leaves 100 - 40 = 60.
        result.amount = strike->isCure ? victim.hp - health : health - victim.hp;
        result.ownHealth = caster.hp - ownHealth;
        // Not a difference like the others: this relies on the caster having no rage when the cast
        // starts.
        result.rage = caster.anger;
        result.points = caster.skillPoint - points;
        result.pushed = victim.x() - place;
        return result;
    }
};

TEST_F(Effects, ChangeACompleteCast)
{
    for (const Case& test : cases) {
        std::string columns = test.skill;
        for (const FighterEffects& has : {test.caster, test.victim, test.friendOfVictim})
            columns += format(" | %s %s %s", has.record, has.buff, has.trigger);
        // Names the case in each failure message, since all of them fail at the same few lines. It
        // lasts until the end of this round of the loop.
        SCOPED_TRACE(columns + " | " + test.givenBuff);
        const Result result = cast(test), &expected = test.result;
        // Damage varies at random by 5 %, and the fixed 5 leaves some room when little or nothing
        // is expected. For 100 the limits are 90 and 110, for 0 they are -5 and 5.
        EXPECT_NEAR(result.amount, expected.amount, 5 + expected.amount * 0.05);
        // Times are counted in whole steps of the battle, so they can't be expected to match
        // exactly.
        EXPECT_NEAR(result.hitSeconds, expected.hitSeconds, 0.15);
        EXPECT_NEAR(result.nextCastSeconds, expected.nextCastSeconds, 0.3);
        // A loss of 100 varies by 5 like any other damage, and the rage gained from it by 0.5,
        // which the limit of 1 in the next check covers.
        EXPECT_NEAR(result.ownHealth, expected.ownHealth, 10);
        EXPECT_NEAR(result.rage, expected.rage, 1);
        EXPECT_EQ(result.points, expected.points);
        EXPECT_NEAR(result.pushed, expected.pushed, 12);
    }
}

} // namespace
