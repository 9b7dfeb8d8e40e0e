// From the tags of a document to the regions and zones of a page.
#include <gtest/gtest.h>

#include <sstream>
#include <string>
#include <string_view>
#include <vector>

#include "engine/model/outlines/page_tracing.h"
#include "engine/pdf/tags/tag_projection.h"
#include "engine/pdf/tags/tag_records.h"
#include "engine/pdf/tags/tag_survey.h"
#include "engine/pdf/tags/tag_zones.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr PdfTagKind kText = PdfTagKind::text, kList = PdfTagKind::list, kTable = PdfTagKind::table,
                     kPicture = PdfTagKind::figure;

// A tag with the letters that belong to it. Its place in the list, counted from 1, is the number
// by which these letters refer to it.
struct TaggedWords {
  PDF_TAG tag;
  std::vector<tagRECT> boxes;  // a letter each
};

// Parts of one list or table share the id and differ in the item. An item or a parent of 0 stands
// for none.
PDF_TAG tag_of(PdfTagKind kind, uint64_t id, uint64_t item = 0, uint64_t parent = 0) {
  PDF_TAG tag;
  tag.kind = kind;
  tag.id = id;
  tag.item = item;
  tag.parent = parent;
  return tag;
}

/// A page of 1000 by 800 pixels with letters of a tagged document.
class TaggedPage {
 public:
  explicit TaggedPage(const std::vector<TaggedWords>& words) {
    page.load(CImage(1000, 800, 1));
    auto info = std::make_unique<PdfPageInfo>();
    info->textual = info->tagged = true;
    for (const TaggedWords& word : words) {
      info->tags.push_back(word.tag);
      // The tag has been added already, so the size of the list is its number counted from 1. That
      // leaves 0 for letters without a tag.
      for (const tagRECT& box : word.boxes) add_letter(*info, box, static_cast<uint16_t>(info->tags.size()));
    }
    // The information is moved into the page once it is complete; later changes have to go through
    // page.GetPdfInfo().
    page.SetPdfInfo(std::move(info));
  }
  // Frees the nodes that survey() made, as tree does not do so by itself.
  ~TaggedPage() { delete_poly_list(tree); }

  static LETTER& add_letter(PdfPageInfo& info, const tagRECT& box, uint16_t tag) {
    LETTER letter;
    letter.set_box(box);
    letter.zone = tag;
    info.letters.AddLetter(letter);
    // Refers to the letter as it is stored and not to the local one, so a caller can still mark it
    // and have the next projection see that.
    return info.letters.GetText().back();
  }

  // Gives null where the tags are not trusted. It may be called again after the letters have
  // changed.
  std::shared_ptr<TAGZONE_STATE> project() { return project_tags_to_zones(PIXELS(page.GetImage(kBilevelImage))); }

  /// Each region that the tags make: its type, its place in the reading order, and its box.
  std::string survey(TAGZONE_STATE& state) {
    // The tree must be empty before this, so that its front is the outline just made. Survey a
    // page once only.
    make_page_outline(1000, 800, tree);
    POLY_REGN& root = *as_region(tree.front());
    root.region_type = CONT_REGN;
    // Hangs the regions below the root. They are told in the order of the tree, which is not the
    // reading order; that is the number behind the type.
    survey_tagged_zones(state, tree);
    std::ostringstream told;
    for (POLY_BASE* node : root.children) {
      const POLY_REGN& region = *as_region(node);
      told << region_type_name(region.region_type) << ' ' << region.order_index << ": " << region.box.left << ' '
           << region.box.top << ' ' << region.box.right << ' ' << region.box.bottom << '\n';
    }
    return told.str();
  }

  CPage page;
  DLIST<POLY_BASE> tree;
};

TEST(TaggedZones, TrustTagsThatAgreeWithThePage) {
  // Here a and b stand side by side in one line, a on the left, and below begins the next line.
  const tagRECT a{100, 100, 120, 130}, b{130, 100, 150, 130}, below{100, 150, 120, 180};
  // Letters b, a run from 130 back to 100 in one line, which costs a paragraph or a list item its
  // trust. In a picture the order of letters does not matter.
  const struct {
    const char* what;
    std::vector<TaggedWords> words;
    bool is_trusted;
  } cases[] = {
      {"two lines", {{tag_of(kText, 1), {a, b, below}}}, true},
      {"a line that runs back", {{tag_of(kText, 1), {b, a}}}, false},
      {"items one below the other", {{tag_of(kList, 1, 1), {a, b}}, {tag_of(kList, 1, 2), {below}}}, true},
      {"an item that runs back", {{tag_of(kList, 1, 1), {b, a}}}, false},
      {"letters in a picture", {{tag_of(kPicture, 1), {b, a}}}, true},
      {"letters of something that has none", {{tag_of(PdfTagKind{3}, 1), {a}}}, false},
      {"no letters", {{tag_of(kText, 1), {}}}, false},
      {"no tags", {}, false},
  };
  for (const auto& c : cases) EXPECT_EQ(TaggedPage(c.words).project() != nullptr, c.is_trusted) << c.what;

  TaggedPage page({{tag_of(kText, 1), {a}}});
  // With the tag 0 the letter belongs to nothing in the structure. One such letter is enough to
  // refuse the whole page, until it is marked as an artifact.
  LETTER& page_number = TaggedPage::add_letter(*page.page.GetPdfInfo(), below, 0);
  EXPECT_FALSE(page.project()) << "a letter that the structure forgot";
  page_number.mark_pdf_artifact();
  EXPECT_TRUE(page.project()) << "an artifact";
}

