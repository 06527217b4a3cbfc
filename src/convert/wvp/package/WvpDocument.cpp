/*
 * Writes the parts that tell about the package as a whole. Begin comes before the pages and writes
 * their list, the outline if there is one, and the properties; Finish comes after them and writes
 * the sequence, the content types and the relations by which readers find the rest. Neither leaves
 * state for the other, so choices that concern both, such as whether there is an outline, are made
 * from the same members.
 */
#include "convert/wvp/package/WvpDocument.h"

#include <cmath>

#include "convert/pages/ViewerNamespace.h"
#include "convert/xps/write/XpsMarkup.h"
#include "convert/xps/write/XpsPage.h"
#include "convert/xps/write/XpsParts.h"
#include "pdf/doc/PageIterator.h"
#include "text/page/LineWalk.h"

namespace qox::WVP {

using PDF::AppendAttribute;

namespace {

constexpr const char* kStructurePart = "Document/Structure/DocStruct.struct";

std::string GetMatrix(const Matrix2D& m) {
  std::string text;
  for (const double value : {m.m_a, m.m_b, m.m_c, m.m_d, m.m_h, m.m_v})
    text += (text.empty() ? "" : ", ") + PDF::Text::ToSixDigits(value);
  return text;
}

std::string Relate(const char* id, const std::string& type, const std::string& target) {
  return std::string("<Relationship Id=\"") + id + "\" Type=\"" + type + "\" Target=\"" + target + "\"/>\n";
}

}  // namespace

// Puts the XML declaration in front, so callers must pass markup without one.
void WriteMarkup(PDF::PartWriter& parts, const std::string& name, const std::string& markup) {
  parts.Write(name, XPS::kDeclaration + markup);
}

void WvpDocument::Begin(PDF::PartWriter& parts, const std::vector<uint32_t>& chunks, uint32_t early_thumbnails) const {
  const bool is_new = !m_settings.is_compatible, has_thumbnails = m_settings.has_thumbnails;
  // The matrix of page 1 serves as the default, and only pages that differ from it carry their
  // own.
  const Matrix2D usual = XPS::GetPageMatrix(m_doc.GetPage(1));
  std::string markup = std::string("<FixedDocument xmlns=\"") + XPS::kXpsSchema + "\"" +
                       XPS::GetViewerNamespaces(is_new ? PDF::kViewerNamespace : PDF::kOldViewerNamespace) +
                       ">\n<qox:Silver Version=\"" + (is_new ? "1.5" : "1.3") + "\"";
  if (early_thumbnails > 0) AppendAttribute(markup, "NumLeadingThumbs", early_thumbnails);
  if (!has_thumbnails) AppendAttribute(markup, "IncludesThumbs", "false");
  // Told only when there are thumbnails at all, be it early ones or the full set.
  if (m_settings.prefers_jpeg && (has_thumbnails || early_thumbnails > 0)) AppendAttribute(markup, "JPGThumbs", "true");
  AppendAttribute(markup, "DefaultMatrix", GetMatrix(usual));
  markup += "/>\n";
  // Starts at 1 because the first chunk needs no mark. With chunks 1, 51, 101 in a document of 100
  // pages, mark 1 stands before page 51, and 101 matches no page.
  size_t chunk = 1;
  for (PDF::PageIterator it = m_doc.GetPageIterator(1); !it.AtEnd(); ++it) {
    const uint32_t number = it.GetPageNumber();
    const PDF::Page page = it.Current();
    if (chunk < chunks.size() && chunks[chunk] == number)
      markup += "<qox:AnnotRef id=\"" + std::to_string(chunk++) + "\" />\n";
    const double unit = XPS::GetPageScale(page);
    markup += "<PageContent Source=\"/Pages/" + std::to_string(number) + ".xaml\"";
    // Fractions are cut off, not rounded: at a scale of 4/3, a width of 595.28 points gives 793.7
    // and is written as 793.
    AppendAttribute(markup, "Width", std::trunc(page.GetPageWidth() * unit));
    AppendAttribute(markup, "Height", std::trunc(page.GetPageHeight() * unit));
    // The list of identifiers may be empty or shorter than the document; pages beyond its end get
    // none.
    if (number <= m_settings.page_ids.size()) AppendAttribute(markup, "qox:Id", m_settings.page_ids[number - 1]);
    if (const Matrix2D matrix = XPS::GetPageMatrix(page); !(matrix == usual))
      AppendAttribute(markup, "qox:Matrix", GetMatrix(matrix));
    markup += "/>\n";
  }
  WriteMarkup(parts, "Document/FixedDocument.fdoc", markup + "</FixedDocument>\n");
  if (!m_outline.empty()) WriteMarkup(parts, kStructurePart, m_outline);
  WriteMarkup(parts, "Document/DocProps/core.xml", XPS::GetCoreProperties(m_doc));
}

void WvpDocument::Finish(PDF::PartWriter& parts) const {
  const std::string schema = XPS::kXpsSchema;
  WriteMarkup(parts, "FixedDocumentSequence.fdseq", XPS::GetSequence(schema, "/Document/FixedDocument.fdoc"));
  // The font type must fit what the converter asks of XpsFonts, which also goes by is_folder:
  // plain fonts in a folder, hidden ones otherwise.
  const XPS::PartType types[] = {{"xaml", XPS::kPageType},
                                 {"xfdf", "application/vnd.adobe.xfdf"},
                                 {"wvp", "application/octet-stream"},
                                 m_settings.is_folder ? XPS::PartType{"otf", "application/vnd.ms-opentype"}
                                                      : XPS::PartType{"odttf", XPS::kHiddenFontType}};
  WriteMarkup(parts, "[Content_Types].xml", XPS::GetContentTypes(types, "/Document/DocProps/core.xml"));
  // The same condition as in Begin, or the relation would point to a part that was not written.
  if (!m_outline.empty())
    WriteMarkup(parts, "Document/_rels/FixedDocument.fdoc.rels",
                XPS::kRelationships + Relate("D0", schema + "/documentstructure", std::string("/") + kStructurePart) +
                    "</Relationships>");
  // Readers of such packages start from these relations, which lead to the sequence and from there
  // to the pages.
  WriteMarkup(parts, "_rels/.rels",
              XPS::kRelationships + Relate("R3", XPS::kPropertiesRelation, "/Document/DocProps/core.xml") +
                  Relate("R1", schema + "/fixedrepresentation", "FixedDocumentSequence.fdseq") + "</Relationships>\n");
}

}  // namespace qox::WVP
