#pragma once
// Pages as image files in memory: a bilevel one, and patches of colour that lie on it.
#include <memory>

#include "engine/colour/layers/mrc_layers.h"
#include "host/base/errors.h"

namespace tevk {

class CPage;

void delete_mrc_mem_layers(MRC_MEM_LAYER_LIST* list);

/// Makes a page of the files; there is none when one of them can't be used. A single file without resolutions becomes
/// the page's colour image as it is.
RECERR load_mrc_mem_layers(const MRC_MEM_LAYER_LIST& list, std::unique_ptr<CPage>& page);

}  // namespace tevk
