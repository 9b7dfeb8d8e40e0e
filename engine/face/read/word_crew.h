#pragma once
#include <functional>
#include <span>

#include "host/base/crew.h"

namespace tevk {

class PageRecords;
class POLY_REGN;
class WORD_ARC;

/// A word whose turn it is.
struct WordTurn {
  WORD_ARC* word;
  POLY_REGN* region;
};

/// Works on the words of a page on all processors that nobody uses. What comes of it is the same with any number.
class WordCrew {
 public:
  WordCrew();

  /// Words stand in the order of the text. Neighbours never have their turns at the same time: a turn may look at the
  /// word before its own and at the one behind, and change nothing but its own.
  void run(std::span<const WordTurn> words, const std::function<void(int index)>& turn);

 private:
  PageRecords& records_;  // of the page
  Crew crew_;
};

}  // namespace tevk
