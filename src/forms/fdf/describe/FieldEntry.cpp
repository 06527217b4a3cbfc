/*
 * Describes a form field as a dictionary entry: its name, default value, flags, options, font and
 * actions. DescribeField runs the steps and lets the type of the field decide which of them apply.
 * Attributes such as /DA and /DV are looked up through the field, while options and list positions
 * are read from its named node. DescribeFont gets font, size and colours by replaying the default
 * appearance into a graphics state, and the event actions are left to DescribeTriggers.
 */
#include "forms/fdf/describe/FieldEntry.h"

#include "forms/fdf/describe/ActionEntries.h"
#include "forms/fdf/describe/FlagNames.h"
#include "forms/fields/TextState.h"
#include "pdf/annot/ColorArray.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using PDF::Field;
using SDF::N;
using SDF::Obj;

namespace {

// The number of a font's type is the index here, so the order must not change.
constexpr const char* kFontTypes[] = {"Type1", "TrueType", "MMType1", "Type3", "Type0", "CIDType0", "CIDType2"};

struct Kind {
  const char* name;
  int flags;  // FieldKind
};
Kind GetKind(Field::Type type) {
  switch (type) {
    case Field::e_text:
      return {"Tx", e_text_field};
    case Field::e_choice:
      return {"Ch", e_choice_field};
    case Field::e_signature:
      // With no kind of its own, a signature gets just the flags that hold for any field.
      return {"Sig", 0};
    case Field::e_null:
      return {"", 0};
    default:
      return {"Btn", e_button_field};
  }
}

void DescribeFlags(const Field& field, int kind, Obj& entry) {
  const Obj* const stored = field.FindAttribute(N::Ff);
  const auto flags =
      stored && stored->IsNumber() ? static_cast<uint32_t>(static_cast<int64_t>(stored->GetNumber())) : 0;
  Obj& names = *entry.PutArray("Flags");
  // Some bits of /Ff have different meanings in different field types, so the kind has to match as
  // well as the bit.
  for (const FieldFlagName& flag : kFieldFlagNames)
    if (flags & flag.bit && (flag.kind == e_any_field || flag.kind & kind)) names.PushBackName(flag.name);
}

void DescribeOptions(const Field& field, bool is_choice, Obj& entry) {
  const Obj* const options = SDF::FindArray(field.FindNamedNode(), N::Opt);
  // A choice field gets a list even if it has no options; other fields get one only if /Opt is
  // there.
  if (!options && !is_choice) return;
  Obj& list = *entry.PutArray("Options");
  for (size_t i = 0; options && i < options->Size(); ++i) {
    const Obj& option = *options->GetAt(i);
    if (!is_choice && !option.IsString()) continue;
    // In a choice field an option of unexpected form still adds an entry, so the selected indices
    // keep pointing at the right ones.
    Obj& copy = *list.PushBackDict();
    if (option.IsString()) copy.PutText("Value", option.GetAsPDFText());
    if (!option.IsArray() || option.Size() != 2) continue;
    // A pair holds the exported value first and the shown text second: [(1) (Yes)] gives Value 1
    // and DisplayValue Yes.
    for (const size_t part : {0, 1})
      if (option.GetAt(part)->IsString())
        copy.PutText(part ? "DisplayValue" : "Value", option.GetAt(part)->GetAsPDFText());
  }
}

void PutColor(const PDF::ColorSpace& space, const PDF::ColorPt& color, Obj& entry, const char* key) {
  // A pattern is not a single colour and has no RGB value to write.
  if (!space || space.GetType() == PDF::ColorSpace::e_pattern) return;
  PDF::ColorPt rgb;
  space.Convert2RGB(color, rgb);
  PDF::WriteComponents(entry, key, rgb, 3);
}

}  // namespace

void DescribeColor(const Obj* components, Obj& entry, const char* key) {
  const int count = PDF::CountComponents(components);
  // One, three or four components are grey, RGB or CMYK. With another number, as in an empty
  // array, nothing is written.
  if (count == 1 || count == 3 || count == 4) PDF::WriteComponents(entry, key, PDF::ReadAsRGB(components), 3);
}

