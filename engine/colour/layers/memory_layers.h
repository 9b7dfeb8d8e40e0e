#pragma once
// Pages as image files in memory: a bilevel one, and patches of colour that lie on it.
#include "engine/colour/layers/mrc_layers.h"
#include "host/base/errors.h"

namespace tevk {

class CPage;

void delete_mrc_mem_layers(MRC_MEM_LAYER_LIST* list);

/// Makes a page of the files.
RECERR load_mrc_mem_layers(const MRC_MEM_LAYER_LIST& list, CPage** page);

}  // namespace tevk
