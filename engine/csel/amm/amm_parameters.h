#pragma once
// Limits that several parts of the adaptive matcher share.

namespace tevk {

constexpr int kAmmMostRows = 64;  // taller characters are neither learnt nor read

// Distances are what differs, in costs for each pixel of the character.
constexpr float kAmmScale = 0.25F;         // a third of this counts as one in a choice
constexpr float kAmmFarthest = 1.25F;      // of a match
constexpr float kAmmMargin = 0.3F;         // how much farther than the best match others may be
constexpr float kAmmMostTolerant = 10.0F;  // samples beyond these don't make a prototype more tolerant

}  // namespace tevk
