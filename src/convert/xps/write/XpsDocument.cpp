/*
 * Writes a PDF document as an XPS package, a zip of XML parts with their fonts and pictures.
 * Package goes through the pages first, and each one adds to the shared fonts, the shared pictures
 * and the list of pages. The parts that depend on all pages follow: fonts, document, content types
 * and relationships. WriteXps puts the package into a file, with options that ReadXpsOptions takes
 * from a dictionary.
 */
#include "convert/xps/write/XpsDocument.h"

#include "base/core/Exception.h"
#include "base/values/FindOption.h"
#include "convert/pages/ShownPage.h"
#include "convert/paint/OptionWords.h"
#include "convert/paint/PagePaint.h"
#include "convert/xps/write/XpsBlending.h"
#include "convert/xps/write/XpsLinks.h"
#include "convert/xps/write/XpsMarkup.h"
#include "convert/xps/write/XpsParts.h"
#include "sdf/doc/SDFOptionsBase.h"
#include "sdf/save/Draft.h"

namespace qox::XPS {
namespace {

using PDF::Page;
using PDF::PDFDoc;

class Package {
public:
  Package(const PDFDoc& doc, Filters::Filter& file, const XpsOptions& options)
      : m_doc(doc),
        m_parts(file),
        m_copies(doc),
        m_outline(GetOutline(doc)),
        m_schema(options.is_open_xps ? "http://schemas.openxps.org/oxps/v1.0" : kXpsSchema) {
    // ReadPage takes its options from the shared state, so they must be set before the first page.
    m_shared.options = options;
    m_shared.options.overprint = PDF::Overprints(doc, options.overprint);
  }

  void Write() {
    for (uint32_t number = 1, count = m_doc.GetPageCount(); number <= count; ++number) WritePage(number);
    // Fonts wait until the last page, since any page may still use further glyphs of them. The
    // document part waits too, as WritePage builds its list.
    m_shared.fonts.WriteNew(m_parts);
    WriteDocument();
    Put("FixedDocumentSequence.fdseq", GetSequence(m_schema, "/Documents/1/FixedDocument_1.fdoc"));
    WriteContentTypes();
    Put("DocProps/core.xml", GetCoreProperties(m_doc));
    WriteStructure();
    // The relation to the properties has a type of its own, so it can't go through Relate, which
    // puts the chosen schema in front.
    Put("_rels/.rels", std::string(kRelationships) + "<Relationship Id=\"R3\" Type=\"" + kPropertiesRelation +
                           "\" Target=\"DocProps/core.xml\"/>\n" +
                           Relate("R1", "/fixedrepresentation", "FixedDocumentSequence.fdseq") + "</Relationships>\n");
    m_parts.Finish();
  }

private:
  // Puts the XML declaration in front, so callers pass only the elements.
  void Put(const std::string& name, const std::string& markup) { m_parts.Write(name, kDeclaration + markup); }
  std::string Relate(const std::string& id, const char* type, const std::string& target) const {
    // The schema is both the namespace of the markup and the start of the relation types, which
    // keeps the two in step for either flavour of XPS.
    return "<Relationship Id=\"" + id + "\" Type=\"" + m_schema + type + "\" Target=\"" + target + "\"/>\n";
  }

  void WritePage(uint32_t number);
  void PutPage(const XpsPage& page, const std::string& name, const std::string& links);
  void WriteDocument();
  void WriteContentTypes();
  void WriteStructure();

