/*
 * Turns fixed pages into pages of a PDF, at most one for each call of MakePage. The first call
 * opens the package, writes the properties and creates the state that the pages share; later calls
 * go on at m_next. Links and bookmarks are added after the last page, when the pages they lead to
 * have been made. A page that fails is left out with a warning, and a file that yields no page at
 * all is an error.
 */
#include "convert/xps/pages/XpsConversion.h"

#include <optional>

#include "convert/xps/package/XpsValues.h"
#include "convert/xps/paths/XpsElements.h"
#include "io/opc/CoreProperties.h"
#include "io/schema/office/xps.h"
#include "pdf/doc/PDFDocInfo.h"
#include "pdf/flow/FlowToPDFStream.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SDFOptionsBase.h"
#include "tools/conformance/xmp/XmpTypes.h"

namespace qox::XPS {
namespace {

namespace xps = XML::xps;
using SDF::N;

// Pages are measured in 96 units to the inch: a width of 816 becomes 612 points.
constexpr double kPointsPerUnit = 72. / 96;
constexpr double kLargestSide = 14400;  // that PDF has, in points
constexpr int kPageDecimals = 3;

void PutDate(const PDF::PDFDocInfo& info, SDF::Key key, const std::string& text) {
  const auto read = PDF::PDFA::ParseDate(StringRef(text).Trim(" \t\r\n"));
  // A date without a year is left out.
  if (!read || !read->year) return;
  // The offset is in minutes and its sign is stored apart: -330 becomes '-', 5 hours and 30
  // minutes.
  const int offset = std::abs(read->offset);
  const char sign = !read->has_zone ? 0 : read->offset == 0 ? 'Z' : read->offset > 0 ? '+' : '-';
  // Months and days start at 1 in a PDF date, so a 0 is raised.
  info.SetDate(key, {.m_year = static_cast<uint16_t>(read->year),
                     .m_month = static_cast<uint8_t>(std::max(read->month, 1)),
                     .m_day = static_cast<uint8_t>(std::max(read->day, 1)),
                     .m_hour = static_cast<uint8_t>(read->hour),
                     .m_minute = static_cast<uint8_t>(read->minute),
                     .m_second = static_cast<uint8_t>(read->second),
                     .m_UT = sign,
                     .m_UT_hour = static_cast<uint8_t>(offset / 60),
                     .m_UT_minutes = static_cast<uint8_t>(offset % 60)});
}

void PutProperties(const opc::CoreProperties& properties, SDF::Document& doc) {
  const PDF::PDFDocInfo info(&**doc.xref.GetEntry(0));
  const auto put = [&info](SDF::Key key, const std::string& text) {
    if (!text.empty()) info.SetText(key, UString(StringRef(text)));
  };
  std::string keywords;
  for (const std::string& keyword : properties.keywords) keywords += (keywords.empty() ? "" : ", ") + keyword;
  put(N::Title, properties.title);
  put(N::Author, properties.author);
  put("Subject", properties.subject);
  put("Keywords", keywords);
  PutDate(info, N::CreationDate, properties.created);
  PutDate(info, N::ModDate, properties.modified);
}

struct PageFrame {
  explicit PageFrame(const XML::Node& page)
      : width(ReadNumber(page.Get(xps::Page::Width), 0)), height(ReadNumber(page.Get(xps::Page::Height), 0)) {
    // A missing size reads as 0 and fails here, before the division below.
    QOX_REQUIRE(width > 0 && height > 0, "FixedPage: width or height is not defined");
    // Both sides shrink alike when one is too long: 20000 by 10000 units would be 15000 points
    // wide at 0.75, so the scale becomes 0.72.
    scale = std::min(kPointsPerUnit, kLargestSide / std::max(width, height));
  }
  // Turns the page over, since y runs down in the markup and up in PDF. At a height of 1056 units
  // the top edge lands at 792 points and the bottom edge at 0.
  Matrix2D GetMatrix() const { return {scale, 0, 0, -scale, 0, height * scale}; }
  Rect GetBox() const { return {0, 0, width * scale, height * scale}; }

  double width, height, scale;
};

class XpsConversion final : public PDF::DocumentConversion {
public:
  XpsConversion(const PDF::PDFDoc& target, std::unique_ptr<Filters::Filter> file, OptionsBase& options)
      : DocumentConversion(target), m_file(std::move(file)) {
    const OptionValue bookmarks = options.Get("IncludeBookmarks");
    // Only a boolean false turns the outline off.
    m_adds_outline = bookmarks.m_val_type != kJsonBool || bookmarks.m_bool;
  }

private:
  std::string DescribeError(const std::string& reason) const override { return reason; }

