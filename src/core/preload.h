// Prepares pictures, sounds and skeletons in the background, so that screens don't have to wait for them.
#pragma once

#include <initializer_list>

// While an object of this class exists, a background thread generates all pictures, sounds and skeletons that layouts
// and tables refer to, but for which no file exists. They are saved in the cache, so the thread has nothing left to do
// when the game is started the next time.
class BackgroundGenerator {
public:
    BackgroundGenerator();
    ~BackgroundGenerator();
    BackgroundGenerator(const BackgroundGenerator&) = delete;
    BackgroundGenerator& operator=(const BackgroundGenerator&) = delete;
};

// Loads the pictures of these layouts into memory, because their screens will open soon. They stay there until the next
// call.
void preloadPictures(std::initializer_list<const char*> layouts);
