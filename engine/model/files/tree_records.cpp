/*
 * Lays out the bit format of tree files as tables of fields, one table for each record type. Types
 * and fields are known by their places alone, so entries must not be moved or taken out, and
 * RecordFields walks through them in this order. The last function gives chops the numbers by
 * which they name each other in a file.
 */
#include "engine/model/files/tree_records.h"

namespace tevk {
namespace {

using enum FieldKind;

constexpr SerialField kInt8{number, 8};
constexpr SerialField kInt16{number, 16};
constexpr SerialField kInt32{number, 32};
constexpr SerialField kReal32{real, 32};
constexpr SerialField kBit{flag, 1};
// A width below 0 retires the field. It stays in the table so that the places after it don't
// shift, and RecordFields steps over it.
constexpr SerialField kRetiredBit{flag, -1};
// For an embedded record the width of 1 only says that it is present; its own type tells its size.
constexpr SerialField one(TreeRecord type) { return {record, 1, static_cast<int16_t>(type)}; }
constexpr SerialField many(TreeRecord type) { return {list, 1, static_cast<int16_t>(type)}; }

constexpr SerialField kPointFields[] = {kInt16, kInt16};
constexpr SerialField kFloatPairFields[] = {kReal32, kReal32};
constexpr SerialField kBoxFields[] = {one(kPoint), one(kPoint)};
constexpr SerialField kColourFields[] = {kInt8, kInt8, kInt8};
constexpr SerialField kChopFields[] = {
    one(kPoint), {number, 10}, {number, 24}, kInt16, {number, 4}, {number, 4}, kBit,   kBit,
    kBit,        kBit,         kBit,         kBit,   kBit,        kInt32,      kInt32,
};
constexpr SerialField kChoiceFields[] = {
    {number, -32}, kInt16, kRetiredBit, kBit,  kBit,  kBit, {number, 4},
    {number, 20},  kInt8,  kInt8,       kInt8, kInt8, kBit, kBit,
};
constexpr SerialField kResultFields[] = {
    one(kBox), many(kChoice), kInt16, kInt16, kBit,   kBit,   kRetiredBit, kInt8, kInt8, kRetiredBit, kRetiredBit,
    kBit,      kBit,          kBit,   kBit,   kInt32, kInt32, kInt32,      kInt8, kInt8, kBit,
};
constexpr SerialField kGroupFields[] = {
    one(kBox), kInt16, kInt16,      kInt16, kInt16, kInt8, kInt8,       kBit,   kBit,   kBit,
    kBit,      kBit,   kRetiredBit, kBit,   kBit,   kBit,  {number, 2}, kInt32, kInt16,
};
constexpr SerialField kWordArcFields[] = {
    one(kBox), one(kColour), kInt8, kBit, kBit, kBit, kRetiredBit, kBit, kInt16, kBit, kBit,
};
constexpr SerialField kWordNodeFields[] = {many(kWordArc), one(kBox), kInt32, kInt16, kInt16};
constexpr SerialField kBaselinePieceFields[] = {
    {number, 4}, one(kFloatPair), one(kFloatPair), one(kFloatPair), one(kFloatPair),
};
// A piece has 4 + 4 * 64 = 260 bits, so with its eight pieces a baseline takes 4 + 32 + 8 * 260 =
// 2116.
constexpr SerialField kBaselineFields[] = {
    {number, 4},         kReal32,
    one(kBaselinePiece), one(kBaselinePiece),
    one(kBaselinePiece), one(kBaselinePiece),
    one(kBaselinePiece), one(kBaselinePiece),
    one(kBaselinePiece), one(kBaselinePiece),
};
constexpr SerialField kTextLineFields[] = {one(kBox), kInt16, kInt16, kInt16, kInt16, one(kBaseline)};
// The first number is the node kind. TreeReader::begin() reads it before it knows the type, so
// chains and regions must both start with the same 4 bits.
constexpr SerialField kChainFields[] = {{number, 4}, kInt8, kBit, {number, 4}, kInt32, many(kChop)};
constexpr SerialField kRegionFields[] = {
    {number, 4},     kInt8,           kBit,        {number, 4}, kInt32,  {number, 4},
    many(kGroup),    many(kWordNode), kInt16,      kInt16,      kInt32,  kReal32,
    kReal32,         kReal32,         kInt32,      kInt32,      kInt32,  {number, 3},
    many(kTextLine), kReal32,         {number, 1}, kInt8,       kReal32, kReal32,
    kInt32,          kInt32,          kReal32,     kReal32,     kInt32,  many(kGroup),
};
constexpr SerialField kStatisticFields[] = {kReal32, kInt32, kReal32, kReal32, {real, 64}};
constexpr SerialField kFontFields[] = {
    kReal32,         kReal32,         kInt32,
    kInt32,          kInt32,          one(kStatistic),
    one(kStatistic), one(kStatistic), one(kStatistic),
    one(kStatistic), one(kStatistic), one(kStatistic),
    kReal32,         kReal32,         kInt32,
    kReal32,         kReal32,         kInt32,
    one(kStatistic), one(kStatistic), {array, 1, kStatistic},
};
// load_outline_tree() looks for this field to learn whether fonts follow the nodes.
constexpr SerialField kFontTableFields[] = {kInt16};

// TreeRecord values are the indexes here, so the order must be that of the enumerators.
constexpr SerialType kTypes[] = {
    kPointFields,    kFloatPairFields, kBoxFields,     kColourFields,    kChopFields,          kChoiceFields,
    kResultFields,   kGroupFields,     kWordArcFields, kWordNodeFields,  kBaselinePieceFields, kBaselineFields,
    kTextLineFields, kChainFields,     kRegionFields,  kStatisticFields, kFontFields,          kFontTableFields,
};

}  // namespace

std::span<const SerialType> tree_record_types() { return kTypes; }

// The outline's own chops come first, then those of its child chains, then those a level deeper.
// With 2 chops outside and 1 in each of two children, the children's are numbers 3 and 4. Stored
// links are places in this list plus one, so another order would join the wrong chops.
std::vector<CHOP*> numbered_chops(const POLY_STEP& outline) {
  std::vector<CHOP*> chops;
  std::vector<const POLY_STEP*> chains = {&outline};
  // Goes by index, since the vector grows in the loop and may move.
  for (std::size_t i = 0; i < chains.size(); ++i) {
    for (CHOP* chop : chains[i]->chop_list()) chops.push_back(chop);
    for (const POLY_BASE* child : chains[i]->children) {
      if (const POLY_STEP* chain = as_chain(child)) chains.push_back(chain);
    }
  }
  return chops;
}

}  // namespace tevk
