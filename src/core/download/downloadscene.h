// The screen that updates the game and then starts it. On Android, it first looks for a new version of the app (a
// package, which the phone's installer installs). Then it updates the content: tables, layouts, pictures and sounds.
#pragma once

#include "core/corebasescene.h"

#include "native/updates.h"

class downLoadPromptUI;

class downLoadUI : public core_baseUI {
public:
    downLoadUI(const Ref<Widget>& root, coreBaseScene& scene);
    void show();
    void update(double dt) override;

private:
    void downloadCheck();
    void check(bool package);
    void handleUpdateState();
    bool isNewPackage() const; // returns whether the update service offers a newer version of the app
    void continueAfterPackage();
    void toInstallApk();
    void notInstallApk();
    void progress();
    void describe(std::string_view text);
    void setBar(double percent, std::string_view numbers);
    downLoadPromptUI& ask(std::string_view text); // shows a message box with one button
    void offerRetry(std::string_view text);
    void toNextStep();

    coreBaseScene& scene_;
    std::unique_ptr<native::Updates> updates_;
    std::string text_;
    double percent_ = 0, dotsSeconds_ = 0;
    bool package_ = false, watching_ = false, isLeaving_ = false;
};

class downLoadScene : public coreBaseScene {
public:
    downLoadScene();

private:
    downLoadUI* panel_ = nullptr;
};
