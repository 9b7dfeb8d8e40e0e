#pragma once
#include "host/base/list.h"

namespace tevk {

class CLASSIFIER_SET;
class POLY_REGN;

/// Takes specks out of the groups, where a region is full of them, and classifies the groups again.
void post_blocking_noise_pass(const ISLIST<POLY_REGN>& regions, CLASSIFIER_SET& classifiers);

}  // namespace tevk
