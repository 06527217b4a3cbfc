#include "layout/paginate/pages/Pagination.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/text/Unicode.h"
#include "graphics/font/InstalledFonts.h"

namespace qox::Layout {
namespace {

// The characters of each page as they are drawn, line by line; none may stand beyond the margins.
class Reader : public iContentHandler {
public:
  void BeginPage(Vec page_size) override {
    size = page_size;
    m_pen = {};
    pages.emplace_back();
  }
  void MoveBy(Vec move) override { m_pen = {m_pen.x + move.x, m_pen.y + move.y}; }
  void AddGlyphs(const GlyphRun& run) override {
    if (m_pen.y != m_line) pages.back() += '\n';
    if (lines.empty() || m_pen.y != m_line) lines.push_back({m_pen.x + (run.glyphs[0].x + run.shift) / 16 - 400, 0});
    m_line = m_pen.y;
    for (const ShapedGlyph& glyph : run.glyphs) {
      if (glyph.character) pages.back() += Uni::FromUTF32(&glyph.character, 1, false);
      if (glyph.character == ' ' || glyph.glyph == ShapedGlyph::kNoGlyph) continue;
      const Unit right = m_pen.x + (glyph.x + run.shift + glyph.advance) / 16;
      lines.back().second = right - 400;
      farthest = std::max(farthest, right);
      highest = std::min(highest, glyph.y / 16);
    }
    EXPECT_LE(m_pen.y, size.y);
  }

  void FillRect(Area area, uint32_t) override { rects.push_back(area); }

  std::vector<std::string> pages;
  std::vector<Area> rects;
  std::vector<std::pair<Unit, Unit>> lines;  // from where to where
  Unit farthest = 0, highest = 0;
  Vec size;  // of the last page

private:
  Vec m_pen;
  Unit m_line = 0;
};

class PaginationTest : public testing::Test {
protected:
  void SetUp() override {
    if (FontSupport::GetInstalledFonts().empty()) GTEST_SKIP() << "no fonts are installed";
    document.GetBody().page = {4000, 4000, {{400, 400, 400, 400}}};
  }
  void Add(const std::string& text) { document.GetBody().Add<Paragraph>(style).Add<TextRun>(text, style); }
  std::vector<std::string> MakePages() {
    Pagination pagination(document, reader, info);
    while (pagination.PaginateNextPage()) {
    }
    EXPECT_LE(reader.farthest, 3600 + 1);
    return reader.pages;
  }

