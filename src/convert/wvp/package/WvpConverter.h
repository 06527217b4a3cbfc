// Makes a package of a document step by step, so that it can be read while it is made:
//
//   the parts of WvpDocument.h that list the pages
//   Pages/1.xaml           the markup of a page, with Fonts/..., Images/..., and Pages/_rels/1.xaml.rels
//   Struct/1.xml           its text; see TextData.h
//   Annot/Annots.xfdf      the annotations of the first pages, before those Annots1.xfdf and so on begin
//   Annot/Appearances.wvp  how these look that a viewer can't draw: a package with a page for each
//   Thumbs/1.jpg           small pictures of all pages
//   Struct/font.xml        see FontInfo.h
//   the rest of WvpDocument.h
//
// Older viewers have their text in "Text", behind the pages, and all annotations in "Annots.xfdf".
#pragma once

#include <atomic>
#include <memory>

#include "convert/pages/PartWriter.h"
#include "convert/pages/ShownPage.h"
#include "convert/wvp/WvpSettings.h"
#include "convert/wvp/data/AnnotChunks.h"
#include "convert/wvp/package/WvpDocument.h"
#include "convert/xps/write/XpsPage.h"

namespace qox::WVP {

// How far a conversion is, for those who wait: it outlives the converter.
using Progress = std::atomic<uint32_t>;  // in per cent

class WvpConverter {
public:
  // An error for a document that is locked. Nothing is written yet.
  WvpConverter(const PDF::PDFDoc& doc, std::unique_ptr<PDF::PartWriter> parts, const WvpSettings& settings,
               bool is_stream);
  WvpConverter(const WvpConverter&) = delete;

  // Looks at one more page, which is done when its turn comes otherwise. False when all were seen.
  bool Prepare();
  bool HasHardPages() const noexcept { return m_has_hard_pages; }  // of those seen
  void Begin();                                                    // with the first parts
  bool Step();  // one page, or a few parts; false when the package is complete
  std::shared_ptr<const Progress> GetProgress() const noexcept { return m_progress; }

private:
  bool IsHard(uint32_t number);
  void WritePage(uint32_t number);
  void WriteRelations(uint32_t number, const std::set<std::string>& parts);
  void WriteAnnotChunk(uint32_t first);
  void WriteThumbnail(uint32_t number, double size);
  void TellProgress(double share);

  const PDF::PDFDoc m_doc;
  const std::unique_ptr<PDF::PartWriter> m_parts;
  const WvpSettings m_settings;
  const uint32_t m_page_count;
  const WvpDocument m_document;
  PDF::FlattenSettings m_flattening;
  const std::unique_ptr<PDF::OCG::Context> m_layers;
  PDF::PageFlattener m_flattener;
  PDF::ScratchDoc m_copies;
  XPS::XpsShared m_shared;
  std::vector<uint32_t> m_chunks;
  size_t m_chunk = 0;
  std::vector<bool> m_are_hard;  // of the pages that were seen
  bool m_has_hard_pages = false;
  uint32_t m_page = 1, m_old_text = 1, m_thumbnail = 1;  // the next ones
  uint32_t m_early_thumbnails = 0;
  std::shared_ptr<Progress> m_progress = std::make_shared<Progress>(0);
};

void WriteWvp(const PDF::PDFDoc& doc, const UString& path, const WvpSettings& settings);

}  // namespace qox::WVP
