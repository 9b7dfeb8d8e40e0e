/*
 * Reads and writes the recognition model as a stream of bits: a version, the class cuts, the
 * classes, widths, class tables, trees and lists of sequences. The reader and the writer go
 * through these parts in the same order with the same widths, so a change to one needs the same
 * change in the other. Only the sequence lists take their widths from the schema in the file's
 * header, and what that leaves out is skipped. Counts that decide how much memory is taken are
 * held against the bits left in the file. The caller gets either a whole model or an empty one.
 */
#include "engine/recog/model_file.h"

#include <cmath>

#include "engine/model/files/serial_schema.h"
#include "host/base/bit_serial.h"
#include "host/base/log.h"

namespace tevk {
namespace {

constexpr char source[] = "lpdata";

// Widths of numbers, in bits
constexpr int kVersionBits = 20;
constexpr int kShortBits = 16;
constexpr int kWordBits = 32;
constexpr int kListCountBits = 24;

// Records that the header of the file tells
enum RecordType { kSequence, kSequenceList, kLists };
enum SequenceField { kDefaultMargin, kClasses, kMargins };
// The writer uses these widths in bits, while the reader takes those of the header. Ten bits tell
// 1024 classes apart.
constexpr SerialField sequence_fields[] = {{FieldKind::number, 8}, {FieldKind::values, 10}, {FieldKind::values, 8}};
constexpr SerialField list_fields[] = {{FieldKind::array, 1, kSequence}};
constexpr SerialField lists_fields[] = {{FieldKind::record, 1, kSequenceList},
                                        {FieldKind::record, 1, kSequenceList},
                                        {FieldKind::record, 1, kSequenceList},
                                        {FieldKind::record, 1, kSequenceList}};
constexpr SerialType record_types[] = {sequence_fields, list_fields, lists_fields};

// Place i belongs to field i of `lists_fields`, and this is the order of the lists in the file. In
// memory a list lies at the number of its source instead.
constexpr CHOICE_SOURCE listed_sources[] = {CHOICE_SOURCE::CSEL, CHOICE_SOURCE::PCC, CHOICE_SOURCE::FWX,
                                            CHOICE_SOURCE::AMM};

/// Calls `visit` for each tree in the order of the file; false as soon as `visit` is.
template <class Model, class Visit>
bool for_each_tree(Model& model, Visit visit) {
  // The two tables alternate: tree 0 of the first, tree 0 of the second, then tree 1 of each. The
  // second must be at least as long as the first.
  for (std::size_t i = 0; i < model.class_trees_1.size(); ++i) {
    if (!visit(model.class_trees_1[i]) || !visit(model.class_trees_2[i])) return false;
  }
  for (auto& tree : model.context_trees)
    if (!visit(tree)) return false;
  for (auto& tree : model.word_trees)
    if (!visit(tree)) return false;
  return true;
}

class ModelReader {
 public:
  ModelReader(BIT_SERIAL& file, const SERIAL_SCHEMA& schema) : file_(file), schema_(schema) {}

  bool read(RecognitionModel& model) {
    // Another version is refused before anything else is read, as nothing after it could be relied
    // on to have this layout.
    if (const uint32_t version = file_.read_bits(kVersionBits); version != COMBINATION_MODEL::kVersion) {
      log_text(LogModule::engine, 1, source, __LINE__, "the model has version %u", version);
      return false;
    }
    COMBINATION_MODEL& combination = model.combination;
    // The order of the terms is the order of the file, and the first failure ends the reading. The
    // check at the end catches a file that stops within the last part.
    return classind_table_read(model.cuts, file_) && classind_read(combination.classes, file_) &&
           read_widths(combination) && read_class_tables(combination) &&
           for_each_tree(combination, [&](DIM_TREE& tree) { return dimtree_read(tree, file_); }) &&
           read_sequence_lists(combination) && !file_.short_read();
  }

 private:
  float read_float() {
    float number = 0;
    // The four bytes go into the number as they are, and `write_float` stores them the same way.
    file_.read_bytes(&number, kWordBits);
    return number;
  }

  bool read_widths(COMBINATION_MODEL& model) {
    const uint32_t class_count = file_.read_bits(kShortBits);
    // There is one pair more than the count says: 200 classes come with 201 pairs. The count has
    // 16 bits, so even a damaged file can't ask for more than 65536.
    for (uint32_t i = 0; i <= class_count; ++i) {
      const float mean = read_float();
      const float spread = read_float();
      // A spread that is no number becomes 0, here and in the writer, so it doesn't spread through
      // later sums.
      model.widths.push_back({mean, std::isnan(spread) ? 0 : spread});
    }
    for (int32_t& class_id : model.frequent_classes) class_id = static_cast<int32_t>(file_.read_bits(kWordBits));
    return !file_.short_read();
  }