void DescribeFont(const Field& field, Obj& entry) {
  PDF::ElementBuilder builder;
  PDF::DAParser parser;
  // Fills both the builder's state, which has the font and the colours, and the parser, which has
  // the values as written in the appearance string.
  PDF::ReadTextState(field, builder.Path(), parser);
  const PDF::GState& state = builder.Path().State();
  const PDF::Font font = state.GetFont();
  Obj& described = *entry.PutDict("Font");
  // If the font can't be found, the name from the appearance string is used, and the type below
  // falls back to the first in the table.
  std::string name = font ? font.GetName().ToStdString() : parser.font_name;
  constexpr size_t kTag = 7;  // "ABCDEF+"
  // The tag of a subset is cut off: ABCDEF+Arial becomes Arial.
  if (font && font.IsSubsetted() && name.size() > kTag) name.erase(0, kTag);
  described.PutName("Name", SDF::Key(name));
  const int32_t type = font ? font.GetType() : 0;
  if (type < static_cast<int32_t>(std::size(kFontTypes))) described.PutName(N::Type, kFontTypes[type]);
  described.PutNumber("Size", parser.font_size);
  // Mode 0, plain filling, is the default and is left out, as is a horizontal scale of 100 below.
  if (state.GetTextRenderMode()) described.PutNumber("TextRendering", state.GetTextRenderMode());
  if (parser.horizontal_scale >= 0 && parser.horizontal_scale != 100)
    described.PutNumber("HorizontalScaling", parser.horizontal_scale);
  PutColor(state.GetFillColorSpace(), state.GetFillColor(), described, "FillColor");
  PutColor(state.GetStrokeColorSpace(), state.GetStrokeColor(), described, "StrokeColor");
}

void DescribeField(const Field& field, Obj& entry) {
  // Without an appearance string there is nothing to read a font from, so the entry has no /Font.
  if (const Obj* const appearance = field.FindAttribute(N::DA); appearance && appearance->IsString())
    DescribeFont(field, entry);
  entry.PutName(N::Type, "Field");
  entry.PutText("Name", field.GetName());
  if (const Obj* const value = field.FindAttribute(N::DV)) {
    // Buttons have names as values, other fields mostly text; a default of another type, such as
    // an array, is left out.
    if (value->IsName()) entry.PutName("DefaultValue", value->GetName());
    if (value->IsString()) entry.PutText("DefaultValue", value->GetAsPDFText());
  }
  if (const Obj* const tip = field.FindAttribute(N::TU); tip && tip->IsString())
    entry.PutText(N::TU, tip->GetAsPDFText());
  const Field::Type type = field.GetType();
  const Kind kind = GetKind(type);
  if (type != Field::e_null) DescribeFlags(field, kind.flags, entry);
  if (type != Field::e_text) DescribeOptions(field, type == Field::e_choice, entry);
  // A negative length means that none is set.
  if (type == Field::e_text && field.GetMaxLen() >= 0) entry.PutNumber("MaxLength", field.GetMaxLen());
  if (type == Field::e_choice) {
    const Obj* const node = field.FindNamedNode();
    if (const Obj* const top = SDF::FindNumber(node, "TI")) entry.PutNumber("TopIndex", top->GetNumber());
    if (const Obj* const chosen = SDF::FindArray(node, N::I)) {
      Obj& indexes = *entry.PutArray("SelectedIndices");
      for (size_t i = 0; i < chosen->Size(); ++i)
        if (chosen->GetAt(i)->IsNumber()) indexes.PushBackNumber(chosen->GetAt(i)->GetNumber());
    }
  }
  entry.PutName("FieldType", kind.name);
  // A field has no activation action of its own here, so null is passed, and just the events that
  // belong to fields are taken.
  DescribeTriggers(field.FindAttribute(N::AA), nullptr, TriggersOf::field, *entry.PutDict("Actions"));
}

}  // namespace qox::FDF
