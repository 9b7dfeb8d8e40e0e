/*
 * Offers a signbullets that touches nothing and reports no bullets.
 */
#include "engine/zones/bullets.h"

namespace tevk {

int signbullets(CPage&, const ISLIST<POLY_REGN>&) { return 0; }

}  // namespace tevk
