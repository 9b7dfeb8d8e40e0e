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
inline INT_THRESHOLD vorna_uses_pcc{"vorna_uses_pcc", 1};
inline INT_THRESHOLD pparse_fwx_nonlatin{"pparse_fwx_nonlatin", 0};  // FWX answers first in place of CSEL

// A bridge that crosses the outline isn't shifted.
inline INT_THRESHOLD _polychop_check_fixcross{"_polychop_check_fixcross", 1};

inline INT_THRESHOLD watch_use_ambigs{"watch_use_ambigs", 1};
inline INT_THRESHOLD watch_ambig_precore{"watch_ambig_precore", 0};
inline INT_THRESHOLD teeout_discard_junk{"teeout_discard_junk", 1};

inline INT_THRESHOLD spacing_compound_fix{"spacing_compound_fix", 1};
inline INT_THRESHOLD spacing_leader_fix{"spacing_leader_fix", 0};
inline INT_THRESHOLD spacing_multiword_fix{"spacing_multiword_fix", 1};
inline INT_THRESHOLD spacing_punc_fix{"spacing_punc_fix", 2};

inline INT_THRESHOLD fontmgr_debug_bold{"fontmgr_debug_bold", 0};

}  // namespace tevk
