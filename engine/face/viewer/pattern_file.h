#pragma once
// Files of small bitmaps, each with the character that it shows.
#include <cstdint>
#include <map>
#include <string>

#include "host/image/image.h"

namespace tevk {

struct PATTERN {
  std::string file;
  CImage bitmap;
  int32_t id = -1;
  int32_t second = -1;
  uint8_t kind = 0;
  uint8_t low = 0;  // bytes of the code
  uint8_t high = 0;
  uint8_t flags = 0;

  static constexpr uint8_t kMarked = 0x8;
  static constexpr uint8_t kKept = 0x20;  // read although it is marked
  static constexpr uint8_t kPair = 0x40;  // the code is two characters

  /// What the code stands for, accents behind their letters.
  std::u16string text() const;
};

class CHPATTERN {
 public:
  /// Adds a file of patterns; a name that begins with "@" is a list of such names. False, and a line in the log, when
  /// one can't be read: what came before it stays.
  bool load(const std::string& name);

  /// By their codes; patterns of one code in the order of their files.
  const std::multimap<uint16_t, PATTERN>& patterns() const { return patterns_; }

 private:
  bool load_list(const std::string& name, int depth);
  bool load1(const std::string& file);
  bool load_any(const std::string& name, int depth);

  std::multimap<uint16_t, PATTERN> patterns_;
};

}  // namespace tevk
