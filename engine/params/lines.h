#pragma once
// Parameters of rule lines.
#include "host/base/parameter.h"

namespace tevk {

// Length to width over which an outline counts as a line.
inline INT_THRESHOLD touchline_aspectratiothreshold{"touchline_aspectratiothreshold", 18};

// Separating characters from a rule that they touch; lengths in pixels.
inline INT_THRESHOLD touchline_touchchar_ImproveTouchingCharacters{"touchline_touchchar_ImproveTouchingCharacters", 1};
inline INT_THRESHOLD touchline_touchchar_MaxConnectLength{"touchline_touchchar_MaxConnectLength", 10};
inline INT_THRESHOLD touchline_touchchar_MaxStretchSize{"touchline_touchchar_MaxStretchSize", 15};
inline INT_THRESHOLD touchline_touchchar_MaxTruncSize{"touchline_touchchar_MaxTruncSize", 15};
inline INT_THRESHOLD touchline_touchchar_DistanceFromGap{"touchline_touchchar_DistanceFromGap", 5};
inline INT_THRESHOLD touchline_touchchar_MeanCalculatingLength{"touchline_touchchar_MeanCalculatingLength", 25};
// Area of a hump that is cut off.
inline INT_THRESHOLD touchline_touchchar_MinHupSize{"touchline_touchchar_MinHupSize", 5};

// The runs of a rule that is cut out forget the outlines that go with it at once, not only when they are kept.
inline INT_THRESHOLD zero_out_ptrs_to_outlines_to_be_deleted{"zero_out_ptrs_to_outlines_to_be_deleted", 0};

// Voting on the page's lines; lengths in inches.
inline INT_THRESHOLD postprocess_Lines_LineVoting{"postprocess_Lines_LineVoting", 1};
inline INT_THRESHOLD postprocess_Lines_UseBWtoChop{"postprocess_Lines_UseBWtoChop", 0};
inline FLOAT_THRESHOLD postprocess_Lines_MinLengths_Solid_Horizontal{"postprocess_Lines_MinLengths_Solid_Horizontal",
                                                                     0.2f};
inline FLOAT_THRESHOLD postprocess_Lines_MinLengths_Solid_Vertical{"postprocess_Lines_MinLengths_Solid_Vertical",
                                                                   0.15f};
inline FLOAT_THRESHOLD postprocess_Lines_MinLengths_Dashed_Horizontal{"postprocess_Lines_MinLengths_Dashed_Horizontal",
                                                                      0.2f};
inline FLOAT_THRESHOLD postprocess_Lines_MinLengths_Dashed_Vertical{"postprocess_Lines_MinLengths_Dashed_Vertical",
                                                                    0.2f};
inline FLOAT_THRESHOLD postprocess_Lines_MinLengths_Dotted_Horizontal{"postprocess_Lines_MinLengths_Dotted_Horizontal",
                                                                      0.2f};
inline FLOAT_THRESHOLD postprocess_Lines_MinLengths_Dotted_Vertical{"postprocess_Lines_MinLengths_Dotted_Vertical",
                                                                    0.2f};

// Dumps: naming a file sets its bit in the flags as well.
inline INT_THRESHOLD save_lines_flag{"save_lines_flag", 0};
inline ARRAY_THRESHOLD save_lines_dir{"save_lines_dir", ""};
inline ARRAY_THRESHOLD save_lines_img{"save_lines_img", ""};
inline ARRAY_THRESHOLD save_lines_vrn{"save_lines_vrn", ""};
inline ARRAY_THRESHOLD save_lines_vote{"save_lines_vote", ""};
inline ARRAY_THRESHOLD _save_linesthr{"_save_linesthr", ""};

// What is shown.
inline INT_THRESHOLD leader_window{"leader_window", 0};
inline INT_THRESHOLD postprocess_display_linevoting{"postprocess_display_linevoting", 0};
inline INT_THRESHOLD postprocess_displaylines_BeforeVsAfter{"postprocess_displaylines_BeforeVsAfter", 0};
inline INT_THRESHOLD postprocess_displaylines_ImgVsVorna{"postprocess_displaylines_ImgVsVorna", 0};
inline INT_THRESHOLD touchline_display_cells{"touchline_display_cells", 0};
inline INT_THRESHOLD touchline_display_chars{"touchline_display_chars", 0};
inline INT_THRESHOLD touchline_display_lists{"touchline_display_lists", 0};
inline INT_THRESHOLD touchline_display_outlines{"touchline_display_outlines", 0};
inline INT_THRESHOLD touchline_display_roughlyequaloutlines{"touchline_display_roughlyequaloutlines", 0};
inline INT_THRESHOLD touchline_DisplayLineconnections{"touchline_DisplayLineconnections", 0};
inline INT_THRESHOLD touchline_displaylineremovalfailure{"touchline_displaylineremovalfailure", 0};
inline INT_THRESHOLD touchline_DisplayUnderlinesOutline{"touchline_DisplayUnderlinesOutline", 0};
inline INT_THRESHOLD touchline_touchchar_DisplayDebugWin{"touchline_touchchar_DisplayDebugWin", 0};

}  // namespace tevk
