/*
 * Prepares pages for a comparison of their texts and arranges the result. Pages are either copied
 * into a target or, for HighlightTextDiff, marked where they are. Compare reads both sides with
 * the same settings and leaves the marking to CompareAndMark. Copies join the page list of the
 * target only after that, in turn from both sides, so an exception leaves the list as it was.
 */
#include "tools/compare/TextComparison.h"

#include "forms/pages/Flatten.h"
#include "io/streams/StdFile.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/import/PageImport.h"
#include "tools/compare/DiffMarks.h"

namespace qox::PDF {
namespace {

constexpr int32_t kAtTheEnd = INT32_MAX;

std::vector<Page> GetPages(const PDFDoc& doc) {
  std::vector<Page> pages;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) pages.push_back(page.Current());
  return pages;
}

// Flattens the copies, not the source. It has to happen before the marking, or the new highlights
// would be flattened too.
std::vector<Page> CopyFlat(PDFDoc& target, const PDFDoc& source) {
  std::vector<Page> pages = ImportPages(target, GetPages(source), e_skip_structure | e_skip_form, kAtTheEnd);
  for (const Page& page : pages) FlattenPage(page, e_flatten_all);
  return pages;
}

// A missing or huge file has no zones.
std::vector<std::string> ReadZoneFiles(const UString& prefix, size_t count) {
  constexpr size_t kMostBytes = 0xFFFFE;
  std::vector<std::string> zones;
  // File names count from 1: the prefix "z" gives "z_1.json". Each page gets an entry, "[]" if
  // need be, so that later pages keep their places. An empty prefix gives an empty list.
  for (size_t page = 1; !prefix.Empty() && page <= count; ++page) {
    std::vector<unsigned char> text;
    const UString path = prefix + UString(StringRef("_" + std::to_string(page) + ".json"));
    const bool is_there = Filters::FileIntoBuffer(path, text) && text.size() <= kMostBytes;
    zones.emplace_back(is_there ? std::string(text.begin(), text.end()) : "[]");
  }
  return zones;
}

uint32_t Compare(const std::vector<Page>& a, const std::vector<Page>& b, const TextDiffOptions& options) {
  // Both texts share these numbers, so that a style has the same number on either side. They must
  // outlive both texts, which get a pointer to them.
  Text::StyleNumbers numbers;
  const auto read = [&](const std::vector<Page>& pages, const UString& zone_files) {
    Text::ComparedText::Settings settings{options.ignored, options.in_content_order};
    if (options.styles) settings.styles = &numbers;
    if (!options.in_content_order) settings.recognized = ReadZoneFiles(zone_files, pages.size());
    return Text::ComparedText(pages, settings);
  };
  return CompareAndMark(read(a, options.zone_files_a), read(b, options.zone_files_b), options);
}

// The pages of one document, and then blank ones as large as the last of them
class PageSupply {
public:
  PageSupply(PDFDoc& target, const std::vector<Page>& pages) : m_target(target), m_pages(pages) {}

  Page Next() {
    // With 3 pages against 5, the shorter side gives two blank ones as large as its third. A
    // document without pages gives blanks of 612 by 792.
    if (m_next == m_pages.size()) return m_target.PageCreate(m_size);
    const Page page = m_pages[m_next++];
    m_size = Rect(0, 0, page.GetPageWidth(), page.GetPageHeight());
    return page;
  }

private:
  PDFDoc& m_target;
  const std::vector<Page>& m_pages;
  size_t m_next = 0;
  Rect m_size{0, 0, 612, 792};
};

}  // namespace

uint32_t AppendTextDiff(PDFDoc& target, Page a, Page b) {
  const std::vector<Page> first = ImportPages(target, {a}, e_skip_structure, kAtTheEnd);
  const std::vector<Page> second = ImportPages(target, {b}, e_skip_structure, kAtTheEnd);
  TextDiffOptions options;
  // The default is the order of the content; here the text is compared in reading order instead.
  // Unlike whole documents, these copies keep their annotations.
  options.in_content_order = false;
  const uint32_t count = Compare(first, second, options);
  target.PagePushBack(first[0]);
  target.PagePushBack(second[0]);
  return count;
}

uint32_t AppendTextDiff(PDFDoc& target, const PDFDoc& a, const PDFDoc& b, const TextDiffOptions& options) {
  const std::vector<Page> first = CopyFlat(target, a), second = CopyFlat(target, b);
  const uint32_t count = Compare(first, second, options);
  PageSupply first_pages(target, first), second_pages(target, second);
  for (size_t i = 0; i < std::max(first.size(), second.size()); ++i) {
    target.PagePushBack(first_pages.Next());
    target.PagePushBack(second_pages.Next());
  }
  return count;
}

uint32_t HighlightTextDiff(const PDFDoc& a, const PDFDoc& b, const TextDiffOptions& options) {
  // This changes the given documents, although they are const here. Comparing them again would
  // also flatten the highlights of the first time into the pages.
  FlattenAnnotations(a, e_flatten_all);
  FlattenAnnotations(b, e_flatten_all);
  return Compare(GetPages(a), GetPages(b), options);
}

}  // namespace qox::PDF