  Step MakePage(PDF::PDFDoc& doc, RunInfo& info) override {
    // Opened here and not in the constructor, so a file that can't be read fails in the first
    // step. The file moves into the package.
    if (!m_package) m_package.emplace(std::move(m_file), info);
    const auto lock = PDF::LockFor(info, doc);
    // The run is given the package, which therefore has to exist first.
    if (!m_run) {
      PutProperties(opc::ReadCoreProperties(m_package->GetParts()), doc.GetDocument());
      m_run.emplace(doc, *m_package, info);
    }
    const size_t count = m_package->GetPages().size();
    bool is_made = false;
    while (!is_made && m_next < count) {
      info.Check();
      // m_next moves on before the result is known, so a page that fails isn't tried again.
      is_made = TryToAddPage(doc, info, m_package->GetPages()[m_next++]);
      info.progress = static_cast<double>(m_next) / static_cast<double>(count);
    }
    m_has_pages = m_has_pages || is_made;
    // Without a page the loop stops only at the end of the list, so nothing is left to hope for
    // here. The latest warning serves as the reason.
    QOX_REQUIRE(m_has_pages, "%s", info.warnings.empty() ? "There are no pages." : info.warnings.back().c_str());
    if (m_next < count) return Step::made_page;
    m_run->navigation.AddLinks();
    if (m_adds_outline) AddBookmarks(info);
    // When the remaining pages all fail, this last step has no page to show, though earlier steps
    // made some.
    return is_made ? Step::made_last_page : Step::found_no_page;
  }

  bool TryToAddPage(PDF::PDFDoc& doc, RunInfo& info, const XpsPageEntry& entry) {
    try {
      AddPage(doc, entry);
      return true;
    } catch (const Common::BadAllocException&) {
      // Lack of memory would hit the following pages as well, so it isn't taken for a fault of
      // this one.
      throw;
    } catch (const Common::Exception& error) {
      info.Warn("The page " + entry.part + " is missing: " + error.GetMessage());
      return false;
    }
  }

  void AddPage(PDF::PDFDoc& doc, const XpsPageEntry& entry) {
    const opc::Part& part = m_package->GetLinked({}, entry.part);
    const XML::Tree markup = ReadMarkup(part);
    const XML::Node* const root = markup.Root().Child(xps::el::FixedPage);
    QOX_REQUIRE(root, "FixedPage is not correctly accessed");
    if (!markup.IsWhole()) m_run->info.Warn("What lies too deep in the page " + entry.part + " is missing");
    const PageFrame frame(*root);
    m_run->fonts.DropFinished();
    m_run->navigation.BeginPage(entry);
    // No outer scope is given: a search that climbs out of nested elements ends at the page.
    XpsResources resources(part.Name());
    if (const XML::Node* const own = root->Child(xps::el::FixedPage_Resources))
      resources.ReadProperty(*own, *m_package);

    XpsOutput out(doc.GetDocument(), frame.GetBox(), kPageDecimals, true);
    DrawElements(*root, {out, frame.GetMatrix(), &resources}, *m_run);
    // The page is created after the drawing, so an element that throws leaves no half-made page in
    // the document.
    PDF::Page page = doc.PageCreate(frame.GetBox());
    PutBoxes(page, *root, frame);
    out.FinishPage(page);
    doc.PagePushBack(page);
    // m_next has already been raised, so this is the page's number in the source, counted from 1.
    // Pages that failed count too: the third stays 3 when the second is missing.
    m_run->navigation.EndPage(page, static_cast<uint32_t>(m_next));
  }

  // Where the content lies is no part of the page alone: other readers show all of it.
  static void PutBoxes(PDF::Page page, const XML::Node& root, const PageFrame& frame) {
    // A box that the markup doesn't give isn't set.
    const auto put = [&](PDF::PageBox box, std::optional<StringRef> text) {
      if (const auto rect = ReadRect(text)) page.SetBox(box, rect->Transform(frame.GetMatrix()));
    };
    put(PDF::PageBox::bleed, root.Get(xps::Page::BleedBox));
    put(PDF::PageBox::art, root.Get(xps::Page::ContentBox));
    SDF::Obj& group = *page.GetSDFObj()->PutDict(N::Group);
    group.PutName(N::S, N::Transparency);
    group.PutName(N::CS, N::DeviceRGB);
  }

  void AddBookmarks(RunInfo& info) {
    // The pages are finished by now, so a broken structure costs the bookmarks alone.
    try {
      m_run->navigation.AddBookmarks(m_package->ReadBookmarks());
    } catch (const Common::Exception& error) {
      info.Warn("The bookmarks are missing: " + error.GetMessage());
    }
  }

  void Close() noexcept override {
    // Goes before the package, which it was given at its creation.
    m_run.reset();
    m_package.reset();
    m_file = nullptr;
  }

  std::unique_ptr<Filters::Filter> m_file;
  bool m_adds_outline;
  std::optional<XpsPackage> m_package;
  std::optional<XpsRun> m_run;
  // Index of the page to try next, kept between calls.
  size_t m_next = 0;
  bool m_has_pages = false;
};

}  // namespace

RefPtr<PDF::DocumentConversion> CreateXpsConversion(const PDF::PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                                    SDF::Obj* options) {
  // Lives only during this call, which is enough because the constructor takes what it needs from
  // it and keeps no reference.
  SDF::SDFOptionsBase given(options);
  return MakeRef<XpsConversion>(target, std::move(file), given);
}

}  // namespace qox::XPS
