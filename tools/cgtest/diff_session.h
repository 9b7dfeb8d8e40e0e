#pragma once
// One comparison of two pages from every side.
#include <string>

#include "tools/cgtest/diff_attr.h"
#include "tools/cgtest/diff_chop.h"
#include "tools/cgtest/diff_grp.h"
#include "tools/cgtest/diff_zone.h"
#include "tools/cgtest/words/diff_str.h"

namespace tevk {

enum class DiffMode { reading_order = 2, words, attributes, cells, chops };

class DIFF_SESSION {
 public:
  /// Aligns the pages, which must stay, and counts what differs.
  void run_timed_diff(TEST_PAGE& reference, TEST_PAGE& result);

  /// Counters of all comparisons, a tab before each. Those of cells and cuts are there when both pages have regions.
  std::string values_text() const;
  static std::string names_text(bool with_cells);

  ERR_COUNT& comparison(DiffMode mode);
  /// Writes the texts of pages that have no image, and marks what is wrong. There may be no window for the reference.
  void draw(DiffMode mode, MANWIN& result, MANWIN* reference);

  DIFF_STR& words() { return words_; }
  /// The words of both pages, linked.
  PAGE_PAIR& pages() { return pages_; }

 private:
  bool has_cells() const;

  PAGE_PAIR pages_;
  DIFF_ZONE zones_;
  DIFF_STR words_;
  DIFF_ATTR attributes_;
  DIFF_GRP cells_;
  DIFF_CHOP chops_;
};

}  // namespace tevk
