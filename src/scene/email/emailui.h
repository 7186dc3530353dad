// The mailbox: unread letters, the important ones first, and beside them the one that is being read.
#pragma once

#include "scene/base/baseui.h"

#include "engine/scroll.h"

class emailUI;

enum class MailKind { Default = 1, Arean, WorldBoss, GongHui }; // as its icons are numbered
MailKind getTypeByTitle(std::string_view title);
std::string mailDate(const Value& mail, std::string_view format); // of day, month and year; some tell none

// A letter in the list.
class emailItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "emailItem", *_bindRes = "ui_email/row";

    explicit emailItem(Value letter) : mail(std::move(letter)) {}
    void onAttach() override;
    void select(bool selected) { getChildByName("Image_select").setVisible(selected); }
    void vanish(std::function<void()> gone);
    bool vanishing() const { return vanishing_; }

    const Value mail;

private:
    bool vanishing_ = false;
};

// What a letter says and holds. It slides out from under the list.
class emailInfoUI : public baseCustomWidget {
public:
    explicit emailInfoUI(emailUI& mailbox) : preUI(mailbox) {}
    void onAttach() override;

    void show(const Value& mail);
    void hide();
    bool visible() const { return shown_; }
    const Value& mail() const { return mailData; }

private:
    void initInfo();
    void readMail();
    void pickFujian();
    void getFujian();

    emailUI& preUI;
    Value mailData, fujianData; // the letter, and its gifts as a list
    bool shown_ = false;
};

class emailUI : public baseUI {
public:
    explicit emailUI(Node* scene);

    void update(double dt) override;
    void close() override;
    void open(emailItem& item);
    void slideBack();
    void done(const Value& mail); // its row goes when there is nothing left in it

    bool FuJianState = false; // a gift is being taken: one at a time

private:
    void initList();
    Node* rowOf(const Value& mail) const;
    void showEmpty();
    void openNextGift(); // whoever has taken one takes them all
    Node& panel_;
    ListView& list_;
    emailInfoUI& reader_;
};
