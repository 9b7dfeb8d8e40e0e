/*
 * Does nothing in either method, so calls leave the object unchanged.
 */
#include "engine/fcon/bold.h"

namespace tevk {

void CBold::classifyItalic() {}
void CBold::showItalicEvidence() const {}

}  // namespace tevk