  PDFDoc m_doc;
  PDF::ZipParts m_parts;
  PDF::ScratchDoc m_copies;
  XpsShared m_shared;
  std::string m_outline, m_schema;
  std::string m_page_list;
};

void Package::WritePage(uint32_t number) {
  const Page source = m_doc.GetPage(number);
  const PDF::ShownPage shown(m_doc, number, m_copies);
  const auto [page, is_picture] = ReadPage(m_shared, shown.GetPage(), shown.GetCopies());
  // Links are read from the source page but placed by the matrix of the written one, so they agree
  // with the markup.
  std::string links = GetLinks(source, page.GetMatrix());
  if (m_shared.options.links_addresses) links += GetWrittenLinks(m_doc, number, page.GetMatrix());
  // Page 3 is "3.fpage", or "3-rendered.fpage" when it is nothing but a picture. PutPage and the
  // page list below must use the same name.
  const std::string name = std::to_string(number) + (is_picture ? "-rendered.fpage" : ".fpage");
  PutPage(page, name, links);
  // Written after each page, once ReadPage has settled which pictures stay. ForgetNew for a later
  // page then finds only that page's own as new.
  m_shared.pictures.WriteNew(m_parts);
  m_page_list += "<PageContent";
  AppendAttribute(m_page_list, "Source", "/Documents/1/Pages/" + name);
  AppendAttribute(m_page_list, "Width", page.GetWidth());
  AppendAttribute(m_page_list, "Height", page.GetHeight());
  // Every page can be reached under its number, as P3 for the third, whether or not a link leads
  // there.
  m_page_list += "><PageContent.LinkTargets><LinkTarget Name=\"P" + std::to_string(number) +
                 "\"/></PageContent.LinkTargets></PageContent>\n";
}

void Package::PutPage(const XpsPage& page, const std::string& name, const std::string& links) {
  std::string markup = "<FixedPage xmlns=\"" + m_schema + "\"";
  AppendAttribute(markup, "Width", page.GetWidth());
  AppendAttribute(markup, "Height", page.GetHeight());
  Put("Documents/1/Pages/" + name, markup + " xml:lang=\"en\">\n" + page.GetMarkup() + links + "</FixedPage>\n");
  // A page without fonts or pictures gets no relationships part.
  if (page.GetParts().empty()) return;
  std::string related = kRelationships;
  // The ids need to be unique within this one part only, so each page counts from R0 again.
  int id = 0;
  for (const std::string& part : page.GetParts())
    related += Relate('R' + std::to_string(id++), "/required-resource", part);
  Put("Documents/1/Pages/_rels/" + name + ".rels", related + "</Relationships>\n");
}

void Package::WriteDocument() {
  Put("Documents/1/FixedDocument_1.fdoc",
      "<FixedDocument xmlns=\"" + m_schema + "\">\n" + m_page_list + "</FixedDocument>\n");
}

void Package::WriteContentTypes() {
  constexpr PartType kTypes[] = {{"fpage", kPageType}, {"odttf", kHiddenFontType}};
  Put("[Content_Types].xml", GetContentTypes(kTypes, "/DocProps/core.xml"));
}

void Package::WriteStructure() {
  // Without an outline there is neither a structure part nor a relationship to it; the two are
  // written together, so the relationship always has its target.
  if (m_outline.empty()) return;
  Put("Documents/1/Structure/DocStruct.struct", m_outline);
  Put("Documents/1/_rels/FixedDocument_1.fdoc.rels",
      kRelationships + Relate("R0", "/documentstructure", "/Documents/1/Structure/DocStruct.struct") +
          "</Relationships>\n");
}

}  // namespace

// Without a dictionary the defaults apply, and entries that are given replace them one by one.
XpsOptions ReadXpsOptions(SDF::Obj* dictionary) {
  XpsOptions result;
  if (!dictionary) return result;
  SDF::SDFOptionsBase options(dictionary);
  ReadOption(options, "DPI", result.resolution);
  // Checked after reading, so 0 or 20000 from the dictionary ends in an exception before anything
  // is written.
  QOX_REQUIRE(result.resolution >= 1 && result.resolution <= 10000, "The resolution must be from 1 to 10000");
  ReadOption(options, "RENDER", result.draws_blending);
  ReadOption(options, "OPENXPS", result.is_open_xps);
  ReadOption(options, "THICKENLINES", result.thickens_lines);
  ReadOption(options, "URL_LINKS", result.links_addresses);
  // An overprint word that isn't found in the table leaves the default.
  result.overprint = PDF::FindOptionWord(dictionary, "OVERPRINT_MODE", PDF::kOverprints).value_or(result.overprint);
  return result;
}

void WriteXps(const PDFDoc& doc, const UString& path, const XpsOptions& options) {
  SDF::WholeFile file(path);
  Package(doc, file.GetFilter(), options).Write();
  // Reached only when the whole package was written; an exception from Write skips it.
  file.Finish();
}

}  // namespace qox::XPS
