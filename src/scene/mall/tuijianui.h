// The page of the mall that sells card packs: green ones for gold, blue ones for a ticket, violet ones for diamonds
// (one or ten at once), and the pack of the week with its hero.
#pragma once

#include "scene/mall/mallscene.h"

class tuijianUI : public mallPage {
public:
    explicit tuijianUI(Node* mall);
    void receive(const Value& packet) override;

    void updateInfo(); // shows everything except the prices: which packs are free, tickets, and the hero of the week
    bool checkBuyEnable(int offer) const; // returns whether the player can pay; if not, tells them what is missing
    enum Offer { Green = 1, Violet, Weekly, Ticket, TenViolet }; // ids in the table `recommend`
    static bool isFree(int offer);

private:
    // A banner has two faces (pictures with an offer), and shows one of them. The first face sells a single pack. The
    // second sells ten violet packs or, on the green banner, a blue pack for a ticket.
    enum Face { Single, Multiple };
    Node& banner(int number) const { return part(format("ban%d", number)); }
    Node& face(int banner, Face side) const;
    void arrangeBanners();
    void showPrices();
    void showFree(int number, double freeFrom);
    void showDrawsUntilHero();
    void showTickets();
    void turnBanner(int banner, Face face);
    void click(int offer);
    void buyResult(const Value& reply);
};
