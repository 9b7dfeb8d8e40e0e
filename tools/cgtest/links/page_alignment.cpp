/*
 * Aligns two pages in passes: each links similar lines among the text still unmatched, keeps a
 * chain of them and marks their characters, so that the next pass sees only the rest. Once a pass
 * finds nothing, the matches are widened to whole lines and used to link words.
 */
#include "tools/cgtest/links/page_alignment.h"

#include <algorithm>
#include <span>
#include <vector>

#include "tools/cgtest/links/line_chain.h"
#include "tools/cgtest/links/line_matches.h"
#include "tools/cgtest/links/match_widening.h"
#include "tools/cgtest/links/word_links.h"

namespace tevk {
namespace {

void mark_matched(TEST_PAGE& page, CharRange range) {
  for (int i = range.start; i < range.end; ++i) page.chars[i].matched = true;
}

}  // namespace

void align_pages(PAGE_PAIR& pages) {
  for (TEST_PAGE* page : {pages.reference, pages.result})
    for (TEST_CHAR& character : page->chars) character.matched = false;
  // Taken before anything is marked, so it holds the text of the whole pages for the steps after
  // the loop.
  UNMATCHED_TEXT all = find_unmatched_text(pages);

  std::vector<DIFF_LINK> matches;
  for (MATCH_MODE mode;; mode.is_first_pass = false) {
    UNMATCHED_TEXT text = find_unmatched_text(pages);
    match_lines(text, mode);
    const std::vector<DIFF_LINK> found = chain_line_matches(text.lines);
    if (found.empty()) break;
    for (const DIFF_LINK& match : found) {
      mark_matched(*pages.reference, match.owner_range);
      mark_matched(*pages.result, match.other_range);
    }
    matches.insert(matches.end(), found.begin(), found.end());
  }
  widen_matches(all.lines, matches);
  pages = std::move(all.words);
  link_words(pages, matches);
}

}  // namespace tevk
