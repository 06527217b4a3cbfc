/*
 * Lays the entries of a caller's dictionary over the defaults of SvgOptions. A key that is missing
 * leaves its default, and small readers for switches, numbers and words turn the others into
 * settings. A number out of its range raises an exception, so the caller gets a full set of
 * options or none.
 */
#include "convert/svg/SvgOptions.h"

#include "base/core/Exception.h"
#include "convert/paint/OptionWords.h"
#include "sdf/objects/Lookup.h"

namespace qox::SVG {
namespace {

SvgOptions::Flattening ReadFlattening(const SDF::Obj* options) {
  // The place of a word is cast to the enum, so the order here must be that of Flattening:
  // "SIMPLE" is at 2, as is `simple`.
  constexpr const char* kWords[] = {"OFF", "FAST", "SIMPLE"};
  const SDF::Obj* const value = SDF::FindLive(options, "FLATTEN_CONTENT");
  // Booleans are taken before the search for words: true is the same as "FAST", false the same as
  // "OFF".
  if (value && value->IsBool()) return value->GetBool() ? SvgOptions::fast : SvgOptions::off;
  return static_cast<SvgOptions::Flattening>(
      PDF::FindOptionWord(options, "FLATTEN_CONTENT", kWords).value_or(SvgOptions::fast));
}

}  // namespace

SvgOptions ReadSvgOptions(const SDF::Obj* dictionary) {
  SvgOptions options;
  if (!dictionary) return options;
  // Keys that switch something off pass false for `wanted`, which turns the value around: NOFONTS
  // true makes has_fonts false, and NOFONTS false makes it true.
  const auto read_switch = [&](const char* key, bool& setting, bool wanted = true) {
    const SDF::Obj* const value = SDF::FindLive(dictionary, key);
    if (value && value->IsBool()) setting = value->GetBool() == wanted;
  };
  const auto read_number = [&](const char* key, double& setting, double least, double most) {
    const SDF::Obj* const value = SDF::FindLive(dictionary, key);
    if (!value) return;
    const double number = value->GetNumber();
    // This also fails for a NaN, as comparisons with it are false.
    QOX_REQUIRE(number >= least && number <= most, "The option is out of its range");
    setting = number;
  };
  read_switch("EMBEDIMAGES", options.embeds_images);
  read_switch("NOFONTS", options.has_fonts, false);
  read_switch("INDIVIDUALCHARPLACEMENT", options.writes_single_texts);
  read_switch("REMOVECHARPLACEMENT", options.places_glyphs, false);
  read_switch("SVGFONTS", options.has_glyph_fonts);
  read_switch("EMBEDFONTS", options.embeds_fonts);
  read_switch("PRESERVEFONTNAME", options.keeps_font_names);
  read_switch("NOTHUMBS", options.has_thumbnails, false);
  read_switch("NOXMLDOC", options.has_index, false);
  read_switch("SVGZ", options.is_packed);
  read_switch("OMITDTD", options.has_doctype, false);
  read_switch("NOANNOTS", options.shows_annots, false);
  read_number("THUMB_SIZE", options.thumbnail_size, 1, 10000);
  read_number("DPI", options.resolution, 1, 10000);
  read_number("MAX_IMAGE_PIXELS", options.most_pixels, 1, 1e8);
  options.flattening = ReadFlattening(dictionary);
  options.threshold =
      PDF::FindOptionWord(dictionary, "FLATTEN_THRESHOLD", PDF::kThresholds).value_or(options.threshold);
  options.overprint = PDF::FindOptionWord(dictionary, "OVERPRINT_MODE", PDF::kOverprints).value_or(options.overprint);
  return options;
}

}  // namespace qox::SVG
