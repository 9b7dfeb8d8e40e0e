#include "engine/fcon/bold/bold.h"

namespace tevk {

void CBold::boldZonesByMarks() {}
void CBold::refineZoneWords(int) {}
void CBold::refineZoneItalic() {}
void CBold::refineLineMinorities(double) {}

}  // namespace tevk
