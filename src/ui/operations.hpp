#pragma once

// What a gesture or key asks of a screen: fingers and direction, in the lower half (part I) or the upper (part II).
enum GestureOperation {
    FingerLeft, FingerRight, FingerUp, FingerDown,
    TwoFingersLeft, TwoFingersRight, TwoFingersUp, TwoFingersDown,
    ThreeFingersLeft, ThreeFingersRight, ThreeFingersUp, ThreeFingersDown,
    FingerLeftII, FingerRightII, FingerUpII, FingerDownII,
    TwoFingersLeftII, TwoFingersRightII, TwoFingersUpII, TwoFingersDownII,
    ThreeFingersLeftII, ThreeFingersRightII, ThreeFingersUpII, ThreeFingersDownII
};
constexpr bool isPartII(GestureOperation operation) { return operation >= FingerLeftII; }
constexpr GestureOperation inPartI(GestureOperation operation) { return GestureOperation(operation % FingerLeftII); }