  std::shared_ptr<Style> style = std::make_shared<Style>();
  FlowDocument document;
  RunInfo info;
  Reader reader;
};

TEST_F(PaginationTest, AnEmptyDocumentHasAPage) { EXPECT_EQ(MakePages().size(), 1u); }

TEST_F(PaginationTest, SectionsBeginPagesOfTheirOwnSize) {
  Add("a");
  document.sections.Add<Section>(PageFormat{2000, 3000, {}});
  Add("b");
  EXPECT_EQ(MakePages(), (std::vector<std::string>{"\na", "\nb"}));
  EXPECT_EQ(reader.size, (Vec{2000, 3000}));
}

TEST_F(PaginationTest, NothingIsLostBetweenLinesAndPages) {
  std::string text, letters(9000, 'x');
  for (int i = 0; i < 3000; ++i) text += std::to_string(i) + ' ';
  Add(text);
  Add(letters);  // one word of several portions and pages
  std::string all;
  for (const std::string& page : MakePages()) all += page;
  std::erase(all, '\n');
  std::erase(all, ' ');
  std::erase(text, ' ');
  EXPECT_EQ(all, text + letters);
  EXPECT_GT(reader.pages.size(), 5u);
}

TEST_F(PaginationTest, LinesBreakWhereTheyMay) {
  const struct {
    const char *text, *drawn;
  } cases[] = {
      {"mmmmmm mmmmmm", "\nmmmmmm \nmmmmmm"},
      {"mmmmmm-mmmmmm", "\nmmmmmm-\nmmmmmm"},
      {"mmmmmm\u00admmmmmm", "\nmmmmmm-\nmmmmmm"},
      {"漢字漢字漢字漢字。", "\n漢字漢字漢字\n漢字。"},
      {"a\tb\nc", "\na b\nc"},
  };
  for (const auto& [text, drawn] : cases) {
    reader.pages.clear();
    while (document.GetBody().Last()) document.GetBody().Take(*document.GetBody().Last());
    Add(text);
    EXPECT_EQ(MakePages()[0], drawn) << text;
  }
}

TEST_F(PaginationTest, LinesStandWhereTheirParagraphWantsThem) {
  const Unit room = 3200;
  const auto place = [&](const char* text) {  // the left end of the first line, and its right one, from the margin
    reader.lines.clear();
    while (document.GetBody().Last()) document.GetBody().Take(*document.GetBody().Last());
    Add(text);
    MakePages();
    return reader.lines[0];
  };
  const auto [left, width] = place("abc");
  EXPECT_EQ(left, 0);
  style->Set<&ResolvedParagraph::justification>(Justification::end);
  EXPECT_NEAR(place("abc ").second, room, 1);
  style->Set<&ResolvedParagraph::justification>(Justification::center);
  EXPECT_NEAR(place("abc").first, (room - width) / 2, 1);
  style->Set<&ResolvedParagraph::justification>(Justification::justify);
  EXPECT_EQ(place("abc").second, width);
  EXPECT_NEAR(place("abc abc abc abc abc abc abc").second, room, 1);
  EXPECT_NEAR(place("\u05d0\u05d1\u05d2 \u05d0\u05d1\u05d2 \u05d0\u05d1\u05d2 \u05d0\u05d1\u05d2 \u05d0\u05d1\u05d2 "
                    "\u05d0\u05d1\u05d2")
                  .second,
              room, 1);

  style->Set<&ResolvedParagraph::justification>(Justification::start);
  style->Set<&ResolvedParagraph::start_indent>(400);
  style->Set<&ResolvedParagraph::first_indent>(-300);
  EXPECT_EQ(place("abc").first, 100);
  style->Set<&ResolvedParagraph::tabs>(
      std::vector<TabStop>{{2000, TabAlignment::end, "."}, {2800, TabAlignment::decimal, ""}});
  EXPECT_NEAR(place("a\t\tabc").second, 2000, 1) << "the first tab leads to the indent";
  style->Set<&ResolvedParagraph::start_indent>(0).Set<&ResolvedParagraph::first_indent>(0);
  const Unit point = place(".").second;
  EXPECT_NEAR(place("\t\t10.").second, 2800 + point, 1);
}

TEST_F(PaginationTest, LettersOfSeveralFormats) {
  const auto small = std::make_shared<Style>(*style), raised = std::make_shared<Style>(*style);
  small->SetFlags(e_small_capitals, true);
  raised->SetFlags(e_superscript, true);
  Paragraph& paragraph = document.GetBody().Add<Paragraph>(style);
  paragraph.Add<TextRun>("a", style);
  paragraph.Add<TextRun>("Bß c", small);
  paragraph.Add<TextRun>("2", raised);
  EXPECT_EQ(MakePages()[0], "\naBß C2");
  EXPECT_LT(reader.highest, -50);
}

TEST_F(PaginationTest, BackgroundsOfTextEndAtTheMargin) {
  style->Set<&ResolvedFormat::background>(0xFFFFFF00);
  Add("mmmmmm mmmmmm");
  MakePages();
  ASSERT_EQ(reader.rects.size(), 2u);
  EXPECT_EQ(reader.rects[0].width, reader.rects[1].width);
}

TEST_F(PaginationTest, RightToLeftTextIsDrawnFromTheRight) {
  Add("\u05d0\u05d1 12 ab.");
  EXPECT_EQ(MakePages()[0], "\n.ab 12 \u05d1\u05d0");
}

TEST_F(PaginationTest, ProblemsEndIt) {
  Add("a");
  info.cancelled = true;
  EXPECT_THROW(MakePages(), Cancelled);
  document.GetBody().page.width = 800;
  EXPECT_THROW(MakePages(), Common::Exception);
}

}  // namespace
}  // namespace qox::Layout
