/*
 * Thins out the cells that are counted: the constructor derives a rate for each letter from its
 * frequency on the page, and takes() adds up these rates until a whole cell is due.
 */
#include "tools/models/costs/letter_shares.h"

#include <algorithm>
#include <cmath>

namespace tevk {
namespace {

/// All of the letters count that aren't more frequent in text.
constexpr double kRareShare = 0.002;

}  // namespace

LetterShares::LetterShares(const PageTruth& truth) {
  std::map<std::u16string_view, int> counts;
  for (const PlacedLetter& letter : truth.letters()) ++counts[letter.text];
  const auto all = static_cast<double>(truth.letters().size());
  for (const auto& [text, count] : counts) {
    // A letter with a share of 0.008 gets sqrt(0.002 / 0.008) = 0.5, so every second cell counts;
    // up to a share of 0.002 each one does.
    const double rate = std::min(1.0, std::sqrt(kRareShare * all / count));
    shares_[text].rate = rate;
    // Adds up to the mean rate of the page's letters, so that cells without a single letter are
    // thinned out as much as the average one.
    others_.rate += rate * count / all;
  }
}

bool LetterShares::takes(const PlacedLetter* letter) {
  Share& share = letter ? shares_.at(letter->text) : others_;
  share.due += share.rate;
  if (share.due < 1) return false;
  // The remainder stays: at a rate of 0.4 the third call takes a cell and leaves 0.2 for the next.
  --share.due;
  return true;
}

}  // namespace tevk