  void read_side(PairSide& side) {
    side.count = static_cast<uint16_t>(file_.read_bits(kShortBits));
    side.spread = read_float();
    side.mean = read_float();
    // The second spare number comes first in the file, for sides as well as for entries.
    side.spare[1] = read_float();
    side.spare[0] = read_float();
  }

  bool read_class_tables(COMBINATION_MODEL& model) {
    std::vector<std::size_t> entry_counts;
    std::size_t entry_total = 0;
    for (std::vector<CLASS_MODEL_RECORD>& table : model.class_tables) {
      // The class count comes from the model, so `read_widths` must have run before.
      table.resize(model.class_count());
      for (CLASS_MODEL_RECORD& record : table) {
        // Only the number of entries stands with a record; the entries of all tables follow
        // together after the last one. The counts are kept until then.
        entry_total += entry_counts.emplace_back(file_.read_bits(kShortBits));
        read_side(record.on_left);
        read_side(record.on_right);
      }
    }
    // An entry takes 16 + 4 * 32 = 144 bits. The total is checked before memory is taken, so ten
    // entries need 1440 bits to be left in the file.
    constexpr std::size_t kEntryBits = kShortBits + 4 * kWordBits;
    if (file_.short_read() || entry_total * kEntryBits > file_.bits_left()) return false;

    model.class_entries.resize(entry_total);
    for (CLASS_MODEL_ENTRY& entry : model.class_entries) {
      entry.key = static_cast<int32_t>(file_.read_bits(kShortBits));
      entry.scale = read_float();
      entry.offset = read_float();
      entry.spare[1] = read_float();
      entry.spare[0] = read_float();
    }
    // The records get views into `class_entries`, which therefore must have its full size by now:
    // growing it later would leave them dangling, while moving the vector keeps them valid. The
    // entries are dealt out in the order of the counts, so counts of 2, 0 and 3 give the first
    // two, none, and the next three.
    std::span<const CLASS_MODEL_ENTRY> entries = model.class_entries;
    auto entry_count = entry_counts.begin();
    for (std::vector<CLASS_MODEL_RECORD>& table : model.class_tables) {
      for (CLASS_MODEL_RECORD& record : table) {
        record.entries = entries.first(*entry_count);
        entries = entries.subspan(*entry_count++);
      }
    }
    return true;
  }

  /// Numbers with a width that the file tells; false when there can't be as many.
  template <class Number>
  bool read_values(std::vector<Number>& values, int width) {
    // The header doesn't tell this field, so not even a count stands in the file.
    if (width == 0) return true;
    const std::size_t count = file_.read_bits(kListCountBits);
    // A count of 1000 with 10 bits each needs 10000 bits; with fewer left the file is refused
    // before the vector grows.
    if (width > kWordBits || count * width > file_.bits_left()) return false;
    values.resize(count);
    for (Number& value : values) {
      // The type of the vector decides on the sign: eight set bits become -1 in a signed one and
      // 255 in an unsigned one.
      value = static_cast<Number>(std::is_signed_v<Number> ? file_.read_signed_bits(width) : file_.read_bits(width));
    }
    return true;
  }

  bool read_sequence(MODEL_SEQUENCE& sequence) {
    // With a width of 0 the margin keeps the value it was made with.
    if (const int width = schema_.width(kSequence, kDefaultMargin); width > kWordBits) {
      return false;
    } else if (width > 0) {
      sequence.default_margin = static_cast<int16_t>(file_.read_signed_bits(width));
    }
    return read_values(sequence.classes, schema_.width(kSequence, kClasses)) &&
           read_values(sequence.margins, schema_.width(kSequence, kMargins));
  }

  /// What the header doesn't tell isn't in the file.
  bool read_sequence_lists(COMBINATION_MODEL& model) {
    if (schema_.width(kSequenceList, 0) == 0) return true;
    for (std::size_t i = 0; i < std::size(listed_sources); ++i) {
      // A source that the header leaves out has no count in the file either, and its list stays
      // empty.
      if (schema_.width(kLists, i) == 0) continue;
      const std::size_t count = file_.read_bits(kListCountBits);
      // A sequence for each remaining bit is the loosest bound; it keeps a damaged count from
      // taking memory without limit.
      if (count > file_.bits_left()) return false;
      std::vector<MODEL_SEQUENCE>& list = model.sequence_lists[static_cast<std::size_t>(listed_sources[i])];
      list.resize(count);
      for (MODEL_SEQUENCE& sequence : list)
        if (!read_sequence(sequence)) return false;
    }
    return true;
  }

