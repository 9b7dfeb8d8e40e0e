#pragma once
#include <optional>
#include <vector>

#include "engine/lines/letters/line_touch.h"

namespace tevk {

class CPage;

/// The horizontal lines of a page by their height. A double line is in it twice.
class LineIndex {
 public:
  explicit LineIndex(const CPage& page);

  /// The number of the page's line that lies nearest above or below the middle of what it shares with the segment; none
  /// within 10 pixels.
  std::optional<int> find_nearest(const Segment& key) const;

 private:
  struct Entry : Segment {
    int line;
  };
  std::vector<Entry> entries_;
};

}  // namespace tevk
