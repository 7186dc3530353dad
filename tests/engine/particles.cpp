/*
 * Follows one particle effect from its first particle until it removes itself, including a move to
 * another node on the way.
 */
#include "engine/director.h"
#include "engine/particles.h"

#include "base/json.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Particles, LiveParticlesFinishAndSurviveAMoveToAnotherNode)
{
    const Ref<Scene> scene = make<Scene>();
    director().replace(scene);
    director().step();
    const auto steps = [](int count) {
        while (count-- > 0)
            director().step();
    };
    Particles& particles = scene->create<Particles>(base::readJson(R"({"rate": 30, "life": 0.5, "speed": 0})").value);
    particles.setRemovesItself(true);
    steps(10);
    // One particle appears per step, and none has reached its life of 15 steps yet.
    EXPECT_EQ(particles.particleCount(), 10u);
    Node& other = scene->create<Node>();
    other.setPosition(100, 0);
    particles.moveInto(other);
    EXPECT_EQ(particles.particleCount(), 10u);
    particles.setSimulationSpace(Particles::SimulationSpace::Grouped);
    // This duration has already passed, so no new particles appear. The youngest ones live about 5
    // steps beyond the next 10.
    particles.setDuration(0.001);
    steps(10);
    EXPECT_GT(particles.particleCount(), 0u);
    const Weak<Particles> weak = &particles;
    steps(10);
    EXPECT_FALSE(weak);
    EXPECT_EQ(Particles("no/such").particleCount(), 0u);
    director().clear();
}
