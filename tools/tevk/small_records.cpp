// A page takes a million small records, most of them for a moment. This program keeps them in lists by size: taking one
// and giving it back costs a few instructions, and nothing stands between them in memory.
#include <sys/mman.h>

#include <array>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <mutex>
#include <new>
#include <utility>

namespace {

// Sizes are multiples of the first grain up to a limit, and of the second one above it.
constexpr std::size_t kGrain = 16, kSmall = 512;
constexpr std::size_t kCoarseGrain = 256, kLargest = 4096;
constexpr std::size_t kBlock = std::size_t{1} << 16;  // holds records of one size
constexpr std::size_t kRoom = std::size_t{1} << 32;   // of addresses; only what is touched takes memory
constexpr std::size_t kLargePage = std::size_t{1} << 21;

/// The place of a size among those that there are.
constexpr std::size_t place_of(std::size_t size) {
  if (size > kSmall) return kSmall / kGrain + (size - kSmall + kCoarseGrain - 1) / kCoarseGrain;
  return size > 0 ? (size + kGrain - 1) / kGrain : 1;
}
constexpr std::size_t size_at(std::size_t place) {
  constexpr std::size_t kSmallSizes = kSmall / kGrain;
  return place <= kSmallSizes ? place * kGrain : kSmall + (place - kSmallSizes) * kCoarseGrain;
}

struct FreeRecord {
  FreeRecord* next;
};
constinit thread_local std::array<FreeRecord*, place_of(kLargest) + 1> free_records{};  // by the place of their size

// No address lies in the room until there is one.
constinit uintptr_t room = UINTPTR_MAX / 2;
constinit std::size_t blocks_used = 0;
constinit std::array<uint8_t, kRoom / kBlock> sizes_of_blocks{};  // their places
constinit std::mutex room_mutex;

void* large_record(std::size_t size) {
  for (;;) {
    if (void* const record = std::malloc(size)) return record;
    const std::new_handler handler = std::get_new_handler();
    if (!handler) throw std::bad_alloc();
    handler();
  }
}

/// Null when the system has no room, or it is full.
std::byte* new_block(std::size_t size_place) {
  const std::scoped_lock lock(room_mutex);
  if (blocks_used == 0) {
    void* const start =
        mmap(nullptr, kRoom + kLargePage, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (start == MAP_FAILED) {
      blocks_used = sizes_of_blocks.size();
      return nullptr;
    }
    room = (reinterpret_cast<uintptr_t>(start) + kLargePage - 1) / kLargePage * kLargePage;
    madvise(reinterpret_cast<void*>(room), kRoom, MADV_HUGEPAGE);
  }
  if (blocks_used == sizes_of_blocks.size()) return nullptr;
  sizes_of_blocks[blocks_used] = static_cast<uint8_t>(size_place);
  return reinterpret_cast<std::byte*>(room + blocks_used++ * kBlock);
}

/// Takes the first record of a new block and leaves the others for later.
[[gnu::noinline]] void* first_of_new_block(std::size_t size_place) {
  const std::size_t size = size_at(size_place);
  std::byte* const block = new_block(size_place);
  if (!block) return large_record(size);
  FreeRecord* next = nullptr;
  for (std::size_t place = kBlock / size * size; place > size;) {
    place -= size;
    next = new (block + place) FreeRecord{next};
  }
  free_records[size_place] = next;
  return block;
}

}  // namespace

void* operator new(std::size_t size) {
  if (size > kLargest) return large_record(size);
  const std::size_t size_place = place_of(size);
  FreeRecord*& first = free_records[size_place];
  if (!first) return first_of_new_block(size_place);
  return std::exchange(first, first->next);
}

void operator delete(void* record) noexcept {
  const uintptr_t place = reinterpret_cast<uintptr_t>(record) - room;
  if (place >= kRoom) return std::free(record);
  FreeRecord*& first = free_records[sizes_of_blocks[place / kBlock]];
  first = new (record) FreeRecord{first};
}
void operator delete(void* record, std::size_t) noexcept { operator delete(record); }
