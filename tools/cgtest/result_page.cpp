/*
 * Turns recognised regions into a test page, and redoes their ranking or classification when
 * asked. A page is built by walking each region's chosen words and writing their characters, then
 * the gap behind each word, with pointers back to result, arc and region. A saved tree takes the
 * same path after its words are ranked anew. The characters point into the regions, which must
 * therefore outlive the page's use of them.
 */
#include "tools/cgtest/result_page.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/face/read/letter_record.h"
#include "engine/face/read/letter_writer.h"
#include "engine/model/files/tree_file.h"
#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/words/word_letters.h"
#include "engine/recog/choices/adaptive_votes.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/classification.h"
#include "engine/recog/language_setup.h"
#include "engine/recog/words/word_ranking.h"
#include "engine/recog/words/word_walks.h"

namespace tevk {
namespace {

/// Writes words behind the characters that are there.
class TextWriter {
 public:
  TextWriter(std::vector<TEST_CHAR>& chars, POLY_REGN& region) : chars_(chars), region_(region) {}

  void write_word(const WORD_CHOICE& word, WORD_ARC& arc) {
    const int italic_vote = word_italic_vote(arc, region_, false);
    for (const WORD_ENTRY& entry : word.entries) {
      // Entries without a result or a choice leave no trace in the text.
      if (!entry.result || !entry.choice) continue;
      TEST_CHAR character = make_character(entry, arc, italic_vote);
      const bool ends_line = entry.result->first_group->flags.has(GroupFlag::line_end);
      for (const char16_t code : choice_codes(*entry.choice)) {
        if (code > kWordGap) {
          character.code = code;
          chars_.push_back(character);
        } else if (code == kSpaceChoice || (code == kNoSpaceChoice && ends_line)) {
          write_gap(character, ends_line);
        }
      }
    }
  }

  /// What stands behind a word is told by the result there.
  void write_gap_behind(const WORD_CHOICE& word, WORD_ARC& arc) {
    if (word.entries.empty() || !word.entries.back().result) return;
    CHAR_RESULT* result = word.entries.back().result;
    const CHAR_GROUP* gap = result->end_group;
    // The result that starts at the gap knows whether the line ends there and where the gap
    // stands. Where none starts, the word's own last result fills in.
    if (gap && !gap->starting_results.empty()) result = gap->starting_results.front();
    const bool ends_line = result->first_group->flags.has(GroupFlag::line_end);
    // Without an end group there is nothing to ask, and a gap is written all the same.
    if (!ends_line && gap && !is_read_as_space(*gap)) return;
    const int italic_vote = word_italic_vote(arc, region_, false);
    write_gap(make_character({result, nullptr}, arc, italic_vote), ends_line);
  }

 private:
  TEST_CHAR make_character(const WORD_ENTRY& entry, WORD_ARC& arc, int italic_vote) const {
    return {.box = entry.result->box,
            .style = make_letter_record(entry, {arc, italic_vote}).style,
            .result = entry.result,
            .arc = &arc,
            .region = &region_};
  }

  /// Two gaps in a row are one.
  void write_gap(TEST_CHAR gap, bool ends_line) {
    gap.code = ends_line ? kLineEnd : kWordGap;
    // A later gap replaces a word gap, so a line end wins over a blank; a line or block end that
    // is already there stays. On an empty page the code counts as 0, and the gap is added.
    const char16_t last = chars_.empty() ? char16_t{0} : chars_.back().code;
    if (last == kWordGap) {
      chars_.back() = gap;
    } else if (!is_separator(last)) {
      chars_.push_back(gap);
    }
  }

  std::vector<TEST_CHAR>& chars_;
  POLY_REGN& region_;
};

/// The word has the one reading that its groups have each for itself.
void take_single_results(WORD_ARC& arc, const POLY_REGN& region) {
  std::vector<WORD_ENTRY> entries;
  for_letters(arc, region, [&entries](const WordLetter& letter) {
    // Each letter gives its first choice; a letter without choices is left out of the word.
    if (!letter.result.choices.empty()) entries.push_back({&letter.result, letter.result.choices.front()});
  });
  word_list_clear(arc.words);
  WORD_CHOICE* word = new WORD_CHOICE;
  word_set_entries(*word, entries);
  word_list_insert(word, arc.words);
}

/// A tree file brings its fonts along; afterwards the page in work has its own again.
class OwnFonts {
 public:
  // Leaves the shared font table empty for the file to fill. The destructor puts the old fonts
  // back on every way out, also after a failed load.
  OwnFonts() : fonts_(std::exchange(page_fonts(), {})) {}
  ~OwnFonts() { page_fonts() = std::move(fonts_); }
  OwnFonts(const OwnFonts&) = delete;
  OwnFonts& operator=(const OwnFonts&) = delete;

