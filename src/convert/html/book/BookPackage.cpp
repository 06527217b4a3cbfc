/*
 * Writes the package document of an EPUB: metadata from the PDF's own entries, a manifest of all
 * files, and the spine, which is the reading order of the pages. Entries that are missing or
 * unusable get a default or are left out, while a file of an unknown type is an error.
 */
#include "convert/html/book/BookPackage.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "base/core/PlatformInfo.h"
#include "base/text/XmlEscape.h"
#include "os/Random.h"
#include "pdf/doc/PDFDocInfo.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::HTML {
namespace {

std::string GetType(std::string_view path) {
  using Type = std::pair<std::string_view, const char*>;
  constexpr Type kTypes[] = {{".jpg", "image/jpeg"},
                             {".png", "image/png"},
                             {".xhtml", "application/xhtml+xml"},
                             {".otf", "application/vnd.ms-opentype"},
                             {".css", "text/css"}};
  // Compares the ending exactly, so ".JPG" is not found. The path must have a dot, or substr
  // throws.
  const auto* const type = std::ranges::find(kTypes, path.substr(path.rfind('.')), &Type::first);
  QOX_REQUIRE(type != std::end(kTypes), "%s is not an EPUB Core Media Type. Fallback is required.",
              std::string(path).c_str());
  return type->second;
}

// Empty when it has only blanks
std::string GetText(const SDF::Obj* value) {
  // Other kinds of objects, such as a name or a number, count as no text.
  const std::string text = value && value->IsString() ? ToXMLSafeUtf8(value->GetAsPDFText().View()) : "";
  return text.find_first_not_of(" \t\n\v\f\r") == text.npos ? "" : text;
}

// Such as "de-CH". Readers refuse what can't be one.
bool IsLanguage(std::string_view text) {
  // The length of the part before the first hyphen, or of all when there is none: 2 for "de" and
  // "de-CH", 1 for "x-a", which is refused. "de_CH" has no hyphen, gives 5 and is refused, too.
  const size_t first = std::min(text.find('-'), text.size());
  return (first == 2 || first == 3) && !text.ends_with('-') && text.find("--") == text.npos &&
         std::ranges::all_of(text.substr(0, first), IsLetter) &&
         std::ranges::all_of(text, [](char c) { return IsLetter(c) || IsDigit(c) || c == '-'; });
}

std::string GetLanguage(const PDF::PDFDoc& doc, const PDF::PDFDocInfo& info) {
  // The document's root goes before its info. A value that can't be a language is passed over, so
  // a bad one in the root doesn't hide a good one in the info.
  for (const SDF::Obj* const value : {SDF::FindLive(doc.GetRoot(), "Lang"), info.FindInfoEntry("Lang")})
    if (const std::string language = GetText(value); IsLanguage(language)) return language;
  // EPUB requires a language, so there must be one in any case.
  return "en-US";
}

std::string GetTitle(const PDF::PDFDocInfo& info, const std::string& otherwise) {
  const std::string title = GetText(info.FindInfoEntry("Title"));
  // "Unknown" in whatever case says no more than no title at all.
  return title.empty() || ToLower(title) == "unknown" ? otherwise : title;
}

}  // namespace

std::string MakeBookPackage(const PDF::PDFDoc& doc, const std::string& title, const std::vector<BookFile>& files) {
  const PDF::PDFDocInfo info(doc.GetDocument().GetObj(0));
  const std::string identifier = "urn:uuid:" + os::MakeUUIDText();  // each conversion is a book of its own
  PDF::Date now;
  now.SetCurrentTime();
  std::string text =
      "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
      "<package xmlns=\"http://www.idpf.org/2007/opf\" unique-identifier=\"pub-id\" "
      "prefix=\"rendition: http://www.idpf.org/vocab/rendition/#\" version=\"3.0\">\n"
      "\t<metadata xmlns:dc=\"http://purl.org/dc/elements/1.1/\">\n"
      "\t\t<dc:identifier id=\"pub-id\">" +
      identifier + "</dc:identifier>\n\t\t<dc:title>" + XMLEscape(GetTitle(info, title)) +
      "</dc:title>\n\t\t<dc:language>" + GetLanguage(doc, info) + "</dc:language>\n";
  // Unlike title and language, a creator is optional, so it is left out rather than made up.
  if (const std::string author = GetText(info.FindInfoEntry("Author")); !author.empty())
    text += "\t\t<dc:creator>" + XMLEscape(author) + "</dc:creator>\n";
  text += "\t\t<meta property=\"dcterms:modified\">" + now.ToXMPUTCString(false) +
          "</meta>\n"
          "\t\t<meta name=\"cover\" content=\"cover_image\"/>\n"
          "\t\t<meta name=\"generator\" content=\"Kavello Lumosa " +
          kVersionString +
          "\"/>\n"
          "\t\t<meta property=\"rendition:layout\">pre-paginated</meta>\n"
          "\t</metadata>\n\t<manifest>\n";
  // Filled in the same loop as the manifest, so pages are read in the order in which they stand in
  // `files`.
  std::string spine;
  for (const BookFile& file : files) {
    text += "\t\t<item";
    if (file.properties) text += std::string(" properties=\"") + file.properties + '"';
    // Id and path go in unescaped, so callers must pass only characters that an XML attribute can
    // hold.
    text += " id=\"" + file.id + "\" href=\"" + file.path + "\" media-type=\"" + GetType(file.path) + "\"/>\n";
    // The spine refers to the manifest by id, so ids must be unique among the files.
    if (file.is_page) spine += "\t\t<itemref idref=\"" + file.id + "\"/>\n";
  }
  return text + "\t</manifest>\n\t<spine>\n" + spine + "\t</spine>\n</package>\n";
}

}  // namespace qox::HTML
