#pragma once
// How many pixels of a scan make a letter, and an inch, whatever its file says.
#include <functional>
#include <optional>
#include <span>

#include "host/image/image.h"
#include "host/image/shapes/ink_parts.h"

namespace tevk {

/// So many letters surely tell the height of a page's print. On a short note there are fewer.
constexpr int kManyLetters = 40, kFewLetters = 12;

/// The middle height of the parts that have one of about the same height beside them on the same line, in pixels;
/// nothing where there are fewer.
std::optional<int> letter_height(const CImage& ink, int fewest = kManyLetters);
std::optional<int> letter_height(std::span<const InkPart> parts, int fewest = kManyLetters);

/// Leaves a scan the resolution that its file claims as long as the size of the page or of its print agrees with it,
/// and sets the one that they tell otherwise. The height of letters is asked for only when the size of the page doesn't
/// tell.
void set_believable_resolution(CImage& scan, const std::function<std::optional<int>()>& letter_height);

}  // namespace tevk
