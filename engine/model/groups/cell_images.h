#pragma once
#include <any>
#include <list>
#include <memory_resource>
#include <string>
#include <string_view>
#include <vector>

#include "host/base/list.h"
#include "host/image/image.h"

namespace tevk {

class CHAR_GROUP;
class CHAR_RESULT;

/// What classifiers know of an image's pixels, for the next time that they are asked about the same.
struct CellNotes {
  std::any csel;
  std::any fwx;
};

struct CellImage : PIXELS {
  CellNotes* notes = nullptr;  // null if they aren't kept
};

/// The images of a page's cells. One stage after the other asks for them: they are drawn once for all results that have
/// the same outlines.
class CellImages {
 public:
  /// The result's ink alone. Others look at the same pixels, so nobody may change them.
  CellImage image_of(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);

 private:
  struct Drawn {
    std::string_view outlines;
    PIXELS pixels;
    CellNotes notes;
  };
  /// A place of a hash table without chains: these would be read from all over the memory.
  struct Place {
    std::size_t hash = 0;
    Drawn* drawn = nullptr;
  };
  /// Where the outlines are, or are to be put.
  Place& place_of(std::size_t hash, std::string_view outlines);
  void make_room();

  std::pmr::monotonic_buffer_resource memory_;  // pixels and all else go at once
  std::pmr::list<Drawn> images_{&memory_};  // each behind its outlines, before its pixels
  std::vector<Place> places_;  // a power of two, at least half of them free
  std::string outlines_;       // of the result that is asked for
};

}  // namespace tevk
