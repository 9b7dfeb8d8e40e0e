/*
 * Holds the program's classifier in an atomic pointer, so threads may set and read it at once; it
 * is never freed here.
 */
#include "host/text/pcc_library.h"

#include <atomic>

namespace tevk {
namespace {

std::atomic<const PCC_LIBRARY*> present{nullptr};

}  // namespace

void pcc_set_library(const PCC_LIBRARY* library) { present = library; }
const PCC_LIBRARY* pcc_library() { return present; }

}  // namespace tevk
