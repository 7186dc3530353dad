// itemBase is an effect on the battle's map: an effect of a skill or a buff, or a missile that hits fighters.
// itemManager keeps a list of all these effects and missiles, so that they can be paused with the battle and removed
// between waves.
#pragma once

#include "common/spine.h"
#include "engine/particles.h"
#include "scene/battle/records.h"

class itemBase : public Node {
public:
    explicit itemBase(roleBase* owner = nullptr, std::string_view res = {});
    static Ref<itemBase> create(roleBase* owner, std::string_view res = {}) { return make<itemBase>(owner, res); }

    void initDataBySkill(const SkillRef& row);
    void setLifeTime(double seconds) { lifeTime = seconds; }
    void setAutoRemove(bool on) { autoRemove = on; }
    void setRemoveFun(std::function<void()> callback) { removeCallBack = std::move(callback); }
    void setDeadCallBack(std::function<void()> callback) { deadCallBack = std::move(callback); }
    roleBase* getOwner() const { return owner.get(); }
    void play(std::string_view animation, bool loop = true);
    void setTimeScale(double scale);
    void Pause() { setPausedWithChildren(true); }
    void Resume() { setPausedWithChildren(false); }
    void FadeRemove(double seconds = 0.5);
    int getDirection() const { return mirrored() ? -1 : 1; }
    void playDeadEffect();
    void removeParticle();

    virtual bool isMoveItem() const { return false; }
    virtual bool isJumpItem() const { return false; }
    virtual bool isBianchiItem() const { return false; }

    void update(double dt) override;
    void onEnter() override;
    void onCleanup() override;

    std::string res;
    SP* spine = nullptr;
    std::vector<SP*> spineList; // skeletons from the column `res` of the skill's row
    bool isSkillSpine = false;
    Particles* particle = nullptr;
    RoleWeak owner, target;
    double lifeTime = -1; // in seconds; -1: unlimited
    bool waitDelete = false, autoRemove = false, oneTimeUpdate = false;
    Vec2 logicPoint; // position on the ground below the missile or effect
    SkillRef skillValue;
    int serialNum = 0;
    double speed = 0, extraSP = 0;
    std::function<void()> removeCallBack, deadCallBack;

    // The fields from `boneName` to `layer` are for effects that are attached to a fighter. `boneName` is a bone, "-1"
    // for the middle of the screen, or "-2" for the bone "shang" of `anchor`.
    std::string boneName;
    RoleWeak anchor;
    bool follow = false, lock = false, ignoreScale = false;
    double baseScale = 1;
    int layer = 0;

protected:
    SP& addSkeleton(std::string_view name, std::string_view animation); // hidden until the first update

private:
    void onAnimationComplete();
    void show();
    bool hasSkeleton() const { return spine || !spineList.empty(); }
};

// Plays an effect once at a fixed place, and then removes it.
void playOnce(Node& parent, const battle::Effect& effect, Vec2 place, double z, double scale);

class ItemManager {
public:
    void push(itemBase& item);
    void pop(itemBase& item);
    void removeLastBattleItems(); // removes the missiles of the last wave when the next wave begins
    void targetDeadCheck(roleBase& role);
    void pauseAllItem(roleBase* except = nullptr);
    void resumeAllItem();
    void clear() { itemList.clear(); }
    std::vector<Weak<itemBase>> itemList;
};
inline ItemManager itemManager;
