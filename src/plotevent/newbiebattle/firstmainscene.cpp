/*
 * Plays the town scene as a chain of timers: the constructor sets up the picture and the role, and
 * then each step schedules the next, from the notices through the sigh to the invitation, until
 * loadOver() starts the battle. The player can cut in by tapping or skipping while timers are
 * still pending. `accepted_` and `over_` therefore let the two final steps happen once, whoever
 * comes first.
 */
#include "plotevent/newbiebattle/firstmainscene.h"

#include "common/screens.h"
#include "plotevent/newbiebattle/entrance.h"
#include "tools/soundfunc.h"
#include "tools/soundtools.h"

#include "engine/screen.h"

namespace {

constexpr double openingSeconds = 0.2;
constexpr double floorY = 120; // lower edge of the background picture
constexpr Vec2 rolePlace{0.382 * canvasSize.width, 410};
constexpr Vec2 yesButtonOffset{94.33, 25.78}; // position of "yes" in the invitation
constexpr Vec2 invitationPlace{880, canvasSize.height * 2 / 3}; // next to the player's character
constexpr double figureScale = 1.1;
constexpr std::int64_t assassin = 501;

} // namespace

Button& addSkipButton(Node& scene, double z, std::function<void()> skip)
{
    constexpr double besideEdge = 80, aboveEdge = 60;
    // Measured from the visible band and not from the canvas, so the button stays on the screen.
    // For a band that starts at x = 0 and is 1280 wide, x is 1280 - 80 = 1200.
    const Rect visible = screen::visibleBand();
    Button& button = scene.add(make<Button>("images/common/button_tiaoguo_n.png", "images/common/button_tiaoguo_s.png"), z);
    button.setName("Button_skip");
    button.setPosition(visible.x + visible.width - besideEdge, visible.y + aboveEdge);
    button.onTap([&button, skip = std::move(skip)] {
        BUTTON_SOUND();
        // Comes before skip(), so that a fast second tap can't run it again.
        button.setTouchable(false);
        skip();
    });
    return button;
}

// Makes the scene available under this name, which must be the same as in
// IntroStory::enterfirstMainScene().
const screens::Registered<firstMainScene> registered("firstMainScene");

firstMainScene::firstMainScene(const Value& record)
{
    setName("firstMainScene");
    ImageView& town = create<ImageView>(record["mainRoleId"].id() == assassin ? "newbie/main1.jpg" : "newbie/main.jpg");
    town.setAnchor(0, 0);
    town.setPosition(0, floorY);

    role_ = roleBase::create(record["mainRoleId"].id());
    add(role_, 1);
    role_->setPosition(rolePlace);
    role_->notForBattle();
    role_->setScale(figureScale);
    role_->spine->setMix("daiji1", "tanqi", 0.2);
    role_->spine->setAnimation(0, "daiji1", true);
    role_->visuals->speak("天黑得真早。", 1, 1.5);
    role_->visuals->speak("先看看，有没有人要帮手。", 2.5, 2);

    // Counted from the start of the scene, the left notice opens at 3.5 seconds, the right one at
    // 6.5, and closeUI() begins at 9.
    after(3.5, [this] {
        blowWind();
        showUI();
    });
    // Its order keeps the button above the full-screen panel of showinviteUI(), which would
    // otherwise take the tap as a "yes".
    addSkipButton(*this, 2, [this] { loadOver(); }).setGlobalZ(LOCAL_ZORDER_MESSAGE_BLOCK + 1);
}

void firstMainScene::blowWind()
{
    SP& wind = add(SP::create("ui_0154"), 4);
    wind.setPosition(canvasSize.width / 2, canvasSize.height / 2);
    wind.setAnimation(0, "1");
    // The animation itself triggers the sound, so both stay together.
    wind.registerSpineEventHandler([](const Skeleton::EventInfo&) { gSound.playFullPathEffect("newbie/wind"); },
        SP::Event::Custom);
    wind.onComplete([&wind] { wind.remove(); });
}

Node& firstMainScene::popUp(std::string_view picture, std::string_view sound, Vec2 place)
{
    gSound.playFullPathEffect(sound);
    ImageView& image = add(make<ImageView>(picture), 3);
    image.setPosition(place);
    // Grows from nothing; backOut overshoots the full size a little before it settles.
    image.setScale(0);
    image.run(scaleTo(openingSeconds, 1).ease(backOut));
    return image;
}

