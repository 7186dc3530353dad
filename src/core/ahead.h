// Makes ready in the background what will be wanted soon, so that no screen waits for its pictures.
#pragma once

#include <initializer_list>

// While it lives, everything that layouts, tables and fights name and that has no file is made for the
// cache. From the second start on there is nothing left to do.
class MakingAhead {
public:
    MakingAhead();
    ~MakingAhead();
    MakingAhead(const MakingAhead&) = delete;
    MakingAhead& operator=(const MakingAhead&) = delete;
};

// Reads the pictures of the screens that come next into memory; they are held until the next call.
void fetchAhead(std::initializer_list<const char*> layouts);
