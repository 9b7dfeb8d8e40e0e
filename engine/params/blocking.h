#pragma once
// Parameters of text-line blocking.
#include "host/base/parameter.h"

namespace tevk {

inline INT_THRESHOLD blocking_run_preprechop{"blocking_run_preprechop", 1};
// No line crosses a common edge of text. Some tables beside text gain by it, but the rows of forms fall apart.
inline INT_THRESHOLD text_edges_part_lines{"text_edges_part_lines", 0};

// What text lines are found by: groups in cells, and what is marked there.
inline INT_THRESHOLD blocking_display_linefinder{"blocking_display_linefinder", 0};

// Written by the engine: groups of text and of noise, counted by how much they look like text.
inline FLOAT_THRESHOLD _Info_mean_text_tlm{"_Info_mean_text_tlm", 0.0f};
inline INT_THRESHOLD _Info_text_tlmlt0{"_Info_text_tlmlt0", 0};
inline INT_THRESHOLD _Info_text_tlm0_1{"_Info_text_tlm0_1", 0};
inline INT_THRESHOLD _Info_text_tlm1_2{"_Info_text_tlm1_2", 0};
inline INT_THRESHOLD _Info_text_tlmge2{"_Info_text_tlmge2", 0};
inline FLOAT_THRESHOLD _Info_mean_noise_tlm{"_Info_mean_noise_tlm", 0.0f};
inline INT_THRESHOLD _Info_noise_tlmlt0{"_Info_noise_tlmlt0", 0};
inline INT_THRESHOLD _Info_noise_tlm0_1{"_Info_noise_tlm0_1", 0};
inline INT_THRESHOLD _Info_noise_tlm1_2{"_Info_noise_tlm1_2", 0};
inline INT_THRESHOLD _Info_noise_tlmge2{"_Info_noise_tlmge2", 0};

}  // namespace tevk
