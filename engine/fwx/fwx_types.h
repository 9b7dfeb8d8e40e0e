#pragma once
// Records of the cell classifier: a character cell and its readings, the classes of a language, the templates and small
// networks that read a cell. Codes are those of a code page, 0..276, with letters that are printed as one above 255.
#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <string>
#include <vector>

#include "engine/fwx/templates/template_table.h"

namespace tevk {

constexpr int kFwxCodes = 277;
constexpr int kMaxFwxScore = 1000;

// A cell

/// Who spoke for a reading; two of them make it surer than each alone.
enum FwxVote : uint16_t {
  kTemplateVote = 0x1,
  kNetworkVote = 0x4,
  kStemVote = 0x8,
  kGroupVote = 0x80,
};

/// One reading of a cell.
struct FWX_CANDIDATE {
  std::string codes;  // of the code page, one a byte
  int score = 0;      // 0..1000, higher is better
  uint16_t votes = 0;
};

struct FWX_CELL {
  I2BOX box;
  int component_count = 0;  // outlines that aren't holes
  FwxInkRows ink;           // of the box

  std::vector<FWX_CANDIDATE> candidates;  // the best first
};

// Classes

/// What a language's shape model knows of a character.
struct FWX_CLASS {
  uint16_t code = 0;
  uint8_t alias = 0;     // another class that this one stands for; 0 for none
  uint8_t group = 0;     // the key of the classes that are hard to tell from it
  uint8_t position = 0;  // in that group, from 1 on
  std::string name{};
  std::array<uint16_t, 4> flags{};
  uint32_t attributes = 0;
  struct Variant {
    std::string codes;
    uint16_t flags = 0;
  };
  std::vector<Variant> variants{};  // what it may be written as
};

enum FwxAttribute : uint32_t {
  kFwxAccents = 0x1800,
  kFwxAlwaysMatch = 0x2000,  // templates are asked even for a good reading
  kFwxNoGroupCheck = 0x4000,
  kFwxRestricted = 0x20000,
  kFwxAlwaysActive = 0x40000,
};

/// Classes that are hard to tell apart.
struct FWX_GROUP {
  uint8_t key = 0;
  std::array<uint8_t, 15> members{};  // by position less 1; 0 for none
};

struct FWX_MODEL {
  int language = 0;  // 0 for the shape file's own model
  std::array<std::unique_ptr<FWX_CLASS>, kFwxCodes> classes{};
  std::array<bool, kFwxCodes> active{};  // may be answered
  std::array<bool, kFwxCodes> usable{};  // active, or stood for by an active one
  std::array<bool, 16> usable_positions{};
  std::vector<FWX_GROUP> groups{};
};

// Networks

struct FWX_LAYER {
  int inputs = 0;
  int outputs = 0;
  std::vector<int16_t> weights{};  // a row for each output; -128..127
  std::vector<int8_t> bias{};
  int scale = 0;

  std::vector<int16_t> paired_weights{};  // what is multiplied, see `fwx_net_prepare`
};

struct FWX_NET {
  bool empty() const { return layers.empty(); }

  std::vector<FWX_LAYER> layers{};  // one or two
  std::vector<uint16_t> codes{};    // what each output stands for
};

/// Empty ones are missing in the shape file.
struct FWX_NETS {
  bool loaded = false;
  FWX_NET groups;  // tells the members of a group of classes apart
  FWX_NET digits;
  FWX_NET small_cells;
  std::vector<FWX_NET> verification;               // by `group_of_code`; the first one stays empty
  std::array<uint8_t, kFwxCodes> group_of_code{};  // 0 for none
};

// Templates

struct FWX_PROTOTYPE {
  uint16_t character_class() const { return code & 0x1FF; }
  int size_class() const { return size & 0xF; }
  /// How far a cell's may be from it without loss.
  int size_tolerance() const { return size >> 5 & 3; }
  /// How far the size class of such a cell may be from the prototype's.
  int most_size_gap(int cell_size_class) const {
    const bool extreme = cell_size_class < 3 || cell_size_class >= 14;
    const int usual = extreme ? 3 : (size & 0x80) != 0 ? 4 : 5;
    return std::max(usual, size >> 4 & 7);
  }
  bool fits_size(int cell_size_class) const {
    return std::abs(cell_size_class - size_class()) <= most_size_gap(cell_size_class);
  }

  uint16_t code = 0;      // above the class what is known of its case
  uint8_t threshold = 0;  // the largest distance of a match
  uint8_t size = 0;  // size class, then 3 bits how far a cell's may differ, then whether it must be nearer than usual
  uint16_t net_group = 0;
  FWX_TEMPLATE bits{};
};

/// Sorts prototypes by single pixels.
struct FWX_TREE_NODE {
  std::vector<uint16_t> prototypes;  // of a leaf
  // Of an inner node
  std::array<std::unique_ptr<FWX_TREE_NODE>, 2> children;
  std::vector<uint8_t> weights;  // by pixel
  int base = 0;
  int centre = 0;
  bool by_probability = false;
};

struct FWX_TEMPLATE_GROUP {
  std::vector<FWX_PROTOTYPE> prototypes;
  std::unique_ptr<FWX_TREE_NODE> tree;  // null: all are compared
  FWX_TEMPLATE_TABLE table;             // then it has them in the same order
};

/// For common cells, for low ones, and for those of coarse pages.
using FWX_TEMPLATE_GROUPS = std::array<FWX_TEMPLATE_GROUP, 3>;

}  // namespace tevk
