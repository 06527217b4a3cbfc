// Pages as tests see them.
#pragma once

#include <gtest/gtest.h>

#include "base/text/Unicode.h"
#include "graphics/font/InstalledFonts.h"
#include "layout/paginate/pages/CountPages.h"
#include "layout/paginate/pages/Pagination.h"
#include "layout/paginate/text/LineBreaks.h"

namespace qox::Layout {

// The characters of each page as they are drawn, line by line; none may stand beyond the margins. Places are counted
// from these.
class PageReader : public iContentHandler {
public:
  void BeginPage(Vec page_size) override {
    size = page_size;
    m_pen = {};
    pages.emplace_back();
  }
  void MoveBy(Vec move) override { m_pen = {m_pen.x + move.x, m_pen.y + move.y}; }
  void AddGlyphs(const GlyphRun& run) override {
    // m_line begins at 0, so the first text gets a line break before it as well, which the
    // expected texts contain.
    if (m_pen.y != m_line) pages.back() += '\n';
    // Glyphs are placed in sixteenths of a unit, the pen in whole ones. 400 is the margin that the
    // fixture sets, so a line at the margin begins at 0.
    if (lines.empty() || m_pen.y != m_line) lines.push_back({m_pen.x + (run.glyphs[0].x + run.shift) / 16 - 400, 0});
    if (baselines.empty() || m_pen.y != m_line) baselines.push_back(m_pen.y - 400);
    m_line = last_line = m_pen.y;
    colors.push_back(run.color);
    for (const ShapedGlyph& glyph : run.glyphs) {
      if (glyph.character) pages.back() += Uni::FromUTF32(&glyph.character, 1, false);
      // Spaces are in the text of the page but don't move the right end of the line, so a blank
      // behind the last word isn't measured.
      if (IsSpace(glyph.character) || glyph.glyph == ShapedGlyph::kNoGlyph) continue;
      const Unit right = m_pen.x + (glyph.x + run.shift + glyph.advance) / 16;
      lines.back().second = right - 400;
      farthest = std::max(farthest, right);
      // Up is negative: raised letters make this smaller.
      highest = std::min(highest, glyph.y / 16);
    }
    EXPECT_LE(m_pen.y, size.y);
  }

  void FillRect(Area area, uint32_t) override {
    rects.push_back({m_pen.x + area.x - 400, m_pen.y + area.y - 400, area.width, area.height});
  }

  void BeginClip(Area area) override { clips.push_back(area); }
  void AddShape(const std::shared_ptr<const Shape>& shape) override { shapes.push_back(shape); }
  // Pictures land among the rects, in the order of drawing, together with underlines, borders and
  // backgrounds.
  void AddPicture(const Picture& picture) override { FillRect(picture.area, 0); }
  void AddLink(Area, const LinkTarget& target) override { pages.back() += '<' + target + '>'; }
  void AddAnchor(const std::string& name, const std::string&) override { pages.back() += '@' + name; }
  void AddHeading(uint32_t level, const std::string& title) override {
    pages.back() += std::to_string(level) + '[' + title + ']';
  }

  // Nothing here is emptied between runs. A test that makes pages twice must clear what it looks
  // at.
  std::vector<std::string> pages;
  std::vector<Area> rects, clips;
  std::vector<std::shared_ptr<const Shape>> shapes;
  std::vector<std::pair<Unit, Unit>> lines;  // from where to where
  std::vector<Unit> baselines;               // of these
  std::vector<uint32_t> colors;              // of the texts
  Unit farthest = 0, highest = 0, last_line = 0;
  Vec size;  // of the last page

private:
  Vec m_pen;
  Unit m_line = 0;
};

class PaginationTest : public testing::Test {
protected:
  void SetUp() override {
    // Skipping here keeps the test itself from running, as widths can't be measured without a
    // font.
    if (FontSupport::GetInstalledFonts().empty()) GTEST_SKIP() << "no fonts are installed";
    // Margins of 400 leave a room of 3200 by 3200, which the numbers in the tests build on.
    document.GetBody().page = {4000, 4000, {{400, 400, 400, 400}}};
  }
  void Add(const std::string& text) { document.GetBody().Add<Paragraph>(style).Add<TextRun>(text, style); }
  // Adds its pages to those that the reader already has. Totals are counted first only where a
  // field needs them.
  std::vector<std::string> MakePages() {
    const PageTotals totals = NeedsTotals(document) ? CountPages(document, info) : PageTotals();
    Pagination pagination(document, reader, info, totals);
    while (pagination.PaginateNextPage()) {
    }
    // 3600 is the right margin of the page, 4000 - 400, with 1 for rounding.
    EXPECT_LE(reader.farthest, 3600 + 1);
    return reader.pages;
  }

  // Paragraphs made by Add share this style, so setting something on it later changes those that
  // are already there.
  std::shared_ptr<Style> style = std::make_shared<Style>();
  FlowDocument document;
  RunInfo info;
  PageReader reader;
};

}  // namespace qox::Layout
