// The mailbox: a list of unread letters with the important ones first, and beside it the letter that is being read.
#pragma once

#include "scene/base/baseui.h"

#include "engine/scroll.h"

class emailUI;

enum class MailKind { Default = 1, Arean, WorldBoss, GongHui }; // the values are also the numbers of the icons
MailKind getTypeByTitle(std::string_view title);
// Returns the day on which a letter was received, or "" for letters that show no date. `format` is the format for the
// year, the month and the day.
std::string mailDate(const Value& mail, std::string_view format);

// A row of the mailbox's list, with one letter.
class emailItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "emailItem", *_bindRes = "ui_email/row";

    explicit emailItem(Value letter) : mail(std::move(letter)) {}
    void onAttach() override;
    void select(bool selected) { getChildByName("Image_select").setVisible(selected); }
    void vanish(std::function<void()> removed); // plays an effect and shrinks the row, then calls `removed`
    bool vanishing() const { return vanishing_; }

    const Value mail;

private:
    bool vanishing_ = false;
};

// The panel with a letter's text and gifts. It slides out from under the mailbox's list.
class emailInfoUI : public baseCustomWidget {
public:
    explicit emailInfoUI(emailUI& mailbox) : preUI(mailbox) {}
    void onAttach() override;

    void show(const Value& mail);
    void hide();
    bool visible() const { return shown_; }
    // Returns whether the bag has room for the letter's gifts. No code calls this, because the server accepts any number
    // of items.
    bool testIsCanGetAttach() const;

private:
    void initInfo();
    void readMail();
    void pickFujian();
    void getFujian();

    emailUI& preUI;
    Value mailData, fujianData; // the letter that is shown, and the list of its gifts
    bool shown_ = false;
};

class emailUI : public baseUI {
public:
    explicit emailUI(Node* scene);

    void update(double dt) override;
    void close() override;
    void open(emailItem& item);
    void slideBack();
    void removeFinished(const Value& mail); // removes the letter's row, unless the letter still has gifts

    bool FuJianState = false; // whether the gifts of a letter are being taken; no other letter can be opened meanwhile

private:
    void initList();
    Node* rowOf(const Value& mail) const;
    bool isFinished(const Value& mail) const; // returns whether the letter was read and its gifts, if any, were taken
    void showEmpty();
    Node& panel_;
    ListView& list_;
    emailInfoUI& reader_;
};
