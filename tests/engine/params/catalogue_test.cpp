/*
 * Checks the catalogue of engine parameters as programs and the engine see it: what all_parameters
 * lists, what find_parameter tells of an entry, and that set_parameter changes the very variable
 * that code reads. One test also reads the sources of the engine, the host and the tools from
 * disk, so its outcome depends on the working directory and not just on linked code. The last test
 * changes global parameters and leaves them changed for whatever runs after it in the same
 * process.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "engine/params/accuracy.h"
#include "engine/params/blocking.h"
#include "engine/params/colour.h"
#include "engine/params/debug.h"
#include "engine/params/decomp.h"
#include "engine/params/fcon.h"
#include "engine/params/lines.h"
#include "engine/params/model.h"
#include "engine/params/pdf.h"
#include "engine/params/pipeline.h"
#include "engine/params/recog.h"
#include "engine/params/unread.h"
#include "engine/params/zones.h"

namespace tevk {
namespace {

TEST(CatalogueTest, EveryNamedParameterIsListedOnce) {
  std::map<std::string, int> kinds;
  std::string_view previous;
  for (const THRESHOLD* p : all_parameters()) {
    // Compares neighbours only, so it relies on all_parameters putting equal names side by side,
    // as a list sorted by name does.
    EXPECT_NE(p->name(), previous);
    previous = p->name();
    // Counts each parameter under the first class that fits it; what is none of the four falls
    // through to "type". A new parameter therefore needs its count below raised by one.
    ++kinds[dynamic_cast<const INT_THRESHOLD*>(p)      ? "integer"
            : dynamic_cast<const DOUBLE_THRESHOLD*>(p) ? "real"
            : dynamic_cast<const FLOAT_THRESHOLD*>(p)  ? "single"
            : dynamic_cast<const ARRAY_THRESHOLD*>(p)  ? "text"
                                                       : "type"];
  }
  // The engine's, and those that the host library declares.
  EXPECT_EQ(kinds, (std::map<std::string, int>{
                       {"integer", 203 + 6}, {"real", 9}, {"single", 9 + 1}, {"text", 33 + 4}, {"type", 1}}));
}

// The cast matters: isalnum is undefined for a negative char, which a byte outside ASCII can be.
bool is_name_part(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

/// Takes the names out of the set that stand in a source file outside of comments.
void drop_names_in(const std::filesystem::path& source, std::set<std::string_view>& names) {
  std::ifstream file(source);
  for (std::string line; std::getline(file, line);) {
    // Without a "//" find gives npos, and min then keeps the whole line. Block comments and
    // strings are not cut off, so a name in them counts as read.
    line.resize(std::min(line.size(), line.find("//")));
    // Goes from one whole word to the next, so that "a_b = c;" gives a_b and c, but not a. A
    // longer name thus does not vouch for a shorter one that it contains.
    for (auto from = std::ranges::find_if(line, is_name_part); from != line.end();) {
      const auto to = std::find_if_not(from, line.end(), is_name_part);
      names.erase(std::string_view(from, to));
      from = std::find_if(to, line.end(), is_name_part);
    }
  }
}

TEST(CatalogueTest, ParametersAreReadOrToldToBeUnused) {
  namespace fs = std::filesystem;
  std::set<std::string_view> unread;
  for (const THRESHOLD* p : all_parameters()) {
    // Parameters that are typed as unused need no reader, and a THRESHOLD_TYPE is left out as
    // well.
    if (p->type() != unused_ && !dynamic_cast<const THRESHOLD_TYPE*>(p)) unread.insert(p->name());
  }
  // The test must run three directories below the source root. Elsewhere the iterator throws on
  // the missing directory, so the test fails instead of passing on nothing.
  const fs::path root = "../../..";
  for (const char* top : {"engine", "host", "tools"}) {
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(root / top)) {
      const fs::path& path = entry.path();
      // Declarations name their parameters too; if these files were scanned, they would empty the
      // set and the test could not fail.
      const bool declares = path.parent_path() == root / "engine/params" || path.stem() == "host_parameters";
      if (!declares && (path.extension() == ".h" || path.extension() == ".cpp")) drop_names_in(path, unread);
    }
  }
  EXPECT_EQ(unread, std::set<std::string_view>()) << "these change nothing: they belong into engine/params/unread.h";
}

TEST(CatalogueTest, ProgramsSeeNamesTypesAndDefaults) {
  // Values are compared as text, so a default has to print in just this form: "0.15" and "1.75",
  // with no further digits. An empty type means that the parameter names none.
  const struct {
    const char* name;
    const char* value;
    const char* type;
  } cases[] = {
      {"csel_debug_control", "1", "debug_controls"},
      {"sisits_debug_control", "0", "debug_controls"},
      {"fcon_attrib_flag", "21", ""},
      {"pattern_show_id", "-1", ""},
      {"pattern_loadall", "0", bool_},
      {"postprocess_Lines_MinLengths_Solid_Vertical", "0.15", ""},
      {"diffstr_linematch_limit", "1.75", ""},
      {"_Info_diffstr_output_kx", "X", ""},
      {"debugLogFname", "", ""},
  };
  for (const auto& c : cases) {
    const THRESHOLD* p = find_parameter(c.name);
    // An ASSERT, because the next lines go through the pointer.
    ASSERT_NE(p, nullptr) << c.name;
    EXPECT_EQ(p->value_text(), c.value) << c.name;
    EXPECT_EQ(p->type(), c.type) << c.name;
  }
}

TEST(CatalogueTest, WhatIsSetByNameIsWhatTheEngineReads) {
  ASSERT_TRUE(set_parameter("amm_debug_control", "CDM_PAUSE"));
  EXPECT_EQ(amm_debug_control, 3);
  // Names parted by a comma are combined into one value: 0x8002 has two bits set, for two names.
  ASSERT_TRUE(set_parameter("word_debug_classifier", "PCC,COUNT"));
  EXPECT_EQ(word_debug_classifier, 0x8002);
  ASSERT_TRUE(set_parameter("_save_outline_tree", "/tmp/tree.cg"));
  EXPECT_STREQ(_save_outline_tree.c_str(), "/tmp/tree.cg");
}

}  // namespace
}  // namespace tevk
