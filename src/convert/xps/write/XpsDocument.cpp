#include "convert/xps/write/XpsDocument.h"

#include <array>

#include "base/core/Exception.h"
#include "base/core/PlatformInfo.h"
#include "base/text/XmlEscape.h"
#include "convert/pages/ShownPage.h"
#include "convert/xps/write/XpsBlending.h"
#include "convert/xps/write/XpsLinks.h"
#include "convert/xps/write/XpsMarkup.h"
#include "pdf/doc/PDFDocInfo.h"
#include "pdf/ocg/Context.h"
#include "render/draw/PDFRasterizer.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SDFOptionsBase.h"
#include "sdf/save/Draft.h"

namespace qox::XPS {
namespace {

using PDF::Page;
using PDF::PDFDoc;

constexpr const char* kDeclaration = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";
constexpr const char* kRelationships =
    "<Relationships xmlns=\"http://schemas.openxmlformats.org/package/2006/relationships\">\n";

class Package {
public:
  Package(const PDFDoc& doc, Filters::Filter& file, const XpsOptions& options)
      : m_doc(doc),
        m_parts(file),
        m_copies(doc),
        m_outline(GetOutline(doc)),
        m_schema(options.is_open_xps ? "http://schemas.openxps.org/oxps/v1.0"
                                     : "http://schemas.microsoft.com/xps/2005/06") {
    m_shared.options = options;
    if (options.overprint == PDF::PDFRasterizer::e_op_pdfx_on) {  // copies of its pages don't know
      const bool is_pdfx = PDF::PDFDocInfo(doc.GetDocument().GetObj(0)).IsPDFX();
      m_shared.options.overprint = is_pdfx ? PDF::PDFRasterizer::e_op_on : PDF::PDFRasterizer::e_op_off;
    }
  }

  void Write() {
    for (uint32_t number = 1, count = m_doc.GetPageCount(); number <= count; ++number) WritePage(number);
    m_shared.fonts.WriteNew(m_parts);
    WriteDocument();
    WriteSequence();
    WriteContentTypes();
    WriteProperties();
    WriteStructure();
    Put("_rels/.rels",
        std::string(kRelationships) +
            "<Relationship Id=\"R3\" Type=\"http://schemas.openxmlformats.org/package/2006/relationships/"
            "metadata/core-properties\" Target=\"DocProps/core.xml\"/>\n" +
            Relate("R1", "/fixedrepresentation", "FixedDocumentSequence.fdseq") + "</Relationships>\n");
    m_parts.Finish();
  }

private:
  void Put(const std::string& name, const std::string& markup) { m_parts.Write(name, kDeclaration + markup); }
  std::string Relate(const std::string& id, const char* type, const std::string& target) const {
    return "<Relationship Id=\"" + id + "\" Type=\"" + m_schema + type + "\" Target=\"" + target + "\"/>\n";
  }

