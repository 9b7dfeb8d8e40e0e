/*
 * Sorts the parts of a page's ink by their size against the letter height, then weighs whole
 * letters and their holes against pieces, touching groups and specks. One sorting serves the
 * rating and the quick tests alike, so a changed threshold shifts them all.
 */
#include "host/image/ink/soundness.h"

#include <algorithm>

#include "host/image/shapes/ink_parts.h"
#include "host/image/shapes/print_resolution.h"

namespace tevk {
namespace {

constexpr int kUsualLetter = 24;  // pixels, where there is too little print to tell
/// Of the letters.
constexpr double kManyJoined = 0.08;

struct PartCounts {
  int whole = 0, pieces = 0, joined = 0, specks = 0;
  int stems = 0;  // whole ones that are narrow

  PartCounts(std::span<const InkPart> parts, int letter) {
    for (const InkPart& part : parts) {
      const int height = part.box.height(), width = part.box.width();
      if (10 * height > 17 * letter) continue;
      const bool is_joined = 10 * width > 16 * height && width < 12 * height;
      // For letters of 20 pixels, heights up to 6 are specks, 7 to 15 pieces, and 16 to 34 whole
      // or joined.
      ++(10 * height <= 3 * letter ? specks : 10 * height < 8 * letter ? pieces : is_joined ? joined : whole);
      stems += 10 * height >= 8 * letter && 2 * width < height;
    }
  }

  // Without whole letters a single joined group is enough.
  bool run_together() const { return joined > kManyJoined * whole; }
};

/// Those of whole letters, less those that are hardly left.
int count_holes(std::span<const InkPart> paper, int letter) {
  int holes = 0;
  for (const InkPart& hole : paper) {
    const int height = hole.box.height(), width = hole.box.width();
    if (10 * height > 11 * letter || 10 * width > 11 * letter) continue;
    // A hole too small counts against the ink, so the sum can fall below 0.
    holes += 8 * height >= letter && 10 * width >= letter && hole.pixels >= 4 ? 1 : -1;
  }
  return holes;
}

int measured_letter(std::span<const InkPart> parts) { return letter_height(parts).value_or(kUsualLetter); }

}  // namespace

Soundness soundness(const CImage& ink, int usual_letter) {
  const auto [parts, paper] = find_all_parts(ink);
  int letter = measured_letter(parts);
  // Measured 5 against a usual 24 gives 24, but 12 stays; a usual height of 0 changes nothing.
  if (2 * letter < usual_letter) letter = usual_letter;
  const PartCounts counts(parts, letter);
  const auto& [whole, pieces, joined, specks, stems] = counts;
  const int rating = whole + count_holes(paper, letter) - 2 * pieces - 3 * joined - specks / 2;
  // Two pieces pass for one letter, a joined group for two. Ten whole letters, 8 holes, 2 pieces,
  // 1 group and 3 specks rate 10 over 13 letters, about 0.77.
  const int letters = whole + pieces / 2 + 2 * joined;
  return {whole, joined, rating, static_cast<double>(rating) / std::max(letters, 1), counts.run_together(), stems};
}

int whole_letters(std::span<const InkPart> parts) { return PartCounts(parts, measured_letter(parts)).whole; }
bool run_together(std::span<const InkPart> parts, int letter) { return PartCounts(parts, letter).run_together(); }

bool is_speckled(std::span<const InkPart> parts, int letter) {
  const PartCounts counts(parts, letter);
  return counts.specks > counts.whole;
}

}  // namespace tevk
