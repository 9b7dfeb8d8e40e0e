/*
 * Reads a text file of polygon regions and rebuilds their tree. After a head with version,
 * resolution and region count, each record is found by its Id line, parsed into a polygon and hung
 * below the parent it names, or put at the top level. Parents must stand before their children,
 * since a map of the regions read so far resolves the numbers. A single damaged record makes the
 * whole file fail.
 */
#include <cstdint>
#include <cstdio>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/model/files/tree_text.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

// Coordinates must fit 16 bits. A value that the cast changes is out of range: 40000 would come
// back as -25536, so there is no point for it.
std::optional<I2COORD> checked_point(int x, int y) {
  if (x != static_cast<int16_t>(x) || y != static_cast<int16_t>(y)) return std::nullopt;
  return I2COORD(x, y);
}

std::optional<REGION_TYPE> type_named(std::string_view name) {
  // Only the start of the word is compared, so what follows the type's name doesn't matter; when
  // several names fit, the lowest type wins.
  for (int type = TEXT_REGN; type <= NOPARSE_REGN; ++type) {
    if (name.starts_with(region_type_name(static_cast<REGION_TYPE>(type)))) return static_cast<REGION_TYPE>(type);
  }
  return std::nullopt;
}

/// Goes on to the next record.
bool find_record(std::FILE* file, int& number, int& parent) {
  char line[64];
  // Lines that don't fit the pattern are skipped, among them the rest of the line where
  // read_region() stopped.
  while (std::fgets(line, sizeof line, file)) {
    char id[4], label[8];
    if (std::sscanf(line, "%3s%d,%7s%d", id, &number, label, &parent) == 4 && std::string_view(id) == "Id:")
      return true;
  }
  return false;
}

/// What follows the first line of a record; null when it is damaged.
std::unique_ptr<POLY_REGN> read_region(std::FILE* file) {
  char name[32], label[11], bracket[2];
  if (std::fscanf(file, "%31s", name) != 1) return nullptr;
  int left, top, right, bottom;
  if (std::fscanf(file, "%4s%d,%d,%d,%d%1s", label, &left, &top, &right, &bottom, bracket) != 6) return nullptr;
  int x, y, step_count;
  if (std::fscanf(file, "%6s%d,%d%1s", label, &x, &y, bracket) != 4) return nullptr;
  const std::optional<I2COORD> start = checked_point(x, y);
  if (std::fscanf(file, "%7s%d", label, &step_count) != 2) return nullptr;
  std::vector<I2COORD> steps;
  for (int i = 0; i < step_count; ++i) {
    if (std::fscanf(file, " %d,%d", &x, &y) != 2) return nullptr;
    const std::optional<I2COORD> step = checked_point(x, y);
    if (!step) return nullptr;
    steps.push_back(*step);
  }
  int child_count, child;
  if (std::fscanf(file, "%10s%d", label, &child_count) != 2) return nullptr;
  // The numbers of the children are read only to get past them; the tree comes from the parent
  // numbers.
  for (int i = 0; i < child_count; ++i) {
    if (std::fscanf(file, " %d", &child) != 1) return nullptr;
  }

  const std::optional<REGION_TYPE> type = type_named(name);
  if (!start || !type) return nullptr;
  auto region = std::make_unique<POLY_REGN>();
  region->set_steps(*start, steps);
  region->region_type = *type;
  return region;
}

bool read_regions(std::FILE* file, int count, DLIST<POLY_BASE>& top_level) {
  std::map<int, POLY_REGN*> regions;
  for (int i = 0; i < count; ++i) {
    int number, parent;
    if (!find_record(file, number, parent)) return false;
    // A number outside 1 to count, or seen before, is refused, so no region can replace another in
    // the map.
    if (parent < 0 || number < 1 || number > count || regions.contains(number)) return false;
    // Regions below a node that isn't in the file name the number past the last one.
    const bool is_top_level = parent == 0 || parent - 1 == count;
    if (!is_top_level && !regions.contains(parent)) return false;
    std::unique_ptr<POLY_REGN> region = read_region(file);
    if (!region) return false;
    regions[number] = region.get();
    if (is_top_level) {
      top_level.append_at_end(region.release());
    } else {
      regions[parent]->add_child(region.release());
    }
  }
  return true;
}

}  // namespace

std::optional<POLYGON_FILE> read_polygon_file(const std::string& path) {
  const File file(std::fopen(path.c_str(), "r"), std::fclose);
  if (!file) return std::nullopt;
  char label[7];
  int version, count;
  POLYGON_FILE content;
  if (std::fscanf(file.get(), "%3s%d", label, &version) != 2 || std::string_view(label) != "Ver" || version < 0 ||
      std::fscanf(file.get(), "%4s%d", label, &content.dpi) != 2 || content.dpi < 1 ||
      std::fscanf(file.get(), "%6s%d", label, &count) != 2 || count < 0) {
    return std::nullopt;
  }
  if (!read_regions(file.get(), count, content.regions)) return std::nullopt;
  return content;
}

}  // namespace tevk
