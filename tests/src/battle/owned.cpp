#include "tests/src/world.h"

#include "scene/battle/role/rolebase.h"

using Owned = World;

// As the server makes them.
TEST_F(Owned, rolesAndHeroesCanFight)
{
    signIn();
    player().give(1316001, 1); // a hero's card
    ASSERT_TRUE(until([] { return !gROLEDATA["RoleData"]["MercenaryData"].empty(); }));
    const Value own = gROLEDATA["RoleData"], hero = *own["MercenaryData"].items().begin();
    for (const auto& [id, record] : {std::pair{own["RoleType"], own}, {hero["id"], hero}}) {
        const auto fighter = roleBase::create(id.id(), record, record["attriId"].id());
        EXPECT_GT(fighter->fullhp, 0) << id.shown();
        EXPECT_GT(fighter->atk + fighter->magic, 0) << id.shown();
        EXPECT_TRUE(fighter->normalATKInfo->id > 0) << id.shown();
        EXPECT_FALSE(fighter->res.empty()) << id.shown();
    }
}
