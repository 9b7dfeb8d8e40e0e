#pragma once
// What is known of a page by the tags of its document, while its zones are made of them.
#include <cstdint>
#include <deque>
#include <vector>

#include "engine/model/regions/region.h"
#include "host/base/geometry.h"
#include "host/page/letter.h"
#include "host/page/shape.h"

namespace tevk {

class CPage;

/// A region that was there before.
struct TZ_REGION {
  explicit TZ_REGION(POLY_REGN& of);

  POLY_REGN* region;  // in the outline tree, while zones are located
  int user_zone;      // of the region
  TRGV_Shape shape;
};

struct TZ_CONTAINER;

/// A record that is discarded takes no further part, but stays in its list.
struct TZ_RECORD {
  I2BOX box;
  TRGV_Shape shape;
  TZ_CONTAINER* container = nullptr;  // the element around it
  TZ_REGION* host = nullptr;          // where it lies
  int section = 0;                    // from 1 on; 0 for none
  bool discarded = false;

  /// Null for none, also when it was discarded.
  const TZ_CONTAINER* live_container() const;
};

/// An element that holds others.
struct TZ_CONTAINER : TZ_RECORD {
  uint64_t key = 0;
  POLY_REGN* region = nullptr;  // made for it
};

struct TZ_GRAPHIC : TZ_RECORD {
  uint64_t id = 0;  // 0 for the graphics of a section
};

struct TZ_LETTERS : TZ_RECORD {
  std::vector<const LETTER*> letters;  // in the order of the document
  int order = 0;                       // in which it is read, from 1 on; negative until all are numbered
};

struct TZ_TEXT : TZ_LETTERS {
  uint64_t id = 0;
  bool intact = true;  // holds all letters of its element
};

/// A list, or a table.
struct TZ_ITEMS : TZ_LETTERS {
  uint64_t id = 0;
  bool is_table = false;
  std::vector<uint64_t> keys;  // of its items
  std::vector<I2BOX> items;
};

/// A paragraph, or what of it lies together.
struct TZ_PARAGBOX : TZ_LETTERS {
  bool intact = true;
  bool settled = false;  // its shape has to mind what lies around it
  std::vector<I2BOX> lines;
};

struct TAGZONE_STATE {
  explicit TAGZONE_STATE(CPage& of) : page(of) {}

  CPage& page;
  I2COORD size;                 // of the page
  std::vector<LETTER> letters;  // those that count, as copies

  // Records may be added while a list is walked: those that are there stay where they are.
  std::deque<TZ_TEXT> texts;
  std::deque<TZ_ITEMS> items;
  std::deque<TZ_GRAPHIC> graphics;
  std::deque<TZ_CONTAINER> containers;
  std::deque<TZ_PARAGBOX> paragraphs;
  int last_order = 0;  // that was handed out, downwards from -1

  // Of the survey
  std::deque<TZ_REGION> root;     // the page, once it was surveyed
  bool root_usable = false;       // it takes records outside of every region that holds others
  std::deque<TZ_REGION> leaves;   // regions with contents of their own
  std::deque<TZ_REGION> holders;  // regions that hold others
  TRGV_Shape leaf_shape;          // of all leaves together
  TRGV_Shape holder_shape;        // the same of the holders
  TRGV_Shape container_shape;     // boxes of the containers that are left
  TRGV_Shape blockers;            // leaves, lists and tables
};

/// The regions that records may lie in: the holders in their order, then the page.
std::vector<TZ_REGION*> host_regions(TAGZONE_STATE& state);
/// What lies inside a region's bounds and isn't of it; in the page, the holders.
TRGV_Shape walls_of(const TAGZONE_STATE& state, const TZ_REGION& host);
/// The containers but a record's own.
TRGV_Shape containers_around(const TAGZONE_STATE& state, const TZ_RECORD& record);

inline bool meets(const TRGV_Shape& shape, const I2BOX& box) { return shape.IsIntersect(to_rect(box)); }
inline bool holds(const TRGV_Shape& shape, const I2BOX& box) { return shape.IsContain(to_rect(box)); }
inline I2BOX bounds_of(const TRGV_Shape& shape) { return to_box(shape.GetBoundRectangle()); }
inline bool beside(const I2BOX& a, const I2BOX& b) { return a.v_overlap(b) > 0; }
inline bool stacked(const I2BOX& a, const I2BOX& b) { return a.h_overlap(b) > 0; }

constexpr int kMargin = 5;  // pixels that are kept free around text
inline I2BOX with_margin(I2BOX box) {
  box.outset(kMargin, kMargin);
  return box;
}

/// Whether a record lies in the host and still counts.
inline bool counts_in(const TZ_RECORD& record, const TZ_REGION& host) {
  return !record.discarded && record.host == &host;
}

}  // namespace tevk
