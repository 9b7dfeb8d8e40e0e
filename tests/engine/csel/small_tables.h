/*
 * Writes a small set of data files into a temporary folder and points the data_folder setting
 * there while a SmallTables object lives. The files share one frame, a text, a count and an index
 * of blocks, and refer to their tables by offsets noted while the blocks are filled. Prototypes
 * are computed from the drawings by the engine's own feature code, with the same norm tables that
 * go into the features file, so that a drawn glyph fits its own prototype.
 */
#pragma once
// Data files for a language of a few characters, each with one prototype: the shape that a test draws.
#include <algorithm>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "engine/csel/csel_records.h"
#include "engine/csel/zone_features.h"
#include "host/base/settings.h"

namespace tevk {

/// Rows of a glyph, '#' for ink.
inline CImage drawn(const std::vector<std::string>& rows) {
  // The first row sets the width, so there must be one, and no other may be shorter.
  CImage image(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()), 1);
  for (int y = 0; y < image.y_size(); ++y)
    for (int x = 0; x < image.x_size(); ++x)
      if (rows[y][x] == '#') image.SetRect(tagRECT{x, y, x + 1, y + 1});
  return image;
}

inline CSEL_NORM_TABLES usual_norm_tables() {
  CSEL_NORM_TABLES tables;
  // The values fall from 255 to 0: i = 0 gives 512 - 256 = 256 and is cut to fit a byte, 128 gives
  // 362 - 256 = 106, and 383 gives 0.
  for (int i = 0; i < 384; ++i)
    tables.roots[i] = static_cast<uint8_t>(std::min(255.0, std::round(65536 / std::sqrt(128.0 * (i + 128))) - 256));
  return tables;
}

struct DrawnCharacter {
  char code;
  CImage image;
};

// The folder is named after the process, so only one of these may live at a time; the first to go
// would remove the other's files.
class SmallTables {
 public:
  /// Characters within a distance of 60 of a prototype are sure, within 200 near.
  explicit SmallTables(std::vector<DrawnCharacter> characters)
      : folder_(std::filesystem::temp_directory_path() / ("tevk_csel_" + std::to_string(::getpid()))),
        setting_{{"data_folder", folder_.string()}} {
    std::filesystem::create_directories(folder_);
    write_features();
    write_candidates();
    write_prototypes(characters);
    write_selection(characters);
  }
  ~SmallTables() { std::filesystem::remove_all(folder_); }

  std::filesystem::path path(char kind) const { return folder_ / (std::string("tveng") + kind + ".bin"); }

 private:
  struct Block : std::string {
    template <class T>
    void put(const T& value) {
      append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    /// Puts a table at the end, and tells where it stands.
    CSEL_SECTION section(const std::string& table) {
      // Rounds the size up to a multiple of 4, so that tables start aligned within the block: 5
      // becomes 8, and 8 stays 8.
      resize((size() + 3) / 4 * 4);
      const CSEL_SECTION place{0, static_cast<int16_t>(size()), static_cast<int16_t>(table.size())};
      append(table);
      return place;
    }
    template <class T>
    void set_header(const T& header) {
      // Overwrites the start of the block, so room for the header must be reserved before the
      // first table is added.
      std::memcpy(data(), &header, sizeof header);
    }
  };

  void write(char kind, const std::vector<Block>& blocks) const {
    Block file;
    file += "letters of a test\r\n\r\n\r\n\r\n\r\n0123456789";
    file.put(static_cast<int32_t>(blocks.size()));
    // Blocks start after the index, which takes 6 bytes for each: four for the offset and two for
    // the size. Text and count take 41 bytes, so a lone block starts at byte 47.
    std::size_t at = file.size() + 6 * blocks.size();
    for (const Block& block : blocks) {
      file.put(static_cast<int32_t>(at));
      file.put(static_cast<int16_t>(block.size()));
      at += block.size();
    }
    for (const Block& block : blocks) file += block;
    std::ofstream(path(kind), std::ios::binary) << file;
  }

