#include "engine/fcon/bold/bold.h"

namespace tevk {

int CBold::pageBaseDensity() const { return -1; }
void CBold::measureLineWidths() {}
void CBold::markDefinitelyRegular(int) {}
void CBold::markDefinitelyBold(int) {}
void CBold::showBoldMarks() const {}

}  // namespace tevk
