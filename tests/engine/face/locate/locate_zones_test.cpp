/*
 * Runs LocateVornaZones on drawn pages and checks the zones, the rotation, the progress reports
 * and the errors. The fixture starts with two lines of print; tests swap the image, add user zones
 * or PDF data, call locate() and read the result from the page. What a run leaves there matters as
 * much as its return value: a refused layout keeps the zones found before, while a stopped run
 * leaves neither zones nor an engine context. Settings are changed through overrides that end with
 * the test or with a turn of its loop.
 */
#include <gtest/gtest.h>

#include <thread>
#include <vector>

#include "engine/face/engine_context.h"
#include "engine/face/exports.h"
#include "engine/face/locate/text_overlap.h"
#include "engine/lines/page/tree_lines.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "host/base/settings.h"
#include "host/image/rotate.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

constexpr uint32_t kOnlyInUserZones = kUserZonesDescriptor;

/// Two lines of print in the upper half of a page of 300 dpi.
class LocateZones : public testing::Test {
 protected:
  LocateZones() { page.load(printed_page()); }

  static CImage printed_page() {
    const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 50);
    CImage image(1500, 800, 1);
    face.draw(image, 150, 150, U"A page with two lines of print is all");
    face.draw(image, 150, 205, U"that a reader needs to find some text.");
    return image;
  }

  RECERR locate(uint32_t descriptor = kAutomaticDescriptor, uint32_t options = 0) {
    return LocateVornaZones(&page, descriptor, options, nullptr, nullptr);
  }

  void add_user_zone(ZONETYPE type, const tagRECT& rect) {
    CZone zone;
    zone.type = type;
    zone.SetRect(rect);
    // The count is taken before the zone goes in, so zones are appended and their indices follow
    // the order of the calls.
    page.InsertUserZone(page.UserZoneCount(), zone);
  }

  CPage page;
};

TEST_F(LocateZones, MakesAZoneOfTheTextThere) {
  EXPECT_EQ(locate(), 0);
  ASSERT_EQ(page.OCRZoneCount(), 1);
  EXPECT_EQ(page.OCRZone(0).type, WT_FLOW);
  EXPECT_NE(page.OCRZone(0).region, nullptr);
  const tagRECT area = page.OCRZone(0).bounding_rect();
  // The first line asks that the zone covers the print, the second that it doesn't spread over the
  // margins.
  EXPECT_TRUE(area.left <= 155 && area.top <= 120 && area.right > 800 && area.bottom >= 205);
  EXPECT_TRUE(area.left > 50 && area.top > 30 && area.right < 1400 && area.bottom < 350);
}

TEST_F(LocateZones, ReplacesItsOwnZonesTheNextTime) {
  CZone zone;
  // This zone wasn't made by a run, so it has to stay. With the one for the text that makes two,
  // and still two after the second run, which replaces only its own.
  zone.type = WT_IGNORE;
  zone.SetRect({100, 600, 300, 700});
  page.InsertOCRZone(0, zone);
  EXPECT_EQ(locate(), 0);
  const int count = page.OCRZoneCount();
  EXPECT_EQ(count, 2);
  EXPECT_EQ(locate(), 0);
  EXPECT_EQ(page.OCRZoneCount(), count);
}

TEST_F(LocateZones, TellsTheAreaInsideTheMargins) {
  EXPECT_EQ(locate(), 0);
  tagRECT area;
  EXPECT_EQ(GetMargins(&page, &area), 0);
  // With a single zone on the page the margins must be those of its region.
  EXPECT_EQ(area, page.OCRZone(0).region ? to_rect(page.OCRZone(0).region->box) : tagRECT());
}

TEST_F(LocateZones, SearchesWhereItIsTold) {
  // Only user zones are to be searched and there are none, so nothing is found. The second call
  // searches the page but makes no zones, and still has to leave its context behind.
  EXPECT_EQ(locate(kOnlyInUserZones), 0);
  EXPECT_EQ(page.OCRZoneCount(), 0);
  EXPECT_EQ(locate(kAutomaticDescriptor | kNoBlockZones), 0);
  EXPECT_EQ(page.OCRZoneCount(), 0);
  EXPECT_NE(page.GetEngineContext(), nullptr);
}

