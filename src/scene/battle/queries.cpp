/*
 * Chooses targets from the team lists, pauses and resumes the battle, hands out auras, and passes
 * changes of a fighter on to the controls. The shared state is `redTeamList` and `blueTeamList`,
 * with the fallen in `waitReliveList` and summoned creatures that are still to appear in
 * `waitJoinBattleList`. An ultimate calls BigSKillPause() when it starts and BigSKillResume() when
 * it ends, and `pauseRole` remembers the casters in between. Several loops run over a copy of a
 * list, because the calls inside them may change the original.
 */
#include "scene/battle/battlebase.h"

#include "data/globaldefine.h"
#include "progress/oldgods.h"

namespace {

constexpr std::int64_t mainRoleClass = 2; // value of `createValue` that marks main roles in `rolelist`

// Measures along x only and adds the radius of `other`, not that of `role`. With a reach of 200
// and a radius of 50, an enemy 250 away is in reach and one 251 away is not.
bool isInReach(double reach, const roleBase& role, const roleBase& other)
{
    return std::abs(role.x() - other.x()) <= reach + other.getRadius();
}

// Fighters that resetTeam() or FORCE_STAND() has put to sleep fail this test, so they cannot be
// chosen as targets until they are active again.
bool canBeAimedAt(const roleBase& role)
{
    return role.getState() != SOILDER_STATE::STATE_SLEEP && role.visible() && !role.nottarget;
}

roleBase* randomOf(const std::vector<roleBase*>& candidates)
{
    // Must come first: without candidates, `last` would be -1, which is no valid index.
    if (candidates.empty())
        return nullptr;
    const std::int64_t last = static_cast<std::int64_t>(candidates.size()) - 1;
    return candidates[static_cast<std::size_t>(battle::random.integer(0, last))];
}

int otherTeam(int team) { return team == SOILDER_TEAM::RED_TEAM ? SOILDER_TEAM::BLUE_TEAM : SOILDER_TEAM::RED_TEAM; }

} // namespace

// --- positions and targets ---

// Returns whether `role` has already passed `other`. An enemy that has been passed is a valid target at any distance.
bool BattleBase::checkRoleThrough(const roleBase& role, const roleBase& other)
{
    return role.getDirection() > 0 ? other.x() < role.x() : other.x() > role.x();
}

roleBase* BattleBase::findRoleTarget(roleBase& role)
{
    const double reach = role.getAtkMaxRadius();
    roleBase* best = nullptr;
    double priority = 0;
    for (const auto& enemy : getRoleEnemyList(role)) {
        if (!canBeAimedAt(*enemy) || !(checkRoleThrough(role, *enemy) || isInReach(reach, role, *enemy)))
            continue;
        const double enemyPriority = enemy->value["standpri"].number();
        // The highest `standpri` wins. The comparison is strict, so on a tie the enemy that comes
        // first in the list is kept. `!best` admits the first candidate even if its priority is 0
        // or less.
        if (!best || enemyPriority > priority) {
            best = enemy.get();
            priority = enemyPriority;
        }
    }
    return best;
}

// Takes the first suitable enemy in list order and ignores `standpri`, unlike findRoleTarget().
// `bonus` is a share of the skill's radius: 400 with a bonus of 0.25 reaches 500. An empty slot
// gives null.
roleBase* BattleBase::findRoleTargetBySkill(roleBase& role, const SlotRef& skill, double bonus)
{
    if (!skill || !skill->value)
        return nullptr;
    const double reach = skill->value->atkradius * (1 + bonus);
    for (const auto& enemy : getRoleEnemyList(role))
        if (canBeAimedAt(*enemy) && (checkRoleThrough(role, *enemy) || isInReach(reach, role, *enemy)))
            return enemy.get();
    return nullptr;
}

