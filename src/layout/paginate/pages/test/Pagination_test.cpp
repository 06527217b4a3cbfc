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
  void BeginPage(Vec size) override {
    m_size = size;
    m_pen = {};
    pages.emplace_back();
  }
  void MoveBy(Vec move) override { m_pen = {m_pen.x + move.x, m_pen.y + move.y}; }
  void AddGlyphs(const GlyphRun& run) override {
    if (m_pen.y != m_line) pages.back() += '\n';
    m_line = m_pen.y;
    for (const ShapedGlyph& glyph : run.glyphs) {
      const int32_t right = glyph.x + run.shift + glyph.advance;
      if (glyph.glyph != ShapedGlyph::kNoGlyph) farthest = std::max(farthest, m_pen.x + right / 16);
      if (glyph.character) pages.back() += Uni::FromUTF32(&glyph.character, 1, false);
    }
    EXPECT_LE(m_pen.y, m_size.y);
  }

  std::vector<std::string> pages;
  Unit farthest = 0;

private:
  Vec m_size, m_pen;
  Unit m_line = 0;
};

class PaginationTest : public testing::Test {
protected:
  void SetUp() override {
    if (FontSupport::GetInstalledFonts().empty()) GTEST_SKIP() << "no fonts are installed";
    format->text.font = "Arial";
    document.page = {4000, 4000, {{400, 400, 400, 400}}};
  }
  void Add(const std::string& text) { document.paragraphs.push_back({format, {{text, nullptr}}}); }
  std::vector<std::string> MakePages() {
    Pagination pagination(document, reader, info);
    while (pagination.PaginateNextPage()) {
    }
    EXPECT_LE(reader.farthest, 3600 + 1);
    return reader.pages;
  }

  std::shared_ptr<ResolvedParagraph> format = std::make_shared<ResolvedParagraph>();
  FlowDocument document;
  RunInfo info;
  Reader reader;
};

TEST_F(PaginationTest, AnEmptyDocumentHasAPage) { EXPECT_EQ(MakePages().size(), 1u); }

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
      {"mmmmmm mmmmmm", "\nmmmmmm\nmmmmmm"},
      {"mmmmmm-mmmmmm", "\nmmmmmm-\nmmmmmm"},
      {"mmmmmm\u00admmmmmm", "\nmmmmmm\u00ad-\nmmmmmm"},
      {"漢字漢字漢字漢字。", "\n漢字漢字漢字\n漢字。"},
      {"a\tb\nc", "\nab\nc"},
  };
  for (const auto& [text, drawn] : cases) {
    reader.pages.clear();
    document.paragraphs.clear();
    Add(text);
    EXPECT_EQ(MakePages()[0], drawn) << text;
  }
}

TEST_F(PaginationTest, RightToLeftTextIsDrawnFromTheRight) {
  Add("\u05d0\u05d1 12 ab.");
  EXPECT_EQ(MakePages()[0], "\n.ab 12 \u05d1\u05d0");
}

TEST_F(PaginationTest, ProblemsEndIt) {
  Add("a");
  info.cancelled = true;
  EXPECT_THROW(MakePages(), Cancelled);
  document.page.width = 800;
  EXPECT_THROW(MakePages(), Common::Exception);
}

}  // namespace
}  // namespace qox::Layout
