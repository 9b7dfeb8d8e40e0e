#pragma once
// Blocks of 32 bytes and their multiples in memory that the caller provides. Blocks can be moved together to make room.
#include <cstddef>
#include <cstdint>
#include <span>

namespace tevk {

/// Elements form rings; one that is alone points to itself.
struct RING_LINK {
  RING_LINK() = default;
  RING_LINK(const RING_LINK&) = delete;
  RING_LINK& operator=(const RING_LINK&) = delete;

  RING_LINK* h_next = this;
  RING_LINK* h_back = this;
};
/// Puts the element's whole ring behind a place in another ring.
void ring_insert_after(RING_LINK& element, RING_LINK& place);
void ring_unlink(RING_LINK& element);

/// What stands before the data of each block. While a block is in use its links are the owner's: links of a ring of his
/// own, or no `h_next` and in `h_back` the address of the one pointer to the block.
struct OCR_BLOCK : RING_LINK {
  int32_t size = 0;         // with this header; below 0: the pool may move the block and mends the links then
  uint32_t owner_word = 0;  // goes with the block

  std::byte* data() { return reinterpret_cast<std::byte*>(this + 1); }
};

class OCR_SPACE {
 public:
  OCR_SPACE() = default;
  OCR_SPACE(const OCR_SPACE&) = delete;
  OCR_SPACE& operator=(const OCR_SPACE&) = delete;

  RING_LINK regions;               // by address
  OCR_BLOCK free_blocks;           // the head of their ring, by address
  OCR_BLOCK* next = &free_blocks;  // where the next search begins
  int32_t used = 0;                // bytes
  int32_t avail = 0;
};

/// Memory must outlive the pool's use. False when it is too small to hold a block.
bool ocr_pool_add_region(OCR_SPACE& pool, std::span<std::byte> memory);
/// Null when there is no room.
OCR_BLOCK* ocr_pool_alloc(OCR_SPACE& pool, std::size_t bytes);
/// Answers the size of the free block that the space is part of now.
int32_t ocr_pool_free(OCR_SPACE& pool, OCR_BLOCK& block);
/// Moves the movable blocks down over free ones.
void ocr_pool_compact(OCR_SPACE& pool);

}  // namespace tevk
