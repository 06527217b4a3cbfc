/*
 * Builds the JSON text in one pass, first the runs of page shapes and then an object with an entry
 * for each thumbnail, keyed by page number.
 */
#include "sdf/linear/PrimeData.h"

#include "base/values/JSON.h"

namespace qox::SDF {

std::string MakePrimeData(const std::vector<PageShape>& pages, const std::vector<ThumbnailPlace>& thumbnails) {
  JSONTextWriter out(JSONTextWriter::e_plain);
  out.StartObject();
  out.Key("pages");
  WritePageGeometryRuns(pages, out);
  out.Key("thumbs");
  out.StartObject();
  for (const ThumbnailPlace& thumbnail : thumbnails) {
    out.Key(std::to_string(thumbnail.page));
    out.StartObject();
    out.Key("start");
    // Positions are written in decimal, so the length of the text depends on them: 999 takes three
    // digits, 1000 four.
    out.Uint64(thumbnail.start);
    out.Key("size");
    out.Uint64(thumbnail.size);
    out.Key("page_objnum");
    out.Uint(thumbnail.page_object);
    out.EndObject();
  }
  out.EndObject();
  out.EndObject();
  return out.GetText().ToStdString();
}

}  // namespace qox::SDF