// Distance, sleep and visibility do not matter here; only `nottarget` excludes an enemy.
roleBase* BattleBase::findRandTarget(const roleBase& role)
{
    std::vector<roleBase*> enemies;
    for (const auto& enemy : getRoleEnemyList(role))
        if (!enemy->nottarget)
            enemies.push_back(enemy.get());
    return randomOf(enemies);
}

// The fighter itself is left out, so one that is alone in its team gets null.
roleBase* BattleBase::findRandFriend(const roleBase& role)
{
    std::vector<roleBase*> friends;
    for (const auto& member : getRoleTeamList(role))
        if (member.get() != &role)
            friends.push_back(member.get());
    return randomOf(friends);
}

roleBase* BattleBase::findClosestEnemy(const roleBase& role, std::optional<Vec2> from)
{
    const Vec2 point = from.value_or(role.position());
    // Also the limit of the search: the test below is strict, so enemies at a distance of 10000 or
    // more are not found. The distance includes y, unlike in isInReach().
    double closest = 10000;
    roleBase* found = nullptr;
    for (const auto& enemy : getRoleEnemyList(role))
        if (const double distance = (enemy->position() - point).length(); !enemy->nottarget && distance < closest) {
            closest = distance;
            found = enemy.get();
        }
    return found;
}

std::vector<roleBase*> BattleBase::EnemyListWithClose(const roleBase& role)
{
    std::vector<roleBase*> enemies;
    for (const auto& enemy : getRoleEnemyList(role))
        enemies.push_back(enemy.get());
    const double forward = role.getTeam() == SOILDER_TEAM::RED_TEAM ? 1 : -1;
    // For the red team the smallest x comes first. For the blue team the sign is turned: 300 and
    // 700 become -300 and -700, so the enemy at 700 comes first. The position of `role` itself
    // plays no part.
    std::ranges::stable_sort(enemies, {}, [forward](const roleBase* enemy) { return enemy->x() * forward; });
    return enemies;
}

roleBase* BattleBase::getFriendMainRole(int team)
{
    for (const auto& role : getTeamList(team))
        if (role->value["createValue"].integer() == mainRoleClass)
            return role.get();
    return nullptr;
}

// Finds fighters whose body overlaps the range between `x1` and `x2`, which may come in either
// order. `kind` selects the enemies (0), the fighter's own team (1), both teams (2), or those of
// both teams that have the buff `buffId` (3); other values find nobody. With a range from 100 to
// 300 and a radius of 50, a fighter at 340 is found, but one at 350 only touches the edge and is
// not.
std::vector<roleBase*> BattleBase::findRangeRoleList(const roleBase& role, double x1, double x2, int kind,
    bool includeSleeping, std::int64_t buffId)
{
    const double low = std::min(x1, x2), high = std::max(x1, x2);
    std::vector<roleBase*> found;
    const auto look = [&](const RoleList& list) {
        for (const auto& candidate : list)
            if ((includeSleeping || candidate->getState() != SOILDER_STATE::STATE_SLEEP) && !candidate->nottarget
                && candidate->x() + candidate->getRadius() > low && candidate->x() - candidate->getRadius() < high
                && (kind != 3 || candidate->checkBuffIdExist(buffId, 1)))
                found.push_back(candidate.get());
    };
    switch (kind) {
    case 0: look(getRoleEnemyList(role)); break;
    case 1: look(getRoleTeamList(role)); break;
    case 2:
    case 3:
        look(redTeamList);
        look(blueTeamList);
        break;
    default: break;
    }
    return found;
}

// Searches the team list first, so a fighter still in the battle is preferred to a fallen one with
// the same id. The result can be a fallen fighter, so callers that need a living one must check
// dead().
roleBase* BattleBase::findRole(int team, std::int64_t rolelistId)
{
    for (const auto& role : getTeamList(team))
        if (role->id == rolelistId)
            return role.get();
    for (const auto& role : waitReliveList)
        if (role->getTeam() == team && role->id == rolelistId)
            return role.get();
    return nullptr;
}

