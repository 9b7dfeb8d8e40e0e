#include "engine/csel/templates/ocr_pool.h"

#include <cstdlib>
#include <cstring>
#include <functional>
#include <memory>
#include <new>

namespace tevk {
namespace {

constexpr int32_t kGranule = 32;

/// Stands at the start of a region's memory. Blocks follow each other from the next granule to its end.
struct OCR_REGION : RING_LINK {
  int32_t size = 0;

  std::byte* begin() { return reinterpret_cast<std::byte*>(this); }
  std::byte* end() { return begin() + size; }
};
static_assert(sizeof(OCR_REGION) <= kGranule && sizeof(OCR_BLOCK) <= kGranule);

std::byte* begin_of(OCR_BLOCK& block) { return reinterpret_cast<std::byte*>(&block); }
std::byte* end_of(OCR_BLOCK& block) { return begin_of(block) + block.size; }

OCR_BLOCK* next_free(const OCR_BLOCK& block) { return static_cast<OCR_BLOCK*>(block.h_next); }

OCR_BLOCK& make_block(std::byte* memory, int32_t size) {
  auto* block = new (memory) OCR_BLOCK;
  block->size = size;
  return *block;
}

/// The last element before an address, searched from `last` backwards; the ring's head when there is none.
RING_LINK& last_before(const void* address, RING_LINK* last, const RING_LINK& head) {
  while (last != &head && std::less<const void*>()(address, last)) last = last->h_back;
  return *last;
}

/// Hands out a free block, or as much of its beginning as is wanted.
void take(OCR_SPACE& pool, OCR_BLOCK& block, int32_t size) {
  if (block.size - size >= kGranule) {
    ring_insert_after(make_block(begin_of(block) + size, block.size - size), block);
    block.size = size;
  }
  pool.next = next_free(block);
  ring_unlink(block);
  pool.used += block.size;
  pool.avail -= block.size;
}

/// Makes one free block of two when nothing lies between them.
bool join(OCR_SPACE& pool, OCR_BLOCK& block, OCR_BLOCK& next) {
  if (&block == &pool.free_blocks || &next == &pool.free_blocks || end_of(block) != begin_of(next)) return false;
  ring_unlink(next);
  block.size += next.size;
  return true;
}

/// Moves the block behind a free one to its place; answers the free block that is behind it then.
OCR_BLOCK& move_down(OCR_SPACE& pool, OCR_BLOCK& free, OCR_BLOCK& block) {
  const int32_t size = -block.size;
  const uint32_t owner_word = block.owner_word;
  const bool is_alone = block.h_next == &block;
  RING_LINK* const next = block.h_next;
  RING_LINK* const back = block.h_back;
  ocr_pool_free(pool, block);
  std::memmove(free.data(), block.data(), size - sizeof(OCR_BLOCK));
  take(pool, free, size);
  free.size = -size;
  free.owner_word = owner_word;
  if (is_alone) return *pool.next;
  free.h_next = next;
  free.h_back = back;
  if (next) next->h_back = &free;
  // The first word there is the link of a neighbour, or the owner's pointer.
  RING_LINK* const moved = &free;
  if (back) std::memcpy(static_cast<void*>(back), &moved, sizeof moved);
  return *pool.next;
}

}  // namespace

bool ocr_pool_add_region(OCR_SPACE& pool, std::span<std::byte> memory) {
  void* start = memory.data();
  std::size_t space = memory.size();
  if (!std::align(kGranule, kGranule, start, space)) return false;
  auto* begin = static_cast<std::byte*>(start);
  auto size = static_cast<int32_t>(space / kGranule * kGranule);
  RING_LINK& below = last_before(begin, pool.regions.h_back, pool.regions);
  if (&below != &pool.regions && static_cast<OCR_REGION&>(below).end() == begin) {
    static_cast<OCR_REGION&>(below).size += size;
  } else {
    if (size < 2 * kGranule) return false;
    auto* region = new (begin) OCR_REGION;
    region->size = size;
    ring_insert_after(*region, below);
    begin += kGranule;
    size -= kGranule;
  }
  pool.used += size;
  ocr_pool_free(pool, make_block(begin, size));
  return true;
}

OCR_BLOCK* ocr_pool_alloc(OCR_SPACE& pool, std::size_t bytes) {
  if (bytes > static_cast<std::size_t>(pool.avail)) return nullptr;
  const auto size = static_cast<int32_t>((bytes + sizeof(OCR_BLOCK) + kGranule - 1) / kGranule * kGranule);
  OCR_BLOCK* block = pool.next;
  while (block->size < size) {
    block = next_free(*block);
    if (block == pool.next) return nullptr;
  }
  take(pool, *block, size);
  return block;
}

int32_t ocr_pool_free(OCR_SPACE& pool, OCR_BLOCK& used) {
  OCR_BLOCK* block = &make_block(begin_of(used), std::abs(used.size));
  pool.used -= block->size;
  pool.avail += block->size;
  const bool is_below_next = pool.next != &pool.free_blocks && std::less<>()(block, pool.next);
  RING_LINK* const last = is_below_next ? pool.next->h_back : pool.free_blocks.h_back;
  auto& before = static_cast<OCR_BLOCK&>(last_before(block, last, pool.free_blocks));
  ring_insert_after(*block, before);
  if (join(pool, before, *block)) block = &before;
  join(pool, *block, *next_free(*block));
  pool.next = block;
  return block->size;
}

void ocr_pool_compact(OCR_SPACE& pool) {
  OCR_BLOCK* free = next_free(pool.free_blocks);
  for (RING_LINK* link = pool.regions.h_next; link != &pool.regions; link = link->h_next) {
    auto& region = static_cast<OCR_REGION&>(*link);
    while (free != &pool.free_blocks && std::less<>()(begin_of(*free), region.end())) {
      auto* behind = reinterpret_cast<OCR_BLOCK*>(end_of(*free));
      const bool is_movable = end_of(*free) != region.end() && behind->size < 0;
      free = is_movable ? &move_down(pool, *free, *behind) : next_free(*free);
    }
  }
}

}  // namespace tevk