TEST_F(LocateZones, MakesOneZoneForAUserZone) {
  // The lower edge at 163 lies between the lines, drawn at 150 and 205, so the zone may take only
  // the first and mustn't grow to the second.
  add_user_zone(WT_FLOW, {100, 90, 1400, 163});
  EXPECT_EQ(locate(kOnlyInUserZones), 0);
  ASSERT_EQ(page.OCRZoneCount(), 1);
  const CZone& zone = page.OCRZone(0);
  EXPECT_EQ(zone.type, WT_FLOW);
  EXPECT_EQ(zone.user_zone_index, 0);
  EXPECT_TRUE(zone.Zflags.has(ZoneFlag::User));
  EXPECT_LE(zone.bounding_rect().bottom, 163);
}

TEST_F(LocateZones, RefusesUserZonesThatReachBeyondTheImage) {
  EXPECT_EQ(locate(), 0);
  // One reaches a pixel beyond the right edge, one starts a pixel left of the page and one lies
  // wholly outside. The bad zone is added second and is number 1 in the message, as zones are
  // counted from 0.
  for (const tagRECT& rect : {tagRECT{100, 90, 1501, 260}, tagRECT{-1, 90, 1400, 260}, tagRECT{1600, 900, 1700, 990}}) {
    page.FreeUserZoneBuffer();
    add_user_zone(WT_FLOW, {100, 90, 1400, 163});
    add_user_zone(WT_FLOW, rect);
    EXPECT_EQ(locate(kOnlyInUserZones), kErrZoneLayout);
    EXPECT_EQ(last_error().message, "user zone 1 reaches beyond the image");
    EXPECT_EQ(page.OCRZoneCount(), 1) << "what was found before stays";
  }
}

TEST_F(LocateZones, RefusesPilesOfUserZones) {
  // Twenty zones that each cover the whole page are still accepted; one small zone more is too
  // many.
  for (int i = 0; i < 20; ++i) add_user_zone(WT_AUTO, {0, 0, 1500, page.GetImage(kBilevelImage)->y_size()});
  EXPECT_EQ(locate(), 0);
  add_user_zone(WT_AUTO, {100, 90, 1400, 163});
  EXPECT_EQ(locate(), kErrZoneLayout);
}

TEST_F(LocateZones, SearchesNoTextBesideZonesThatAreToStay) {
  CZone zone;
  // Reaches 100 beyond the page, which is 1500 wide, and must come back cut to 1500. It covers the
  // first line, yet has no region, because with keep_zones no text is searched.
  zone.SetRect({100, 90, 1600, 163});
  page.InsertOCRZone(0, zone);
  EXPECT_EQ(locate(kAutomaticDescriptor, page_option::keep_zones), 0);
  ASSERT_EQ(page.OCRZoneCount(), 1);
  EXPECT_EQ(page.OCRZone(0).bounding_rect(), (tagRECT{100, 90, 1500, 163}));
  EXPECT_EQ(page.OCRZone(0).region, nullptr);
}

TEST_F(LocateZones, KeepsTheColumnsOfAPageThatLiesOnItsSide) {
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 42);
  const std::u32string_view lines[] = {U"Two new engines, a wider ramp",     U"and a coat of green paint are what",
                                       U"passengers will notice first. The", U"crew notices something else: it is",
                                       U"quiet on the bridge. The old ones", U"had run for thirty-one years."};
  CImage upright(1700, 1200, 1);
  for (int i = 0; i < 6; ++i) {
    face.draw(upright, 100, 120 + 55 * i, lines[i]);
    // The right column has the same lines moved on by three, so neighbours in a row never match.
    // The gap between the columns has to survive the turn.
    face.draw(upright, 860, 120 + 55 * i, lines[(i + 3) % 6]);
  }
  for (int quarter_turns : {1, 3}) {
    page.FreeOCRZoneBuffer();
    // Both images are replaced, so that they show the same turned page. Attach is used here in
    // place of load().
    for (int image : {kOcrImage, kBilevelImage}) {
      page.Attach(image, std::make_unique<CImage>(rotated(upright, quarter_turns)));
    }
    EXPECT_EQ(locate(kAutomaticDescriptor, page_option::rotated_text), 0);
    ASSERT_EQ(page.OCRZoneCount(), 2) << quarter_turns;
    for (int i = 0; i < 2; ++i) {
      EXPECT_EQ(page.OCRZone(i).type, WT_VERTTEXT);
      // Six lines in either zone show that the columns were neither joined nor cut.
      EXPECT_EQ(page.OCRZone(i).region->text_lines.size(), 6u);
    }
  }
}

