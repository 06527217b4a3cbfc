// The annotations of a package, which a viewer draws itself: as XFDF, in chunks of a few pages each. It needs help with
// those that somebody has drawn in his own way.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "pdf/annot/Annot.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::WVP {

// A chunk ends with the page on which it would get more annotations than `most`, or that finds it with more than
// `many`.
struct ChunkLimits {
  uint32_t many = 50, most = 75;
};
inline constexpr ChunkLimits kSingleChunk = {UINT32_MAX, UINT32_MAX};

// The first page of each chunk, and the number behind the last page
std::vector<uint32_t> PlanAnnotChunks(const PDF::PDFDoc& doc, const ChunkLimits& limits);

// An appearance that the viewer can't make
struct WantedAppearance {
  uint32_t number;  // of the annotation's object
  uint16_t generation;
  PDF::Annot::State state;
  std::optional<std::string> name;  // of the appearance in this state
};
using WantedAppearances = std::map<uint32_t, std::vector<WantedAppearance>>;  // by page

// Of the pages from `first` up to `end`. Without a list, only the sizes of the pages. What can't be read is left out.
std::string WriteAnnots(const PDF::PDFDoc& doc, uint32_t first, uint32_t end, WantedAppearances* wanted);

// All annotations of the document, for a file beside the package
std::string WriteAllAnnots(const PDF::PDFDoc& doc);

}  // namespace qox::WVP
