#pragma once
// The lines of a region while groups are put into them.
#include <vector>

#include "engine/model/regions/text_line.h"

namespace tevk {

/// Knows how far down the lines reach, so that the line of a group is found without a look at all lines above it.
class LineColumn {
 public:
  explicit LineColumn(DLIST<TEXT_LINE>& lines);

  /// The first line that reaches below a row; null for none.
  TEXT_LINE* first_below(double y) const;
  TEXT_LINE* next_of(const TEXT_LINE* line) const { return lines_.next_of(line); }
  TEXT_LINE* previous_of(const TEXT_LINE* line) const { return lines_.previous_of(line); }

  /// In front of another line, or at the end.
  void insert(TEXT_LINE* line, TEXT_LINE* next);
  void free(TEXT_LINE* line);
  /// Has to be told whenever the bottom of a line moves down.
  void line_has_grown(const TEXT_LINE& line, double bottom_before);

 private:
  struct Place {
    TEXT_LINE* line;
    double lowest;  // no line up to this one reaches farther down
  };
  using Places = std::vector<Place>;

  Places::iterator place_of(const TEXT_LINE& line, double bottom);
  void lower(Places::iterator place, double bottom);

  DLIST<TEXT_LINE>& lines_;
  Places places_;
};

}  // namespace tevk
