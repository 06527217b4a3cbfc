/*
 * Writes a PDF as an EPUB with a fixed layout, into a folder or a ZIP file. WriteBook picks the
 * target and hands it to a Book, which writes the cover, the pages, their styles and fonts, and
 * the contents. Along the way it lists the files in m_files, from which the package document is
 * made at the end. Pages of different sizes are fitted into the most frequent one.
 */
#include "convert/html/book/EpubBook.h"

#include <cmath>
#include <map>

#include "base/core/Exception.h"
#include "base/sys/Path.h"
#include "base/text/XmlEscape.h"
#include "convert/html/book/BookContents.h"
#include "convert/html/book/BookPackage.h"
#include "convert/html/pages/HtmlPages.h"
#include "convert/html/pages/WebPages.h"
#include "convert/paint/PathMarkup.h"
#include "render/draw/PDFDraw.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/Draft.h"

namespace qox::HTML {
namespace {

constexpr char kContainer[] =
    "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
    "<container version=\"1.0\" xmlns=\"urn:oasis:names:tc:opendocument:xmlns:container\">\n\t<rootfiles>\n"
    "\t\t<rootfile full-path=\"OEBPS/package.opf\" media-type=\"application/oebps-package+xml\" />\n"
    "\t</rootfiles>\n</container>";
constexpr char kDisplayOptions[] =
    "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<display_options>\n\t<platform name=\"*\">\n"
    "\t\t<option name=\"fixed-layout\">true</option>\n\t\t<option name=\"specified-fonts\">true</option>\n"
    "\t</platform>\n</display_options>";
constexpr char kFolder[] = "OEBPS/";

struct Size {
  double width, height;
  // Orders by width, then by height, which makes it a key for the map in FindUsualSize.
  auto operator<=>(const Size&) const = default;
};

// Good for one call of Write: m_files only grows, so a second call would list files twice.
class Book {
public:
  Book(const PDF::PDFDoc& doc, const HtmlOptions& options, const BookOptions& book, PDF::PartWriter& parts)
      : m_doc(doc), m_options(options), m_book(book), m_parts(parts), m_pages(doc, options, parts, kFolder) {}

  void Write(const std::string& title) {
    // EPUB wants this to be the first entry of the archive, so nothing may be written before it.
    m_parts.Write("mimetype", "application/epub+zip");
    m_parts.Write("META-INF/container.xml", kContainer);
    m_parts.Write("META-INF/com.apple.ibooks.display-options.xml", kDisplayOptions);
    const std::string cover = m_options.prefers_jpeg ? "images/cover.jpg" : "images/cover.png";
    WriteCover(cover);
    // GetFrame and WriteCoverPage use this size, so it must be known before the first page.
    m_size = FindUsualSize();
    for (uint32_t number = 1, count = m_doc.GetPageCount(); number <= count; ++number) {
      // Page 1 then shows the cover picture instead of being converted a second time.
      const bool is_cover = number == 1 && m_book.reuses_cover;
      const std::vector<std::string> pictures =
          is_cover ? WriteCoverPage(cover) : m_pages.WritePage(number, GetFrame(number));
      const PageNames& names = m_pages.GetNames();
      m_files.push_back({names.GetName(number), names.GetFile(number), nullptr, true});
      // The id is the name without its ending: "p1.png" becomes "p1" at "images/p1.png".
      for (const std::string& picture : pictures)
        m_files.push_back({picture.substr(0, picture.rfind('.')), "images/" + picture});
    }
    m_pages.WriteStyles();
    m_files.push_back({"styles", "css/Styles.css"});
    m_files.push_back({"font-faces", "css/FontSrc.css"});
    m_pages.WriteFonts();
    for (const HtmlFont* const font : m_pages.GetFonts())
      m_files.push_back({font->name, "fonts/" + font->GetFileName()});
    // Must be listed before the package document is made, which takes m_files as it is by then.
    m_files.push_back({"nav", "nav.xhtml", "nav"});
    m_parts.Write(std::string(kFolder) + "nav.xhtml", MakeBookContents(m_doc, m_pages.GetNames()));
    m_parts.Write(std::string(kFolder) + "package.opf", MakeBookPackage(m_doc, title, m_files));
    m_parts.Finish();
    WriteReport(m_pages.GetFonts(), m_options);
  }

private:
  Size GetSize(uint32_t number) const {
    const PageFrame frame = m_pages.GetOwnFrame(number);
    // Whole numbers let sizes such as 611.8 and 612.2 count as one. At least 1, because GetFrame
    // divides by them.
    return {std::max(1., std::round(frame.width)), std::max(1., std::round(frame.height))};
  }

  // Of those that are as frequent, the smallest one
  Size FindUsualSize() const {
    QOX_REQUIRE(m_doc.GetPageCount() > 0, "The document has no pages");
    std::map<Size, uint32_t> counts;
    for (uint32_t number = 1, count = m_doc.GetPageCount(); number <= count; ++number) ++counts[GetSize(number)];
    // The map is sorted and max_element returns the first of equals. With three pages each of 595
    // x 842 and 612 x 792, it is 595 x 842.
    return std::ranges::max_element(counts, {}, [](const auto& entry) { return entry.second; })->first;
  }

  PageFrame GetFrame(uint32_t number) const;
  void WriteCover(const std::string& name);
  std::vector<std::string> WriteCoverPage(const std::string& cover);

