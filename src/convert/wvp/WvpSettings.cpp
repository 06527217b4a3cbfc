/*
 * Fills WvpSettings from a dictionary of options. An option that is absent leaves the default of
 * its field, and a number out of its range raises an exception. Reader deals with numbers,
 * switches and strings; options that are words become the position of the word in a list, which is
 * then the value of the setting.
 */
#include "convert/wvp/WvpSettings.h"

#include "base/core/Exception.h"
#include "base/values/FindOption.h"
#include "convert/paint/OptionWords.h"
#include "sdf/doc/SDFOptionsBase.h"
#include "sdf/objects/Lookup.h"

namespace qox::WVP {
namespace {

// The type of the setting picks the overload, and with it the kind of value that is looked up.
class Reader {
public:
  explicit Reader(SDF::Obj& options) : m_options(&options) {}

  template <class Number>
  void Read(const char* name, Number& setting, double least, double most) {
    const std::optional<double> value = FindOption<double>(m_options, name);
    if (!value) return;
    // This has to come before the cast, which is undefined for a number that the type can't hold.
    // The limits must therefore fit the type of the setting.
    QOX_REQUIRE(*value >= least && *value <= most, "The option %s is out of its range", name);
    // An integer setting loses the fraction: 74.9 becomes 74.
    setting = static_cast<Number>(*value);
  }
  // With `wanted` false the option means the opposite of the setting: NOTHUMBS true makes
  // has_thumbnails false.
  void Read(const char* name, bool& setting, bool wanted = true) {
    if (const std::optional<bool> value = FindOption<bool>(m_options, name)) setting = *value == wanted;
  }
  void Read(const char* name, std::string& setting) { ReadOption(m_options, name, setting); }

private:
  SDF::SDFOptionsBase m_options;
};

WvpSettings::Flattening ReadFlattening(const SDF::Obj& options) {
  // In the order of WvpSettings::Flattening, because the position is cast to it: "SIMPLE" is 2.
  constexpr const char* kWords[] = {"OFF", "FAST", "SIMPLE", "HIGH_QUALITY"};
  const SDF::Obj* const value = SDF::FindLive(&options, "FLATTEN_CONTENT");
  // The option may also be a plain switch; true then means the fast way, not the default of high
  // quality.
  if (value && value->IsBool()) return value->GetBool() ? WvpSettings::fast : WvpSettings::off;
  return static_cast<WvpSettings::Flattening>(
      PDF::FindOptionWord(&options, "FLATTEN_CONTENT", kWords).value_or(WvpSettings::high_quality));
}

}  // namespace

WvpSettings ReadWvpSettings(SDF::Obj* options) {
  constexpr double kMostPixels = 1e8, kLargestThumbnail = 10'000;
  // In the order of WvpSettings::Annots: "EXTERNAL" is 2, which is `beside`.
  constexpr const char* kAnnots[] = {"FLATTEN", "INTERNAL", "EXTERNAL"};
  WvpSettings settings;
  if (!options) return settings;
  Reader reader(*options);
  reader.Read("DPI", settings.resolution, 1, 10'000);
  reader.Read("ELEMENTLIMIT", settings.most_elements, 0, UINT32_MAX);
  reader.Read("RENDER", settings.draws_blending);
  reader.Read("PRINTMODE", settings.is_for_print);
  reader.Read("THICKENLINES", settings.thickens_lines);
  reader.Read("NOTHUMBS", settings.has_thumbnails, false);
  reader.Read("ISZUVEZORA", settings.keeps_pictures);
  reader.Read("THUMB_SIZE", settings.thumbnail_size, 1, kLargestThumbnail);
  // THUMB_SIZE sets both sizes, and LARGE_THUMB_SIZE has to be read after it to win. With 600
  // alone both are 600; with 1200 for the large one they are 600 and 1200.
  reader.Read("THUMB_SIZE", settings.large_thumbnail_size, 1, kLargestThumbnail);
  reader.Read("LARGE_THUMB_SIZE", settings.large_thumbnail_size, 1, kLargestThumbnail);
  reader.Read("MAX_IMAGE_PIXELS", settings.most_pixels, 1, kMostPixels);
  reader.Read("PREFER_JPEG", settings.prefers_jpeg);
  reader.Read("JPEG_QUALITY", settings.jpeg_quality, -1, 100);
  reader.Read("REMOVE_ROTATED_TEXT", settings.outlines_turned_text);
  reader.Read("URL_LINKS", settings.links_addresses);
  reader.Read("EXTERNAL_PARTS", settings.is_folder);
  reader.Read("ENCRYPT_PASSWORD", settings.password);
  reader.Read("COMPATIBLE_WVP", settings.is_compatible);
  reader.Read("STREAM_THUMBS_EARLY", settings.has_early_thumbnails);
  settings.flattening = ReadFlattening(*options);
  settings.threshold = PDF::FindOptionWord(options, "FLATTEN_THRESHOLD", PDF::kThresholds).value_or(settings.threshold);
  settings.overprint = PDF::FindOptionWord(options, "OVERPRINT_MODE", PDF::kOverprints).value_or(settings.overprint);
  settings.annots = static_cast<WvpSettings::Annots>(
      PDF::FindOptionWord(options, "ANNOTATION_OUTPUT", kAnnots).value_or(settings.annots));
  return settings;
}

}  // namespace qox::WVP
