/*
 * Draws three similar Cyrillic letters from a font and offers each to the check under every one of
 * the three codes, its own included. Whatever the cell was told, the first candidate must end as
 * the drawn letter, so right answers have to survive too.
 */
#include "engine/fwx/networks/cyrillic_letters.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/fwx/files/model_files.h"
#include "engine/fwx/fwx_engine.h"
#include "host/base/settings.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

TEST(CyrillicLetters, AreToldApart) {
  ASSERT_EQ(fwx_init(), 0);
  std::ifstream file(data_file("cyrillic.shp"), std::ios::binary);
  ASSERT_EQ(fwx_load_shapes(file), 0);
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 50);
  // The second values are the letters' Windows-1251 codes.
  const std::pair<char32_t, char> letters[] = {{U'и', '\xE8'}, {U'н', '\xED'}, {U'п', '\xEF'}};
  for (const auto& [drawn, right] : letters) {
    const I2BOX box = *face.ink_box(drawn);
    CImage image(box.width(), box.height(), 1);
    // Shifting by the corner of the ink box puts the ink flush with the image's edges.
    face.draw(image, -box.left, -box.top, std::u32string(1, drawn));
    for (const auto& [other, told] : letters) {
      FWX_CELL cell;
      cell.ink = FwxInkRows(PIXELS(&image), box.width(), box.height());
      cell.candidates = {{.codes = {told}, .score = 600}};
      fwx_check_cyrillic_letters(cell, 600);
      EXPECT_EQ(cell.candidates.front().codes[0], right) << "not " << told;
    }
  }
  EXPECT_EQ(fwx_shutdown(), 0);
}

}  // namespace
}  // namespace tevk
