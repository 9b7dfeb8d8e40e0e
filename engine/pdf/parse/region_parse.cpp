#include "engine/pdf/parse/region_parse.h"

namespace tevk {

void pdf_parse(DLIST<POLY_BASE>&, const PIXELS&, CLASSIFIER_SLOT*, int) {}

}  // namespace tevk
