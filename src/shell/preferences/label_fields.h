#pragma once
// What the dialogs for labels and for dates have alike: fields for the slots of the user's own labels
// (storage/file/preferences.h), and a button that brings the standard back.

constexpr int LabelFieldOf(int slot) { return 6700 + slot; }
inline constexpr int DefaultsButton = 6722;
inline constexpr int LabelLimit = 49;  // what a slot keeps: 50 characters with their end mark
