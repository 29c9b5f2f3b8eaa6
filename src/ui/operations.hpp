#pragma once

// What a screen is asked to do: to press what is focused, to go back, or what a stroke or key means, with so many fingers, in
// the lower half of the screen (part I) or the upper (part II). On most screens, up presses and down goes back.
enum GestureOperation {
    Press, Back,
    FingerLeft, FingerRight, FingerUp, FingerDown,
    TwoFingersLeft, TwoFingersRight, TwoFingersUp, TwoFingersDown,
    ThreeFingersLeft, ThreeFingersRight, ThreeFingersUp, ThreeFingersDown,
    FingerLeftII, FingerRightII, FingerUpII, FingerDownII,
    TwoFingersLeftII, TwoFingersRightII, TwoFingersUpII, TwoFingersDownII,
    ThreeFingersLeftII, ThreeFingersRightII, ThreeFingersUpII, ThreeFingersDownII
};
constexpr bool isPartII(GestureOperation operation) { return operation >= FingerLeftII; }
constexpr GestureOperation inPartI(GestureOperation operation) {
    return isPartII(operation) ? GestureOperation(operation - FingerLeftII + FingerLeft) : operation;
}
