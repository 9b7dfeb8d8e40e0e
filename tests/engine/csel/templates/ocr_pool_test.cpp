/*
 * Exercises a pool that carves memory handed to it into blocks, joins freed neighbours and slides
 * movable blocks down. The fixture owns both the memory and the pool, so a test adds a region
 * before it allocates. Free blocks are read by walking the ring that starts in the pool, which
 * shows their order as well as their sizes. Compaction can change a block's address, so the checks
 * after it find moved blocks through links or offsets.
 */
#include "engine/csel/templates/ocr_pool.h"

#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <string>
#include <vector>

namespace tevk {
namespace {

class OcrPool : public testing::Test {
 protected:
  static constexpr int kHeader = 32;  // of a region

  OCR_BLOCK* alloc(std::size_t bytes, const char* text = "") {
    OCR_BLOCK* block = ocr_pool_alloc(pool_, bytes);
    // Even an empty text writes its terminator; a request for 0 bytes still leaves 32 - 24 = 8
    // bytes for it.
    if (block) std::strcpy(reinterpret_cast<char*>(block->data()), text);
    return block;
  }
  static std::string text_of(OCR_BLOCK& block) { return reinterpret_cast<char*>(block.data()); }
  int offset_of(const OCR_BLOCK* block) const {
    return static_cast<int>(reinterpret_cast<const std::byte*>(block) - memory_.data());
  }
  std::vector<int> free_sizes() const {
    std::vector<int> sizes;
    for (const RING_LINK* link = pool_.free_blocks.h_next; link != &pool_.free_blocks; link = link->h_next)
      sizes.push_back(static_cast<const OCR_BLOCK*>(link)->size);
    return sizes;
  }

  // Aligned to 32, so a region that starts here loses nothing to rounding and its first block lies
  // at kHeader.
  alignas(32) std::array<std::byte, 1024> memory_;
  OCR_SPACE pool_;
};

using Sizes = std::vector<int>;

TEST_F(OcrPool, HandsOutGranulesAndJoinsWhatComesBack) {
  ASSERT_TRUE(ocr_pool_add_region(pool_, std::span(memory_).first(kHeader + 256)));
  OCR_BLOCK* const a = alloc(0);
  OCR_BLOCK* const b = alloc(8);
  // With the header, 9 bytes come to 33 and need a second granule of 32, while 8 bytes fill one
  // exactly.
  OCR_BLOCK* const c = alloc(9);
  EXPECT_EQ((Sizes{a->size, b->size, c->size}), (Sizes{32, 32, 64}));
  EXPECT_EQ(pool_.used, 128);
  EXPECT_EQ(alloc(105), nullptr) << "24 bytes of a block are its header";
  OCR_BLOCK* const d = alloc(104);
  ASSERT_NE(d, nullptr);
  EXPECT_TRUE(free_sizes().empty());

  EXPECT_EQ(ocr_pool_free(pool_, *a), 32);
  c->size = -c->size;
  EXPECT_EQ(ocr_pool_free(pool_, *c), 64) << "movable or not";
  EXPECT_EQ(free_sizes(), (Sizes{32, 64}));
  EXPECT_EQ(ocr_pool_free(pool_, *b), 128) << "with those on both sides";
  EXPECT_EQ(ocr_pool_free(pool_, *d), 256);
  EXPECT_EQ(pool_.avail, 256);
  EXPECT_EQ(pool_.used, 0);
}

TEST_F(OcrPool, GrowsByMoreMemory) {
  const std::span<std::byte> memory(memory_);
  EXPECT_FALSE(ocr_pool_add_region(pool_, memory.first(63)));
  // Rounding offset 1 up to 32 leaves 96 bytes, of which the region header takes 32.
  ASSERT_TRUE(ocr_pool_add_region(pool_, memory.subspan(1, 127)));
  EXPECT_EQ(free_sizes(), (Sizes{64})) << "from the next multiple of 32 on";
  EXPECT_FALSE(ocr_pool_add_region(pool_, memory.subspan(128, 31)));
  // This memory starts where the first region ends, so it needs no header of its own: 64 + 64 =
  // 128.
  ASSERT_TRUE(ocr_pool_add_region(pool_, memory.subspan(128, 64)));
  EXPECT_EQ(free_sizes(), (Sizes{128})) << "the region goes on";
  ASSERT_TRUE(ocr_pool_add_region(pool_, memory.subspan(512, 128)));
  ASSERT_TRUE(ocr_pool_add_region(pool_, memory.subspan(256, 64)));
  EXPECT_EQ(free_sizes(), (Sizes{128, 32, 96})) << "by address";
}

TEST_F(OcrPool, MovesBlocksDownAndMendsTheirLinks) {
  ASSERT_TRUE(ocr_pool_add_region(pool_, std::span(memory_).first(kHeader + 320)));
  const auto make_movable = [](OCR_BLOCK* block) { block->size = -block->size; };
  OCR_BLOCK* const gap = alloc(8);
  OCR_BLOCK* const listed = alloc(8, "listed");
  OCR_BLOCK* const second_gap = alloc(40);
  OCR_BLOCK* handle = alloc(40, "by a pointer");
  OCR_BLOCK* const alone = alloc(8, "alone");
  OCR_BLOCK* const third_gap = alloc(8);
  OCR_BLOCK* const fixed = alloc(8, "fixed");
  RING_LINK list;
  ring_insert_after(*listed, list);
  handle->h_next = nullptr;
  // A block outside a ring can belong to a single pointer: h_next is null and h_back holds that
  // pointer's address, through which compaction updates it.
  handle->h_back = reinterpret_cast<RING_LINK*>(&handle);
  handle->owner_word = 7;
  for (OCR_BLOCK* block : {listed, handle, alone}) make_movable(block);
  for (OCR_BLOCK* block : {gap, second_gap, third_gap}) ocr_pool_free(pool_, *block);

  ocr_pool_compact(pool_);
  auto& moved = static_cast<OCR_BLOCK&>(*list.h_next);
  EXPECT_EQ(list.h_back, &moved);
  EXPECT_EQ(offset_of(&moved), kHeader);
  EXPECT_EQ(text_of(moved), "listed");
  EXPECT_EQ(moved.size, -32);
  EXPECT_EQ(offset_of(handle), kHeader + 32);
  EXPECT_EQ(text_of(*handle), "by a pointer");
  EXPECT_EQ(handle->owner_word, 7);
  auto& last = *reinterpret_cast<OCR_BLOCK*>(memory_.data() + kHeader + 96);
  EXPECT_EQ(text_of(last), "alone");
  EXPECT_EQ(last.h_next, &last);
  EXPECT_EQ(text_of(*fixed), "fixed");
  // The moved blocks fill 32 + 64 + 32 = 128 bytes and the fixed one stays at 256, so 128 bytes
  // are free before it and 32 after it.
  EXPECT_EQ(free_sizes(), (Sizes{128, 32}));
  EXPECT_EQ(pool_.used + pool_.avail, 320);
}

}  // namespace
}  // namespace tevk
