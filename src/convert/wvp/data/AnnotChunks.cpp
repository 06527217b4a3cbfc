/*
 * Divides the pages of a document into chunks by their annotations, and writes the annotations of
 * a range of pages as XFDF. Two neighbours in the result of PlanAnnotChunks are the `first` and
 * `end` of one call of WriteAnnots. That extracts an FDF document, from which both the XFDF and
 * the list of wanted appearances are made. It falls back to less content when something fails,
 * while WriteAllAnnots passes the exception on.
 */
#include "convert/wvp/data/AnnotChunks.h"

#include "base/core/Exception.h"
#include "forms/fdf/extract/FDFExtract.h"
#include "forms/fdf/xfdf/XFDF.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/objects/Lookup.h"

namespace qox::WVP {

using PDF::Annot;

std::vector<uint32_t> PlanAnnotChunks(const PDF::PDFDoc& doc, const ChunkLimits& limits) {
  std::vector<uint32_t> starts = {1};
  uint32_t count = 0;
  for (PDF::PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    const uint32_t more = page.Current().GetNumAnnots();
    // With the usual limits and pages of 30, 30 and 10 annotations, page 3 finds 60, more than 50,
    // and is the last of its chunk: the next one starts at 4.
    if (count > limits.many || count + more > limits.most) {
      starts.push_back(page.GetPageNumber() + 1);
      count = 0;
    }
    count += more;
  }
  const uint32_t end = doc.GetPageCount() + 1;
  // When the last page has closed a chunk, `end` is there already, and a second one would make an
  // empty chunk. A document without pages gives just {1}.
  if (starts.back() != end) starts.push_back(end);
  return starts;
}

namespace {

// A missing name stays distinct from an empty one, since WantedAppearance::name is optional.
std::optional<std::string> FindName(const SDF::Obj& reference, const char* key) {
  const SDF::Obj* const name = SDF::FindLive(&reference, key);
  return name && name->IsName() ? std::optional<std::string>(name->GetName()) : std::nullopt;
}

// The extraction tells where appearances stand that don't come along: see FDFExtract.h.
void ListAppearances(const SDF::Obj& fdf, WantedAppearances& wanted) {
  const SDF::Obj* const annots = SDF::FindArray(&fdf, SDF::N::Annots);
  for (size_t i = 0; annots && i < annots->Size(); ++i) {
    const SDF::Obj* const annot = annots->GetAt(i);
    if (!SDF::FindName(annot, SDF::N::Subtype)) continue;  // it is damaged, and the XFDF leaves it out, too
    const SDF::Obj* const references = SDF::FindArray(annot, "Aprefs");
    const SDF::Obj* const page = SDF::FindNumber(annot, "Page");
    for (size_t k = 0; references && page && k < references->Size(); ++k) {
      const SDF::Obj& reference = *references->GetAt(k);
      const SDF::Obj *const number = SDF::FindNumber(&reference, "ObjNum"), *const generation =
                                                                                SDF::FindNumber(&reference, "GenNum");
      if (!number || !generation) continue;
      const std::string state = FindName(reference, "AnnotState").value_or("");
      // "Page" counts from 0, the keys of the map from 1. A state that is missing or unknown
      // counts as the normal one.
      wanted[static_cast<uint32_t>(page->GetNumber()) + 1].push_back({static_cast<uint32_t>(number->GetNumber()),
                                                                      static_cast<uint16_t>(generation->GetNumber()),
                                                                      state == "Down"       ? Annot::e_down
                                                                      : state == "Rollover" ? Annot::e_rollover
                                                                                            : Annot::e_normal,
                                                                      FindName(reference, "AppearanceState")});
    }
  }
}

std::string WriteXFDF(const FDF::FDFDoc& fdf) {
  Filters::MemoryFilter file(0x1000, false);
  Filters::FilterWriter out(file);
  FDF::WriteXFDF(fdf, out);
  // The bytes are copied from the buffer next, so the writer must have handed over everything.
  out.Flush();
  return {reinterpret_cast<const char*>(file.GetBuffer()), file.Count()};
}

}  // namespace

std::string WriteAnnots(const PDF::PDFDoc& doc, uint32_t first, uint32_t end, WantedAppearances* wanted) {
  PDF::PageSet pages;
  // `end` is the page behind the range, while AddRange includes both ends: 4 and 7 mean pages 4 to
  // 6.
  pages.AddRange(first, end - 1);
  if (wanted) {
    try {
      const FDF::FDFDoc fdf = PDF::ExtractFDF(doc, pages, PDF::FDFContent::all);
      const std::string xfdf = WriteXFDF(fdf);
      // Comes after the XFDF, so that a failure in writing it leaves the list untouched.
      ListAppearances(fdf.GetFDF(), *wanted);
      return xfdf;
    } catch (const Common::Exception&) {  // the sizes are better than nothing
    }
  }
  // Reached without a list, or when the full extraction has failed. If this fails too, the chunk
  // is an empty string.
  try {
    return WriteXFDF(PDF::ExtractFDF(doc, pages, PDF::FDFContent::page_matrices));
  } catch (const Common::Exception&) {
    return {};
  }
}

std::string WriteAllAnnots(const PDF::PDFDoc& doc) {
  PDF::PageSet pages;
  pages.AddRange(1, doc.GetPageCount());
  return WriteXFDF(PDF::ExtractFDF(doc, pages, PDF::FDFContent::all));
}

}  // namespace qox::WVP