 private:
  FONT_TABLE fonts_;
};

}  // namespace

void test_page_from_regions(TEST_PAGE& page, const ISLIST<POLY_REGN>& regions, NoiseWords noise) {
  page.chars.clear();
  page.regions.clear();
  for (POLY_REGN* region : regions) {
    page.regions.push_back(region);
    TextWriter writer(page.chars, *region);
    for (const auto& [arc, word] : region->word_positions) {
      if (arc->flags.has(ArcFlag::junk) && noise == NoiseWords::skipped) continue;
      // Changes the region itself: noise that was taken once is no longer marked as noise for
      // whoever reads the flag later.
      arc->flags.clear(ArcFlag::junk);
      writer.write_word(*word, *arc);
      writer.write_gap_behind(*word, *arc);
    }
    page.end_block();
  }
  page.fit_size();
}

void refresh_regions(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    // Set for each region before its words are ranked, as regions may differ in language.
    set_recognition_language(region->language);
    for_all_words(*region, [region](WORD_ARC& arc) {
      if (arc.flags.has(ArcFlag::fixed)) {
        // A fixed word isn't ranked: its readings are replaced by the one that its results give.
        take_single_results(arc, *region);
      } else {
        rerank_word(arc, *region, RatingMode::after_word_loop);
      }
    });
    // Comes after all words of the region have their new ranks, because it chooses among them.
    choose_best_words(*region);
  }
  assign_region_main_fonts(page_fonts(), regions);
}

void classify_again(POLY_REGN& region) {
  for (const WORD_GRAPH_NODE* node : region.graph_nodes) {
    // The last node starts no stretch of groups; it just closes the one before.
    if (node == region.graph_nodes.back()) break;
    const int font_id = static_cast<int>(node->font);
    for (CHAR_GROUP* group : GroupRun(node->first_group, node->end_group, region.groups)) {
      for (CHAR_RESULT* result : group->starting_results) {
        // What was set by hand stays. Results that were classified before get their adaptive slots
        // redone, and the others are classified from scratch.
        if (result->flags.has(ResultFlag::set_by_hand)) continue;
        if (result->flags.has(ResultFlag::classified)) {
          reclassify_adaptive_slots(*result, font_id, region);
        } else {
          classify_piece_with_set(*result, font_id, region);
        }
      }
    }
  }
  // Has to follow the loop above: it combines the choices of neighbouring results, which must be
  // the new ones.
  for_all_words(region, [&region](WORD_ARC& word) {
    std::vector<CHAR_RESULT*> results;
    for_word_results(word, region, [&results](CHAR_RESULT& result) { results.push_back(&result); });
    recombine_choices(results, static_cast<int>(word.start->font), region);
  });
}

bool read_cg_file(TEST_PAGE& page, const std::string& path, NoiseWords noise) {
  // Must come before the load and last beyond refresh_regions, which assigns fonts from the same
  // shared table.
  const OwnFonts own_fonts;
  // The nodes go into the page's own tree, so the regions and the characters made from them live
  // as long as the page keeps it.
  if (!load_outline_tree(path, page.saved_tree)) return log_reference_failure("Failed to read cg file %s\n", path);
  ISLIST<POLY_REGN> regions, other_regions;
  POLY_REGN::sort_children_into(page.saved_tree, regions, other_regions, false);
  refresh_regions(regions);
  test_page_from_regions(page, regions, noise);
  return true;
}

void fill_test_chars(TEST_PAGE& page, int start, int end, const WORD_CHOICE& word, WORD_ARC& arc) {
  if (start >= end) return;
  // Needs a page made from regions; characters of reference files have no region.
  POLY_REGN* region = page.chars[start].region;
  // A gap at the word's start becomes one with that before it.
  const int first = std::max(0, start - 1);
  // With start 5 and end 9, character 4 is copied, the word is written behind it, and five
  // characters go back to places 4 to 8. With start 0 nothing is copied in front.
  std::vector<TEST_CHAR> chars(page.chars.begin() + first, page.chars.begin() + start);
  TextWriter(chars, *region).write_word(word, arc);
  // Keeps the page's length, so positions held elsewhere stay valid: a shorter word is filled up
  // with code 0, and a longer one is cut.
  chars.resize(end - first, {.arc = &arc, .region = region});
  std::ranges::copy(chars, page.chars.begin() + first);
}

}  // namespace tevk
