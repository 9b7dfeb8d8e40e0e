#pragma once
// Reads the data files of the table classifier.
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/csel/csel_records.h"

namespace tevk {

/// The letters that the kinds have in the file names.
enum class CselFileKind : char {
  prototypes = 'b',
  candidates = 'p',  // which codes the zones of a glyph allow
  features = 'f',    // how features are normalised; of language 0 only
  selection = 'z',   // which classes are tried
};

/// A whole file in memory. Where it is missing or damaged, these halt and say which file it was.
class CselFile {
 public:
  CselFile(CselFileKind kind, int language);

  /// A table of `count` elements; it lives as long as the file.
  template <class T>
  std::span<const T> table(CSEL_PLACE place, std::size_t count) const {
    return {reinterpret_cast<const T*>(bytes_at(place, count * sizeof(T), alignof(T))), count};
  }
  template <class T>
  const T& record(CSEL_PLACE place) const {
    return table<T>(place, 1)[0];
  }

  [[noreturn]] void halt(const char* why) const;
  void require(bool sound, const char* why) const {
    if (!sound) halt(why);
  }

 private:
  const std::byte* bytes_at(CSEL_PLACE place, std::size_t size, std::size_t alignment) const;

  CselFileKind kind_;
  std::string path_;
  std::vector<std::vector<std::byte>> blocks_;
};

}  // namespace tevk
