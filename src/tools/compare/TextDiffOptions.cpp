/*
 * Fills the options of a text comparison from named values. Each Read gets its value through Find,
 * which checks the kind, and writes only if there is one, so the defaults of the members survive.
 * The areas to ignore come as an array of arrays and are read one page at a time.
 */
#include "tools/compare/TextDiffOptions.h"

#include "base/core/Exception.h"
#include "base/values/FindOption.h"

namespace qox::PDF {
namespace {

// A missing value passes the check and is returned as none; the callers must ask for that before
// they use it.
OptionValue Find(OptionsBase& options, const char* name, ValueKind kind) {
  const OptionValue value = options.Get(name);
  QOX_REQUIRE(value.IsNone() || value.m_val_type == kind, "Wrong %s Type!", name);
  return value;
}

void Read(OptionsBase& options, const char* name, bool& out) {
  if (const OptionValue value = Find(options, name, kJsonBool); !value.IsNone()) out = value.GetBool();
}
void Read(OptionsBase& options, const char* name, uint32_t& out) {
  if (const OptionValue value = Find(options, name, kJsonNumber); !value.IsNone()) out = value.GetUInt();
}
void Read(OptionsBase& options, const char* name, double& out) {
  if (const OptionValue value = Find(options, name, kJsonNumber); !value.IsNone()) out = value.GetDouble();
}

void Read(OptionsBase& options, const char* name, UString& out) {
  if (const OptionValue value = Find(options, name, kJsonString); !value.IsNone()) out = UString(value.GetString());
}

// An array of rectangles for each page
Text::ComparedText::Zones ReadZones(OptionsBase& options) {
  Text::ComparedText::Zones zones;
  const OptionValue value = Find(options, "IgnoreZones", kJsonArray);
  if (value.IsNone()) return zones;
  const MaybeOwned<OptionsBase> pages = options.MakeSubOptions(value);
  for (uint32_t i = 0; i < pages->GetCount(); ++i) {
    // The entry comes before the check, since the place in the list is the number of the page. If
    // the second of three entries isn't an array, that page ignores nothing and the third keeps
    // its own areas.
    zones.emplace_back();
    const OptionValue page = pages->Get(i);
    if (page.m_val_type != kJsonArray) continue;
    const MaybeOwned<OptionsBase> areas = pages->MakeSubOptions(page);
    for (uint32_t k = 0; k < areas->GetCount(); ++k) zones.back().push_back(areas->Get(k).GetRect(*areas));
  }
  return zones;
}

}  // namespace

TextDiffOptions::TextDiffOptions(OptionsBase& options) {
  Read(options, "AIZonesFilePrefixA", zone_files_a);
  Read(options, "AIZonesFilePrefixB", zone_files_b);
  Read(options, "ColorA", a.color);
  Read(options, "ColorB", b.color);
  Read(options, "ExtraMoveColor", move.color);
  // When this is true, Compare doesn't open the zone files, whatever the prefixes say.
  Read(options, "CompareUsingZOrder", in_content_order);
  ignored = ReadZones(options);
  Read(options, "OpacityA", a.opacity);
  Read(options, "OpacityB", b.opacity);
  Read(options, "ExtraMoveOpacity", move.opacity);
  Read(options, "ExtraMoveHighlight", extra_moves);
  Read(options, "ShowPlaceholders", placeholders);
  ReadOption(options, "CompareStyles", styles);
}

}  // namespace qox::PDF
