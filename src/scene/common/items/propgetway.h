// The list of places where an item can be got. A tap on an entry leads to that place.
//
//   propGetWay& sources = binding<propGetWay>(layoutNode);   // the node includes ui_common/n_propgetway
//   sources.addBackCallBack([this] { hideSources(); });
//   sources.showEffect(itemId);
#pragma once

#include "scene/base/baseui.h"


namespace engine { class ListView; }

class propGetWay : public baseCustomWidget {
public:
    static constexpr const char *_name = "propGetWay", *_bindRes = "ui_common/n_propgetway";

    void onAttach() override;
    void showEffect(const Value& itemId, std::size_t maxSources = 5);
    void addBackCallBack(std::function<void()> back);

    static std::vector<Value> sourcesOf(const Value& itemId); // rows of the table `path`

private:
    void addSource(const Value& source);
    void showStage(Node& entry, const Value& source);
    void showHint(Node& entry, const Value& source);
    void showItem(const Value& itemId);
    Node& bg() const { return getChildByName("bg_img"); }
    engine::ListView& list() const;
};
