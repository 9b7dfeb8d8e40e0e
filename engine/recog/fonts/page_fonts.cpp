/*
 * Runs the whole assignment of fonts to a page: it builds initial fonts from the words, merges
 * those that are alike, settles which are bold, and numbers the survivors anew as the page's font
 * table. Only then are single words corrected, words without a font given one, and statistics
 * gathered by font. Until the renumbering, words refer to fonts by their position in the local
 * list; afterwards they use the table's numbers, so the steps can't be moved across that point.
 * One weight grid, built at the start, serves the initial fonts and both word passes.
 */
#include "engine/recog/fonts/page_fonts.h"

#include <vector>

#include "engine/model/fonts/font_statistics.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word_letters.h"
#include "engine/params/recog.h"
#include "engine/recog/fonts/font_gap_stats.h"
#include "engine/recog/fonts/font_log.h"
#include "engine/recog/fonts/font_merging.h"
#include "engine/recog/fonts/initial_fonts.h"
#include "engine/recog/fonts/odd_words.h"
#include "engine/recog/fonts/page_boldness.h"
#include "engine/recog/recog_context.h"
#include "engine/run/stage.h"
#include "host/base/host_settings.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD fontmgr_refine_fonts{1};

// Log actions for each font: of the first ones, and of those that the page gets.
INT_THRESHOLD fontmgr_debug_log{0};
INT_THRESHOLD fontmgr_debug_dump_fonts{0};

/// The fonts as long as they are merged.
struct FontList : DLIST<FONT_RECORD> {
  // Frees what is still in the list, also when assign_page_fonts returns early.
  ~FontList() { delete_font_list(*this); }
};

void merge_fonts(const FontList& fonts, bool use_outlines) {
  // Goes from the last font to the first, since fonts are merged only into earlier ones. Those
  // that already have another parent are skipped.
  for (FONT_RECORD* font = fonts.back(); font; font = fonts.previous_of(font)) {
    if (font->parent == font) merge_font_into_earlier(*font, use_outlines, fonts);
  }
  // Decided after all merges, when the votes of merged fonts have come together.
  for (FONT_RECORD* font : fonts) font_decide_bold(*font);
}

/// Drops the fonts that were merged, numbers the others anew and makes them the fonts of the page.
void remap_page_fonts(const ISLIST<POLY_REGN>& regions, FontList& fonts) {
  // Called for its effect on parent: the loops below take parent as the final root, so chains of
  // merges must be resolved first.
  for (FONT_RECORD* font : fonts) font_root(*font);
  // Indexed by old number; 0 stays 0 for words without a font. If the third of four fonts was
  // merged into the first, this becomes 0, 1, 2, 1, 3, and words of font 4 get font 3.
  std::vector<int> new_numbers{0};
  int count = 0;
  // Fonts are only merged into earlier ones, whose numbers are known by then.
  for (FONT_RECORD* font : fonts) {
    const bool is_root = font->parent == font;
    if (is_root) font->font_index = ++count;
    new_numbers.push_back(font->parent->font_index);
  }
  for (POLY_REGN* region : regions) {
    for (WORD_GRAPH_NODE* word : region->graph_nodes) word->font = static_cast<uint32_t>(new_numbers[word->font]);
  }
  for (FONT_RECORD* font = fonts.front(); font;) {
    // Fetched before the font may be deleted, as the list can't be followed from a removed one.
    FONT_RECORD* next = fonts.next_of(font);
    if (font->parent != font) {
      fonts.remove(font);
      delete font;
    }
    font = next;
  }
  fonttab_build(page_fonts(), fonts, recog_context().model.classes);
}

/// Calls `visit` for each word that has a font.
template <class Visit>
void for_words_with_font(const ISLIST<POLY_REGN>& regions, Visit visit) {
  for (POLY_REGN* region : regions) {
    for (WORD_GRAPH_NODE* node : region->graph_nodes) {
      const WORD_ARC* word = node->outgoing.front();
      if (node->font != 0 && word) visit(*word, *region);
    }
  }
}

// Passes the word's number in the page table, so it must run after the renumbering and the word
// passes.
void resolve_tall_letters_by_font(const ISLIST<POLY_REGN>& regions) {
  for_words_with_font(regions, [](const WORD_ARC& word, const POLY_REGN& region) {
    for_letters(word, region, [&word](const WordLetter& letter) {
      group_resolve_tall_letters(static_cast<int>(word.start->font), letter.group, letter.result,
                                 letter.result.choices);
    });
  });
}

void collect_class_widths(const ISLIST<POLY_REGN>& regions) {
  FONT_TABLE& table = page_fonts();
  for_words_with_font(regions, [&table](const WORD_ARC& word, const POLY_REGN& region) {
    FONT_RECORD* font = fonttab_get(table, static_cast<int>(word.start->font));
    if (font) font_add_class_widths(*font, word, table.classes, region);
  });
  // Closes the sums once, after the words of all regions have been added.
  fonttab_finish_class_stats(table);
}

}  // namespace

void assign_page_fonts(const ISLIST<POLY_REGN>& regions) {
  WEIGHT_GRID grid(regions);
  FontList fonts;
  build_initial_fonts(regions, grid, fonts);
  dump_font_list("initial fonts:\n", fonts);
  for (std::size_t i = 0; fontmgr_debug_log && i < fonts.size(); ++i) log_font_stage();
  trace_debug_word_font(regions, fonts);
  announce_step(3, "Initial fonts", "Initial merge");
  // Without refinement the words keep the numbers of the initial fonts, and no merging or
  // renumbering takes place.
  if (!fontmgr_refine_fonts) return;

  for (FONT_RECORD* font : fonts) font_vote_weight(*font);
  merge_fonts(fonts, false);
  dump_font_list("merge initial fonts 1:\n", fonts);
  // The second round also compares outlines, on the fewer fonts that the first has left.
  merge_fonts(fonts, true);
  trace_debug_word_font(regions, fonts);
  dump_font_list("merge initial fonts 2:\n", fonts);
  announce_step(3, "Merge2", "Unify");
  unify_font_boldness(fonts);
  dump_font_list("unify boldness:\n", fonts);
  trace_debug_word_font(regions, fonts);
  constexpr int kBooks = 1;
  if (sts_ProcessingMode == kBooks) {
    // Must follow unify_font_boldness: its fixed votes of -1000 and -900 would outweigh all others
    // when that function adds the votes of two fonts.
    mark_book_fonts(fonts, regions);
    dump_font_list("after fonts4books:\n", fonts);
  }
  remap_page_fonts(regions, fonts);
  announce_step(3, "Remap fonts", "Odd Words");

  review_odd_word_fonts(regions, grid);
  trace_debug_word_font(regions, fonts);
  announce_step(3, "Initial fonts", "After Odd Words");
  // Comes after the review, so that words without a font inherit from neighbours whose fonts have
  // been corrected.
  assign_fonts_to_unfonted_words(regions, grid);
  resolve_tall_letters_by_font(regions);
  collect_class_widths(regions);
  if (spacing_font_stats) collect_font_spacing_stats(regions);
  trace_debug_word_font(regions, fonts);
  // Starts at 1, because number 0 means no font.
  for (int id = 1; fontmgr_debug_dump_fonts && id < page_fonts().count(); ++id) log_font_stage();
}

}  // namespace tevk
