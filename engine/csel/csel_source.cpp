/*
 * Joins the table classifier to the engine through the four functions that csel_plugin hands out.
 * csel_open picks language and resolution and loads the tables; csel_classify turns the input into
 * a glyph, recognises it and adds the codes as choices; csel_score_code rates one expected code
 * instead. They share csel_state(), and without tables in it the latter two leave their output as
 * it is. What the pixels tell is kept in the input's notes, where it has them.
 */
#include "engine/csel/csel_source.h"

#include <algorithm>
#include <any>

#include "engine/csel/accents/accent_alternatives.h"
#include "engine/csel/csel_engine.h"
#include "engine/csel/glyph_candidates.h"
#include "engine/model/codes/choice_codes.h"
#include "engine/model/codes/engine_codes.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/cell_images.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/line_fit.h"
#include "engine/params/recog.h"
#include "host/base/errors.h"
#include "host/base/host_settings.h"

namespace tevk {
namespace {

// 1200 / 38 is 31, the greatest number of 5 bits; 37 would give 32.
constexpr int kLeastResolution = 38;  // 1200 / resolution fits 5 bits
constexpr int kGreatestResolution = 1200;
constexpr int kFarthest = 126;

/// What is kept from one opening to the next.
struct {
  int resolution = kDefaultResolution;
  int language = 0;
} setup_so_far;

/// Languages with tables of their own go first.
bool has_tables(uint32_t language) { return language <= 12 && language != 8; }

/// The language to read in, of those that are enabled. Greek and Cyrillic tables know Latin letters, too.
uint32_t main_language(std::span<const uint32_t> languages) {
  if (special_language_enabled()) return static_cast<uint32_t>(special_language_code());
  // The list must not be empty. Of 8, 15, 3 and 1, the 3 displaces 8 for having tables, then 1
  // displaces 3 as the lower.
  uint32_t choice = languages[0];
  for (const uint32_t language : languages.subspan(1))
    if (has_tables(language) != has_tables(choice) ? has_tables(language) : language < choice || choice == 0)
      choice = language;
  return choice;
}

CHOICE_SOURCE csel_open(const ClassifierSetup& setup) {
  // A resolution of 0 keeps the one set before; 20 is raised to 38.
  if (setup.resolution) setup_so_far.resolution = std::clamp(setup.resolution, kLeastResolution, kGreatestResolution);
  if (sts_SpellLang >= 0)
    setup_so_far.language = language_script_class(static_cast<uint32_t>(+sts_SpellLang));
  else if (!setup.languages.empty())
    setup_so_far.language = language_script_class(main_language(setup.languages));
  try {
    // An engine_halt from the setup becomes a recorded error and UNKNOWN, and goes no further.
    csel_zone_setup(csel_state(), setup_so_far.language, setup_so_far.resolution);
  } catch (const engine_halt& halt) {
    _kRecSetError(kErrNoLanguageData, "csel_open", __LINE__, halt.what());
    return CHOICE_SOURCE::UNKNOWN;
  }
  return CHOICE_SOURCE::CSEL;
}

/// What is known of the glyph's pixels.
CSEL_NOTES& notes_of(const CSEL_GLYPH& glyph, std::any& kept) {
  const CSEL_ENGINE_STATE& state = csel_state();
  auto* notes = std::any_cast<CSEL_NOTES>(&kept);
  // Notes of another language rest on its tables and are read anew. emplace destroys the old ones,
  // so references to them end there.
  if (notes && notes->language == state.language) return *notes;
  notes = &kept.emplace<CSEL_NOTES>(csel_read_pixels(glyph, *state.tables));
  notes->language = state.language;
  return *notes;
}

CSEL_GLYPH glyph_of(const ClassifierInput& input) {
  const LineRows& rows = input.result.first_group->rows;
  GlyphLines lines;
  // With base and mean on one row, lines keeps its defaults. Otherwise rows count from the top of
  // the box: a base of 140 in a box from 100 becomes 40.
  if (rows.base != rows.mean) {
    auto from_top = [&](int row) { return static_cast<int16_t>(row - input.result.box.top); };
    lines = {from_top(rows.base), from_top(rows.mean), from_top(rows.top), from_top(rows.second)};
  }
  CSEL_GLYPH glyph{glyph_sample_mask(*input.image, lines)};
  if (input.notes) glyph.notes = &notes_of(glyph, input.notes->csel);
  return glyph;
}

CSEL_LIST recognise(CSEL_GLYPH& glyph, const CHAR_RESULT& result) {
  CSEL_ENGINE_STATE& state = csel_state();
  // Has to run before the glyph is judged for its lean: it also fills in the discriminant class
  // that mark_lean gets.
  const CSEL_FEATURES features = csel_extract_features(glyph, *state.tables);
  CSEL_LIST list = csel_recognise_glyph(glyph, features, &result, state);
  csel_accent_alternatives(glyph, list, state.language);
  csel_add_case_alikes(list);
  return list;
}

/// Specks and dots repeat by the thousands before they have a line.
CSEL_LIST recognise_once(CSEL_GLYPH& glyph, const CHAR_RESULT& result) {
  // A kept answer is used neither for glyphs whose lines are known nor with csel_quick_cache.
  if (!glyph.notes || glyph.lines_known || csel_quick_cache) return recognise(glyph, result);
  CSEL_NOTES& notes = *glyph.notes;
  if (notes.text == csel_state()) {
    // recognise would have filled this in, and it is skipped here.
    glyph.discriminant_class = notes.discriminant_class;
    return notes.answer;
  }
  notes.answer = recognise(glyph, result);
  notes.text = csel_state();  // with what the glyph told: asked again, it tells the same
  return notes.answer;
}

bool can_classify(const ClassifierInput& input) { return csel_state().tables && !input.image->is_empty(); }

void mark_lean(CHAR_RESULT& result, uint16_t code, int discriminant_class) {
  const bool is_plain = code < 128 && engine_code_kind(code) & (kDigitCode | kLowerCode | kUpperCode);
  // Codes other than plain letters and digits get 0, which clears both flags.
  const int deviation = is_plain ? size_deviation(discriminant_class, code) : 0;
  result.flags.set(ResultFlag::italic, deviation > 0);
  result.flags.set(ResultFlag::upright, deviation < 0);
}

void csel_classify(const ClassifierInput& input, SLIST<CHOICE>& choices) {
  if (!can_classify(input)) return;
  CSEL_GLYPH glyph = glyph_of(input);
  const CSEL_LIST list = recognise_once(glyph, input.result);
  mark_lean(input.result, list.entries[0].code, glyph.discriminant_class);
  input.result.flags.set(ResultFlag::csel_misfit, choice_code_misfits_group(list.entries[0].code, input.result));
  // Distances up to 63 pass unchanged; from 64 on they become 126.
  for (const CSEL_ENTRY& entry : std::span(list.entries).first(list.count))
    add_choice_for_code(choices, entry.code, entry.distance < 64 ? entry.distance : kFarthest, CHOICE_SOURCE::CSEL);
}

void csel_score_code(const ClassifierInput& input, CHOICE& expected, SLIST<CHOICE>&) {
  if (!can_classify(input)) return;
  CSEL_ENGINE_STATE& state = csel_state();
  CSEL_GLYPH glyph = glyph_of(input);
  const CSEL_FEATURES features = csel_extract_features(glyph, *state.tables);
  const int distance = csel_score_class(choice_text_to_code(expected, 0, true).code, features, state);
  // A distance of 0 gives 28 and -300 gives 25. kNoMatch would give 355 and is held to 124, which
  // fits int8_t.
  expected.CSA = static_cast<int8_t>(std::clamp((distance + 2800) / 100, 0, 124));
}

void csel_close() {
  csel_state_free(csel_state());
  // Without this, the next opening would take over the old resolution and language where its setup
  // names none.
  setup_so_far = {};
}

}  // namespace

ClassifierPlugin csel_plugin() {
  return {.open = csel_open,
          .classify = csel_classify,
          .score_code = csel_score_code,
          .close = csel_close,
          .takes_threads = true};
}

}  // namespace tevk
