/*
 * Turns the caller's dictionary into plain option values, with zones sorted by page. Entries that
 * are missing or of another type are passed over, so that the defaults stay or a flag is false.
 */
#include "addons/ocr/OcrOptions.h"

#include "sdf/objects/Lookup.h"

namespace qox::PDF {

namespace {

// [[[x1, y1, x2, y2], ...], ...]: a list of zones for each page
std::vector<std::vector<Rect>> ReadZones(const SDF::Obj& options, StringRef name, uint32_t page_count) {
  // There is one list for each page even if the option is absent, so OcrModule can index by page
  // number minus one.
  std::vector<std::vector<Rect>> zones(page_count);
  const SDF::Obj* const pages = SDF::FindArray(&options, name);
  if (!pages) return zones;
  for (size_t page = 0; page < std::min<size_t>(pages->Size(), page_count); ++page) {
    const SDF::Obj& list = *pages->GetAt(page);
    for (size_t i = 0; list.IsArray() && i < list.Size(); ++i) {
      const SDF::Obj& zone = *list.GetAt(i);
      const auto is_number = [&](size_t at) { return zone.GetAt(at)->IsNumber(); };
      // The order matters: is_number may look at four elements only after the array and its size
      // are known.
      if (!zone.IsArray() || zone.Size() != 4 || !(is_number(0) && is_number(1) && is_number(2) && is_number(3)))
        continue;
      Rect box(zone.GetAt(0)->GetNumber(), zone.GetAt(1)->GetNumber(), zone.GetAt(2)->GetNumber(),
               zone.GetAt(3)->GetNumber());
      // Corners may come in either order: 110, 70, 10, 20 becomes 10, 20, 110, 70.
      box.Normalize();
      zones[page].push_back(box);
    }
  }
  return zones;
}

}  // namespace

OcrOptions::OcrOptions(const SDF::Obj* given, uint32_t page_count) : wanted(page_count), ignored(page_count) {
  if (!given || !given->IsDict()) return;
  const auto text = [&](const char* name) { return SDF::FindText(given, name).ConvertToUtf8(); };
  const auto flag = [&](const char* name) {
    const SDF::Obj* const value = given->FindObj(name);
    return value && value->IsBool() && value->GetBool();
  };
  if (const SDF::Obj* const list = SDF::FindArray(given, "Langs"))
    for (size_t i = 0; i < list->Size(); ++i)
      if (list->GetAt(i)->IsString()) languages.push_back(list->GetAt(i)->GetAsPDFText().ConvertToUtf8());
  // 299.9 becomes 299; a negative number becomes 0, which leaves the choice to the page's
  // pictures.
  if (const SDF::Obj* const dpi = SDF::FindNumber(given, "DPI"))
    dots_per_inch = std::max(std::trunc(dpi->GetNumber()), 0.0);
  in_points = text("Units") == "Points";
  from_bottom = flag("UsePDFPageCoords");
  auto_rotate = flag("AutoRotate");
  reads_text = flag("IncludeExistingText");
  ignored = ReadZones(*given, "IgnoreZones", page_count);
  wanted = ReadZones(*given, "TextZones", page_count);
  engine = text("OCREngine");
}

}  // namespace qox::PDF
