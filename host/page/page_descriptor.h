#pragma once
// The page descriptor: what is searched on a page. A byte each for text, tables and graphics, from the lowest on, and
// marks above them.
#include <cstdint>

namespace tevk {

// Bits of such a byte.
constexpr uint32_t kNotSearched = 1;
/// Text: a single column of it; tables: nothing but text; graphics: nothing but these.
constexpr uint32_t kSureContent = 2;
constexpr uint32_t kSearched = 4;

constexpr uint32_t make_descriptor(uint32_t text, uint32_t tables, uint32_t graphics) {
  return text | tables << 8 | graphics << 16;
}
constexpr uint32_t text_search(uint32_t descriptor) { return descriptor & 0xFF; }
constexpr uint32_t table_search(uint32_t descriptor) { return descriptor >> 8 & 0xFF; }
constexpr uint32_t graphic_search(uint32_t descriptor) { return descriptor >> 16 & 0xFF; }
constexpr uint32_t with_table_search(uint32_t descriptor, uint32_t tables) {
  return (descriptor & ~0xFF00u) | tables << 8;
}
/// The descriptor without its marks.
constexpr uint32_t searched_content(uint32_t descriptor) { return descriptor & 0xFFFFFF; }

constexpr uint32_t kAutomaticDescriptor = make_descriptor(kSearched, kSearched, kSearched);
/// What a caller marked, and nothing else.
constexpr uint32_t kUserZonesDescriptor = make_descriptor(kNotSearched, kNotSearched, kNotSearched);

// Marks.
constexpr uint32_t kNoBlockZones = 0x1000000;
constexpr uint32_t kSureText = 0x2000000;
constexpr uint32_t kNoColourParse = 0x20000000;

}  // namespace tevk