bool BattleBase::checkRoleExist(const std::vector<int>& ids, int team)
{
    return std::ranges::any_of(getTeamList(team), [&ids](const auto& role) { return battle::contains(ids, role->id); });
}

roleBase* BattleBase::getLeftRoleOfTeam(int team)
{
    const RoleList& list = getTeamList(team);
    const auto found = std::ranges::max_element(list, {}, [](const auto& role) { return role->x(); });
    return found == list.end() ? nullptr : found->get();
}

roleBase* BattleBase::getRightRoleOfTeam(int team)
{
    const RoleList& list = getTeamList(team);
    const auto found = std::ranges::min_element(list, {}, [](const auto& role) { return role->x(); });
    return found == list.end() ? nullptr : found->get();
}

// Removes summoned creatures if there are more of this kind than `maxExist` allows. The new creature stays, and the
// most recent ones before it are removed.
void BattleBase::MaxExistNumCheck(roleBase& summon)
{
    const std::int64_t maxCount = summon.value["maxExist"].integer();
    if (maxCount == 0)
        return; // no limit
    // A copy, because deadCheck() can take fighters out of the real list. joinBattle() adds the
    // new creature before calling this, so it is counted too: with a `maxExist` of 3 and five
    // creatures alike, `surplus` is 2.
    const RoleList team = getRoleTeamList(summon);
    const auto alike = [&summon](const auto& role) { return role->id == summon.id; };
    auto surplus = std::ranges::count_if(team, alike) - maxCount;
    for (auto role = team.rbegin(); role != team.rend() && surplus > 0; ++role) {
        if (role->get() == &summon || !alike(*role) || (*role)->dead())
            continue;
        (*role)->deadCheck(true);
        --surplus;
    }
}

// --- ultimates pause all other fighters ---

bool BattleBase::iSRoleInPauseList(const roleBase& role) const
{
    return std::ranges::any_of(pauseRole, [&role](const PausingCaster& one) { return one.role.get() == &role; });
}

void BattleBase::BigSKillPause(roleBase& caster)
{
    // The caster must be in `pauseRole` before the loops below, or it would be paused with the
    // others. One that is still listed from an earlier cast is only marked again, so it has a
    // single entry.
    const auto entry = std::ranges::find(pauseRole, &caster, [](const PausingCaster& one) { return one.role.get(); });
    if (entry == pauseRole.end())
        pauseRole.push_back({&caster});
    else
        entry->isPausing = true;
    for (const RoleList* team : {&redTeamList, &blueTeamList})
        for (const auto& role : *team)
            if (!iSRoleInPauseList(*role))
                role->Pause();
    // Needed because another caster's ultimate may have paused this one before.
    caster.Resume();
    for (const auto& role : redTeamList)
        setControlsPaused(*role, !iSRoleInPauseList(*role));
    // The caster is passed along here, while pauseAll() pauses the items without naming anyone.
    itemManager.pauseAllItem(&caster);
    pMap->darkMap(caster, pauseRole.size() == 1);
}

// Called when `caster` has finished its ultimate. The fighters that were paused by ultimates continue when all casters
// in `pauseRole` have finished. Casters who have left the battle do not count.
void BattleBase::BigSKillResume(roleBase& caster)
{
    for (PausingCaster& one : pauseRole)
        if (one.role.get() == &caster)
            one.isPausing = false;
    // Without the check for an empty list, a call with no ultimate in progress would resume
    // fighters and items that were paused for another reason.
    if (pauseRole.empty()
        || std::ranges::any_of(pauseRole, [](const PausingCaster& one) { return one.isPausing && one.role; }))
        return;
    std::vector<RoleWeak> casters;
    // Empties `pauseRole` before anything resumes, so code called from here on no longer sees an
    // ultimate in progress. The casters are kept aside for canceldarkMap().
    for (const PausingCaster& one : std::exchange(pauseRole, {}))
        casters.push_back(one.role);
    resumeAllRole();
    resumeControls();
    pMap->canceldarkMap(casters);
    cameraReset();
    itemManager.resumeAllItem();
}