  void WritePage(uint32_t number);
  void PutPage(const XpsPage& page, const std::string& name, const std::string& links);
  void WriteDocument();
  void WriteSequence();
  void WriteContentTypes();
  void WriteProperties();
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
  std::string links = GetLinks(source, page.GetMatrix());
  if (m_shared.options.links_addresses) links += GetWrittenLinks(m_doc, number, page.GetMatrix());
  const std::string name = std::to_string(number) + (is_picture ? "-rendered.fpage" : ".fpage");
  PutPage(page, name, links);
  m_shared.pictures.WriteNew(m_parts);
  m_page_list += "<PageContent";
  AppendAttribute(m_page_list, "Source", "/Documents/1/Pages/" + name);
  AppendAttribute(m_page_list, "Width", page.GetWidth());
  AppendAttribute(m_page_list, "Height", page.GetHeight());
  m_page_list += "><PageContent.LinkTargets><LinkTarget Name=\"P" + std::to_string(number) +
                 "\"/></PageContent.LinkTargets></PageContent>\n";
}

void Package::PutPage(const XpsPage& page, const std::string& name, const std::string& links) {
  std::string markup = "<FixedPage xmlns=\"" + m_schema + "\"";
  AppendAttribute(markup, "Width", page.GetWidth());
  AppendAttribute(markup, "Height", page.GetHeight());
  Put("Documents/1/Pages/" + name, markup + " xml:lang=\"en\">\n" + page.GetMarkup() + links + "</FixedPage>\n");
  if (page.GetParts().empty()) return;
  std::string related = kRelationships;
  int id = 0;
  for (const std::string& part : page.GetParts())
    related += Relate('R' + std::to_string(id++), "/required-resource", part);
  Put("Documents/1/Pages/_rels/" + name + ".rels", related + "</Relationships>\n");
}

void Package::WriteDocument() {
  Put("Documents/1/FixedDocument_1.fdoc",
      "<FixedDocument xmlns=\"" + m_schema + "\">\n" + m_page_list + "</FixedDocument>\n");
}

void Package::WriteSequence() {
  Put("FixedDocumentSequence.fdseq", "<FixedDocumentSequence xmlns=\"" + m_schema +
                                         "\">\n<DocumentReference Source=\"/Documents/1/FixedDocument_1.fdoc\"/>\n"
                                         "<!-- Kavello Lumosa Generated! Version: " +
                                         kVersionString + " -->\n</FixedDocumentSequence>\n");
}

void Package::WriteContentTypes() {
  constexpr std::array<std::array<const char*, 2>, 10> kTypes = {{
      {"rels", "application/vnd.openxmlformats-package.relationships+xml"},
      {"fdseq", "application/vnd.ms-package.xps-fixeddocumentsequence+xml"},
      {"fdoc", "application/vnd.ms-package.xps-fixeddocument+xml"},
      {"fpage", "application/vnd.ms-package.xps-fixedpage+xml"},
      {"tif", "image/tiff"},
      {"jpg", "image/jpeg"},
      {"png", "image/png"},
      {"xml", "application/xml"},
      {"odttf", "application/vnd.ms-package.obfuscated-opentype"},
      {"struct", "application/vnd.ms-package.xps-documentstructure+xml"},
  }};
  std::string markup = "<Types xmlns=\"http://schemas.openxmlformats.org/package/2006/content-types\">\n";
  for (const auto& [ending, type] : kTypes)
    markup += std::string("<Default Extension=\"") + ending + "\" ContentType=\"" + type + "\"/>\n";
  Put("[Content_Types].xml", markup +
                                 "<Override PartName=\"/DocProps/core.xml\" ContentType=\"application/"
                                 "vnd.openxmlformats-package.core-properties+xml\"/>\n</Types>\n");
}

void Package::WriteProperties() {
  std::string markup =
      "<coreProperties xmlns=\"http://schemas.openxmlformats.org/package/2006/metadata/core-properties\" "
      "xmlns:dc=\"http://purl.org/dc/elements/1.1/\" xmlns:dcterms=\"http://purl.org/dc/terms/\" "
      "xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\">\n";
  const PDF::PDFDocInfo info(m_doc.GetDocument().GetObj(0));
  const auto add = [&](const std::string& name, const std::string& escaped, const char* type = "") {
    if (!escaped.empty()) markup += "<" + name + type + ">" + escaped + "</" + name + ">\n";
  };
  const auto add_date = [&](const char* name, const char* key) {
    const SDF::Obj* const entry = info.FindInfoEntry(key);
    if (entry && entry->IsString()) add(name, info.GetDate(key).ToXMPUTCString(true), " xsi:type=\"dcterms:W3CDTF\"");
  };
  try {
    add_date("dcterms:created", "CreationDate");
    add("dc:creator", ToXMLText(info.GetText("Author").View()));
    add("keywords", ToXMLText(info.GetText("Keywords").View()));
    add_date("dcterms:modified", "ModDate");
    add("dc:subject", ToXMLText(info.GetText("Subject").View()));
    add("dc:title", ToXMLText(info.GetText("Title").View()));
  } catch (const Common::Exception&) {  // the rest is damaged
  }
  Put("DocProps/core.xml", markup + "</coreProperties>\n");
}

void Package::WriteStructure() {
  if (m_outline.empty()) return;
  Put("Documents/1/Structure/DocStruct.struct", m_outline);
  Put("Documents/1/_rels/FixedDocument_1.fdoc.rels",
      kRelationships + Relate("R0", "/documentstructure", "/Documents/1/Structure/DocStruct.struct") +
          "</Relationships>\n");
}

}  // namespace

XpsOptions ReadXpsOptions(SDF::Obj* dictionary) {
  XpsOptions result;
  if (!dictionary) return result;
  SDF::SDFOptionsBase options(dictionary);
  if (const OptionValue given = options.Get("DPI"); !given.IsNone()) result.resolution = given.GetDouble();
  QOX_REQUIRE(result.resolution >= 1 && result.resolution <= 10000, "The resolution must be from 1 to 10000");
  const auto read = [&](const char* name, bool& value) {
    if (const OptionValue given = options.Get(name); !given.IsNone()) value = given.GetBool();
  };
  read("RENDER", result.draws_blending);
  read("OPENXPS", result.is_open_xps);
  read("THICKENLINES", result.thickens_lines);
  read("URL_LINKS", result.links_addresses);
  if (const OptionValue given = options.Get("OVERPRINT_MODE"); !given.IsNone()) {
    const StringRef mode = given.GetString();
    if (mode == "ON") result.overprint = PDF::PDFRasterizer::e_op_on;
    if (mode == "OFF") result.overprint = PDF::PDFRasterizer::e_op_off;
  }
  return result;
}

void WriteXps(const PDFDoc& doc, const UString& path, const XpsOptions& options) {
  SDF::WholeFile file(path);
  Package(doc, file.GetFilter(), options).Write();
  file.Finish();
}

}  // namespace qox::XPS
