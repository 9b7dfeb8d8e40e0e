#include "engine/fcon/bold/bold.h"

namespace tevk {

void CBold::classifyItalic() {}
void CBold::showItalicEvidence() const {}

}  // namespace tevk