// --- notices for other players ---

void firstMainScene::showUI()
{
    constexpr double besideEdge = 10, middle = canvasSize.height / 2;
    // Opened without a place, because the place depends on the width of the picture, known only
    // now. A width of 400 gives x = 10 + 200 = 210. The right notice reuses this width, so both
    // pictures must be equally wide to get equal margins.
    leftNotice_ = &popUp("newbie/1.png", "newbie/open", {});
    leftNotice_->setPosition(besideEdge + leftNotice_->width() / 2, middle);
    after(3, [this] {
        rightNotice_ = &popUp("newbie/2.png", "newbie/open",
            {canvasSize.width - besideEdge - leftNotice_->width() / 2, middle});
    });
    after(5.5, [this] { closeUI(); });
}

void firstMainScene::closeUI()
{
    constexpr double pauseSeconds = 0.3;
    const auto close = [](Node& notice) {
        gSound.playFullPathEffect("newbie/close");
        notice.run(scaleTo(openingSeconds, 0));
    };
    // Needs both notices. showUI() ensures this by calling closeUI() 2.5 seconds after the right
    // one has opened.
    close(*rightNotice_);
    after(pauseSeconds, [this, close] { close(*leftNotice_); });
    // The left notice starts to shrink at 0.3 seconds and needs 0.2, so at 0.6 both are closed and
    // can be removed.
    after(2 * pauseSeconds, [this] {
        leftNotice_->remove();
        rightNotice_->remove();
        role_->spine->setAnimation(0, "tanqi");
        role_->spine->registerSpineEventHandler([this](const Skeleton::EventInfo& event) {
            // The handler stays registered while "daiji1" loops afterwards. Without this test,
            // each finished loop would open another invitation.
            if (event.animation == "tanqi")
                continueAfterSigh();
        }, SP::Event::Complete);
        role_->visuals->speak("守过十年灯……我今天才到。", 1, 4);
    });
}

void firstMainScene::continueAfterSigh()
{
    role_->spine->setAnimation(0, "daiji1", true);
    after(0.1, [this] { showinviteUI(); });
}

// --- the invitation for the player ---

void firstMainScene::showinviteUI()
{
    invitation_ = &popUp("newbie/invite3.png", "newbie/team", invitationPlace);
    // The order matters: "invite1" is added last and covers "invite2", and accept() hides the last
    // child to reveal the one below.
    for (const char* picture : {"newbie/invite2.png", "newbie/invite1.png"})
        invitation_->add(make<ImageView>(picture)).setPosition(yesButtonOffset);
    after(0.7, [this] { role_->spine->setAnimation(0, "taitou", true); });
    // The timer and the tap on the panel both lead to accept(), where the second one to arrive is
    // ignored.
    after(openingSeconds + 3, [this] { accept(); });
    add(make<Panel>(canvasSize), 1).onTap([this] { accept(); });
}

void firstMainScene::accept()
{
    constexpr double reachSeconds = 0.2;
    if (std::exchange(accepted_, true))
        return;
    ImageView& hand = add(make<ImageView>("newbie/hand.png"), 5);
    // The upper left corner of the hand is the point that moves, so this corner lands on the
    // button.
    hand.setAnchor(0, 1);
    hand.setPosition(role_->position());
    // The position is the centre of the picture, while the button is measured from its lower left
    // corner. With a width of 300, the hand goes to x = 880 - 150 + 94.33 = 824.33.
    const Vec2 lowerLeftCorner = invitation_->position() - Vec2{invitation_->width() / 2, invitation_->height() / 2};
    hand.run(moveTo(reachSeconds, lowerLeftCorner + yesButtonOffset).ease(sineOut));
    // The hand arrives after 0.2 seconds and rests for another 0.2 before the button changes. The
    // battle follows one second later.
    after(2 * reachSeconds, [this] {
        gSound.playFullPathEffect("newbie/accept");
        invitation_->children().back()->setVisible(false);
    });
    after(2 * reachSeconds + 1, [this] { loadOver(); });
}

void firstMainScene::loadOver()
{
    // A skip and the timer of accept() can both get here; a second battle must not start.
    if (!std::exchange(over_, true))
        entrance.createBattle();
}