TEST_F(LocateZones, TakesNoPageNumbersForTextThatRunsUp) {
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 42);
  CImage contents(1700, 1200, 1);
  for (int i = 0; i < 9; ++i) {
    face.draw(contents, 100, 150 + 48 * i, U"Two new engines");
    // Single digits from 1 to 9 stand below each other, 48 apart, and could be mistaken for one
    // line that runs up the page.
    face.draw(contents, 1500, 150 + 48 * i, std::u32string(1, U'1' + i));
  }
  page.load(std::move(contents));
  EXPECT_EQ(locate(kAutomaticDescriptor, page_option::rotated_text), 0);
  EXPECT_GT(page.OCRZoneCount(), 0);
  for (int i = 0; i < page.OCRZoneCount(); ++i) EXPECT_EQ(page.OCRZone(i).type, WT_FLOW);
}

TEST_F(LocateZones, KnowsByTheLettersHowAPageLies) {
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 50);
  // Two hard cases: capitals have hardly a stroke above or below the line to tell up from down,
  // and the note has very few letters.
  CImage capitals(1500, 800, 1), note(1500, 800, 1);
  for (int y = 150; y < 500; y += 80) face.draw(capitals, 150, y, U"A PAGE OF CAPITALS IS ALL THERE IS");
  face.draw(note, 150, 150, U"Please feed the cat.");
  for (const CImage& upright : {capitals, note}) {
    for (int turns = 0; turns < 4; ++turns) {
      page.FreeOCRZoneBuffer();
      page.load(rotated(upright, turns));
      EXPECT_EQ(locate(), 0);
      // The rotation found must undo the one applied: a page turned once needs 3, one turned twice
      // needs 2.
      EXPECT_EQ((page.GetRotation() + turns) % 4, 0) << turns;
      ASSERT_EQ(page.OCRZoneCount(), 1);
      EXPECT_LT(page.OCRZone(0).bounding_rect().top, 150);
    }
  }
}

TEST_F(LocateZones, TurnsNoPageThatZonesLieOn) {
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 50);
  CImage note(1500, 800, 1);
  face.draw(note, 150, 150, U"Please feed the cat.");
  page.load(rotated(note, 2));
  // The user zone is given in the coordinates of the page as it lies. Turning the page would leave
  // the zone on other ink, so the rotation must stay 0 although the note is upside down.
  add_user_zone(WT_FLOW, {100, 100, 1400, 700});
  EXPECT_EQ(locate(), 0);
  EXPECT_EQ(page.GetRotation(), 0);
}

TEST_F(LocateZones, LooksAtLettersOfAnyResolution) {
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 200);
  // At 2400 dots per inch a font of 200 pixels is a twelfth of an inch, or 6 points. Letters have
  // to be judged by their real size, or these would seem far too large.
  CImage note(2400, 500, 1, 2400, 2400);
  face.draw(note, 100, 300, U"Please feed the cat.");
  page.load(rotated(note, 2));
  EXPECT_EQ(locate(), 0);
  EXPECT_EQ(page.GetRotation(), 2);
}

TEST_F(LocateZones, JoinsNoTextOnItsSideAcrossUprightText) {
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 50);
  CImage note(520, 60, 1);
  face.draw(note, 5, 42, U"A note upon its side");
  note = rotated(note, 1);
  CImage image(1500, 1500, 1);
  // The turned note is 60 wide and 520 high and stands at x 700 twice, from y 50 and from y 850.
  // The upright lines come between the two in the same column, so joining the notes would run
  // across them and leave one vertical zone instead of two.
  for (int y : {50, 850}) image.CopyRect({700, y}, note, {0, 0, note.x_size(), note.y_size()});
  image.CopyRect({200, 550}, printed_page(), {0, 0, 1300, 300});
  page.load(std::move(image));
  EXPECT_EQ(locate(kAutomaticDescriptor, page_option::rotated_text), 0);
  std::vector<ZONETYPE> types;
  for (int i = 0; i < page.OCRZoneCount(); ++i) types.push_back(page.OCRZone(i).type);
  EXPECT_EQ(types, (std::vector{WT_FLOW, WT_VERTTEXT, WT_VERTTEXT}));
}

