#pragma once
#include <any>
#include <cstdint>
#include <list>
#include <memory_resource>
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
    PIXELS pixels;
    CellNotes notes;
  };
  /// A place of a hash table without chains: these would be read from all over the memory.
  struct Place {
    uint64_t fingerprint = 0;  // of the outlines
    Drawn* drawn = nullptr;
  };
  /// Where the image is, or is to be put.
  Place& place_of(uint64_t fingerprint);
  void make_room();

  std::pmr::monotonic_buffer_resource memory_;  // pixels and all else go at once
  std::pmr::list<Drawn> images_{&memory_};      // each before its pixels
  std::vector<Place> places_;                   // a power of two, at least half of them free
};

}  // namespace tevk
