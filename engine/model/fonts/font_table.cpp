/*
 * Holds the page's fonts by id and answers questions about them for words, groups and regions.
 * Building fills the table from a list and leaves slot 0 null, so lookups by id can go through
 * fonttab_get, which turns 0 and unknown ids into null and so into neutral answers. Where a word
 * has no font, or a font has too few gaps, a search over all records picks the one with the
 * nearest x-height among those that pass a test. These searches dereference every slot from 1 on,
 * so none of them may be null.
 */
#include <cmath>
#include <limits>
#include <utility>

#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// A vote that serifs have to exceed.
INT_THRESHOLD serif_vote_limit{8};
// Samples of letter and word gaps that a font needs for others to borrow from it.
INT_THRESHOLD fewest_samples_to_lend{10};

float x_height(const FONT_RECORD& font) { return font.heights[kXHeight].mean; }
bool is_fixed_pitch(const FONT_RECORD& font) { return font.pitch_balance > 0; }

// Rows count downwards, so base less mean is the x-height of the group, comparable with that of a
// font.
float height_over_mean_row(const CHAR_GROUP& group) { return static_cast<float>(group.rows.base - group.rows.mean); }

/// The id of the font that passes the test and has the nearest x-height; 0 for none.
template <class Test>
int nearest_font(const FONT_TABLE& table, float height, Test test) {
  int nearest = 0;
  float least_distance = std::numeric_limits<float>::infinity();
  for (int id = 1; id < table.count(); ++id) {
    const FONT_RECORD& font = *table.fonts[id];
    if (!test(font)) continue;
    const float distance = std::abs(height - x_height(font));
    // On equal distances the lower id stays. An infinite start lets the first font that passes
    // win, however far off its height is.
    if (distance < least_distance) {
      least_distance = distance;
      nearest = id;
    }
  }
  return nearest;
}

ClassWidth class_width(const FONT_RECORD* font, int class_id) {
  const FONT_CLASS_STATS* stats = font ? font_class(*font, class_id) : nullptr;
  return stats ? ClassWidth{stats->width.mean, stats->width.spread} : ClassWidth{};
}

/// A font that may stand in for the missing one of a word.
template <class Test>
int stand_in_font(const FONT_TABLE& table, const WORD_ARC& word, Test test) {
  const CHAR_GROUP* group = word.start ? word.start->first_group : nullptr;
  if (!group) return 0;
  const bool has_pitch = group->flags.has(GroupFlag::pitch_cell);
  return nearest_font(table, height_over_mean_row(*group),
                      [&](const FONT_RECORD& font) { return is_fixed_pitch(font) == has_pitch && test(font); });
}

bool any_font(const FONT_RECORD&) { return true; }

bool can_lend(const FONT_RECORD& font) {
  return font.letter_gap.count >= fewest_samples_to_lend && font.word_gap.count >= fewest_samples_to_lend;
}

}  // namespace

// One table serves all callers, and its contents stay until the next fonttab_build or
// fonttab_clear.
FONT_TABLE& page_fonts() {
  static FONT_TABLE table;
  return table;
}

void fonttab_build(FONT_TABLE& table, DLIST<FONT_RECORD>& records, const CLASSIND& classes) {
  table.classes = classes;
  table.fonts.clear();
  // The null entry keeps ids starting at 1. It also makes count() 1 for an empty list, which is
  // how fonttab_append knows that the table was built.
  table.fonts.emplace_back();
  while (FONT_RECORD* record = records.pop_front()) table.fonts.emplace_back(record);
}

// Before a build or after a clear, the record is not kept and is destroyed with the parameter.
void fonttab_append(FONT_TABLE& table, std::unique_ptr<FONT_RECORD> record) {
  if (table.count() > 0) table.fonts.push_back(std::move(record));
}

void fonttab_clear(FONT_TABLE& table) {
  classind_clear(table.classes);
  table.fonts.clear();
}

FONT_RECORD* fonttab_get(const FONT_TABLE& table, int id) {
  return id > 0 && id < table.count() ? table.fonts[id].get() : nullptr;
}

bool fonttab_is_italic(const FONT_TABLE& table, int id) {
  const FONT_RECORD* font = fonttab_get(table, id);
  return font && font->italic_balance > 0;
}

bool fonttab_is_fixed_pitch(const FONT_TABLE& table, int id) {
  const FONT_RECORD* font = fonttab_get(table, id);
  return font && is_fixed_pitch(*font);
}

int fonttab_weight_score(const FONT_TABLE& table, int id) {
  const FONT_RECORD* font = fonttab_get(table, id);
  return font ? font->rel_boldness : 0;
}

