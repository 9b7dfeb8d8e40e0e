#pragma once
// Words that look like noise stand marked among the letters until every look at the page is done.
#include "host/page/letter.h"

namespace tevk {

/// Takes the marked words from index `first` on out of the text, each with one of the gaps beside it.
void drop_marked_noise(CLetterCont& letters, int first);

}  // namespace tevk
