#pragma once
// Lines of a page whose file tells its letters.
#include <span>
#include <vector>

#include "host/page/drawn_words.h"
#include "host/page/letter.h"

namespace tevk {

/// Words from left to right; the first that was put there tells the height.
struct DrawnLine {
  std::vector<DrawnWord> words;
  int turns, top, bottom;

  explicit DrawnLine(const DrawnWord& word) : words{word}, turns(word.turns), top(word.top), bottom(word.bottom) {}

  /// Words of a line may push into each other, but don't lie on each other.
  bool has_room(const DrawnWord& word) const;
  int baseline() const;
};

/// Words whose heights overlap stand on one line. The largest come first, so that raised and lowered signs stay in
/// theirs.
std::vector<DrawnLine> lines_of(std::vector<DrawnWord> words);

/// Writes lines behind the letters that are there, with their spaces and ends.
class LineWriter {
 public:
  /// `told` has the colours of the letters that were drawn.
  LineWriter(const CLetterCont& told, CLetterCont& letters) : told_(told), letters_(letters) {}

  void write(const DrawnLine& line, int zone);

 private:
  void end_word();
  void write(const DrawnWord& word, int zone);

  const CLetterCont& told_;
  CLetterCont& letters_;
};

}  // namespace tevk
