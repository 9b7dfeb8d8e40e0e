#pragma once
// Limits that several stages of the decomposition go by.
namespace tevk {

constexpr double kSmallOutline = 16.0;  // pixels: a smaller one may be a dot of dot-matrix print
constexpr int kLargeOutlineSteps = 11;  // an outline with fewer steps is a speck
constexpr int kMinWindow = 20;          // pixels: neighbours of smaller groups are looked for as if they had this size
constexpr double kLineMargin = 0.05;    // inches between a text line and what may belong to it

}  // namespace tevk
