/*
 * Reads and writes the character section: a version, a table of variant texts, the groups and then
 * the classes. Classes don't hold their variants' texts but one-byte indexes into that table, so
 * it has to come before them. Reader and writer go through the same fields in the same order, and
 * a change to one needs the same change in the other.
 */
#include "engine/fwx/files/character_section.h"

#include <algorithm>
#include <string_view>

namespace tevk {
namespace {

constexpr int kVersion = 2;
constexpr std::size_t kVariantBytes = 4;
constexpr std::size_t kNameBytes = 15;

std::string read_text(std::istream& file, std::size_t bytes) {
  std::string text(bytes, '\0');
  fwx_read_bytes(file, std::span(text));
  // Text that fills its field has no zero behind it; find then gives npos and the whole field is
  // kept.
  return text.substr(0, text.find('\0'));
}

void write_text(std::ostream& file, std::string_view text, std::size_t bytes) {
  // Longer text is cut to the field, and shorter text is filled up with zeros.
  std::string padded(text.substr(0, bytes));
  padded.resize(bytes);
  fwx_write_bytes(file, std::span<const char>(padded));
}

// Needs the variant table read before. A code or an index out of range rejects the section.
FWX_CLASS read_class(std::istream& file, const std::vector<std::string>& variants) {
  FWX_CLASS known{.code = fwx_read_be16(file)};
  fwx_require(known.code < kFwxCodes, kFwxBadFile);
  fwx_skip_bytes(file, 5);
  known.alias = fwx_read_byte(file);
  fwx_skip_bytes(file, 1);
  known.group = fwx_read_byte(file);
  known.name = read_text(file, kNameBytes);
  for (uint16_t& flags : known.flags) flags = fwx_read_be16(file);
  known.attributes = fwx_read_be32(file);
  known.variants.resize(fwx_read_byte(file));
  for (FWX_CLASS::Variant& variant : known.variants) {
    const uint8_t index = fwx_read_byte(file);
    fwx_require(index < variants.size(), kFwxBadFile);
    variant.codes = variants[index];
  }
  // The file has all indexes of a class first and then all flags, hence a second loop.
  for (FWX_CLASS::Variant& variant : known.variants) variant.flags = fwx_read_be16(file);
  fwx_skip_bytes(file, 3);
  return known;
}

void write_class(std::ostream& file, const FWX_CLASS& known, const std::vector<std::string>& variants) {
  fwx_write_be16(file, known.code);
  // These four zero bytes and the next one are the five that read_class skips.
  fwx_write_be32(file, 0);
  fwx_write_byte(file, 0);
  fwx_write_byte(file, known.alias);
  fwx_write_byte(file, 0);
  fwx_write_byte(file, known.group);
  // A class without a name comes back from the file as "unnamed".
  write_text(file, known.name.empty() ? "unnamed" : known.name, kNameBytes);
  for (const uint16_t flags : known.flags) fwx_write_be16(file, flags);
  fwx_write_be32(file, known.attributes);
  fwx_write_byte(file, static_cast<int>(known.variants.size()));
  for (const FWX_CLASS::Variant& variant : known.variants) {
    // The search finds each text, because variants_of gathered the table from these same classes.
    fwx_write_byte(file, static_cast<int>(std::ranges::find(variants, variant.codes) - variants.begin()));
  }
  for (const FWX_CLASS::Variant& variant : known.variants) fwx_write_be16(file, variant.flags);
  fwx_write_be16(file, 0);
  fwx_write_byte(file, 1);
}

// Keeps the order of first use. Classes with the variants a, b and b, c give the table a, b, c,
// and the second class then writes the indexes 1 and 2.
std::vector<std::string> variants_of(const std::vector<FWX_CLASS>& classes) {
  std::vector<std::string> variants;
  for (const FWX_CLASS& known : classes) {
    for (const FWX_CLASS::Variant& variant : known.variants) {
      if (std::ranges::find(variants, variant.codes) == variants.end()) variants.push_back(variant.codes);
    }
  }
  return variants;
}

}  // namespace

FWX_CHARACTERS fwx_read_characters(std::istream& file) {
  fwx_require(fwx_read_byte(file) == kVersion, kFwxBadFile);
  std::vector<std::string> variants(fwx_read_byte(file));
  for (std::string& variant : variants) variant = read_text(file, kVariantBytes);

  FWX_CHARACTERS characters;
  characters.groups.resize(fwx_read_byte(file));
  for (FWX_GROUP& group : characters.groups) {
    group.key = fwx_read_byte(file);
    fwx_read_bytes(file, std::span<uint8_t>(group.members));
  }
  // Stops at the first failure of the stream, so a large count in a short file doesn't fill the
  // list with empty classes.
  for (int count = fwx_read_be16(file); count > 0 && file; --count) {
    characters.classes.push_back(read_class(file, variants));
  }
  fwx_require(!file.fail(), kFwxBadFile);
  return characters;
}

void fwx_write_characters(std::ostream& file, const FWX_CHARACTERS& characters) {
  const std::vector<std::string> variants = variants_of(characters.classes);
  fwx_write_byte(file, kVersion);
  fwx_write_byte(file, static_cast<int>(variants.size()));
  for (const std::string& variant : variants) write_text(file, variant, kVariantBytes);
  fwx_write_byte(file, static_cast<int>(characters.groups.size()));
  for (const FWX_GROUP& group : characters.groups) {
    fwx_write_byte(file, group.key);
    fwx_write_bytes(file, std::span<const uint8_t>(group.members));
  }
  fwx_write_be16(file, static_cast<int>(characters.classes.size()));
  for (const FWX_CLASS& known : characters.classes) write_class(file, known, variants);
}

}  // namespace tevk
