/*
 * Reads blurred scans with the engine's data folder as it is and with a copy that lacks soft.net,
 * and compares how many words come out right. OtherData builds that copy from links, and a setting
 * points the engine to it for a scope. A reading without the file must still work, and a wrong
 * file in its place must give the same text as none.
 */
#include "engine/face/read/soft_look.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>

#include "engine/face/exports.h"
#include "host/base/settings.h"
#include "host/image/scale.h"
#include "tests/host/image/printed_text.h"

namespace tevk {
namespace {

/// The engine's data files, with another one in place of soft.net.
class OtherData {
 public:
  OtherData() : folder_(testing::TempDir() + "soft_look_data") {
    // What a broken run left behind has to go first, since a link cannot be created where one
    // exists.
    std::filesystem::remove_all(folder_);
    std::filesystem::create_directory(folder_);
    for (const auto& file : std::filesystem::directory_iterator(data_file("")))
      if (file.path().filename() != "soft.net")
        std::filesystem::create_symlink(file.path(), folder_ / file.path().filename());
  }
  // Removing the folder deletes the links in it, not the data files that they lead to.
  ~OtherData() { std::filesystem::remove_all(folder_); }
  // A copy would share the folder, and the first of the two to end would remove it for both.
  OtherData(const OtherData&) = delete;
  OtherData& operator=(const OtherData&) = delete;

  std::filesystem::path file() const { return folder_ / "soft.net"; }
  std::string folder() const { return folder_; }

 private:
  std::filesystem::path folder_;
};

struct Blur {
  int letters;   // size of the em in pixels of the scan
  double blur;   // pixels
  double grain;  // levels
};

/// So coarse and blurred that letters touch.
CImage blurred_scan(const Blur& blur) {
  constexpr int kTimes = 3;
  const CImage page = to_grey(printed_page(kTimes * blur.letters));
  const I2COORD size(page.x_size() / kTimes, page.y_size() / kTimes);
  // The page is drawn three times too large and averaged down, so letters of 12 are printed at 36
  // and get grey edges before the blur is added.
  return scanned(GetImageArea(page, {}, size, StretchMode::area_mean), blur.blur, 0.6, blur.grain);
}

std::string read(const CImage& scan) {
  CPage page;
  page.load(scan);
  CLetterCont letters;
  EXPECT_EQ(VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr), 0);
  return letters.ToUtf8();
}

int right_words(const std::string& read) {
  constexpr std::string_view kPrinted = " A page that is printed in one size for all to read. ";
  std::istringstream text(read);
  int right = 0;
  for (std::string word; text >> word;) right += kPrinted.find(" " + word + " ") != kPrinted.npos;
  return right;
}

TEST(SoftLook, ReadsWordsWhoseInkRunsTogether) {
  const OtherData data;
  int right = 0, right_by_ink = 0;
  for (const Blur& blur : {Blur{12, 1.2, 0}, Blur{16, 1.7, 4}}) {
    const CImage scan = blurred_scan(blur);
    right += right_words(read(scan));
    // It starts after the full reading and ends with each turn of the loop, so the next scan is
    // read with soft.net again.
    const SettingsOverride elsewhere({{"data_folder", data.folder()}});
    right_by_ink += right_words(read(scan));
  }
  // Some words must be read without the file too; otherwise the gain could come from a reading
  // that fails altogether.
  EXPECT_GT(right_by_ink, 0);
  EXPECT_GE(right, right_by_ink + 30);
}

TEST(SoftLook, DoesWithoutItsFileWhenThatIsDamaged) {
  const CImage scan = blurred_scan({12, 1.2, 0});
  const OtherData data;
  const SettingsOverride elsewhere({{"data_folder", data.folder()}});
  const std::string by_ink = read(scan);
  // Another data file under this name can be opened but has the wrong content. The text to compare
  // with was read before, while there was no file.
  std::filesystem::copy_file(data_file("vtdata.bin"), data.file());
  EXPECT_EQ(read(scan), by_ink);
}

}  // namespace
}  // namespace tevk