// --- pausing the whole battle ---

void BattleBase::forEachRole(const std::function<void(roleBase&)>& act, bool withWaiting)
{
    // Collects everybody before the first call of `act`, so `act` may change the lists. The
    // references in `all` keep the fighters alive meanwhile.
    RoleList all = redTeamList;
    all.insert(all.end(), blueTeamList.begin(), blueTeamList.end());
    if (withWaiting) {
        all.insert(all.end(), waitReliveList.begin(), waitReliveList.end());
        for (const DelayedRole& one : waitJoinBattleList)
            all.push_back(one.role);
    }
    for (const auto& role : all)
        act(*role);
}

void BattleBase::pauseAllRole()
{
    forEachRole([](roleBase& role) { role.Pause(); });
}

void BattleBase::resumeAllRole()
{
    forEachRole([](roleBase& role) { role.Resume(); });
}

void BattleBase::pauseAll()
{
    // `true` also reaches the fallen and the creatures that are still to appear, which
    // pauseAllRole() leaves out.
    forEachRole([](roleBase& role) { role.Pause(); }, true);
    pauseUI();
    itemManager.pauseAllItem();
    pMap->setPaused(true);
}

void BattleBase::resumeAll()
{
    forEachRole([](roleBase& role) { role.Resume(); }, true);
    resumeUI();
    itemManager.resumeAllItem();
    pMap->setPaused(false);
}

void BattleBase::pauseUI()
{
    if (!mainUI->hasControls())
        return;
    for (const auto& role : redTeamList)
        mainUI->pauseHeroUI(*role);
    mainUI->pauseMainRoleUI();
    lockbattletime = true;
}

// Leaves `lockbattletime` alone, unlike resumeUI(). BigSKillResume() uses this one, so the end of
// an ultimate does not undo a lock set by pauseUI().
void BattleBase::resumeControls()
{
    for (const auto& role : redTeamList)
        mainUI->resumeHeroUI(*role);
    mainUI->resumeMainRoleUI();
}

void BattleBase::setControlsPaused(roleBase& role, bool paused)
{
    if (&role == mainRole.get())
        paused ? mainUI->pauseMainRoleUI() : mainUI->resumeMainRoleUI();
    else
        paused ? mainUI->pauseHeroUI(role) : mainUI->resumeHeroUI(role);
}

void BattleBase::resumeUI()
{
    resumeControls();
    lockbattletime = false;
}

void BattleBase::FORCE_STAND(bool freeze)
{
    if (isDecided() || state == GAME_STATE::WAIT_GO)
        return; // freezing the fighters would replace this state, and the battle would never continue
    if (freeze) {
        // A second freeze finds the state FORCE_STAND instead of FIGHT; the `||` keeps the earlier
        // answer in that case.
        wasFrozenInFight = wasFrozenInFight || state == GAME_STATE::FIGHT;
        state = GAME_STATE::FORCE_STAND;
        forEachRole([](roleBase& role) {
            role.setState(SOILDER_STATE::STATE_SLEEP);
            role.endMove();
            role.reset();
            role.play(role.daijiName, true);
        });
        return pauseUI();
    }
    forEachRole([](roleBase& role) { role.setState(SOILDER_STATE::STATE_ACTIVE); });
    // Must come before checkGameResult(), which returns at once in any state but FIGHT. For the
    // same reason, deaths during the freeze have not been judged yet.
    state = GAME_STATE::FIGHT;
    resumeUI();
    if (std::exchange(wasFrozenInFight, false))
        checkGameResult(); // if the last fighter of a team died just before the freeze, the fight ends now
}

void BattleBase::resetTeam(int team)
{
    const RoleList members = getTeamList(team);
    for (const auto& role : members) {
        // Enemies with `nottarget` keep their state and are not put to sleep; in the red team the
        // flag makes no difference.
        if (team == SOILDER_TEAM::BLUE_TEAM && role->nottarget)
            continue;
        role->reset();
        role->setState(SOILDER_STATE::STATE_SLEEP);
    }
}

