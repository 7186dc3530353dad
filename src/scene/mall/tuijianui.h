// Card packs: green ones for gold or a ticket, violet ones for diamonds, singly or ten at once, and this week's hero.
#pragma once

#include "scene/mall/mallscene.h"

class tuijianUI : public mallPage {
public:
    explicit tuijianUI(Node* mall);
    void show() override;
    void receive(const Value& packet) override;

    void updateInfo(); // what is free, and until when not
    bool checkBuyEnable(int offer) const; // tells the player what is missing
    enum Offer { Green = 1, Violet, Weekly, Ticket, TenViolet };
    static bool isFree(int offer);

private:
    enum Face { Single, Multiple };
    Node& banner(int number) const { return part(format("ban%d", number)); }
    Node& face(int banner, Face which) const;
    void showPrices();
    void showFree(int number, double from);
    void showPromise();
    void showTickets();
    void change(int banner, Face to);
    void click(int offer);
    void buyResult(const Value& reply);
};
