#include "engine/blocking/content_box.h"

#include <gtest/gtest.h>

#include "engine/model/page_options.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

/// A page whose regions hang below no root: the tree then says nothing about the content.
class ContentBoxTest : public testing::Test {
 protected:
  ContentBoxTest() {
    text.root.set_box({600, 600, 700, 700});
    POLY_REGN& main = text.add_paragraph({500, 500}, 1500, 40);
    main.member_count = 5000;
  }
  I2BOX content() const { return text.page.tree.back()->box; }

  TextPage text;
};

}  // namespace
}  // namespace tevk
