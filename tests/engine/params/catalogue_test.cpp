#include <gtest/gtest.h>

#include <map>
#include <string>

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
    EXPECT_NE(p->name(), previous);
    previous = p->name();
    ++kinds[dynamic_cast<const INT_THRESHOLD*>(p)      ? "integer"
            : dynamic_cast<const DOUBLE_THRESHOLD*>(p) ? "real"
            : dynamic_cast<const FLOAT_THRESHOLD*>(p)  ? "single"
            : dynamic_cast<const ARRAY_THRESHOLD*>(p)  ? "text"
                                                       : "type"];
  }
  // The engine's, and those that the host library declares.
  EXPECT_EQ(kinds, (std::map<std::string, int>{
                       {"integer", 198 + 6}, {"real", 9}, {"single", 9 + 1}, {"text", 33 + 4}, {"type", 1}}));
}

TEST(CatalogueTest, ProgramsSeeNamesTypesAndDefaults) {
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
    ASSERT_NE(p, nullptr) << c.name;
    EXPECT_EQ(p->value_text(), c.value) << c.name;
    EXPECT_EQ(p->type(), c.type) << c.name;
  }
}

TEST(CatalogueTest, WhatIsSetByNameIsWhatTheEngineReads) {
  ASSERT_TRUE(set_parameter("amm_debug_control", "CDM_PAUSE"));
  EXPECT_EQ(amm_debug_control, 3);
  ASSERT_TRUE(set_parameter("word_debug_classifier", "PCC,COUNT"));
  EXPECT_EQ(word_debug_classifier, 0x8002);
  ASSERT_TRUE(set_parameter("_save_outline_tree", "/tmp/tree.cg"));
  EXPECT_STREQ(_save_outline_tree.c_str(), "/tmp/tree.cg");
}

}  // namespace
}  // namespace tevk
