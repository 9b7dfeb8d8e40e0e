#pragma once
// Letters of known fonts, as they are printed at 300 dots per inch. tools/models/bold makes them.
#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/fcon/groups/character_forms.h"

namespace tevk {

// The file: for each kind of face and each character a head, then its entries.

/// What a kind of face is called: sans or serif, regular or bold, upright or italic. Its place is a sum of FaceKind.
constexpr std::string_view kFaceTags[] = {"sare", "sabe", "sari", "sabi", "sere", "sebe", "seri", "sebi"};
constexpr int kFaceTagCount = 8;
enum FaceKind { kBoldFace = 1, kItalicFace = 2, kSerifFace = 4 };

struct KnbHead {
  char tag[4];
  int16_t code;
  int16_t entries;
};
static_assert(sizeof(KnbHead) == 8);

/// All zeros when the font hasn't got the character.
struct [[gnu::packed]] KnbEntry {
  int8_t width;
  int8_t height;
  int8_t stroke_width;
  int16_t black_pixels;
};
static_assert(sizeof(KnbEntry) == 5);

/// Entries of each font, one for each size: 6 to 16 points.
constexpr int kKnbSizes = 11;

class KNOWLEDGE_BASE {
 public:
  /// Adds the letters of a file. False when it is damaged; what stands before that counts.
  bool add(std::span<const uint8_t> file);

  /// Of one character, font by font.
  std::span<const KnbEntry> entries(int face_kind, uint16_t code) const;

 private:
  std::array<std::array<std::vector<KnbEntry>, kCharSlots>, kFaceTagCount> slots_;
};

}  // namespace tevk
