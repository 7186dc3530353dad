// Brings the package and the content up to date, and then starts the game. Packages are for Android
// alone; the phone's own installer takes them.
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
    void takeState();
    bool isNewPackage() const; // what the update service offers just now
    void packageChecked();
    void toInstallApk();
    void notInstallApk();
    void progress();
    void describe(std::string_view text);
    void setBar(double percent, std::string_view numbers);
    downLoadPromptUI& ask(std::string_view text); // with one button
    void retryAfter(std::string_view text);
    void toNextStep();

    coreBaseScene& scene_;
    std::unique_ptr<native::Updates> updates_;
    std::string text_;
    double percent_ = 0, dots_ = 0;
    bool package_ = false, watching_ = false, left_ = false;
};

class downLoadScene : public coreBaseScene {
public:
    downLoadScene();

private:
    downLoadUI* panel_ = nullptr;
};
