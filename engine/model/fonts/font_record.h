#pragma once
// The fonts found on a page, and what was measured on the words of each.
#include <array>
#include <cstdint>
#include <cstdlib>
#include <functional>
#include <memory>
#include <vector>

#include "engine/model/codes/class_index.h"
#include "engine/model/fonts/font_line_gap.h"
#include "engine/model/fonts/stat_block.h"
#include "host/base/geometry.h"
#include "host/base/histogram.h"
#include "host/base/list.h"
#include "host/base/statistics.h"

namespace tevk {

class BIT_SERIAL;
class CHAR_GROUP;
class POLY_REGN;
class WORD_ARC;

/// A value at which a sample may fall into two populations.
class SPLIT_SAMPLE : public DLIST_PTR {
 public:
  explicit SPLIT_SAMPLE(float split_value) : value(split_value) {}

  STAT_1D lower;  // of the values up to this one
  STAT_1D upper;  // of those above it
  float value;
  float score = 0;
};

/// Heights that a font keeps statistics of.
enum FontHeight { kXHeight, kCapHeight, kDigitHeight, kUpperCaseHeight, kAscenderHeight, kTallHeight, kDepth };
constexpr int kFontHeightCount = 7;

/// Estimates count like samples.
inline SampleSummary summary_of(const StatBlock& block) { return {block.mean, block.spread, std::abs(block.count)}; }

/// What a font tells of itself, apart from its samples.
struct FONT_MEASURES {
  int32_t font_index = 0;  // the font's id in the table

  // Votes of letters and words
  int32_t rel_boldness = 0;    // above 0: bold
  int32_t italic_balance = 0;  // italic votes of the words
  int32_t pitch_balance = 0;   // letters in cells of fixed pitch less others
  int32_t serif_balance = 0;   // letters with less letters without serifs
  int32_t serif_count = 0;
  int32_t sans_count = 0;
  int32_t other_count = 0;  // letters that tell neither
  int32_t digit_gap_vote = 0;
  int32_t digit_punctuation_vote = 0;
  int32_t layout_vote = 0;

  // Gaps between letters and words, in pixels
  float reference_size = 0;  // scale of the gap ranges
  float word_gap_low = 0;    // gaps from here to word_gap_high are word spaces
  float word_gap_high = 0;
  SampleSummary letter_gap;
  SampleSummary word_gap;
  SampleSummary digit_distance;
  SampleSummary digit_gap;
  SampleSummary wide_digit_distance;
  int32_t line_spread_count = 0;  // word gaps behind the sum of their squares
  double line_spread_sum = 0;
  int32_t largest_letter_width = 0;
  int32_t largest_letter_gap = 0;

  // Letters
  std::array<StatBlock, kFontHeightCount> heights;
  float full_capital_height = 0;  // of the text that the font's small capitals stand in; 0 without any
  StatBlock stroke_width;
  StatBlock filledness;  // ink for box area
  StatBlock slant;       // of letters in italic words
};

/// What was measured on the letters of one class.
struct FONT_CLASS_STATS {
  static constexpr int kLargestArea = 800;

  StatBlock area;     // ink with a share of the outline length
  StatBlock outline;  // the share of the outline length
  StatBlock width;
  HISTOGRAM areas;
  HISTOGRAM widths;
};

class FONT_RECORD : public DLIST_PTR, public FONT_MEASURES {
 public:
  FONT_RECORD* parent = nullptr;  // the font this one was merged into; itself for a root

  // Their ranges are set by `font_set_hist_ranges` and `font_summarise_hist0`.
  HISTOGRAM letter_gaps;
  HISTOGRAM word_gaps;
  HISTOGRAM same_font_word_gaps;
  HISTOGRAM digit_distances;
  HISTOGRAM digit_gaps;
  HISTOGRAM wide_digit_distances;
  DLIST<SPLIT_SAMPLE> split_samples;  // owned

  /// By class id, null for a class without letters. Classes past the end aren't measured.
  std::vector<std::unique_ptr<FONT_CLASS_STATS>> classes;

  FONT_RECORD() = default;
  FONT_RECORD(const FONT_RECORD&) = delete;
  FONT_RECORD& operator=(const FONT_RECORD&) = delete;
  ~FONT_RECORD();
};

/// Makes the font a root that measures the classes below `class_count`.
void font_alloc_class_stats(FONT_RECORD& font, int font_index, int class_count);
void font_free_class_stats(FONT_RECORD& font);
/// Null for a class without letters.
const FONT_CLASS_STATS* font_class(const FONT_RECORD& font, int class_id);
/// To add a letter to; null for a class that isn't measured.
FONT_CLASS_STATS* font_class_to_measure(FONT_RECORD& font, int class_id);

/// Copies no samples and nothing by class.
void font_copy(FONT_RECORD& to, const FONT_RECORD& from);
/// Adds what was measured on b to a, which becomes b's parent.
void font_merge_stats(FONT_RECORD& a, FONT_RECORD& b);
/// The id of the font that this one was merged into in the end.
int font_root(FONT_RECORD& font);
void delete_font_list(DLIST<FONT_RECORD>& fonts);

/// The page's fonts. Ids start at 1; 0 stands for no font, and every question about it is answered with "nothing".
class FONT_TABLE {
 public:
  CLASSIND classes;
  std::vector<std::unique_ptr<FONT_RECORD>> fonts;  // by id; the first is null

  int count() const { return static_cast<int>(fonts.size()); }
};

/// The table of the page in work.
FONT_TABLE& page_fonts();

/// Takes over the records of the list; their ids are given in its order.
void fonttab_build(FONT_TABLE& table, DLIST<FONT_RECORD>& records, const CLASSIND& classes);
/// Only a table that was built takes another record.
void fonttab_append(FONT_TABLE& table, std::unique_ptr<FONT_RECORD> record);
void fonttab_clear(FONT_TABLE& table);
FONT_RECORD* fonttab_get(const FONT_TABLE& table, int id);

bool fonttab_is_italic(const FONT_TABLE& table, int id);
bool fonttab_is_fixed_pitch(const FONT_TABLE& table, int id);
int fonttab_weight_score(const FONT_TABLE& table, int id);
/// Above 0 for a clear vote for serifs, below 0 for one against them.
int fonttab_style_value(const FONT_TABLE& table, int id);
SampleSummary fonttab_hist3_mean(const FONT_TABLE& table, int id);

int fonttab_nearest_xheight(const FONT_TABLE& table, const CHAR_GROUP& group);
/// The font to borrow estimates from; the font itself when none is like it. A gap between words of one font counts ten
/// times.
int fonttab_related_font(const FONT_TABLE& table, int id, int least_word_gaps = 0);

struct ClassWidth {
  float width = 0;
  float spread = 0;
};
ClassWidth fonttab_class_width(const FONT_TABLE& table, const CHOICE& choice, int id);
/// For a word without a font, one of the same slant and height stands in.
ClassWidth fonttab_word_class_width(const FONT_TABLE& table, const CHOICE& choice, const WORD_ARC& word);
/// The same, where a font that has measured the class stands in before others.
ClassWidth fonttab_class_width_by_id(const FONT_TABLE& table, int class_id, const WORD_ARC& word);

/// Two classes that a font has measured, the one with the lower id first.
struct ClassPair {
  int font;
  const CHOICE& first;
  const CHOICE& second;
  ClassWidth first_width;
  ClassWidth second_width;
};
void fonttab_for_class_pairs(const FONT_TABLE& table, const std::function<void(const ClassPair&)>& visit);

/// Tells every word its font and every region the font of most of its words.
void assign_region_main_fonts(const FONT_TABLE& table, const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
