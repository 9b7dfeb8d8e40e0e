#include "tools/tevk/large_pages.h"

#include <malloc.h>
#include <sys/mman.h>

#include <climits>
#include <cstdlib>
#include <memory>

namespace tevk {

void use_large_pages() {
  constexpr std::size_t kLargePage = std::size_t{2} << 20;
  constexpr std::size_t kRoom = 128 * kLargePage;  // more than most images need
  // What is freed stays in the heap for what comes next.
  mallopt(M_MMAP_MAX, 0);
  mallopt(M_TRIM_THRESHOLD, INT_MAX);
  void* const room = std::malloc(kRoom);
  void* first = room;
  std::size_t left = kRoom;
  if (room != nullptr && std::align(kLargePage, kLargePage, first, left) != nullptr) {
    madvise(first, left / kLargePage * kLargePage, MADV_HUGEPAGE);
  }
  std::free(room);
}

void share_large_pages() { mallopt(M_ARENA_MAX, 1); }

}  // namespace tevk
