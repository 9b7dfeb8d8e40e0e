#include "engine/csel/csel_engine.h"

#include <algorithm>
#include <cstdlib>

#include "engine/csel/accents/accent_analysis.h"
#include "engine/csel/candidate_list.h"
#include "engine/csel/character_codes.h"
#include "engine/csel/class_search.h"
#include "engine/csel/recent/recent_glyphs.h"
#include "engine/csel/small_marks.h"
#include "engine/csel/zone_features.h"
#include "engine/model/codes/engine_codes.h"
#include "engine/model/groups/choice.h"
#include "engine/model/groups/line_fit.h"

namespace tevk {
namespace {

constexpr std::size_t kRecentInZone = 90;

/// From the tops of capitals to the ends of descenders, in pixels.
int line_height(const CSEL_GLYPH& glyph) { return glyph.lines.descender - glyph.lines.ascender; }

/// Pages claim resolutions that aren't theirs. Print below 4 points doesn't exist; what seems so small is taken for 8.
int credible_scale(const CSEL_GLYPH& glyph, int scale) {
  constexpr int point = 1200 / 72;
  const int height = glyph.lines_known ? line_height(glyph) : 0;
  return height > 0 && height * scale < 4 * point ? 8 * point / height : scale;
}

void allow_all_classes(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state) {
  for (int i = 0; i < state.classes().count(); ++i) work.untried.set(i);
}

void csel_work_init(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state) {
  work.place = csel_sublines(work.glyph, work.scale);
  work.aspect_percent = std::min(work.glyph.height * 100 / work.glyph.width, 32766);
  work.steps = csel_proto_setup(work.features);
  work.may_be_joined = !work.glyph.strict;
  allow_all_classes(work, state);
}

/// Letters without ascenders tell the height of x, broad ones how wide a letter can be.
void zone_metrics_update(const CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state) {
  switch (work.decision) {
    case 'a':
    case 'e':
    case 'n':
    case 'r':
      state.x_height = work.glyph.height + 3;
      break;
    case 'm':
    case 'w':
      state.wide_letter_width = work.glyph.width;
  }
}

bool decide_by_caches_and_size(CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state) {
  if (csel_quick_lookup(work, state)) return true;
  if (state.content == CselContent::numeric && try_small_mark(work, state)) return true;
  csel_recent_find_zone(work, state);
  if (work.decision) return true;
  return state.content != CselContent::numeric && try_small_mark(work, state);
}

void search_classes(CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state) {
  classify_by_libsets(work, state);
  if (work.glyph.strict && !work.decision && work.candidates.empty()) {
    allow_all_classes(work, state);  // also what its size had ruled out
    classify_by_libsets(work, state);
  }
  if (work.decision) csel_recent_store(state.recent_in_zone, kRecentInZone, work);
  csel_quick_store(work, state);
}

struct CselAnswer {
  CSEL_LIST list;
  bool by_size = false;  // as a small mark
};

CselAnswer csel_recognise(const CSEL_GLYPH& glyph, const CSEL_FEATURES& features, int scale, bool half_sizes,
                          CSEL_ENGINE_STATE& state) {
  CSEL_WORK_RECORD work;
  work.glyph = glyph;
  work.features = features;
  work.scale = scale;
  work.half_sizes = half_sizes;
  csel_work_init(work, state);
  if (!decide_by_caches_and_size(work, state)) search_classes(work, state);
  zone_metrics_update(work, state);
  const bool by_size = work.stage >= CselStage::mark_kept && work.stage <= CselStage::small_mark;
  return {csel_build_candidates(work, state), by_size};
}

/// Below 8 points, marks of half the usual size are to be expected.
bool glyph_is_small(const CSEL_GLYPH& glyph, int scale) {
  const int small_glyph_limit = (1200 / scale * 8 + 36) / 72;
  return glyph.lines_known && line_height(glyph) > 0 && line_height(glyph) <= small_glyph_limit;
}

bool is_letter_like(uint16_t code) { return engine_code_kind(code) & (kDigitCode | kLowerCode | kUpperCode); }

template <class Test>
bool any_code(const CSEL_LIST& list, Test test) {
  return std::any_of(list.entries.begin(), list.entries.begin() + list.count, [&](const CSEL_ENTRY& entry) {
    return entry.code != kRejectCode && entry.code != kJoinCode && test(entry.code);
  });
}

bool is_mark_or_reject(const CSEL_LIST& list) {
  return !any_code(list, is_letter_like) && (list.entries[0].code == kRejectCode || any_code(list, [](uint16_t code) {
                                               return code == ',' || code == '-' || code == '.';
                                             }));
}

int tolerance(int size, int percent) { return (size * percent + (size < 0 ? -50 : 50)) / 100; }

/// Whether the glyph stands on its line as a letter does.
bool stands_like_letter(const CSEL_GLYPH& glyph) {
  const auto [baseline, mean, ascender, descender] = glyph.lines;
  const int x_height = baseline - mean;
  const int slack = tolerance(x_height, 15);
  if (x_height <= 0 || glyph.height < x_height - slack) return false;
  const int capital_height = baseline - ascender;
  if (capital_height > 0 && std::abs(baseline - glyph.height) > tolerance(capital_height, 10)) return false;
  return glyph.height >= x_height || std::abs(mean) <= slack;
}

/// Decides between marks of the usual size and letters, which the second list has.
const CSEL_LIST& choose_split_half(const CSEL_LIST& marks, const CSEL_LIST& letters, const CSEL_GLYPH& glyph,
                                   const CHAR_RESULT* result) {
  if (marks.count + letters.count > static_cast<int>(marks.entries.size())) return marks;
  if (!is_mark_or_reject(marks) || !any_code(letters, is_letter_like)) return marks;
  if (result) {
    auto fits_line = [&](uint16_t code) { return !choice_code_misfits_group(code, *result); };
    const bool marks_fit = any_code(marks, fits_line);
    const bool letters_fit = any_code(letters, fits_line);
    if (marks_fit != letters_fit) return marks_fit ? marks : letters;
  }
  return stands_like_letter(glyph) ? letters : marks;
}

}  // namespace

CSEL_FEATURES csel_extract_features(CSEL_GLYPH& glyph, const CselLanguage& tables) {
  ZoneSums sums = csel_zone_features(glyph);
  if (glyph.smooth) csel_median_blend(sums);
  CSEL_FEATURES features;
  features.zones = csel_norm_features(sums, tables.norm);
  features.aspect = csel_aspect_value(glyph.width, glyph.height);
  csel_candidates(features, glyph, tables.candidates);
  glyph.discriminant_class = csel_discriminant_class(features.zones);
  return features;
}

CSEL_LIST csel_recognise_glyph(const CSEL_GLYPH& glyph, const CSEL_FEATURES& features, const CHAR_RESULT* result,
                               CSEL_ENGINE_STATE& state) {
  const int scale = credible_scale(glyph, state.scale);
  const CselAnswer answer = csel_recognise(glyph, features, scale, false, state);
  if (!answer.by_size || !glyph_is_small(glyph, scale)) return answer.list;
  return choose_split_half(answer.list, csel_recognise(glyph, features, scale, true, state).list, glyph, result);
}

int csel_score_class(uint16_t code, const CSEL_FEATURES& features, const CSEL_ENGINE_STATE& state) {
  const CselClasses& classes = state.classes();
  const uint8_t code_class = classes.class_of(code);
  if (code_class == kNoClass) return kNoMatch;
  return csel_proto_best_match(csel_proto_setup(features), classes.runs[code_class]).distance;
}

void csel_accent_alternatives(const CSEL_GLYPH& glyph, CSEL_LIST& list, int language) {
  bool mark_measured = false;
  for (int i = 0; i < list.count;) {
    const int count = list.count;
    const uint16_t code = list.entries[i].code;
    const uint16_t kind = engine_code_kind(code);
    const EngineCodeParts parts = engine_code_parts(code);
    if (kind & (kLowerCode | kUpperCode) && (code == 'i' || is_accent_mark(parts.accent, language))) {
      csel_apply_accent(list, i, parts.base, csel_choose_accent(glyph, csel_accents_of(code, language), false));
    } else if (kind & kSignCode && !mark_measured) {
      mark_measured = true;
      csel_add_mark(list, csel_choose_accent(glyph, csel_mark_accents(language), true));
    }
    if (list.count >= count) ++i;  // else the entry went: it became one that the list has already
  }
}

}  // namespace tevk
