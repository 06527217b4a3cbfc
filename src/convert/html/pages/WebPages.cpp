/*
 * Turns a document into a folder of web pages and, on request, an XML list of its fonts. The pages
 * are written first, in order, then the styles and fonts that they share, and the parts are
 * finished before the report starts. An exception on the way therefore leaves no report.
 */
#include "convert/html/pages/WebPages.h"

#include "base/core/Exception.h"
#include "base/core/PlatformInfo.h"
#include "base/sys/PathOps.h"
#include "base/text/XmlEscape.h"
#include "convert/html/pages/HtmlPages.h"
#include "convert/paint/PathMarkup.h"
#include "pdf/font/Font.h"
#include "sdf/save/Draft.h"

namespace qox::HTML {
namespace {

void MakeFolder(const std::string& path) {
  // A plain file in this place is told apart first, so that the message can name the path.
  const bool is_taken = PathOps::Exists(StringRef(path)) && !PathOps::IsDirectory(StringRef(path));
  QOX_REQUIRE(!is_taken, "Could not create directory %s", path.c_str());
  QOX_REQUIRE(PathOps::CreateDirectories(path), "Invalid output directory.");
}

}  // namespace

void WriteWebPages(const PDF::PDFDoc& doc, const UString& folder, const HtmlOptions& options) {
  MakeFolder(folder.ConvertToUtf8());
  PDF::FolderParts parts(folder, false);
  HtmlPages pages(doc, options, parts);
  for (uint32_t number = 1, count = doc.GetPageCount(); number <= count; ++number)
    pages.WritePage(number, pages.GetOwnFrame(number));
  pages.WriteStyles();
  pages.WriteFonts();
  parts.Finish();
  WriteReport(pages.GetFonts(), options);
}

void WriteReport(const std::vector<HtmlFont*>& fonts, const HtmlOptions& options) {
  if (options.report.Empty()) return;
  std::string report =
      std::string("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<!-- Kavello Lumosa Generated! Version: ") +
      kVersionString + " -->\n<report xmlns=\"http://www.w3.org/1999/xhtml\">\n<fonts>\n";
  for (const HtmlFont* const entry : fonts) {
    const PDF::Font& font = entry->font.GetFont();
    std::string name = font.GetName().ToStdString();
    // The name of a font subset starts with six letters and a plus: ABCDEF+Name is listed as Name.
    if (name.find('+') == 6) name.erase(0, 7);
    report += "<font";
    // A font's name is bytes, so it becomes text first, then text that XML may have, and is
    // escaped last.
    PDF::AppendAttribute(report, "name",
                         XMLEscapeAttribute(ToXMLSafeUtf8(UString(name, UString::e_src_escaped_bytes).View())));
    PDF::AppendAttribute(report, "html_id", entry->name);
    PDF::AppendAttribute(report, "embedded", font.IsEmbedded() ? "true" : "false");
    report += ">";
    if (entry->number > 0) report += "<Indirect>" + std::to_string(entry->number) + "</Indirect>";
    report += "</font>\n";
  }
  SDF::SaveText(options.report, report + "</fonts>\n</report>\n");
}

}  // namespace qox::HTML
