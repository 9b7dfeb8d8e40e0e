#pragma once
// Limits that several stages of the decomposition go by.
namespace tevk {

constexpr double kSmallOutline = 16.0;  // pixels: a smaller one may be a dot of dot-matrix print
constexpr int kLargeOutlineSteps = 11;  // an outline with fewer steps is a speck
constexpr int kMinWindow = 20;          // pixels: neighbours of smaller groups are looked for as if they had this size
constexpr int kMinChildHeight = 5;      // pixels: what is lower inside an outline is a speck
constexpr double kLineMargin = 0.05;    // inches between a text line and what may belong to it
constexpr int kDeepestRegions = 1000;   // regions nested deeper aren't looked at: each level takes stack

}  // namespace tevk
