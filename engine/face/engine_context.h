#pragma once
// What the engine knows of a page from locating its zones to the end of post-processing. It hangs on the page.
#include <cstdint>
#include <memory>
#include <optional>

#include "engine/blocking/sizes/text_size.h"
#include "engine/lines/line_records.h"
#include "engine/model/files/box_file.h"
#include "engine/model/outlines/outline_node.h"
#include "engine/model/page_records.h"
#include "engine/model/regions/region.h"
#include "engine/run/progress_record.h"
#include "host/base/list.h"
#include "host/image/image.h"
#include "host/page/page.h"

namespace tevk {

struct TAGZONE_STATE;

/// Whom a step of the engine tells how far it is.
struct ProgressListener {
  ProgressCallback callback = nullptr;  // null for nobody
  void* context = nullptr;
};

struct PPARSE_CONTEXT {
  /// The page must have its bilevel image, of which this takes a copy.
  PPARSE_CONTEXT(CPage& of_page, uint32_t page_descriptor, uint32_t page_options, ProgressListener listener);
  ~PPARSE_CONTEXT();
  PPARSE_CONTEXT(const PPARSE_CONTEXT&) = delete;
  PPARSE_CONTEXT& operator=(const PPARSE_CONTEXT&) = delete;

  /// Tells the host how much of zone location is done. Any answer but 0 ends it and is its result.
  int32_t report_percent(int percent) const;

  CPage& page;
  uint32_t descriptor;
  uint32_t options;  // page_option bits
  ProgressListener progress;
  int progress_base = 0;  // percent at which locating zones begins

  CImage working_image;  // of the page's size; steps draw on it
  PIXELS image;          // its view
  std::optional<Palette> palette;
  std::unique_ptr<CImage> palette_image;  // the colour image with at most 256 colours

  PageRecords records;                          // a step that makes or frees groups works inside a PageInWork of them
  DLIST<POLY_BASE> tree;                        // owned: outlines and regions
  ISLIST<POLY_REGN> text_regions;               // in the tree, in reading order
  ISLIST<POLY_REGN> other_regions;              // in the tree
  DLIST<POLY_BASE> margins;                     // owned; the noise region among them is the area inside the margins
  DLIST<TEXT_SIZE> text_sizes;                  // owned
  SegmentLines unused_lines;                    // owned: edges that made no rule line
  std::shared_ptr<TAGZONE_STATE> tagged_zones;  // null for a page without structure tags

  FillingMethod filling_method = FillingMethod::Normal;
  std::optional<int> classifier_slot;  // of the page's languages
  bool was_read = false;               // then the lines are used up
  std::optional<int> most_sweeps;      // of the word loop, in place of its parameter
  std::vector<XY_RECORD> known_boxes;  // of a test page; `box_file_letters` finds them by place
};

/// Frees the engine's data of a page, if it has any; its zones stay.
void free_engine_data(CPage& page);

}  // namespace tevk
