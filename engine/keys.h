// The keys that the game can react to.
#pragma once

namespace engine {

enum class Key {
    None = 0,
    Back = 6, // a phone's back button, and Escape on a phone's keyboard
    Escape = 7,
    Enter = 35,
    Up, Down, Left, Right,
    Home, End, PageUp, PageDown, Insert, Delete, Backspace, Tab, Space,
    Shift, Control, LeftAlt, RightAlt,
    Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    SelectAll, // Ctrl+A while a text field is open
};

} // namespace engine
