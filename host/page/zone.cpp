/*
 * Keeps a zone's area as a shape made of rectangles, and the page's OCR and user zones in two
 * lists addressed by place. Inserting refuses a zone without an area; indices are used unchecked.
 */
#include "host/page/zone.h"

#include <algorithm>
#include <utility>

namespace tevk {

void CZone::SetRects(std::span<const tagRECT> rects) {
  // The old shape is emptied before the new rectangles are read, so they mustn't be a view of this
  // zone's own.
  shape_.SetEmpty();
  for (const tagRECT& rect : rects) shape_.Insert(rect);
}

bool CZone::AddRect(const tagRECT& rect) {
  if (rect.is_empty()) return false;
  shape_.Insert(rect);
  return true;
}

std::optional<int> CZone::PntInZone(int x, int y) const {
  std::span<const tagRECT> all = rects();
  // Right and bottom are outside: of neighbours from 0 to 10 and 10 to 20, only the second holds x
  // = 10.
  auto hit = std::ranges::find_if(
      all, [&](const tagRECT& r) { return r.left <= x && x < r.right && r.top <= y && y < r.bottom; });
  if (hit == all.end()) return std::nullopt;
  return static_cast<int>(hit - all.begin());
}

bool CZoneContainer::InsertOCRZone(int index, const CZone& zone) {
  if (zone.shape().IsEmpty()) return false;
  ocr_zones_.insert(ocr_zones_.begin() + index, zone);
  return true;
}

void CZoneContainer::DeleteOCRZone(int index) { ocr_zones_.erase(ocr_zones_.begin() + index); }

void CZoneContainer::SwapOCRZones(int a, int b) { std::swap(ocr_zones_[a], ocr_zones_[b]); }

bool CZoneContainer::InsertUserZone(int index, const CZone& zone) {
  if (zone.shape().IsEmpty()) return false;
  user_zones_.insert(user_zones_.begin() + index, zone);
  return true;
}

void CZoneContainer::SetOCRZoneCellColor(int index, int cell, Colour colour) {
  // The zone must already have a table.
  ocr_zones_[index].table->cells[cell].colour = colour;
}

void CZoneContainer::SetOCRZoneLayout(int index, std::span<const tagRECT> rects) {
  ocr_zones_[index].SetRects(rects);
  ocr_zones_[index].region = nullptr;
  // From here on DeleteLocatedZones spares the zone.
  ocr_zones_[index].was_located = false;
}

void CZoneContainer::ForgetRegion(const POLY_REGN* region) {
  for (CZone& zone : ocr_zones_) {
    if (zone.region == region) zone.region = nullptr;
  }
}

void CZoneContainer::ForgetRegions() {
  for (CZone& zone : ocr_zones_) zone.region = nullptr;
}

}  // namespace tevk