TEST_F(LocateZones, LetsLettersGoBeforeTheRuleLinesThatTouchedThem) {
  CImage image = printed_page();
  // The rule runs along the foot of the first line, drawn at 150, so letters and rule are one
  // piece of ink at first.
  image.SetRect(tagRECT{150, 149, 1000, 152});
  page.load(std::move(image));
  EXPECT_EQ(locate(), 0);
  int rules = 0;
  for_rule_lines(page.GetEngineContext()->tree, [&rules](const CLUMP& rule) {
    ++rules;
    EXPECT_TRUE(rule.members.empty());
  });
  // Without a rule the check in the lambda would never run and the test would pass for nothing.
  EXPECT_GT(rules, 0);
}

TEST_F(LocateZones, FindsNothingOnABlankPage) {
  page.load(CImage(1500, 800, 1));
  EXPECT_EQ(locate(), 0);
  EXPECT_EQ(page.OCRZoneCount(), 0);
}

TEST_F(LocateZones, NeedsTheBilevelImage) {
  page.Attach(kBilevelImage, nullptr);
  EXPECT_EQ(locate(), kErrNoImage);
  EXPECT_EQ(page.GetEngineContext(), nullptr);
}

TEST_F(LocateZones, TellsItsProgressUntilTheHostHasEnough) {
  std::vector<uint32_t> percents;
  const auto note = [](PROGRESS_RECORD* record, void* seen) {
    EXPECT_EQ(record->kind, 3u);
    static_cast<std::vector<uint32_t>*>(seen)->push_back(record->percent);
    return 0;
  };
  EXPECT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, note, &percents), 0);
  // Returning 0 lets the run go on, so all five reports have to arrive, in this order.
  EXPECT_EQ(percents, (std::vector<uint32_t>{0, 25, 50, 75, 100}));

  // Zones of the run before are dropped first, so that a count of 0 below speaks for the stopped
  // run alone.
  page.FreeOCRZoneBuffer();
  for (uint32_t last : {0u, 75u, 100u}) {
    const auto stop = [](PROGRESS_RECORD* record, void* at) {
      // A value other than 0 stops the run and comes back as the result of the call, even when it
      // is given at 100 percent, when the work is done.
      return record->percent == *static_cast<uint32_t*>(at) ? 5 : 0;
    };
    EXPECT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, stop, &last), 5);
    EXPECT_EQ(page.OCRZoneCount(), 0);
    EXPECT_EQ(page.GetEngineContext(), nullptr);
  }
}

TEST_F(LocateZones, EndsWhenItIsCancelledAndThenWorksAsBefore) {
  // A cancel that comes before the run must not count, or a late click would spoil the next page.
  CancelProcess();
  EXPECT_EQ(locate(), 0) << "cancelled before it began";
  EXPECT_EQ(page.OCRZoneCount(), 1);

  page.FreeOCRZoneBuffer();
  const auto cancel_elsewhere = [](PROGRESS_RECORD* record, void*) {
    // The temporary jthread joins at the end of the statement, so the cancel has surely come from
    // another thread before the callback returns. The callback itself returns 0; the stop is due
    // to the cancel alone and gives kErrCoreStopped.
    if (record->percent == 25) std::jthread([] { CancelProcess(); });
    return 0;
  };
  EXPECT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, cancel_elsewhere, nullptr), kErrCoreStopped);
  EXPECT_EQ(page.OCRZoneCount(), 0);
  EXPECT_EQ(page.GetEngineContext(), nullptr);

  EXPECT_EQ(locate(), 0);
  EXPECT_EQ(page.OCRZoneCount(), 1);
}

TEST_F(LocateZones, LeavesThePagesLinesAndDescriptorAlone) {
  const SettingsOverride parse_tables({{"sts_DecompTableFlags", "8"}});
  // The heights are out of order on purpose: sorting the lines would show, just as losing or
  // adding one would.
  for (int y : {300, 100, 200}) {
    RLINE line;
    line.y1 = line.y2 = y;
    page.AppendLine(line);
  }
  page.SetPageDescriptor(0x020304);
  EXPECT_EQ(locate(), 0);
  ASSERT_EQ(page.LineCount(), 3);
  EXPECT_EQ(page.Line(0).y1, 300);
  EXPECT_EQ(page.Line(2).y1, 200);
  EXPECT_EQ(page.GetPageDescriptor(), 0x020304u);
}

