// These boxes are not in use: no code opens them. They show sample data, not the data of a real war.
#pragma once

#include "scene/unionwar/history.h"

class union_battle_cur_zhankuang : public baseUI { // the tournament bracket of the current guild war
public:
    explicit union_battle_cur_zhankuang(Node* scene);
};

class union_battle_pre_zhankuang_info : public baseUI { // the tournament bracket of the last guild war
public:
    explicit union_battle_pre_zhankuang_info(Node* scene);
};

class now_mvp : public union_battle_mvp { // the best members of a guild in the current guild war
public:
    explicit now_mvp(Node* scene);
};
