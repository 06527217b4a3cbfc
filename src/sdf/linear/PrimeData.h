// What a viewer reads first of a document that was prepared for it: JSON text with the shapes of the pages and the
// places of their thumbnails in the file. It is the data of a stream that the catalog has under its own key; the
// linearization dictionary tells where it lies.
//
//   {"pages": see PageGeometry, "thumbs": {"1": {"start": position, "size": bytes, "page_objnum": number}, ...}}
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "sdf/linear/PageGeometry.h"

namespace qox::SDF {

constexpr char kPrimeDataKey[] = "__qoxPrime";
constexpr char kPrimePageKey[] = "__qoxPrimePg";  // in the thumbnail: the number of its page, from 1

struct ThumbnailPlace {
  uint64_t page;  // from 1
  uint64_t start, size;
  uint32_t page_object;
};
std::string MakePrimeData(const std::vector<PageShape>& pages, const std::vector<ThumbnailPlace>& thumbnails);

}  // namespace qox::SDF
