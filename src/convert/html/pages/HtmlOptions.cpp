/*
 * Lays the callers' choices over the defaults of HtmlOptions. A key that isn't there leaves its
 * default, and a number out of its range throws, so that options read halfway are not returned.
 */
#include "convert/html/pages/HtmlOptions.h"

#include <cmath>

#include "base/core/Exception.h"
#include "sdf/objects/Lookup.h"

namespace qox::HTML {
HtmlOptions ReadHtmlOptions(const SDF::Obj* dictionary) {
  HtmlOptions options;
  if (!dictionary) return options;
  const auto find = [&](const char* key) { return SDF::FindLive(dictionary, key); };
  const auto read_switch = [&](const char* key, bool& setting) {
    if (const SDF::Obj* const value = find(key)) setting = value->GetBool();
  };
  const auto read_number = [&](const char* key, double usual, double least, double most) {
    const SDF::Obj* const value = find(key);
    const double number = value ? value->GetNumber() : usual;
    // A value that isn't a number fails both comparisons and is refused too.
    QOX_REQUIRE(number >= least && number <= most, "The option is out of its range");
    return number;
  };
  read_switch("PREFER_JPEG", options.prefers_jpeg);
  if (const SDF::Obj* const value = find("JPEG_QUALITY")) {
    // Cut before the check, so 100.9 counts as 100 and -1.5 as -1, and both pass.
    const double quality = std::trunc(value->GetNumber());
    QOX_REQUIRE_AS("val >= -1 && val <= 100", quality >= -1 && quality <= 100,
                   "Invalid compression quality. Range is 0..100.");
    options.jpeg_quality = static_cast<int>(quality);
  }
  // Here the range is checked before the cut: 0.5 is refused, and what passes is still at least 1
  // afterwards.
  options.resolution = std::trunc(read_number("DPI", options.resolution, 1, 10'000));
  // The way through a double loses nothing, as it holds whole numbers up to 1e15 exactly.
  options.most_pixels =
      static_cast<uint64_t>(read_number("MAX_IMAGE_PIXELS", static_cast<double>(options.most_pixels), 1, 1e15));
  options.scale = read_number("SCALE", options.scale, 1e-3, 1e3);
  read_switch("EXTERNAL_LINKS", options.links_web);
  read_switch("INTERNAL_LINKS", options.links_pages);
  read_switch("SIMPLIFY_TEXT", options.is_text_simple);
  if (const SDF::Obj* const value = find("REPORT_FILE")) options.report = value->GetAsPDFText();
  return options;
}

}  // namespace qox::HTML
