#include "engine/sisits/shape_measures.h"

namespace tevk {

int vector_angle(int x0, int y0, int x1, int y1) { return iatan2_deg(x1 - x0, y1 - y0); }
int iatan2_deg(int, int) { return 0; }
int prof_first_le(NumberSpan, int, int, int) { return -1; }
int prof_last_le(NumberSpan, int, int, int) { return -1; }
int prof_first_ge(NumberSpan, int, int, int) { return -1; }
int prof_last_ge(NumberSpan, int, int, int) { return -1; }
int prof_argmin(NumberSpan, int, int) { return -1; }
int prof_argmin_back(NumberSpan, int, int) { return -1; }
int prof_argmax(NumberSpan, int, int) { return -1; }
int prof_argmax_back(NumberSpan, int, int) { return -1; }
int prof_min(NumberSpan, int, int) { return -1; }
int prof_max(NumberSpan, int, int) { return -1; }
bool profile_plateau_test(const SISITS_GLYPH&, const PlateauTest&) { return false; }

}  // namespace tevk
