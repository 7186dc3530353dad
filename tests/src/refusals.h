// Lets the server refuse requests, and checks that the player can then send them again by tapping the same buttons.
#pragma once

#include "tests/src/gametest.h"

// Lives as long as the test, because the handlers that it replaces keep a pointer to it.
class Refusals {
public:
    // `pause` lets a second of the game's time pass. `returnToCity` shows the city again, from which all taps begin.
    Refusals(std::function<void()> pause, std::function<void()> returnToCity)
        : pause_(std::move(pause)), returnToCity_(std::move(returnToCity))
    {
    }

    // Refuses the next request with each of these commands, such as "KAOGU_ENTER" or "KAOGU_ENTER:id=3". Forgets all
    // earlier taps.
    void refuseOnce(const std::vector<std::string>& commands)
    {
        waiting_.clear();
        taps_.clear();
        for (const std::string& name : commands)
            for (int command = firstCommand + 1; command < CLI_GM_CHANGEITEM; ++command)
                if (commandName(command) == "CLI_" + name.substr(0, name.find(':'))
                    && std::ranges::count(notRepeated, command) == 0) {
                    waiting_.insert(command);
                    replaceHandler(static_cast<Command>(command));
                }
    }

    // Calls `tap` with the button. If the server refuses a request after that, checks that another tap on the button
    // sends it again. If this is not enough, repeats earlier taps, too, for example to select an item. Starts from the
    // city only if the button has disappeared. Otherwise, a newly opened page would hide that the old page no longer
    // reacts to taps. Returns false if the first tap is not possible.
    bool tapUntilAccepted(const std::string& button, const std::function<bool(const std::string&)>& tap)
    {
        taps_.push_back(button);
        refused_.clear();
        refuses_ = button.find('=') == button.npos; // players can't repeat a battle whose report was refused
        const bool isPossible = tap(button);
        refuses_ = false;
        if (refused_.empty())
            return isPossible;

        pause_();
        const bool isStillThere = tap(button);
        // If only a box has closed, this may have been a button with the same text behind it, which opens the box again.
        for (int taps = 0; taps < 2 && isStillThere && !refused_.empty(); ++taps)
            tap(button);
        const auto tapFrom = [&](std::size_t first) {
            while (!refused_.empty() && first < taps_.size() && tap(taps_[first]))
                ++first;
        };
        for (std::size_t first = taps_.size() - 1; !refused_.empty() && first-- > 0;)
            tapFrom(first);
        if (!refused_.empty() && !isStillThere) {
            returnToCity_();
            tapFrom(0);
        }
        for (const int command : refused_)
            ADD_FAILURE() << "the server has refused " << commandName(command)
                          << " once, and the player can't send it again with " << button;
        return isPossible;
    }

private:
    // Commands that are never refused here, because the client intentionally does not repeat them. After a refusal, it
    // removes the letter or the red packet. The button for the first payment's gift stays disabled until its box is
    // opened again. For best sellers, and for items that the player sells, the chosen number returns to 1.
    static constexpr Command notRepeated[] = {
        CLI_DELETE_MAIL, CLI_HONG_BAO_QIANG, CLI_GET_FIRST_CHARGE_REWARD, CLI_REXIAO_BUY, CLI_SALE_PROPS};

    void replaceHandler(Command command)
    {
        if (!replaced_.insert(command).second)
            return;
        const server::CommandHandler original = *server::findHandler(command);
        server::setHandler(command, [=, this](server::Player& player, const Value& request, const Value& reply) -> int {
            if (refuses_ && waiting_.erase(command) > 0) {
                refused_.insert(command);
                return server::REFUSED;
            }
            const int result = original(player, request, reply);
            if (result == server::DONE)
                refused_.erase(command);
            return result;
        });
    }

    std::set<int> replaced_; // commands whose handlers have been replaced
    std::set<int> waiting_; // commands whose next request will be refused
    std::set<int> refused_; // commands that were refused after the last tap, and have not been accepted since
    std::vector<std::string> taps_;
    bool refuses_ = false;
    std::function<void()> pause_, returnToCity_;
};
