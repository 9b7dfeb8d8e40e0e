/*
 * Runs all comparisons over one pair of pages and joins their counters into one text. The pages
 * are aligned first, because words, attributes and zones work from the resulting links, whereas
 * cells and cuts build spans from the regions. Pages are kept by pointer for later drawing.
 */
#include "tools/cgtest/diff_session.h"

#include <ctime>

#include "tools/cgtest/links/page_alignment.h"
#include "tools/cgtest/page_text.h"

namespace tevk {

void DIFF_SESSION::run_timed_diff(TEST_PAGE& reference, TEST_PAGE& result) {
  // Taken before the alignment, so the start handed to the words precedes the work on cells, cuts
  // and attributes too.
  const std::clock_t start = std::clock();
  pages_.reference = &reference;
  pages_.result = &result;
  align_pages(pages_);
  if (has_cells()) {
    cells_.diff_cells(reference, result);
    chops_.diff_chops(reference, result);
  }
  attributes_.compare(pages_);
  words_.compare_timed(pages_, start);
  zones_.compare(pages_);
}

std::string DIFF_SESSION::values_text() const {
  // The order must be that of names_text, or values would stand under the wrong names.
  std::string text = words_.values_text() + attributes_.values_text() + zones_.values_text();
  if (has_cells()) text += cells_.values_text() + chops_.values_text();
  return text;
}

std::string DIFF_SESSION::names_text(bool with_cells) {
  std::string text = DIFF_STR().names_text() + DIFF_ATTR().names_text() + DIFF_ZONE().names_text();
  if (with_cells) text += DIFF_GRP().names_text() + DIFF_CHOP().names_text();
  return text;
}

ERR_COUNT& DIFF_SESSION::comparison(DiffMode mode) {
  switch (mode) {
    case DiffMode::reading_order:
      return zones_;
    case DiffMode::attributes:
      return attributes_;
    case DiffMode::cells:
      return cells_;
    case DiffMode::chops:
      return chops_;
    case DiffMode::words:
      break;
  }
  return words_;
}

void DIFF_SESSION::draw(DiffMode mode, MANWIN& result, MANWIN* reference) {
  if (!pages_.reference || !pages_.result) return;
  if (pages_.result->laid_out) {
    result.clear();
    draw_page_text(*pages_.result, pages_.result_spans, result);
  }
  if (reference) {
    reference->clear();
    draw_page_text(*pages_.reference, pages_.reference_spans, *reference);
  }
  // The marks come last, since clearing and writing the text would cover them.
  comparison(mode).draw(result, reference);
}

bool DIFF_SESSION::has_cells() const {
  // Testing the reference is enough, because both pointers are set together.
  return pages_.reference && !pages_.reference->regions.empty() && !pages_.result->regions.empty();
}

}  // namespace tevk
