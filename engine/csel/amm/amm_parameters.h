#pragma once
// Switches and limits that several parts of the adaptive matcher share.
#include "host/base/parameter.h"

namespace tevk {

inline INT_THRESHOLD amm_max_height{64};  // pixels; taller characters are neither learnt nor read

// By what characters are laid on each other
inline INT_THRESHOLD amm_use_bl{1};   // their text line
inline INT_THRESHOLD amm_use_cog{0};  // the centre of their ink

inline FLOAT_THRESHOLD amm_match_limit{5.0F};  // of a match, in units of `amm_scale`
inline FLOAT_THRESHOLD amm_margin{0.3F};       // how much further than the best match others may be
inline FLOAT_THRESHOLD amm_scale{0.25F};       // a third of this distance counts as one in a choice
inline FLOAT_THRESHOLD amm_count_cap{10.0F};   // samples beyond these don't make a prototype more tolerant

// How much sizes may differ: by the larger of the two
inline FLOAT_THRESHOLD amm_size_slack{1.5F};  // pixels
inline FLOAT_THRESHOLD amm_width_tolerance{0.25F};
inline FLOAT_THRESHOLD amm_height_tolerance{0.25F};

inline INT_THRESHOLD amm_key_check{1};  // no match between two fonts

inline float amm_match_distance() { return amm_match_limit * amm_scale; }

}  // namespace tevk
