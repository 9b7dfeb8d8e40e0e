/*
 * Replaces the global new and delete. The thread that called use_small_blocks() gets up to 512
 * bytes from lists by size, filled from chunks in one reserved range of addresses; other requests
 * go to malloc. Only one thread may be served, since the lists and the chunk counter have no lock.
 * Blocks freed by other threads gather in `returned` until the served thread runs out of free
 * ones.
 */
#include "tools/tevk/small_blocks.h"

// Sanitizers find out who still uses the memory of deleted records, so there the usual heap stays.
#ifdef __SANITIZE_ADDRESS__

void tevk::use_small_blocks() {}

#else

#include <sys/mman.h>

#include <array>
#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <new>

namespace tevk {
namespace {

constexpr std::size_t kStep = 16, kLargest = 512;     // bytes
constexpr std::size_t kChunk = std::size_t{1} << 16;  // holds blocks of one size
constexpr std::size_t kRoom = std::size_t{1} << 30;   // addresses; memory is taken as it is used
constexpr std::size_t kInLargePages = std::size_t{1} << 25;

struct Block {
  Block* next;
};

/// The blocks of one size.
struct Blocks {
  Block* free = nullptr;
  std::uintptr_t next = 0, end = 0;        // the rest of a chunk, which nobody had yet
  std::atomic<Block*> returned = nullptr;  // by other threads
};

constinit std::array<Blocks, kLargest / kStep + 1> sizes{};  // in steps
constinit std::array<uint8_t, kRoom / kChunk> size_of_chunk{};
constinit std::uintptr_t room = 0;
constinit std::size_t chunks = 0;  // in use
thread_local constinit bool is_served = false;

void* take_from_heap(std::size_t size) {
  for (;;) {
    if (void* const memory = std::malloc(size > 0 ? size : 1)) return memory;
    const std::new_handler make_room = std::get_new_handler();
    if (!make_room) throw std::bad_alloc();
    make_room();
  }
}

[[gnu::noinline]] void* take_another(std::size_t steps) {
  Blocks& blocks = sizes[steps];
  // Takes the whole list at once; acquire makes the links written by other threads visible.
  if (Block* const block = blocks.returned.exchange(nullptr, std::memory_order_acquire)) {
    blocks.free = block->next;
    return block;
  }
  const std::size_t size = steps * kStep;
  // Also true at first, when both are 0. Blocks of 48 bytes leave 16 bytes of a chunk unused.
  if (blocks.end - blocks.next < size) {
    // Such memory lies outside the room, so give_back() hands it to free().
    if (chunks == size_of_chunk.size()) return take_from_heap(size);
    size_of_chunk[chunks] = static_cast<uint8_t>(steps);
    blocks.next = room + chunks++ * kChunk;
    blocks.end = blocks.next + kChunk;
  }
  void* const block = reinterpret_cast<void*>(blocks.next);
  blocks.next += size;
  return block;
}

void give_back(void* memory) {
  // Addresses below the room, null among them, wrap round to huge values, so one comparison checks
  // both ends.
  const std::uintptr_t place = reinterpret_cast<std::uintptr_t>(memory) - room;
  if (room == 0 || place >= kRoom) return std::free(memory);
  Blocks& blocks = sizes[size_of_chunk[place / kChunk]];
  auto* const block = static_cast<Block*>(memory);
  if (is_served) {
    block->next = blocks.free;
    blocks.free = block;
  } else {
    block->next = blocks.returned.load(std::memory_order_relaxed);
    // A failed exchange puts the current head into block->next, so the loop needs no body.
    while (!blocks.returned.compare_exchange_weak(block->next, block, std::memory_order_release)) {
    }
  }
}

}  // namespace

void use_small_blocks() {
  void* const memory = mmap(nullptr, kRoom, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
  if (memory == MAP_FAILED) return;
  madvise(memory, kInLargePages, MADV_HUGEPAGE);
  room = reinterpret_cast<std::uintptr_t>(memory);
  is_served = true;
}

}  // namespace tevk

void* operator new(std::size_t size) {
  using namespace tevk;
  if (!is_served || size > kLargest) return take_from_heap(size);
  // 40 bytes take 3 steps, a block of 48; a size of 0 still gets a block of its own.
  const std::size_t steps = size > 0 ? (size + kStep - 1) / kStep : 1;
  Blocks& blocks = sizes[steps];
  Block* const block = blocks.free;
  if (!block) return take_another(steps);
  blocks.free = block->next;
  return block;
}
void operator delete(void* memory) noexcept { tevk::give_back(memory); }
void operator delete(void* memory, std::size_t) noexcept { tevk::give_back(memory); }

#endif