void BattleBase::resetRedTeam() { resetTeam(SOILDER_TEAM::RED_TEAM); }
void BattleBase::resetBlueTeam() { resetTeam(SOILDER_TEAM::BLUE_TEAM); }

// --- camera ---

void BattleBase::cameraFouc(roleBase& role) { pMap->setModel(MAP_ENUM::FOUCS, role.position()); }
void BattleBase::cameraReset() { pMap->setModel(MAP_ENUM::FOLLOW); }

BattleMap::Window BattleBase::getWinCameraPos()
{
    constexpr double half = LOGIC_SIZE.width / SMALL_TO_NORMAL_SCALE / 2;
    const auto [left, right] = pMap->getCameraPos();
    // Keeps the right edge of the window on the map. On a map 3000 wide with a `half` of 500, a
    // middle of 2700 becomes 2500, and the window extends from 2000 to 3000.
    const double middle = std::min((left + right) / 2, pMap->mapWidth - half);
    return {middle - half, middle + half};
}

Vec2 BattleBase::getMapScreenMidPos() { return pMap->groundPointAt({LOGIC_SIZE.width / 2, LOGIC_SIZE.height / 2}); }

// Returns the places where the winners cheer, from right to left.
std::vector<Vec2> BattleBase::getCheerPos()
{
    constexpr double depth = 340, step = LOGIC_SIZE.width / 5;
    const auto winners = std::ranges::count_if(redTeamList, [](const auto& role) {
        return !role->isSummon()
            && (role->value["createValue"].integer() == mainRoleClass || role->value["isHero"].integer() == 1);
    });
    // The places are a fifth of the screen width apart, so there is room for five. With more
    // winners the list is empty, and callers must be prepared for that.
    if (winners > 5)
        return {};
    const BattleMap::Window window = pMap->value["type"].integer() == 2
        ? BattleMap::Window{0, LOGIC_SIZE.width}
        : getWinCameraPos();
    const double middle = (window.left + window.right) / 2;
    std::vector<Vec2> places;
    // Spreads the places evenly around the middle: three winners stand at +1, 0 and -1 steps, two
    // at +0.5 and -0.5.
    for (int i = 0; i < winners; ++i)
        places.push_back({middle + step * (static_cast<double>(winners - 1) / 2 - i), depth});
    return places;
}

// --- auras ---

void BattleBase::aura(int team, const char* missionColumn)
{
    // Skips fighters that already have the buff. This lets redAura() and blueAura() run again
    // whenever somebody joins or is revived, without giving the same buff twice.
    const auto give = [](roleBase& to, std::int64_t buff, roleBase& from) {
        if (buff != 0 && !to.checkBuffIdExist(buff, 1))
            to.addBuff(buff, -1, 0, &from);
    };
    // `to` is taken by value, so the loop is not disturbed if a new buff changes the team list.
    const auto giveAll = [&give](const RoleList to, std::int64_t buff, roleBase& from) {
        for (const auto& role : to)
            give(*role, buff, from);
    };
    const RoleList members = getTeamList(team);
    for (const auto& bearer : members) {
        const Value row = bearer->value;
        // The columns `aura`, `auraneedtalent`, `auraneedskill` and `auraTarget` are parallel
        // lists: entry i of each belongs to the same aura.
        for (std::size_t i = 0; i < row["aura"].size(); ++i) {
            const std::int64_t talent = row["auraneedtalent"][i].id(), skill = row["auraneedskill"][i].id();
            const std::int64_t buff = row["aura"][i].id();
            // A requirement of 0 counts as met. If both a talent and a skill are named, the bearer
            // needs both.
            if ((talent != 0 && !bearer->CheckTalentExist(talent))
                || (skill != 0 && bearer->checkSkillLevel(skill) == 0))
                continue;
            // 1 is the bearer's own team, including the bearer, 2 the opposing team, and 3 the
            // bearer alone. Other values give nothing.
            switch (row["auraTarget"][i].integer()) {
            case 1: giveAll(getTeamList(team), buff, *bearer); break;
            case 2: giveAll(getTeamList(otherTeam(team)), buff, *bearer); break;
            case 3: give(*bearer, buff, *bearer); break;
            default: break;
            }
        }
    }
    // Buffs that the mission itself gives to the team. They need no bearer, so each member counts
    // as the source of its own.
    for (const Value& buff : hmission[missionColumn].items())
        for (const auto& role : members)
            give(*role, buff.id(), *role);
}

