#pragma once
// Parameters of character segmentation and word recognition.
#include "host/base/parameter.h"

namespace tevk {

// Each switches its classifier on and off, and above that shows its work.
inline THRESHOLD_TYPE debug_controls{"debug_controls", "enum:CDM_DISABLE,CDM_ENABLED,CDM_DISPLAY,CDM_PAUSE,CDM_DOCTOR"};
inline INT_THRESHOLD csel_debug_control{"csel_debug_control", 1, "debug_controls"};
inline INT_THRESHOLD pcc_debug_control{"pcc_debug_control", 1, "debug_controls"};
inline INT_THRESHOLD fwx_debug_control{"fwx_debug_control", 1, "debug_controls"};
inline INT_THRESHOLD sisits_debug_control{"sisits_debug_control", 0, "debug_controls"};
inline INT_THRESHOLD stpm_debug_control{"stpm_debug_control", 0, "debug_controls"};
inline INT_THRESHOLD amm_debug_control{"amm_debug_control", 1, "debug_controls"};
inline INT_THRESHOLD pclass_debug_control{"pclass_debug_control", 0, "debug_controls"};
inline INT_THRESHOLD pdf_debug_control{"pdf_debug_control", 1, "debug_controls"};
// Their own debug flags, where a single result is watched
inline INT_THRESHOLD csel_debug_flags{0};
inline INT_THRESHOLD pcc_debug_flags{0};
inline INT_THRESHOLD fwx_debug_flags{0};
inline INT_THRESHOLD sisits_debug_flags{0};
inline INT_THRESHOLD stpm_debug_flags{0};
inline INT_THRESHOLD amm_debug_flags{0};
inline INT_THRESHOLD pclass_debug_flags{0};
inline INT_THRESHOLD csel_quick_cache{0};    // CSEL remembers the glyphs of a page: takes longer and reads worse
inline INT_THRESHOLD fwx_cyrillic_check{0};  // И, Н and П by a network of their own: poor copies read worse
inline INT_THRESHOLD vorna_uses_pcc{"vorna_uses_pcc", 1};
inline INT_THRESHOLD pparse_fwx_nonlatin{"pparse_fwx_nonlatin", 0};  // FWX answers first in place of CSEL

// What tells whether a character is cut before it is read: 0 the merit of the cut, 2 how often such cuts were right.
// With 1 and 3 none is; with 3 merits come from there, too.
inline INT_THRESHOLD vecchop_table_mode{2};
inline INT_THRESHOLD vecchop_keep_rejected{0};  // chops that nobody cuts at stay on their outlines, to be looked at

// A bridge that crosses the outline isn't shifted.
inline INT_THRESHOLD _polychop_check_fixcross{"_polychop_check_fixcross", 1};

inline INT_THRESHOLD watch_use_ambigs{"watch_use_ambigs", 1};
inline INT_THRESHOLD watch_ambig_precore{"watch_ambig_precore", 0};
// In likely words, characters count for their share of the word's ink, rather than all the same.
inline INT_THRESHOLD trigram_perimeter_weighting{0};
inline INT_THRESHOLD wordpath_i_vote{1};  // the word behind a lone 'I' or '1' decides between them
inline INT_THRESHOLD teeout_discard_junk{"teeout_discard_junk", 1};

inline INT_THRESHOLD spacing_font_stats{4};  // 0: gaps aren't measured by font; above 2 spaces are mended by them
// The spread of word gaps that counts: 1 that within lines, 2 the same only where a line is compared with the page.
inline INT_THRESHOLD spacing_spread_mode{2};
// Figures set to one width, for that width: how far they may be off it, the least of one but '1', and the distance from
// which on they belong to two numbers.
inline DOUBLE_THRESHOLD spacing_digit_tolerance{0.109375};
inline DOUBLE_THRESHOLD spacing_digit_min_width{0.5};
inline DOUBLE_THRESHOLD spacing_digit_gap_factor{1.125};
inline INT_THRESHOLD spacing_compound_fix{"spacing_compound_fix", 1};
inline INT_THRESHOLD spacing_leader_fix{"spacing_leader_fix", 0};
inline INT_THRESHOLD spacing_multiword_fix{"spacing_multiword_fix", 1};
inline INT_THRESHOLD spacing_punc_fix{"spacing_punc_fix", 2};

inline INT_THRESHOLD fontmgr_debug_bold{"fontmgr_debug_bold", 0};

}  // namespace tevk