TEST_F(LocateZones, TheTeethOfAFieldArentReadWhenTheHostWantsThat) {
  const Face face(kFontFolder + "liberation/LiberationSans-Regular.ttf", 50);
  for (const char* flags : {"0", "4"}) {
    const SettingsOverride by_page_lines({{"sts_DecompTableFlags", flags}});
    CImage image = printed_page();
    // Ten letters, at x 174 to 894, each followed by a tooth that stands on the rule at y 400. The
    // text therefore has ten E in a row only if the teeth are left out, which is expected with the
    // flag 4 and not with 0.
    for (int x = 174; x < 900; x += 80) {
      face.draw(image, x, 392, U"E");
      image.SetRect(tagRECT{x + 56, 358, x + 59, 400});
    }
    image.SetRect(tagRECT{150, 400, 1000, 403});
    CPage form;
    form.load(std::move(image));
    EXPECT_EQ(LocateVornaZones(&form, kAutomaticDescriptor, 0, nullptr, nullptr), 0);
    EXPECT_EQ(VornaRecognize(&form, nullptr, nullptr, nullptr, &form.GetLetters(), nullptr), 0);
    EXPECT_EQ(form.GetLetters().ToUtf8().find("EEEEEEEEEE") != std::string::npos, *flags == '4');
  }
}

TEST_F(LocateZones, TakesTheTextOfAPdfPageAsItIsWhenTheHostWantsThat) {
  const SettingsOverride plain_text({{"sts_PdfProcMode", "3"}});
  page.SetPdfInfo(std::make_unique<PdfPageInfo>());
  EXPECT_EQ(locate(), 0);
  ASSERT_EQ(page.OCRZoneCount(), 1);
  // One zone over the whole page and no engine context show that the image wasn't searched.
  EXPECT_EQ(page.OCRZone(0).bounding_rect(), (tagRECT{0, 0, 1500, 800}));
  EXPECT_EQ(page.GetEngineContext(), nullptr);
}

TEST_F(LocateZones, ParsesPdfPagesByTheirColours) {
  page.SetPdfInfo(std::make_unique<PdfPageInfo>());
  EXPECT_EQ(locate(), kErrEngine) << "without the page as the file draws it";

  page.Attach(kOriginalImage, std::make_unique<CImage>(1500, 800, 24));
  page.Attach(kColourImage, std::make_unique<CImage>(1500, 800, 24));
  // Unlike the lines of a scan, those already on a PDF page are dropped by the run, so the count
  // must be 0 afterwards.
  page.AppendLine({});
  std::vector<uint32_t> percents;
  const auto note = [](PROGRESS_RECORD* record, void* seen) {
    static_cast<std::vector<uint32_t>*>(seen)->push_back(record->percent);
    return 0;
  };
  EXPECT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, note, &percents), 0);
  // The steps differ from the 0, 25, 50, 75, 100 of a scan, which shows that the other way was
  // taken.
  EXPECT_EQ(percents, (std::vector<uint32_t>{0, 30, 70, 100}));
  EXPECT_EQ(page.LineCount(), 0);
  ASSERT_NE(page.GetEngineContext(), nullptr);
  EXPECT_TRUE(page.GetEngineContext()->palette);
}

TEST_F(LocateZones, TellWhetherTextStandsOnThePicturesOfAPdfPage) {
  // Without PDF data nothing is known of pictures, and the answer is then true.
  EXPECT_TRUE(text_covers_graphics(page));
  page.SetPdfInfo(std::make_unique<PdfPageInfo>());
  page.GetPdfInfo()->graphics = {{100, 100, 200, 300}};
  struct {
    ZONETYPE type;
    int left;
    bool covered;
  } cases[] = {{WT_FLOW, 150, true}, {WT_GRAPHIC, 150, false}, {WT_FLOW, 300, false}};
  for (const auto& c : cases) {
    CZone zone;
    zone.type = c.type;
    zone.SetRect({c.left, 100, 400, 300});
    page.FreeOCRZoneBuffer();
    page.InsertOCRZone(0, zone);
    EXPECT_EQ(text_covers_graphics(page), c.covered) << c.type << c.left;
  }
}

}  // namespace
}  // namespace tevk
