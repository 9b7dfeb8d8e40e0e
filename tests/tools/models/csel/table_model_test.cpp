/*
 * Makes the table files twice from the same fonts and languages, each time in a folder of its own,
 * and compares them byte by byte, so that nothing random gets into the tables.
 */
#include "tools/models/csel/table_model.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

#include "tools/typeset/face.h"

namespace tevk {
namespace {

std::string content(const std::filesystem::path& file) {
  std::ifstream in(file, std::ios::binary);
  // A file that can't be opened gives an empty string.
  return {std::istreambuf_iterator<char>(in), {}};
}

TEST(TableModelTest, SameBytesEachTime) {
  const std::string fonts[] = {kFontFolder + "liberation/LiberationSerif-Regular.ttf",
                               kFontFolder + "dejavu/DejaVuSans.ttf"};
  constexpr std::string_view languages[] = {"eng", "frn"};
  const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "table_model_test";
  for (const char* run : {"first", "second"}) {
    std::filesystem::create_directories(folder / run);
    make_csel_files(folder / run, languages, fonts);
  }
  for (const char* name : {"tvengf.bin", "tvengb.bin", "tvengp.bin", "tvengz.bin", "tvfrnb.bin", "tvfrnp.bin"}) {
    const std::string first = content(folder / "first" / name);
    // Two missing files would be equal too, so the size has to be checked as well.
    EXPECT_GT(first.size(), 1000) << name;
    // Compared outside the macro, so a failure prints the name and not the binary contents.
    EXPECT_TRUE(first == content(folder / "second" / name)) << name;
  }
  std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace tevk