  BIT_SERIAL& file_;
  const SERIAL_SCHEMA& schema_;
};

class ModelWriter {
 public:
  explicit ModelWriter(BIT_SERIAL& file) : file_(file) {}

  void write(const RecognitionModel& model) {
    const COMBINATION_MODEL& combination = model.combination;
    file_.write_bits(COMBINATION_MODEL::kVersion, kVersionBits);
    classind_table_write(model.cuts, file_);
    classind_write(combination.classes, file_);
    write_widths(combination);
    write_class_tables(combination);
    for_each_tree(combination, [&](const DIM_TREE& tree) {
      dimtree_write(tree, file_);
      // The answer is always true, so that no tree is left out.
      return true;
    });
    write_sequence_lists(combination);
  }

 private:
  void write_float(float number) { file_.write_bytes(&number, kWordBits); }

  void write_widths(const COMBINATION_MODEL& model) {
    file_.write_bits(static_cast<uint32_t>(model.class_count()), kShortBits);
    for (int i = 0; i <= model.class_count(); ++i) {
      // A model without widths writes empty ones, still one more than there are classes, so that
      // the layout is what the reader expects.
      const ClassWidthStatistic width = model.widths.empty() ? ClassWidthStatistic{} : model.widths[i];
      write_float(width.mean);
      write_float(std::isnan(width.spread) ? 0 : width.spread);
    }
    for (const int32_t class_id : model.frequent_classes) file_.write_bits(static_cast<uint32_t>(class_id), kWordBits);
  }

  void write_side(const PairSide& side) {
    file_.write_bits(side.count, kShortBits);
    write_float(side.spread);
    write_float(side.mean);
    write_float(side.spare[1]);
    write_float(side.spare[0]);
  }

  void write_class_tables(const COMBINATION_MODEL& model) {
    // Stands in for the records of a table that is empty: the reader expects a record for each
    // class in every table.
    const CLASS_MODEL_RECORD nothing;
    for (const std::vector<CLASS_MODEL_RECORD>& table : model.class_tables) {
      for (int i = 0; i < model.class_count(); ++i) {
        const CLASS_MODEL_RECORD& record = table.empty() ? nothing : table[i];
        file_.write_bits(static_cast<uint32_t>(record.entries.size()), kShortBits);
        write_side(record.on_left);
        write_side(record.on_right);
      }
    }
    // The reader hands entries out by count alone. So the views of the records must cover this
    // vector without gaps, in the order of tables and classes.
    for (const CLASS_MODEL_ENTRY& entry : model.class_entries) {
      // The reader takes 16 bits without a sign, so keys from 0 to 65535 come back unchanged.
      file_.write_bits(static_cast<uint32_t>(entry.key), kShortBits);
      write_float(entry.scale);
      write_float(entry.offset);
      write_float(entry.spare[1]);
      write_float(entry.spare[0]);
    }
  }

  template <class Number>
  void write_values(const std::vector<Number>& values, int width) {
    file_.write_bits(static_cast<uint32_t>(values.size()), kListCountBits);
    for (const Number value : values) file_.write_bits(static_cast<uint32_t>(value), width);
  }

  void write_sequence_lists(const COMBINATION_MODEL& model) {
    for (const CHOICE_SOURCE listed : listed_sources) {
      const std::vector<MODEL_SEQUENCE>& list = model.sequence_lists[static_cast<std::size_t>(listed)];
      // The count is written for an empty list too, since the header tells of all four lists.
      // Lists of other sources aren't saved.
      file_.write_bits(static_cast<uint32_t>(list.size()), kListCountBits);
      for (const MODEL_SEQUENCE& sequence : list) {
        // Read back as a signed number of 8 bits, so a margin must lie between -128 and 127.
        file_.write_bits(static_cast<uint32_t>(sequence.default_margin), sequence_fields[kDefaultMargin].width);
        write_values(sequence.classes, sequence_fields[kClasses].width);
        write_values(sequence.margins, sequence_fields[kMargins].width);
      }
    }
  }

  BIT_SERIAL& file_;
};

}  // namespace

bool read_lpdata(RecognitionModel& model, const std::string& path) {
  // Cleared at the start, because reading widths appends to what is there, and again after a
  // failure, so that no half-read model remains.
  model = {};
  BIT_SERIAL file;
  const std::optional<SERIAL_SCHEMA> schema = serial_file_open(file, path);
  if (schema && ModelReader(file, *schema).read(model)) return true;
  model = {};
  return false;
}

bool save_combination_model(const RecognitionModel& model, const std::string& path) {
  BIT_SERIAL file;
  if (!serial_file_create(file, path, record_types)) return false;
  ModelWriter(file).write(model);
  // The writer itself reports no failure; what closing the file answers is the result for the
  // whole.
  return file.close();
}

}  // namespace tevk
