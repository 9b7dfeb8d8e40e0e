/*
 * Turns a glyph's pixels into features and these into a list of codes. csel_read_pixels does the
 * part that can be kept with the pixels, and csel_extract_features adds the codes that the glyph
 * may have. csel_recognise then tries known shapes and small marks, and searches the classes only
 * when these settle nothing. What it learns goes into the engine state, so an answer can depend on
 * the glyphs read before.
 */
#include "engine/csel/csel_engine.h"

#include <algorithm>
#include <optional>

#include "engine/csel/class_search.h"
#include "engine/csel/glyph_candidates.h"
#include "engine/csel/recent_glyphs.h"
#include "engine/csel/small_marks.h"
#include "engine/csel/small_print.h"
#include "engine/csel/zone_features.h"

namespace tevk {
namespace {

void csel_work_init(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state) {
  work.place = csel_sublines(work.glyph, work.scale);
  // The width must not be 0. A glyph 40 high and 20 wide gives 200; one 400 high and 1 wide would
  // give 40000 and is held to 32766.
  work.aspect_percent = std::min(work.glyph.height * 100 / work.glyph.width, 32766);
  work.steps = work.glyph.notes ? work.glyph.notes->steps : csel_proto_setup(work.features);
  work.untried = state.classes_in_use();
  work.may_be_joined = !work.glyph.strict;
}

/// Letters without ascenders tell the height of x, broad ones how wide a letter can be.
void zone_metrics_update(const CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state) {
  // Without a decision the code is 0 and nothing changes. An 'n' 20 high sets x_height to 23 for
  // what is read next.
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

/// Among digits, small marks go before shapes that are known.
bool decide_without_search(CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state) {
  const bool marks_first = state.content == CselContent::numeric;
  // A true result keeps csel_recognise from searching the classes and from storing the answer
  // again.
  if (csel_quick_lookup(work, state) || (marks_first && try_small_mark(work, state))) return true;
  csel_recent_find_zone(work, state);
  return work.decision || (!marks_first && try_small_mark(work, state));
}

/// Tells 'I' and '1' from 'l', where the tables have prototypes of them.
void resolve_small_caps(CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state) {
  const std::vector<CselLookAlike>& capitals = state.tables->small_capitals;
  if (capitals.empty() || state.content != CselContent::general) return;
  const auto l = std::ranges::find(work.candidates, 'l', &CSEL_CANDIDATE::code);
  // A decision counts only if it is 'l'. Without one, an accepted node must have left 'l' among
  // the candidates.
  if (work.decision ? work.decision != 'l' : !work.node_accepted || l == work.candidates.end()) return;
  // Refers to the place itself, so that assigning code rewrites the decision or the candidate.
  // Adding candidates meanwhile could leave it dangling.
  uint16_t& code = work.decision ? work.decision : l->code;
  if (const uint16_t recent = csel_recent_find(work, state)) {
    code = recent;
    return;
  }
  // Runs from the last list down to list 0: of two lists, the one for '1' is tried before the one
  // for 'I'.
  for (std::size_t i = capitals.size(); i-- > 0;) {
    const auto& [prototypes, thresholds] = capitals[i];
    const CSEL_PROTOTYPE* const matched = csel_proto_first_match(work.steps, prototypes, thresholds);
    if (!matched) continue;
    code = i == 0 ? 'I' : '1';
    work.stage = CselStage::small_capital;
    csel_recent_store_capital(work, code, *matched, thresholds[matched - prototypes.data()], state);
    return;
  }
}

struct CselAnswer {
  CSEL_LIST list;
  bool by_size = false;  // as a small mark
};

CselAnswer csel_recognise(const CSEL_GLYPH& glyph, const CSEL_FEATURES& features, int scale, bool half_sizes,
                          CSEL_ENGINE_STATE& state) {
  CselMatches own_matches;
  CSEL_WORK_RECORD work;
  work.glyph = glyph;
  // Matches kept in the notes spare a second pass the measuring. Without notes they last for this
  // call.
  work.matches = glyph.notes ? &glyph.notes->matches : &own_matches;
  work.features = features;
  work.scale = scale;
  work.half_sizes = half_sizes;
  csel_work_init(work, state);
  const bool searched = !decide_without_search(work, state);
  if (searched) {
    classify_by_libsets(work, state);
    if (work.glyph.strict && !work.decision && work.candidates.empty()) match_all_libsets(work, state);
    // Comes before resolve_small_caps, which may rewrite the code and stores a matched capital on
    // its own.
    csel_recent_store(work, state);
    resolve_small_caps(work, state);
  }
  zone_metrics_update(work, state);
  // Rests on the order of the stages in CselStage.
  const bool by_size = work.stage >= CselStage::mark_kept && work.stage <= CselStage::small_mark;
  const CselAnswer answer{csel_build_candidates(work, state), by_size};
  if (searched) csel_quick_store(work, answer.list, state);
  return answer;
}

}  // namespace

CSEL_NOTES csel_read_pixels(const CSEL_GLYPH& glyph, const CselLanguage& tables) {
  CSEL_NOTES notes;
  ZoneSums sums = csel_zone_features(glyph);
  // Works on the sums in place, so it has to come before they are normalised.
  if (glyph.smooth) csel_median_blend(sums);
  notes.zones = csel_norm_features(sums, tables.norm);
  notes.aspect = csel_aspect_value(glyph.width, glyph.height);
  notes.discriminant_class = csel_discriminant_class(notes.zones);
  notes.allowed = csel_tuple_candidates(notes.zones, tables.candidates);
  notes.steps = csel_proto_setup({.zones = notes.zones, .aspect = notes.aspect});
  return notes;
}

CSEL_FEATURES csel_extract_features(CSEL_GLYPH& glyph, const CselLanguage& tables) {
  std::optional<CSEL_NOTES> own;
  // own keeps freshly read notes alive for as long as the reference is used.
  const CSEL_NOTES& notes = glyph.notes ? *glyph.notes : own.emplace(csel_read_pixels(glyph, tables));
  CSEL_FEATURES features{.zones = notes.zones, .aspect = notes.aspect};
  csel_candidates(features, glyph, notes.allowed);
  glyph.discriminant_class = notes.discriminant_class;
  return features;
}

CSEL_LIST csel_recognise_glyph(const CSEL_GLYPH& glyph, const CSEL_FEATURES& features, const CHAR_RESULT* result,
                               CSEL_ENGINE_STATE& state) {
  const int scale = credible_scale(glyph, state.scale);
  const CselAnswer answer = csel_recognise(glyph, features, scale, false, state);
  // A second reading with half sizes follows only when a small mark was told by its size and the
  // glyph is small at this scale.
  if (!answer.by_size || !glyph_is_small(glyph, scale)) return answer.list;
  const CselAnswer with_half_sizes = csel_recognise(glyph, features, scale, true, state);
  return choose_split_half(answer.list, with_half_sizes.list, glyph, result);
}

int csel_score_class(uint16_t code, const CSEL_FEATURES& features, const CSEL_ENGINE_STATE& state) {
  const CselClasses& classes = state.classes();
  const uint8_t code_class = classes.class_of(code);
  if (code_class == kNoClass) return kNoMatch;
  return classes.prototypes.best_match(csel_proto_setup(features), code_class).distance;
}

}  // namespace tevk
