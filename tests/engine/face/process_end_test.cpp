/*
 * Ends a process halfway through a page and checks that it still exits with code 0. The page is
 * filled with an outline, contours and a group of letters, and then the engine's shared objects
 * are touched, so that they are torn down while the page still exists.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>

#include "engine/chop/chopper.h"
#include "engine/chop/class_table.h"
#include "engine/face/engine_context.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/known_letters.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/recog/classifier_set.h"
#include "engine/recog/recog_context.h"
#include "host/text/dictionary.h"
#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

[[noreturn]] void end_in_the_middle_of_a_page() {
  // Static, so that its destructor runs during exit. Statics go in reverse order of construction,
  // which makes the page outlast those created further down.
  static CPage page;
  page.load(drawn_image({"##.##", "##.##"}));
  auto context = std::make_shared<PPARSE_CONTEXT>(page, kAutomaticDescriptor, 0, ProgressListener{});
  {
    PageInWork work(context->records);
    POLY_REGN& text = make_page_outline(5, 2, context->tree);
    trace_block_contours(context->image, context->tree, false);
    CHAR_GROUP* group = group_init();
    group_collect_outline_boxes(*group, text.children);
    text.groups.append_at_end(group);
  }
  page.SetEngineContext(context);
  set_current_page(&page);
  scan_enabled_languages();

  // Made after the page, these are gone when it goes.
  recog_context();
  class_mgr();
  chopper_registry();
  class_lookup_table();
  box_file_letters();
  page_fonts();
  dict_mgr();
  // Destroys the static objects but doesn't unwind this function, so its locals are left alone.
  std::exit(0);
}

TEST(ProcessEnd, MayComeBeforeAPageIsDone) {
  EXPECT_EXIT(end_in_the_middle_of_a_page(), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace tevk
