#pragma once
// Parameters of the steps around the stages: what runs, and what is written and shown in between.
#include "host/base/parameter.h"

namespace tevk {

// Which steps run.
inline INT_THRESHOLD blocking_run_specklenoiseremoval{"blocking_run_specklenoiseremoval", 1};
inline INT_THRESHOLD blocking_run_vectchop{"blocking_run_vectchop", 1};
inline INT_THRESHOLD blocking_run_vectchop_in_vornacore{"blocking_run_vectchop_in_vornacore", 1};
// Fixed-pitch text is split and merged at the start of the core.
inline INT_THRESHOLD vornacore_fpmultifix{"vornacore_fpmultifix", 1};
inline INT_THRESHOLD coretest_postcore_test{"coretest_postcore_test", 0};
inline INT_THRESHOLD pparse_procpaletteimg{"pparse_procpaletteimg", 0};
inline INT_THRESHOLD cpparse_onlycpparse{"cpparse_onlycpparse", 0};
// Regions of scans end where colours change, too. That finds no more text, and it takes time.
inline INT_THRESHOLD cpparse_createedgemap{"cpparse_createedgemap", 0};
inline INT_THRESHOLD amm_remove_ambigs{"amm_remove_ambigs", 0};
inline INT_THRESHOLD zconv_debug_bullets{"zconv_debug_bullets", 1};
inline INT_THRESHOLD zconv_donotdeletevornadata{"zconv_donotdeletevornadata", 0};

// After word recognition.
inline INT_THRESHOLD paws_max_iterations{"paws_max_iterations", 10};
inline INT_THRESHOLD paws_fix_spacing{"paws_fix_spacing", 1};
inline INT_THRESHOLD paws_fix_compounds{"paws_fix_compounds", 0};
inline INT_THRESHOLD second_look{"second_look", 1};  // at doubtful words, in other ink
inline INT_THRESHOLD paws_reclassify{"paws_reclassify", 0};
inline INT_THRESHOLD runCheckLegalParentheses{"runCheckLegalParentheses", 1};
inline INT_THRESHOLD runSetSmallcaps{"runSetSmallcaps", 0};

// How letters get to the host's page.
// Above 0: letters without font and height stay out; below 0: all.
inline INT_THRESHOLD ignoreFlatChars{"ignoreFlatChars", 0};
inline DOUBLE_THRESHOLD noise_limit_for_isolated_chars{"noise_limit_for_isolated_chars", 0.0};
// 0: from the regions of the blocks, else from the outline tree.
inline INT_THRESHOLD zconv_rendering_method{"zconv_rendering_method", 1};

// Written by the engine.
inline INT_THRESHOLD _page_slope{"_page_slope", 0};
inline ARRAY_THRESHOLD _Info_diffstr_output_kx{"_Info_diffstr_output_kx", "X", 1024};

// Paths of dumps.
inline ARRAY_THRESHOLD _save_noisemap{"_save_noisemap", ""};  // where colours change, a pixel for each cell
inline ARRAY_THRESHOLD _save_outline_tree{"_save_outline_tree", ""};
inline ARRAY_THRESHOLD _save_outline_tree_before_text_decomp{"_save_outline_tree_before_text_decomp", ""};
inline ARRAY_THRESHOLD _save_outline_tree_after_text_decomp{"_save_outline_tree_after_text_decomp", ""};
inline ARRAY_THRESHOLD _save_outline_tree_after_blocking{"_save_outline_tree_after_blocking", ""};
inline ARRAY_THRESHOLD _save_pparseinputtiff{"_save_pparseinputtiff", ""};
inline ARRAY_THRESHOLD _save_preprocessedimg{"_save_preprocessedimg", ""};
inline ARRAY_THRESHOLD _save_postprocbinzone{"_save_postprocbinzone", ""};
inline ARRAY_THRESHOLD _save_aftertablebinzone{"_save_aftertablebinzone", ""};
inline ARRAY_THRESHOLD _save_txtA{"_save_txtA", ""};  // the letters after each step of post-processing
inline ARRAY_THRESHOLD _save_txtC{"_save_txtC", ""};
inline ARRAY_THRESHOLD _save_txtL{"_save_txtL", ""};
inline ARRAY_THRESHOLD _save_txtN{"_save_txtN", ""};
inline ARRAY_THRESHOLD _save_txtS{"_save_txtS", ""};
inline ARRAY_THRESHOLD _save_txtU{"_save_txtU", ""};
inline ARRAY_THRESHOLD save_bwimage{"save_bwimage", ""};
inline ARRAY_THRESHOLD cpparse_savecolorimage{"cpparse_savecolorimage", ""};
inline INT_THRESHOLD cpparse_saveedgeimage{"cpparse_saveedgeimage", 0};

// Results written beside `arg_o`.
inline INT_THRESHOLD teeout_pp{"teeout_pp", 0};
inline INT_THRESHOLD teeout_bk{"teeout_bk", 0};
inline INT_THRESHOLD teeout_co{"teeout_co", 0};

// What is shown.
inline INT_THRESHOLD cpparse_debuglikeqk{"cpparse_debuglikeqk", 0};
inline INT_THRESHOLD cpparse_displaycolorregions{"cpparse_displaycolorregions", 0};
inline INT_THRESHOLD pparse_PDF_displaycrossinglines{"pparse_PDF_displaycrossinglines", 0};
inline INT_THRESHOLD pparse_PDF_displaypageimage{"pparse_PDF_displaypageimage", 0};
inline INT_THRESHOLD zconv_debug_displaytempimage{"zconv_debug_displaytempimage", 0};
inline INT_THRESHOLD zconv_debug_displayzones{"zconv_debug_displayzones", 0};
inline INT_THRESHOLD zconv_debug_displayAllZones{"zconv_debug_displayAllZones", 0};
inline INT_THRESHOLD zconv_debug_displayUserZones{"zconv_debug_displayUserZones", 0};

}  // namespace tevk