void BattleBase::redAura() { aura(SOILDER_TEAM::RED_TEAM, "mygh"); }
void BattleBase::blueAura() { aura(SOILDER_TEAM::BLUE_TEAM, "enemygh"); }

void BattleBase::removeAuraWhenRoleDead(roleBase& role)
{
    const Value row = role.value;
    for (std::size_t i = 0; i < row["aura"].size(); ++i) {
        const std::int64_t buff = row["aura"][i].id(), target = row["auraTarget"][i].integer();
        if (target == 3) {
            role.removeBuffById(buff, -1);
            continue;
        }
        // removeRoleFromList() calls this before it takes the fighter out of its team list, so
        // with target 1 the fallen bearer loses the buff as well.
        const RoleList receivers = target == 1 ? getRoleTeamList(role) : getRoleEnemyList(role);
        for (const auto& receiver : receivers)
            receiver->removeBuffById(buff, -1);
    }
}

// --- taps on dead enemies ---

bool BattleBase::touchRole(Vec2 screenPoint)
{
    // The map gets every tap first, and the search for loot follows even if the tap has hit
    // something there. The result is true if either of them was hit.
    const bool chest = pMap->touch(screenPoint);
    const Vec2 place = pMap->layout->fromScreen(screenPoint);
    const auto tapped = std::ranges::find_if(waitReliveList,
        [place](const auto& role) { return hasLoot(*role) && role->getBoundBox().contains(place); });
    if (tapped == waitReliveList.end())
        return chest;
    // Keeps the fighter alive after the erase below, which may drop the last other reference while
    // dropLoot() still needs it.
    const Ref<roleBase> role = *tapped;
    waitReliveList.erase(tapped);
    dropLoot(*role);
    return true;
}

// --- updates of the controls ---

void BattleBase::heroAngerFullMornitor() { mainUI->updateRageMarks(); }

void BattleBase::angerUpdate(roleBase& role)
{
    if (role.getTeam() == SOILDER_TEAM::RED_TEAM && &role != mainRole.get())
        mainUI->angerUpdate(role);
}

bool BattleBase::isPanelBoss(const roleBase& role, std::initializer_list<int> types) const
{
    return mainUI->boss() == &role && std::ranges::find(types, type) != types.end();
}

void BattleBase::hpUpdate(roleBase& role, const HitRecord* hit)
{
    // The order matters: a boss shown in the panel is handled here and does not reach
    // updateHeroHP(). In battle types that are not listed, it is treated like any other fighter.
    if (isPanelBoss(role,
            {BATTLE_TYPE::SINGLE_DT, BATTLE_TYPE::NEWBIE, BATTLE_TYPE::WORLD_BOSS, BATTLE_TYPE::UNION_BOSS}))
        mainUI->BossHeadUpUpdate(role);
    else if (&role == mainRole.get())
        mainUI->MainRoleHeadHPUpdate(role);
    else
        mainUI->updateHeroHP(role, hit);
}

void BattleBase::buffUpdate(roleBase& role)
{
    // There is no `else` after this case, so a boss in the panel also goes on to updateHeroBuff()
    // below.
    if (isPanelBoss(role, {BATTLE_TYPE::SINGLE_DT, BATTLE_TYPE::WORLD_BOSS, BATTLE_TYPE::UNION_BOSS}))
        mainUI->updateBossBuff();
    if (&role == mainRole.get())
        mainUI->updateTempBuff();
    else
        mainUI->updateHeroBuff(role);
}

