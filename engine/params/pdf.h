#pragma once
// Parameters of zoning by PDF information.
#include "host/base/parameter.h"

namespace tevk {

// How much of a box is graphics: against its area, and against its text.
inline DOUBLE_THRESHOLD pparse_PDF_grratioinbox{"pparse_PDF_grratioinbox", 0.2};
inline DOUBLE_THRESHOLD pparse_PDF_grtextratioinbox{"pparse_PDF_grtextratioinbox", 0.4};

// What is shown.
inline INT_THRESHOLD pparse_PDF_displayimg{"pparse_PDF_displayimg", 0};
inline INT_THRESHOLD pparse_PDF_displaymaps{"pparse_PDF_displaymaps", 0};
inline INT_THRESHOLD pparse_PDF_tagged_debugdetailwin{"pparse_PDF_tagged_debugdetailwin", 0};
inline INT_THRESHOLD pparse_PDF_tagged_debugresultwin{"pparse_PDF_tagged_debugresultwin", 0};

}  // namespace tevk