// With a limit of 8, a balance of 8 gives 0, while 9 and -9 are returned as they are.
int fonttab_style_value(const FONT_TABLE& table, int id) {
  const FONT_RECORD* font = fonttab_get(table, id);
  return font && std::abs(font->serif_balance) > serif_vote_limit ? font->serif_balance : 0;
}

SampleSummary fonttab_hist3_mean(const FONT_TABLE& table, int id) {
  const FONT_RECORD* font = fonttab_get(table, id);
  return font ? font->digit_distance : SampleSummary{};
}

int fonttab_nearest_xheight(const FONT_TABLE& table, const CHAR_GROUP& group) {
  return nearest_font(table, height_over_mean_row(group), any_font);
}

// The font itself is among the candidates. If it has enough gaps, its distance of 0 can be matched
// only by a font of the same x-height, which then wins if it has more word gaps or, with as many,
// a lower id. Lenders must agree in pitch and slant.
int fonttab_related_font(const FONT_TABLE& table, int id, int least_word_gaps) {
  const FONT_RECORD* own = fonttab_get(table, id);
  if (!own) return id;
  const FONT_RECORD* best = nullptr;
  int best_id = id;
  auto distance = [own](const FONT_RECORD& font) { return std::abs(x_height(font) - x_height(*own)); };
  for (int other = 1; other < table.count(); ++other) {
    const FONT_RECORD& font = *table.fonts[other];
    if (!can_lend(font) || font.word_gap.count < least_word_gaps || is_fixed_pitch(font) != is_fixed_pitch(*own) ||
        (font.italic_balance > 0) != (own->italic_balance > 0))
      continue;
    if (!best || distance(font) < distance(*best) ||
        (distance(font) == distance(*best) && font.word_gap.count > best->word_gap.count)) {
      best = &font;
      best_id = other;
    }
  }
  return best_id;
}

ClassWidth fonttab_class_width(const FONT_TABLE& table, const CHOICE& choice, int id) {
  return class_width(fonttab_get(table, id), classind_find(table.classes, choice_codes(choice)));
}

ClassWidth fonttab_word_class_width(const FONT_TABLE& table, const CHOICE& choice, const WORD_ARC& word) {
  return fonttab_class_width(table, choice, word.font != 0 ? word.font : stand_in_font(table, word, any_font));
}

// A font set on the word is used even if it hasn't measured the class. Only a word without one
// searches, first among fonts with widths of the class, then among all of its pitch.
ClassWidth fonttab_class_width_by_id(const FONT_TABLE& table, int class_id, const WORD_ARC& word) {
  const auto has_class = [class_id](const FONT_RECORD& font) {
    const FONT_CLASS_STATS* stats = font_class(font, class_id);
    return stats && stats->width.count != 0;
  };
  int id = word.font;
  if (id == 0) id = stand_in_font(table, word, has_class);
  if (id == 0) id = stand_in_font(table, word, any_font);
  return class_width(fonttab_get(table, id), class_id);
}

void fonttab_for_class_pairs(const FONT_TABLE& table, const std::function<void(const ClassPair&)>& visit) {
  for (int id = 1; id < table.count(); ++id) {
    const FONT_RECORD& font = *table.fonts[id];
    std::vector<int> measured;
    // The index may know more classes than the font has slots; font_class gives null for those.
    for (int i = 0; i < table.classes.count(); ++i) {
      const FONT_CLASS_STATS* stats = font_class(font, i);
      if (stats && stats->width.count != 0) measured.push_back(i);
    }
    // Ids in measured ascend, so i < j puts the lower one first. Classes 2, 5 and 7 give the pairs
    // (2,5), (2,7) and (5,7).
    for (std::size_t j = 1; j < measured.size(); ++j) {
      for (std::size_t i = 0; i < j; ++i) {
        const int a = measured[i], b = measured[j];
        visit({id, table.classes.classes[a], table.classes.classes[b], class_width(&font, a), class_width(&font, b)});
      }
    }
  }
}

// Words take the font of their start first, and that is what is counted. Words with font 0 count
// too, so a region's main font can be 0.
void assign_region_main_fonts(const FONT_TABLE& table, const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    HISTOGRAM fonts(0, table.count());
    for (const WORD_POSITION& position : region->word_positions) {
      if (!position.word || !position.choice) continue;
      position.word->font = static_cast<int32_t>(position.word->start->font);
      fonts.add(position.word->font);
    }
    region->main_font = fonts.mode();
  }
}

}  // namespace tevk
