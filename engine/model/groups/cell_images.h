#pragma once
#include <any>
#include <memory_resource>
#include <string>
#include <string_view>
#include <unordered_map>

#include "host/base/list.h"
#include "host/image/image.h"

namespace tevk {

class CHAR_GROUP;
class CHAR_RESULT;

struct CellImage : PIXELS {
  std::any* notes = nullptr;  // what a classifier knows of the pixels, for the next time; null if they aren't kept
};

/// The images of a page's cells. One stage after the other asks for them: they are drawn once for all results that have
/// the same outlines.
class CellImages {
 public:
  /// The result's ink alone. Others look at the same pixels, so nobody may change them.
  CellImage image_of(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);

 private:
  struct Drawn {
    PIXELS pixels;
    std::any notes;
  };
  /// Not declared as noexcept: then the map keeps what it answers, and compares that first.
  struct OutlinesHash {
    std::size_t operator()(const std::pmr::string& outlines) const { return std::hash<std::string_view>()(outlines); }
  };
  std::pmr::monotonic_buffer_resource memory_;                                       // pixels and all else go at once
  std::pmr::unordered_map<std::pmr::string, Drawn, OutlinesHash> images_{&memory_};  // by the outlines
  std::pmr::string outlines_;                                                        // of the result that is asked for
};

}  // namespace tevk
