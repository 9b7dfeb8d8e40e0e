#pragma once
// Parameters of page decomposition.
#include "host/base/parameter.h"

namespace tevk {

inline INT_THRESHOLD pparse_noise_MarkLinePartClumps{"pparse_noise_MarkLinePartClumps", 1};
// Of the page's area: a larger region is fitted to the page's rectangle.
inline DOUBLE_THRESHOLD pparse_rectnewdecratio{"pparse_rectnewdecratio", 0.95};
inline INT_THRESHOLD _makeline_fix_29{"_makeline_fix_29", 0};  // a clump that has a line keeps its own box as its band
inline INT_THRESHOLD zuli_colcutstest{"zuli_colcutstest", 1};  // a second crossing gap at the same centre is dropped
inline INT_THRESHOLD pparse_fixpitch_run{"pparse_fixpitch_run", 1};  // the debug log tells columns of fixed pitch

// Written by the engine: what the outline tree held.
inline INT_THRESHOLD _Info_total_nodes{"_Info_total_nodes", 0};
inline INT_THRESHOLD _Info_total_parents{"_Info_total_parents", 0};
inline INT_THRESHOLD _Info_total_leaves{"_Info_total_leaves", 0};
inline INT_THRESHOLD _Info_total_inverse{"_Info_total_inverse", 0};
inline INT_THRESHOLD _Info_total_steps{"_Info_total_steps", 0};
inline INT_THRESHOLD _Info_total_area{"_Info_total_area", 0};

inline ARRAY_THRESHOLD _save_outline_tree_in_decomp_image{"_save_outline_tree_in_decomp_image", ""};  // path of a dump
inline INT_THRESHOLD imf_MRC_savelayers{"imf_MRC_savelayers", 0};

// What is shown.
inline INT_THRESHOLD pparse_display_clumps{"pparse_display_clumps", 0};
inline INT_THRESHOLD pparse_display_olmetric{"pparse_display_olmetric", 0};
inline INT_THRESHOLD pparse_display_smoothness{"pparse_display_smoothness", 0};
inline INT_THRESHOLD pparse_PDF_displayletters{"pparse_PDF_displayletters", 0, "bits:letters,words"};

}  // namespace tevk
