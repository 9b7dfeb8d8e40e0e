/*
 * Walks the words in reading order and gives each a font: the one the walk is in, an earlier one
 * from the list, or a new one. A word's heights, letter case and ink are then added to that font,
 * so each decision depends on the words before it. The number stored in a word is the font's place
 * in the list, so the count, the list and the current font have to change together. When the walk
 * leaves the newest font, that may be merged into an earlier one and its number is free again.
 */
#include "engine/recog/fonts/initial_fonts.h"

#include <cstdlib>

#include "engine/model/fonts/font_statistics.h"
#include "engine/model/regions/region.h"
#include "engine/recog/fonts/font_merging.h"
#include "engine/recog/fonts/font_tests.h"
#include "engine/recog/fonts/ink_match.h"
#include "engine/recog/recog_context.h"

namespace tevk {
namespace {

constexpr int kForeignFont = 2;  // as `word_font_mismatch` tells it

I2COORD top_left(const I2BOX& box) { return {box.left, box.top}; }
I2COORD bottom_right(const I2BOX& box) { return {box.right, box.bottom}; }

class InitialFonts {
 public:
  InitialFonts(const ISLIST<POLY_REGN>& regions, WEIGHT_GRID& grid, DLIST<FONT_RECORD>& fonts)
      : regions_(regions), grid_(grid), fonts_(fonts) {}

  // The height ratios are fixed last, when the fonts have all their words.
  void run() {
    for_words([this](WORD_GRAPH_NODE& node, POLY_REGN& region) { assign(node, region); });
    if (count_ == 0) put_all_in_one();
    fix_font_height_ratios(fonts_);
  }

 private:
  /// The font that the walk is in, and its place in the list.
  struct Current {
    FONT_RECORD* font = nullptr;
    int number = 1;
  };

  /// Until `visit` answers false, where it answers at all.
  template <class Visit>
  void for_words(Visit visit) {
    for (POLY_REGN* region : regions_) {
      for (WORD_GRAPH_NODE* node : region->graph_nodes) {
        // Visitors read the first group's rows and the arc's box, so words that lack either are
        // passed over.
        if (node->first_group && !node->outgoing.empty()) visit(*node, *region);
      }
    }
  }

  void assign(WORD_GRAPH_NODE& node, POLY_REGN& region) {
    // Cleared first, so that a word that is given up below stays at 0.
    node.font = 0;
    FONT_WORD word(node, region);
    if (!word.has_text()) return;
    WordMetrics metrics = fit_word_metrics(word);
    if (metrics.is_estimated()) return;

    WEIGHT_GRID::Cell& cell = grid_.at(top_left(word.arc()->box));
    // The search runs only if the word doesn't stay. It may leave no current font, but then it
    // answers false and a new one is made, so the current font is set from here on.
    const bool joins = stays_in_font(word, metrics, cell.offset) || change_font(word, metrics, cell.offset);
    if (joins) {
      take_font_heights(metrics);
    } else {
      make_font();
    }
    // Done before the word's ink goes into the grid and the font, as both go by its characters.
    fix_letter_case_by_metrics(word, metrics.heights);
    update_weight_grid(cell, word, *current_.font);
    add_to_font(word, metrics, cell.offset);
    WEIGHT_GRID::Cell& last_cell = grid_.at(bottom_right(word.arc()->box));
    // A word that lies within one cell counts there once.
    if (&last_cell != &cell) update_weight_grid(last_cell, word, *current_.font);
  }

  bool stays_in_font(const FONT_WORD& word, const WordMetrics& metrics, float offset) const {
    const FONT_RECORD* font = current_.font;
    if (!font || font_style_vote_conflict(word, *font) || font_pitch_conflict(word, *font) ||
        font_height_conflict(word, *font, metrics)) {
      return false;
    }
    const int mismatch = word_font_mismatch(word, *font, offset);
    // Below 0 the word stays, from 2 on it leaves; only 0 and 1 are in doubt.
    if (mismatch < 0 || mismatch >= kForeignFont) return mismatch < 0;
    // In doubt the next word tells whether the font goes on.
    WORD_GRAPH_NODE* next = word.region.graph_nodes.next_of(&word.node);
    // A mismatch of 1 with 0 for the next word makes 1, and the word stays; with another 1 it
    // makes 2, and it leaves. Without a next word it stays.
    return !next || !next->first_group ||
           mismatch + word_font_mismatch(FONT_WORD(*next, word.region), *font, offset) < kForeignFont;
  }

