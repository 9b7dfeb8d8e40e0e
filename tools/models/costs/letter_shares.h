#pragma once
// Which cells are counted, so that frequent letters don't make up for the rare ones.
#include <map>
#include <string>

#include "tools/models/costs/page_truth.h"

namespace tevk {

/// How frequent a letter is, half of that the search for words knows: trigrams have half a say there. So a letter that
/// is four times as frequent as another counts only twice as much.
class LetterShares {
 public:
  explicit LetterShares(const PageTruth& truth);

  /// Whether to count the next cell with this letter; null for cells that hold no letter, or several.
  bool takes(const PlacedLetter* letter);

 private:
  struct Share {
    double rate = 0;  // of the cells that count
    double due = 0;   // cells that still should have counted
  };
  std::map<std::u16string_view, Share> shares_;
  Share others_;
};

}  // namespace tevk