void BattleBase::updateSkillEnable(roleBase& role, std::int64_t skillId) { mainUI->updateSkillEnable(role, skillId); }

void BattleBase::checkQTE(roleBase& role)
{
    if (&role == mainRole.get() && !role.dead())
        mainUI->checkQTE();
}

void BattleBase::bossSkillHide(roleBase& role, bool hide)
{
    if (isPanelBoss(role, {BATTLE_TYPE::SINGLE_DT}))
        mainUI->bossSkillHide(hide);
}

void BattleBase::addSkillPoint(std::int64_t rolelistId, int change)
{
    roleBase* role = findRole(SOILDER_TEAM::RED_TEAM, rolelistId);
    // Only the main role's points can be changed this way; for another fighter with this id
    // nothing happens.
    if (role && role == mainRole.get())
        role->changeSkillPoint(change);
}

// --- attributes of the old god, which depend on the player's team ---

double BattleBase::average(int team, double (*chance)(const roleBase&))
{
    const RoleList& list = getTeamList(team);
    double sum = 0;
    for (const auto& role : list)
        sum += chance(*role);
    // An empty team gives 0 instead of a division by zero. Every fighter in the list has the same
    // weight: chances of 0.1 and 0.3 give 0.2.
    return list.empty() ? 0 : sum / static_cast<double>(list.size());
}

double BattleBase::getTeamMultistrikeInfo(int team)
{
    return average(team, [](const roleBase& role) { return role.attributes.battle_getMultistrikeInfo(); });
}

double BattleBase::getTeamCritInfo(int team)
{
    return average(team, [](const roleBase& role) { return role.attributes.battle_getCritInfo(); });
}

// An old god supports the team with a skill. Returns the attack value of this skill. It is calculated from the
// fighters' attack values at the start of the battle, so it does not change when somebody dies.
double BattleBase::getTeamPower(int team)
{
    // The values come from prepareStatistics(), which must have run for this team; otherwise
    // `party` stays empty.
    std::vector<double> party;
    for (const auto& [key, entry] : statistics)
        if (entry.team == team)
            party.push_back(entry.power);
    return oldGodAttack(party);
}

// Returns whether a tap on this skill is remembered although the skill is still cooling down. This is the case shortly
// before the end of the cooldown; the skill is then cast as soon as it is ready.
bool BattleBase::shouldShowYellow(std::int64_t skillId)
{
    if (!mainRole)
        return false;
    const roleBase& role = *mainRole;
    // The window is an eighth of the full cooldown, but at least PRI_SAVE_SKILL_TIME. A cooldown
    // of 16 seconds gives 2 seconds, unless that constant is larger.
    const auto inputWindow = [](double full) { return std::max(full / 8, PRI_SAVE_SKILL_TIME); };
    for (const SlotRef& slot : role.skillInfo) {
        if (slot->id != skillId)
            continue;
        const int group = slot->value->gcdg;
        const auto groupLeft = role.GCD.find(group), groupFull = role.GCDF.find(group);
        // A group without an entry counts as having no cooldown left.
        const double left = groupLeft == role.GCD.end() ? 0 : groupLeft->second;
        const double full = groupFull == role.GCDF.end() ? 0 : groupFull->second;
        // The skill's own cooldown and that of its group must both be inside their windows, each
        // measured by its own full length. The costs must already be covered at the time of the
        // tap.
        if ((role.isSPEnought(slot) || role.CheckSPFree(skillId)) && slot->curCD <= inputWindow(slot->cd)
            && left <= inputWindow(full) && role.useSkillHPCheck(*slot->value))
            return true;
    }
    // `gushenSkill` has no such window and must have finished its cooldown. The test for 0 keeps
    // an id of 0 from matching.
    return role.gushenSkill->id == skillId && skillId != 0 && role.gushenSkill->curCD == 0;
}