  /// Looks for the word's font among those before; false when there is none.
  bool change_font(FONT_WORD& word, const WordMetrics& metrics, float offset) {
    // Must come before the search, since it may shorten the list and clear the current font.
    merge_newest_font(word.node);
    const FontQuery query{word, metrics, offset};
    ListedFont found = find_list_font_for_word(query, fonts_);
    // The letters may have been read in the wrong case, so the search is tried once more with the
    // case fixed.
    if (!found.font && is_off_its_line(word, metrics)) {
      fix_letter_case_by_metrics(word, metrics.heights);
      found = find_list_font_for_word(query, fonts_);
    }
    if (found.font) current_ = {found.font, found.number};
    return found.font != nullptr;
  }

  static bool is_off_its_line(const FONT_WORD& word, const WordMetrics& metrics) {
    const LineRows& rows = word.node.first_group->rows;
    const auto [x_height, cap_height, depth] = metrics.heights;
    // Off by more than half the step from x-height to capitals: with heights of 16 and 24, a line
    // height of 30 gives 12 > 8, while 27 gives 6 and is near enough.
    return 2 * std::abs(rows.base - rows.top - cap_height) > cap_height - x_height;
  }

  /// The font that was made last has all its words by now.
  void merge_newest_font(const WORD_GRAPH_NODE& stop) {
    // Only the last font of the list can go, as removing another would shift the numbers of those
    // after it.
    if (current_.number != count_ || count_ < 2 || !merge_font_into_earlier(*current_.font, false, fonts_)) return;
    // The root is read and the words are moved before the font is deleted. If font 5 goes into 2,
    // its words become 2, the count falls to 4, and the next new font is 5 again.
    relabel_words(stop, count_, font_root(*current_.font));
    fonts_.remove(current_.font);
    delete current_.font;
    current_ = {};
    --count_;
  }

  void relabel_words(const WORD_GRAPH_NODE& stop, int old_number, int new_number) {
    for (POLY_REGN* region : regions_) {
      for (WORD_GRAPH_NODE* node : region->graph_nodes) {
        // Words from here on aren't assigned yet. Their numbers may be old ones, so they mustn't
        // be touched.
        if (node == &stop) return;
        if (static_cast<int>(node->font) == old_number) node->font = static_cast<uint32_t>(new_number);
      }
    }
  }

  void make_font() {
    auto* font = new FONT_RECORD;
    // The count is raised first, so the new font's number is its place at the end of the list.
    font_alloc_class_stats(*font, ++count_, recog_context().model.classes.count());
    fonts_.append_at_end(font);
    current_ = {font, count_};
  }

  /// What many words say of a height counts more than what one does.
  void take_font_heights(WordMetrics& metrics) const {
    const FontSizes font = font_get_sizes(*current_.font);
    const HeightTolerance tolerance = height_tolerance(font, metrics.heights);
    const auto differ = [](int a, int b, int most, bool any_estimated) {
      return !any_estimated && std::abs(a - b) > most;
    };
    if (differ(metrics.heights.x_height, font.x_height, tolerance.x_height,
               metrics.x_height_estimated || font.x_height_estimated) ||
        differ(metrics.heights.cap_height, font.cap_height, tolerance.cap_height,
               metrics.cap_height_estimated || font.cap_height_estimated)) {
      // All three heights are replaced even if only one is too far off, so that they still belong
      // together. With a tolerance of 2, a word's 23 against the font's 20 is enough.
      metrics.heights = {font.x_height, font.cap_height, font.depth};
    }
  }

  void add_to_font(FONT_WORD& word, const WordMetrics& metrics, float offset) {
    const auto [x_height, cap_height, depth] = metrics.heights;
    font_add_word_stats(*current_.font, *word.arc(), {x_height, cap_height, depth}, recog_context().model.classes,
                        offset, word.region);
    word.node.font = static_cast<uint32_t>(current_.number);
  }

  /// A page whose words tell nothing has one font.
  void put_all_in_one() {
    make_font();
    // Unlike the first walk, this takes words without letters or digits and words with estimated
    // heights too.
    for_words([this](WORD_GRAPH_NODE& node, POLY_REGN& region) {
      FONT_WORD word(node, region);
      const WordMetrics metrics = fit_word_metrics(word);
      fix_letter_case_by_metrics(word, metrics.heights);
      WEIGHT_GRID::Cell& cell = grid_.at(top_left(word.arc()->box));
      update_weight_grid(cell, word, *current_.font);
      add_to_font(word, metrics, cell.offset);
    });
  }

  const ISLIST<POLY_REGN>& regions_;
  WEIGHT_GRID& grid_;
  DLIST<FONT_RECORD>& fonts_;
  Current current_;
  int count_ = 0;
};

}  // namespace

void build_initial_fonts(const ISLIST<POLY_REGN>& regions, WEIGHT_GRID& grid, DLIST<FONT_RECORD>& fonts) {
  InitialFonts(regions, grid, fonts).run();
}

}  // namespace tevk