  void write_features() const {
    Block block;
    // The four offsets fill 16 bytes themselves, hence the first table starts at 16.
    for (const int32_t offset : {16, 10016, 10400, 10784}) block.put(offset);
    block.put(usual_norm_tables());
    write('f', {block});
  }

  /// A single code that no zones allow.
  void write_candidates() const {
    Block block;
    block.resize(sizeof(CSEL_CANDIDATE_HEADER));
    CSEL_CANDIDATE_HEADER header;
    header.code_count = header.mask_bytes = header.mask_words = 1;
    header.codes = block.section("a\0");
    // The section is added once, and all tuples share that one table of zeros.
    header.tuples.fill(block.section(std::string(4 * kTupleValues, '\0')));
    block.set_header(header);
    write('p', {block});
  }

  static CSEL_PROTOTYPE prototype_of(CImage& image) {
    const GlyphSample glyph = glyph_sample_mask(PIXELS(&image), {});
    const GlyphZones zones = csel_norm_features(csel_zone_features(glyph), usual_norm_tables());
    CSEL_PROTOTYPE prototype;
    prototype.aspect = csel_aspect_value(glyph.width, glyph.height);
    for (std::size_t k = 0; k < kZonePairs.size(); ++k)
      prototype.zone_pairs[k] = static_cast<uint8_t>(csel_zone_step(zones[kZonePairs[k].low]) |
                                                     csel_zone_step(zones[kZonePairs[k].high]) << 4);
    return prototype;
  }

  void write_prototypes(std::vector<DrawnCharacter>& characters) const {
    Block classes, prototypes;
    for (DrawnCharacter& character : characters) {
      CSEL_CLASS record;
      record.count = 1;
      // The 1 names the second block of the file, counted from 0, and the offset is noted before
      // the prototype is appended.
      record.prototypes = {1, static_cast<int16_t>(prototypes.size())};
      prototypes.put(prototype_of(character.image));
      record.limits = {1, static_cast<int16_t>(prototypes.size())};
      // A distance d comes to 64 * d - 12800 + 8960, which is 0 at 60 and positive beyond. At 200
      // the first two terms alone reach 0, and the prototype is no longer near.
      prototypes.put(CSEL_LIMITS{-64 * 200, 64 * (200 - 60), 64 * (100 - 60)});
      classes.put(record);
    }
    write('b', {classes, prototypes});
  }

  void write_selection(const std::vector<DrawnCharacter>& characters) const {
    Block codes, aspects, all;
    // Character codes index this table directly, so they must lie from 0 to 479; those without a
    // drawing keep kNoClass.
    std::string class_of_code(480, static_cast<char>(kNoClass));
    for (std::size_t i = 0; i < characters.size(); ++i) {
      codes.put(static_cast<int16_t>(characters[i].code));
      aspects.put(CSEL_ASPECTS{0, 32767});
      all.push_back(static_cast<char>(i));
      class_of_code[characters[i].code] = static_cast<char>(i);
    }
    Block counts;
    counts.put(CSEL_COUNTS{static_cast<int16_t>(characters.size())});

    Block block;
    block.resize(sizeof(CSEL_SELECTION_HEADER));
    CSEL_SELECTION_HEADER header;
    auto table = [&](CselTable which) -> CSEL_SECTION& { return header.tables[static_cast<int>(which)]; };
    table(CselTable::code_of_class) = block.section(codes);
    table(CselTable::class_of_code) = block.section(class_of_code);
    table(CselTable::class_counts) = block.section(counts);
    header.aspects = block.section(aspects);
    // Each set lists all the classes, so none is ruled out by the set that is looked up.
    for (int i = 0; i < kPlaceSetCount; ++i) header.sets[i] = {1, {block.section(all)}};
    block.set_header(header);
    write('z', {block});
  }

  // Declared before setting_, which is built from it.
  std::filesystem::path folder_;
  SettingsOverride setting_;
};

}  // namespace tevk