  PDF::PDFDoc m_doc;
  const HtmlOptions& m_options;
  const BookOptions& m_book;
  PDF::PartWriter& m_parts;
  HtmlPages m_pages;
  std::vector<BookFile> m_files;
  Size m_size{};
};

// A lower page stands at the bottom, one that had to be made smaller in the middle.
PageFrame Book::GetFrame(uint32_t number) const {
  constexpr double kSame = 2;
  const double height = m_pages.GetOwnFrame(number).height, unit = m_options.scale;
  const Size size = GetSize(number);
  // The smaller ratio lets the page fit both ways. In a usual size of 600 x 800, a page of 1200 x
  // 1000 gets min(0.5, 0.8) = 0.5.
  PageFrame frame{m_size.width, m_size.height, std::min(m_size.width / size.width, m_size.height / size.height), {}};
  const double space = m_size.height - frame.scale * height;
  // The page needs no box of its own when it is about as high as the usual size or fills it once
  // scaled.
  if (std::abs(m_size.height - height) <= kSame || space <= 0) return frame;
  const auto add = [&](const char* name, double length) {
    frame.element += name;
    PDF::AppendNumber(frame.element, length * unit);
    frame.element += "px;";
  };
  frame.element = "<div class=\"FixedLayoutAdjustment\" style=\"position:absolute;";
  // The page of 1200 x 1000 is 500 high at scale 0.5, which leaves 300, so "bottom" is 150. One of
  // 600 x 400 keeps scale 1 and gets "top" 400 and "height" 400. All lengths are then multiplied
  // by m_options.scale.
  if (height > m_size.height) {
    add("bottom:", space / 2);
    add("width:", m_size.width);
    add("height:", m_size.height);
  } else {
    frame.element += "width:100%;";
    add("top:", space);
    add("height:", frame.scale * height);
  }
  frame.element += "\">";
  return frame;
}

void Book::WriteCover(const std::string& name) {
  constexpr double kShorterSide = 2400, kLongest = 32768;
  const PDF::Page page = m_doc.GetPage(1);
  const double width = std::max(1., page.GetPageWidth()), height = std::max(1., page.GetPageHeight());
  // Brings the shorter side to 2400 unless the longer one would pass 32768. A page of 612 x 792
  // gets 2400 x 3106; one of 100 x 2000 is held to a scale of 16.384.
  double scale = std::min(kShorterSide / std::min(width, height), kLongest / std::max(width, height));
  if (m_book.reuses_cover)
    scale = std::min(scale, std::sqrt(static_cast<double>(m_options.most_pixels) / width / height));
  PDF::PDFDraw draw;
  // Without the small subtraction, a rounding error just above 2400 would make 2401.
  const auto measure = [&](double length) { return std::max(1, static_cast<int>(std::ceil(length * scale - 1e-6))); };
  draw.SetImageSize(measure(width), measure(height));
  // Draws right into the part that Begin opened, so no other part can be written before End.
  draw.ExportStream(page, m_parts.Begin(kFolder + name), m_options.prefers_jpeg ? "JPEG" : "PNG", nullptr);
  m_parts.End();
  m_files.push_back({"cover_image", name, "cover-image"});
}

std::vector<std::string> Book::WriteCoverPage(const std::string& cover) {
  const double width = std::round(m_size.width * m_options.scale), height = std::round(m_size.height * m_options.scale);
  std::string page = m_pages.GetHead(1, width, height, {}) + "<div><img";
  PDF::AppendAttribute(page, "width", width);
  PDF::AppendAttribute(page, "height", height);
  page += " alt=\"background image\" style=\"position:absolute\" src=\"" + cover + "\"/></div></body></html>\n";
  m_parts.Write(kFolder + m_pages.GetNames().GetFile(1), page);
  // WriteCover has listed the picture already; to return it here would put it into the manifest
  // twice.
  return {};
}

// "a/book.zip" is the book "book".
std::string GetName(const std::string& path) {
  const std::string name = SplitFileExtension(GetFileName(path)).first.ToStdString();
  // A path that ends in a slash, for instance, leaves no name.
  return name.empty() || name == "." ? "Unknown" : ToXMLSafeUtf8(UString(StringRef(name)).View());
}

std::string GetTitle(const PDF::PDFDoc& doc, const std::string& path) {
  // The name of the source goes before that of the target, which counts only for a document that
  // has no file name.
  const std::string source = doc.GetDocument().file_name.ConvertToUtf8();
  return GetName(source.empty() ? path : source);
}

}  // namespace

BookOptions ReadBookOptions(const SDF::Obj* dictionary) {
  BookOptions options;
  if (!dictionary) return options;
  // An option that isn't there leaves the default of BookOptions as it is.
  if (const SDF::Obj* const value = SDF::FindLive(dictionary, "EPUB_EXPANDED")) options.is_folder = value->GetBool();
  if (const SDF::Obj* const value = SDF::FindLive(dictionary, "EPUB_REUSE_COVER"))
    options.reuses_cover = value->GetBool();
  return options;
}

void WriteBook(const PDF::PDFDoc& doc, const UString& path, const HtmlOptions& options, const BookOptions& book) {
  const std::string target = path.ConvertToUtf8(), title = GetTitle(doc, target);
  if (book.is_folder) {
    PDF::FolderParts parts(path, false);
    return Book(doc, options, book, parts).Write(title);
  }
  const auto [stem, ending] = SplitFileExtension(target);
  // "out/book.zip" and "out/book" both become "out/book.epub", while "out/book.EPUB" stays as it
  // is.
  SDF::WholeFile file(ending.EqualsIgnoreCase(".epub") ? path : UString(StringRef(stem.ToStdString() + ".epub")));
  PDF::ZipParts parts(file.GetFilter());
  Book(doc, options, book, parts).Write(title);
  // Reached only when the whole book was written: an exception from Write passes it by.
  file.Finish();
}

}  // namespace qox::HTML
