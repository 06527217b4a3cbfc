// The parts of a package that tell of all pages:
//
//   Document/FixedDocument.fdoc             lists the pages, and what viewers need first
//   Document/Structure/DocStruct.struct     the bookmarks, if there are some
//   Document/DocProps/core.xml              title, author and so on
//   FixedDocumentSequence.fdseq, [Content_Types].xml, _rels/.rels, Document/_rels/FixedDocument.fdoc.rels
//
// The fixed document has entries of our own:
//
//   <qox:Silver Version="1.5" NumLeadingThumbs="2" IncludesThumbs="false" JPGThumbs="true" DefaultMatrix="..."/>
//   <qox:AnnotRef id="1" />                 before the first page of each chunk of annotations but the first one
//   <PageContent Source="/Pages/1.xaml" Width="816" Height="1056" qox:Id="..." qox:Matrix="..."/>
//
// The matrices lead from the space of a PDF page to the fixed one; pages without one have the default.
#pragma once

#include "convert/pages/PartWriter.h"
#include "convert/wvp/WvpSettings.h"
#include "convert/xps/write/XpsLinks.h"

namespace qox::WVP {

inline constexpr XPS::PageMarks kPageMarks = {"/FixedDocumentSequence.fdseq#", true};

class WvpDocument {
public:
  WvpDocument(const PDF::PDFDoc& doc, const WvpSettings& settings)
      : m_doc(doc), m_settings(settings), m_outline(XPS::GetOutline(doc, kPageMarks)) {}

  // `chunks` are the first pages of the chunks of annotations.
  void Begin(PDF::PartWriter& parts, const std::vector<uint32_t>& chunks, uint32_t early_thumbnails) const;
  void Finish(PDF::PartWriter& parts) const;

private:
  const PDF::PDFDoc& m_doc;
  const WvpSettings& m_settings;
  std::string m_outline;
};

void WriteMarkup(PDF::PartWriter& parts, const std::string& name, const std::string& markup);  // with its declaration

}  // namespace qox::WVP