TEST(TaggedZones, BecomeRegionsInTheOrderOfTheDocument) {
  // A title, a paragraph over two columns, a list, a picture with the caption in it, and a table.
  PDF_TAG picture = tag_of(kPicture, 5);
  // The picture has no letters that could tell where it is, so its tag must bring the box.
  picture.has_box = true;
  picture.box = {600, 400, 900, 600};
  TaggedPage page({{tag_of(kText, 1), {{100, 50, 900, 80}}},
                   {tag_of(kText, 2), {{100, 600, 400, 630}, {100, 640, 400, 670}, {600, 100, 900, 130}}},
                   {tag_of(kList, 3, 1), {{600, 200, 800, 230}}},
                   {tag_of(kList, 3, 2), {{600, 240, 900, 270}}},
                   {picture, {}},
                   {tag_of(kText, 6), {{650, 560, 850, 590}}},
                   {tag_of(kTable, 7, 1), {{100, 200, 150, 230}}},
                   {tag_of(kTable, 7, 2), {{300, 200, 400, 230}}}});
  const std::shared_ptr<TAGZONE_STATE> state = page.project();
  ASSERT_TRUE(state);
  // The order numbers are not the ids. The paragraph takes 2 and 3, one for each column, so the
  // list with id 3 comes as 4, and both its items share that. The picture takes no place and has
  // -1, so the caption follows as 5. The table grows to 5 pixels from the title (80 to 85), from
  // the paragraph (600 to 595) and from the page's left edge.
  EXPECT_EQ(page.survey(*state),
            "TEXT_REGN 4: 600 200 800 230\n"
            "TEXT_REGN 4: 600 240 900 270\n"
            "CONT_REGN 6: 5 85 501 595\n"  // the table, with the free room around it
            "PICTURE_REGN -1: 600 400 900 600\n"
            "TEXT_REGN 1: 100 50 900 80\n"
            "TEXT_REGN 2: 100 600 400 670\n"
            "TEXT_REGN 5: 650 560 850 590\n"
            "TEXT_REGN 3: 600 100 900 130\n");

  CZone first, second, after;
  first.SetRect({600, 200, 800, 230});
  second.SetRect({600, 240, 900, 270});
  // This is the place that the survey gave to both items of the list, and it ties their zones
  // together.
  first.order = second.order = 4;
  first.Zflags = second.Zflags = ZoneFlag::Cell;
  after.SetRect({0, 700, 100, 720});
  for (const CZone& zone : {first, second, after}) page.page.InsertOCRZone(page.page.OCRZoneCount(), zone);
  LETTER letter;
  // Zones are counted from 0 here, so this is a letter of the zone called after.
  letter.zone = 2;
  page.page.GetLetters().AddLetter(letter);
  create_zones_from_tags(*state);
  // The zone for the whole list comes in at place 2, behind its two items. It pushes the last zone
  // from 2 to 3, and the letter's number has to follow.
  ASSERT_EQ(page.page.OCRZoneCount(), 4);
  EXPECT_EQ(page.page.OCRZone(2).type, WT_TABLE) << "the list, behind its items";
  EXPECT_TRUE(page.page.OCRZone(2).RectInZone({600, 200, 900, 270}));
  EXPECT_EQ(page.page.GetLetters().GetText()[0].zone, 3);
}

TEST(TaggedZones, KeepParagraphsThatOtherTextPartsOrStandsIn) {
  const tagRECT first{100, 100, 400, 130}, second{100, 140, 400, 170}, last{100, 220, 400, 250};
  // In the first case the foreign line, 180 to 210, fills the whole width and parts the paragraph
  // into regions 1 and 2, and itself comes third. In the second the lines beside the note end at
  // 240 and the note begins at 260, so the paragraph stays one region, though its box covers the
  // note.
  const struct {
    const char* what;
    std::vector<TaggedWords> words;
    std::string_view regions;
  } cases[] = {
      {"a line between its second and its third",
       {{tag_of(kText, 1), {first, second, last}}, {tag_of(kText, 2), {{100, 180, 400, 210}}}},
       "TEXT_REGN 3: 100 180 400 210\nTEXT_REGN 1: 100 100 400 170\nTEXT_REGN 2: 100 220 400 250\n"},
      {"a note that it goes round",
       {{tag_of(kText, 1), {first, {100, 140, 240, 170}, {100, 180, 240, 210}, last}},
        {tag_of(kText, 2), {{260, 140, 400, 170}, {260, 180, 400, 210}}}},
       "TEXT_REGN 1: 100 100 400 250\nTEXT_REGN 2: 260 140 400 210\n"},
  };
  for (const auto& c : cases) {
    TaggedPage page(c.words);
    const std::shared_ptr<TAGZONE_STATE> state = page.project();
    ASSERT_TRUE(state) << c.what;
    EXPECT_EQ(page.survey(*state), c.regions) << c.what;
  }
}

}  // namespace
}  // namespace tevk
