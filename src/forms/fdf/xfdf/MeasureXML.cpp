/*
 * Writes and reads the measure and the viewports of a page through the tables below. A viewport
 * holds at most one measure, and a measure holds lists of number formats, up to one list for each
 * row of kFormats. In both directions the plain entries go through EntryAttributes, and only the
 * nesting is done here. The writers add an element's attributes before they start it.
 */
#include "forms/fdf/xfdf/MeasureXML.h"

#include "forms/fdf/xfdf/EntryAttributes.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using SDF::Obj;
using A = EntryAttribute;

namespace {

// A subtype of RL is left out on writing and put back on reading, so a measure gets its Subtype
// even without the attribute.
constexpr A kMeasure[] = {{"scale", "R", A::text, nullptr},
                          {"cyx", "CYX", A::number},
                          {"origin", "O", A::numbers},
                          {"subtype", "Subtype", A::name, "RL"}};

constexpr A kFormat[] = {
    {"unit", "U", A::text, nullptr},    {"factor", "C", A::number, nullptr}, {"decimal-symbol", "RD", A::text},
    {"thousand-symbol", "RT", A::text}, {"precision", "D", A::number},       {"display", "F", A::name},
    {"unit-suffix", "SS", A::text},     {"unit-position", "O", A::name},     {"unit-prefix", "PS", A::text},
    {"reduce", "FD", A::yes_no},
};

constexpr A kViewport[] = {{"rect", "BBox", A::numbers}};

// Drives both directions; the order of the rows is the order of the elements in the output.
constexpr struct {
  const char *element, *key;
} kFormats[] = {{"axis", "X"}, {"axis-y", "Y"}, {"distance", "D"}, {"area", "A"}, {"angle", "T"}, {"slope", "S"}};

}  // namespace

void WriteMeasure(XMLTextWriter& writer, const Obj& measure) {
  WriteEntries(writer, &measure, kMeasure);
  writer.StartElement("measure");
  for (const auto& [element, key] : kFormats) {
    const Obj* const formats = SDF::FindLive(&measure, key);
    // A missing list gets no element, while an empty one gets an empty element, which ReadMeasure
    // turns into an empty array again.
    if (!formats) continue;
    writer.StartElement(element);
    for (size_t i = 0; formats->IsArray() && i < formats->Size(); ++i) {
      WriteEntries(writer, formats->GetAt(i), kFormat);
      writer.StartElement("numberformat");
      writer.EndElement();
    }
    writer.EndElement();
  }
  writer.EndElement();
}

void ReadMeasure(const XMLNode& element, Obj& measure) {
  measure.PutName(SDF::N::Type, "Measure");
  ReadEntries(element, measure, kMeasure);
  for (const auto& [name, key] : kFormats) {
    const XMLNode* const list = element.FindChild(name);
    if (!list) continue;
    Obj& formats = *measure.PutArray(key);
    // The formats keep their order, which counts in PDF: a length is told in the first unit and
    // its remainder in the next, such as feet and then inches.
    for (const XMLNode& format : list->children)
      if (format.name == "numberformat") ReadEntries(format, *formats.PushBackDict(), kFormat);
  }
}

void WriteViewports(XMLTextWriter& writer, const Obj* viewports) {
  for (size_t i = 0; viewports && viewports->IsArray() && i < viewports->Size(); ++i) {
    const Obj* const viewport = viewports->GetAt(i);
    if (!viewport->IsDict()) continue;
    WriteEntries(writer, viewport, kViewport);
    writer.StartElement("viewport");
    if (const Obj* const measure = SDF::FindDict(viewport, "Measure")) WriteMeasure(writer, *measure);
    writer.EndElement();
  }
}

void ReadViewport(const XMLNode& element, Obj& viewport) {
  viewport.PutName(SDF::N::Type, "Viewport");
  ReadEntries(element, viewport, kViewport);
  if (const XMLNode* const measure = element.FindChild("measure")) ReadMeasure(*measure, *viewport.PutDict("Measure"));
}

}  // namespace qox::FDF
