/*
 * Checks that Word documents look the same after a round trip through their stored form. Each
 * sampled file is read, written as JSON and read back, and both documents are paginated into a
 * PageWriter, which turns the drawing calls into lines of text that can be compared. The files
 * come from a folder named by an environment variable, and without it the test is skipped.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "base/core/Exception.h"
#include "base/format/JsonSerializer.h"
#include "io/streams/StdFile.h"
#include "layout/paginate/pages/Pagination.h"
#include "layout/store/StoredDocument.h"
#include "ooxml/word/WordInput.h"

namespace qox::OOXML {
namespace {

// All that can be seen of the pages, as text
class PageWriter final : public Layout::iContentHandler {
public:
  std::string text;

  void BeginPage(Layout::Vec size) override { Put("page", size.x, size.y); }
  // Moves add up here, and areas are written with the sum added, so they compare the same however
  // the moves were split.
  void MoveBy(Layout::Vec move) override { m_pen = m_pen + move; }
  void FillRect(Layout::Area area, uint32_t color) override { Put("fill", area, color); }
  // A tag may have no type, and a null pointer must not be appended to a string.
  void BeginTag(const Layout::Tag& tag) override { Put(tag.type ? tag.type : "", tag.columns, tag.rows, tag.text); }
  void AddGlyphs(const Layout::GlyphRun& run) override {
    for (const ShapedGlyph& glyph : run.glyphs) Put("glyph", glyph.glyph, glyph.x, glyph.y, run.color);
  }
  void BeginTransform(const Matrix2D& matrix) override { Put("turn", matrix.ToString()); }
  void BeginClip(Layout::Area area) override { Put("clip", area); }
  void AddPicture(const Layout::Picture& picture) override { Put("picture", picture.area, picture.rotation); }
  void AddShape(const std::shared_ptr<const Layout::Shape>& shape) override {
    Put("shape", shape->fill, shape->stroke, shape->width);
    for (const Layout::Vec point : shape->points) Put("", point.x, point.y);
  }
  void AddLink(Layout::Area area, const Layout::LinkTarget& target) override { Put("link", area, target); }

private:
  template <class... Values>
  void Put(const char* what, const Values&... values) {
    // The values follow from left to right, each behind a blank, so one call makes one line.
    text += what;
    (Add(values), ...);
    text += '\n';
  }
  void Add(const std::string& value) { text += ' ' + value; }
  void Add(const Layout::Area& area) {
    for (const Layout::Unit length : {m_pen.x + area.x, m_pen.y + area.y, area.width, area.height}) Add(length);
  }
  template <class Number>
  requires std::is_arithmetic_v<Number>
  void Add(Number value) { text += ' ' + std::to_string(value); }

  Layout::Vec m_pen;
};

std::string MakePages(const Layout::FlowDocument& document, RunInfo& info) {
  PageWriter writer;
  const Layout::PageTotals totals;
  Layout::Pagination pages(document, writer, info, totals);
  // The condition does the work: it lays out one page per round and ends the loop after five or
  // when no page is left.
  for (int i = 0; i < 5 && pages.PaginateNextPage(); ++i) {
  }
  return writer.text;
}

// A member that the tables of StoredProperties.h lack shows here, as soon as a document uses it.
TEST(WrittenWordTest, DocumentsLookTheSameOnceTheyAreReadAgain) {
  const char* corpus = std::getenv("LUMOSA_CORPUS");
  if (!corpus) GTEST_SKIP() << "LUMOSA_CORPUS names no folder";
  std::vector<std::filesystem::path> files;
  for (const auto& file : std::filesystem::recursive_directory_iterator(std::filesystem::path(corpus) / "office"))
    if (file.path().extension() == ".docx" && file.file_size() < 50'000) files.push_back(file.path());
  // Directories are listed in no fixed order. Once sorted, every twelfth file is the same one in
  // each run over the same folder.
  std::ranges::sort(files);
  int count = 0;
  for (size_t i = 0; i < files.size(); i += 12) {
    RunInfo info;
    std::shared_ptr<Layout::FlowDocument> document;
    try {
      document = ReadWordDocument(std::make_unique<Filters::StdFile>(files[i].c_str(), Filters::StdFile::e_read_mode),
                                  {}, info);
    } catch (const Common::Exception&) {
      continue;  // some are damaged or encrypted
    }
    JsonSerializer json;
    Layout::WriteDocument(*document, json);
    EXPECT_EQ(MakePages(*Layout::ReadDocument(json.GetText()), info), MakePages(*document, info)) << files[i];
    ++count;
  }
  // Files that can't be read are passed over, so without this the test could pass with nothing
  // compared. It takes at least 31 documents, thus 361 small files, as the indexes go 0, 12 and so
  // on to 360.
  EXPECT_GT(count, 30);
}

}  // namespace
}  // namespace qox::OOXML
