/*
 * Leads the regions from blocked groups to words that are ready for recognition. Characters are
 * classified and repaired first, then words are built from them, and then fonts, letter heights
 * and underlines are settled on those words. Regions that turn out empty leave the list and the
 * tree on the way, so later steps work on a shorter list. The order matters, since each stage
 * reads what the one before has left in the regions, and cancelling is checked between the stages.
 */
#include "engine/face/read/postblocking_steps.h"

#include "engine/blocking/baselines/baseline_fit.h"
#include "engine/blocking/line_groups.h"
#include "engine/blocking/region_tree.h"
#include "engine/blocking/sizes/word_sizes.h"
#include "engine/blocking/text_underlines.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/params/pipeline.h"
#include "engine/recog/classifier_set.h"
#include "engine/recog/combined_choices.h"
#include "engine/recog/corrections/fractions.h"
#include "engine/recog/corrections/leader_words.h"
#include "engine/recog/corrections/line_bullets.h"
#include "engine/recog/corrections/percent_signs.h"
#include "engine/recog/corrections/quote_pair.h"
#include "engine/recog/corrections/speck_removal.h"
#include "engine/recog/fonts/letter_heights.h"
#include "engine/recog/fonts/page_fonts.h"
#include "engine/recog/known_letter_cuts.h"
#include "engine/recog/preclassify.h"
#include "engine/recog/spacing/word_building.h"
#include "engine/recog/touching_census.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/base/list_moves.h"

namespace tevk {
namespace {

// 0: only known letters tell the words of a line. Above it, words are marked over breaks weaker than this.
INT_THRESHOLD spacing_strategy{2};
// Above 1 letters are held against the fonts of the page, else their heights are measured again.
INT_THRESHOLD font_step{2};

void fix_characters(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) fix_quotes(*region);
  announce_step(3, "Fix Quotes", "Fix Bullets");
  for (POLY_REGN* region : regions) fix_bullets(*region);
  announce_step(3, "Fix Bullets", "PreChop");
  // Fractions and percent signs come after the cuts and the count of touching characters, so they
  // work on the groups as the cuts leave them.
  cut_at_known_letters(regions);
  count_touching_characters(regions);
  announce_step(3, "PreChop", "Fix Fractions");
  for (POLY_REGN* region : regions) {
    fix_fractions(*region);
    fix_percent_signs(*region);
  }
}

void remove_empty_regions(ISLIST<POLY_REGN>& regions, DLIST<POLY_BASE>& tree) {
  const auto is_superfluous = [](const POLY_REGN& region) {
    // Lacking any one of the three is enough, but a region that is stated to hold text stays even
    // when it is empty.
    const bool is_empty = region.groups.empty() || region.text_lines.empty() || region.graph_nodes.empty();
    return is_empty && region.text_hint() != Hint::yes;
  };
  take_matching(regions, is_superfluous, [&tree](POLY_REGN* region) { remove_empty_region(region, tree); });
}

void build_words(ISLIST<POLY_REGN>& regions, DLIST<POLY_BASE>& tree) {
  return_groups_to_lines(regions);
  refresh_line_fits(regions);
  end_if_cancelled();
  // Zero builds the words without a vote on the spacing; any other value takes the vote.
  if (spacing_strategy) {
    vote_spacing(regions);
  } else {
    build_words_plain(regions);
  }
  end_if_cancelled();
  // Done before the steps below, so that they don't meet regions without groups, lines or nodes.
  remove_empty_regions(regions, tree);
  finish_leader_words(regions);
  for (POLY_REGN* region : regions) region->line_statistics();
  words_mark_numeric(regions);
}

void find_fonts(const ISLIST<POLY_REGN>& regions, DLIST<TEXT_SIZE>& text_sizes) {
  assign_page_fonts(regions);
  regions_walk_words(regions);
  words_mark_italic(regions);
  // Marked once already when the words were built; it is repeated here after the fonts have been
  // assigned.
  words_mark_numeric(regions);
  // With Cyrillic languages the heights are measured again whatever the step says.
  if (font_step <= 1 || (language_group_flags() & kCyrillicLanguages)) {
    reestimate_region_xheights(regions, text_sizes);
  } else {
    check_letter_heights_vs_fonts(regions);
  }
}

}  // namespace

void run_postcore_steps(ISLIST<POLY_REGN>& regions, DLIST<POLY_BASE>& tree, DLIST<TEXT_SIZE>& text_sizes,
                        std::span<const LETTER> known_letters) {
  constexpr uint32_t kCharactersAreReady = 1;
  set_debug_flag_bits(kCharactersAreReady, 0);
  notify_stage_change(0, "Before vorna", "Post blocking\nPreclassify\n-", StageStop::ct);
  // The known letters have to be handed over before the groups are classified for the first time.
  classifier_set_set_code_list(known_letters);
  report_progress(0);
  preclassify_groups(regions);
  fix_characters(regions);
  end_if_cancelled();
  // Only the lowest bit switches this pass on. It runs before the words are built, so that specks
  // it removes don't end up in them.
  if (blocking_run_specklenoiseremoval & 1) post_blocking_noise_pass(regions, tree);
  end_if_cancelled();
  build_words(regions, tree);
  announce_step(1, "Vote spacing", "Fonts\n");
  find_fonts(regions, text_sizes);
  announce_step(1, "Fonts", "Set underlined\n");
  mark_underlined_lines(regions);
  // The same value that chose how words are built serves here as the limit for breaks.
  regions_mark_words(spacing_strategy, regions);
  report_progress(25);
  announce_step(1, "Set underlined", "Setup_comb_chs\n");
  setup_combination_choices(regions);
}

}  // namespace tevk
