#pragma once
// Rows of a PNG file hold by how much each byte differs from what is foretold by its neighbours.
#include <cstdint>
#include <vector>

namespace tevk {

/// Rows with 8 bits a colour, from top to bottom.
class PngRows {
 public:
  /// So many bytes behind the last row are read, too.
  static constexpr int kRoomBehind = 4;

  /// So many colours a pixel has: 1, 3 or 4.
  PngRows(const uint8_t* rows, int width, int colours);
  /// The pixels of the next row, until another one is asked for; null when the file is damaged.
  const uint8_t* next();

 private:
  template <class Pixel>
  bool restore(int way, const uint8_t* differences);

  const uint8_t* from_;
  int bytes_, colours_;
  std::vector<uint8_t> row_, above_;
};

}  // namespace tevk
