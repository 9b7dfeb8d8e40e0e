#pragma once
// Zones: what a caller marked on the page (user zones), and what the engine found there (OCR zones).
#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "host/base/flags.h"
#include "host/base/geometry.h"
#include "host/page/colour_word.h"
#include "host/page/shape.h"
#include "host/page/table.h"

namespace tevk {

class POLY_REGN;

enum ZONETYPE : uint32_t {
  WT_FLOW = 0,
  WT_TABLE = 1,
  WT_GRAPHIC = 2,
  WT_AUTO = 3,  // a user zone in which everything is searched
  WT_IGNORE = 4,
  WT_FORM = 5,
  WT_VERTTEXT = 6,
  WT_LEFTTEXT = 7,
  WT_RIGHTTEXT = 8,
};

enum class ZoneFlag : uint16_t {
  Inverse = 0x1,
  User = 0x2,  // comes from a user zone
  Coloured = 0x4,
  Protected = 0x8,
  WholeParagraph = 0x10,
  Cell = 0x20,
  Vertical = 0x40,
  SureText = 0x80,
  FixedLayout = 0x100,
  KeepZone = 0x400,
  LightText = 0x800,
};

class CZone {
 public:
  ZONETYPE type = WT_FLOW;
  Colour colour = kUndefinedColour;
  Flags<ZoneFlag> Zflags;
  int order = 0;             // place in the reading order
  int user_zone_index = -1;  // -1: made from no user zone
  uint8_t section = 0;
  int filling = 0;              // filling method: 1 normal print, 2 dot matrix, 3, 10 and 11 not for reading here
  int recognition = 0;          // recognition module that the caller wants; 0: any
  int32_t attribute = 0;        // handed to the region of a zone with one rectangle, and back
  int32_t parts_attribute = 0;  // the same for a zone with several rectangles
  std::array<int, 2> languages = {-1, -1};  // of its text; negative for none
  std::string field_name;                   // of a form field
  std::optional<CTable> table;
  POLY_REGN* region = nullptr;  // the region it was made from; the engine owns it
  bool was_located = false;     // the engine made it, and makes it anew when it locates zones again

  /// The area of the zone. Setting it drops what was there.
  const TRGV_Shape& shape() const { return shape_; }
  void SetRects(std::span<const tagRECT> rects);
  void SetRect(const tagRECT& rect) { shape_ = TRGV_Shape(rect); }
  /// An empty rectangle is refused.
  bool AddRect(const tagRECT& rect);
  void SubRect(const tagRECT& rect) { shape_.Remove(rect); }
  std::span<const tagRECT> rects() const { return shape_.GetRectArray(); }
  tagRECT bounding_rect() const { return shape_.GetBoundRectangle(); }

  /// Place in the order of the blocks; zones without one come last.
  uint16_t seq() const { return seq_; }
  void SetSeq(uint16_t seq) { seq_ = seq; }

  /// Index of the rectangle that holds the point.
  std::optional<int> PntInZone(int x, int y) const;
  /// Whether the zone covers every point of the rectangle.
  bool RectInZone(const tagRECT& rect) const { return shape_.IsContain(rect); }

 private:
  TRGV_Shape shape_;
  uint16_t seq_ = 0xFFFF;
};

/// Indices are places: inserting and deleting a zone shifts those behind it.
class CZoneContainer {
 public:
  int OCRZoneCount() const { return static_cast<int>(ocr_zones_.size()); }
  const CZone& OCRZone(int index) const { return ocr_zones_[index]; }
  int UserZoneCount() const { return static_cast<int>(user_zones_.size()); }
  const CZone& UserZone(int index) const { return user_zones_[index]; }

  /// Whether a caller told by a user zone what an OCR zone holds. Those may be gone by now.
  bool IsFixed(const CZone& ocr_zone) const {
    const int index = ocr_zone.user_zone_index;
    return index >= 0 && index < UserZoneCount() && UserZone(index).type != WT_AUTO;
  }

  /// Refuses a zone without an area. The count as index appends.
  bool InsertOCRZone(int index, const CZone& zone);
  void DeleteOCRZone(int index);
  void SwapOCRZones(int a, int b);
  void FreeOCRZoneBuffer() { ocr_zones_.clear(); }
  void DeleteLocatedZones() { std::erase_if(ocr_zones_, &CZone::was_located); }

  /// The same. LocateVornaZones answers an error where one reaches beyond the image, and where all together cover it
  /// more than 20 times.
  bool InsertUserZone(int index, const CZone& zone);
  void FreeUserZoneBuffer() { user_zones_.clear(); }

  void SetOCRZoneType(int index, ZONETYPE type) { ocr_zones_[index].type = type; }
  void SetOCRZoneColor(int index, Colour colour) { ocr_zones_[index].colour = colour; }
  void SetOCRZoneZflags(int index, Flags<ZoneFlag> bits, bool on) { ocr_zones_[index].Zflags.set(bits, on); }
  void SetOCRZoneOrder(int index, int order) { ocr_zones_[index].order = order; }
  void SetOCRZoneSection(int index, uint8_t section) { ocr_zones_[index].section = section; }
  void SetOCRZoneUserZoneIndex(int index, int user_zone) { ocr_zones_[index].user_zone_index = user_zone; }
  void SetOCRZoneFormFieldName(int index, const std::string& name) { ocr_zones_[index].field_name = name; }
  void SetOCRZoneRegion(int index, POLY_REGN* region) { ocr_zones_[index].region = region; }
  void SetOCRZoneTable(int index, std::optional<CTable> table) { ocr_zones_[index].table = std::move(table); }
  void SetOCRZoneCellColor(int index, int cell, Colour colour);
  /// Replaces all rectangles; the zone loses its region.
  void SetOCRZoneLayout(int index, std::span<const tagRECT> rects);
  bool AddOCRZoneRect(int index, const tagRECT& rect) { return ocr_zones_[index].AddRect(rect); }
  void SubOCRZoneRect(int index, const tagRECT& rect) { ocr_zones_[index].SubRect(rect); }

  /// To be called before a region dies: no zone may point to it afterwards.
  void ForgetRegion(const POLY_REGN* region);
  /// The same for all regions at once.
  void ForgetRegions();

 private:
  std::vector<CZone> ocr_zones_;
  std::vector<CZone> user_zones_;
};

}  // namespace tevk
