/*
 * Turns entries of a form's description back into dictionaries with the keys of PDF. A widget and
 * its field end up in one dictionary: the field is written first, then the widget's place, border,
 * state and other properties. This order matters, as the state depends on the field type that is
 * there by then, and a font of the widget's own has to replace that of the field. The flags come
 * from the same tables of names that the description is written with.
 */
#include "forms/fdf/describe/RestoredWidget.h"

#include <algorithm>
#include <cmath>

#include "base/values/Rect.h"
#include "forms/fdf/describe/ActionEntries.h"
#include "forms/fdf/describe/FlagNames.h"
#include "io/streams/NumberText.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using SDF::N;
using SDF::Obj;

namespace {

// What is missing or isn't a number counts as 0, so callers that must tell the two apart look for
// the number themselves.
double GetNumber(const Obj* dict, const char* key) {
  const Obj* const number = SDF::FindNumber(dict, key);
  return number ? number->GetNumber() : 0;
}

constexpr struct {
  const char *name, *letter;
} kBorderStyles[] = {{"Solid", "S"}, {"Dashed", "D"}, {"Beveled", "B"}, {"Inset", "I"}, {"Underline", "U"}};

// Colours in steps of 1/255, as XFDF tells them
double RoundColor(const Obj& part) { return part.IsNumber() ? std::round(255 * part.GetNumber()) / 255 : 0; }

// The operator that sets a colour of text. Black needs none.
std::string GetColorOperator(const Obj* font, const char* key, const char* name) {
  // An array of three components is needed; anything else gives no operator. With " rg", [1 0 0]
  // becomes " 1 0 0 rg".
  const Obj* const color = SDF::FindArray(font, key);
  std::string text;
  bool is_black = true;
  for (size_t i = 0; color && i < 3 && color->Size() == 3; ++i) {
    const double part = RoundColor(*color->GetAt(i));
    // Tests the rounded part, so 0.001 counts as black: 255 * 0.001 rounds to 0.
    is_black = is_black && part == 0;
    text += " " + Filters::GetNumberText(part);
  }
  return is_black ? std::string() : text + name;
}

// Writes the font as a /DA. The document may call it otherwise, so the name is cut down to what needs no escapes.
void RestoreFont(const Obj* font, Obj& annot) {
  const Obj* const full_name = SDF::FindName(font, "Name");
  if (!full_name) return;
  std::string name = full_name->GetName();
  std::erase_if(name, [](char c) {
    // Setting this bit makes a small letter of a capital, so one range covers both. "Arial,Bold"
    // is cut down to "ArialBold", and a name with nothing left becomes "Helv" below.
    const char lower = static_cast<char>(c | 0x20);
    return !(lower >= 'a' && lower <= 'z') && !(c >= '0' && c <= '9') && c != '-' && c != '_';
  });
  std::string text =
      "/" + (name.empty() ? "Helv" : name) + " " + Filters::GetNumberText(GetNumber(font, "Size")) + " Tf";
  // A scale of 100 and a rendering mode of 0 are what PDF starts with, so neither is written.
  if (const Obj* const scale = SDF::FindNumber(font, "HorizontalScaling"); scale && scale->GetNumber() != 100)
    text += " " + Filters::GetNumberText(scale->GetNumber()) + " Tz";
  if (const double mode = GetNumber(font, "TextRendering")) text += " " + Filters::GetNumberText(mode) + " Tr";
  const std::string fill = GetColorOperator(font, "FillColor", " rg");
  // The text always has an operator for the fill colour, with " 0 g" for black, while a black
  // stroke has none. Helv at size 12 in black gives "/Helv 12 Tf 0 g".
  annot.PutString(N::DA, text + (fill.empty() ? " 0 g" : fill) + GetColorOperator(font, "StrokeColor", " RG"));
}

// An option of a choice field that has a DisplayValue becomes a pair, the value first. Otherwise
// the value stands alone in the list, even if a display value is there for another type of field.
// Without options there is no /Opt.
void RestoreOptions(const Obj& options, bool is_choice, Obj& annot) {
  if (options.Size() == 0) return;
  Obj& list = *annot.PutArray(N::Opt);
  for (size_t i = 0; i < options.Size(); ++i) {
    const UString value = SDF::FindText(options.GetAt(i), "Value");
    const bool has_both = is_choice && SDF::FindLive(options.GetAt(i), "DisplayValue");
    Obj& target = has_both ? *list.PushBackArray() : list;
    target.PushBackText(value);
    if (has_both) target.PushBackText(SDF::FindText(options.GetAt(i), "DisplayValue"));
  }
}

void RestorePlace(const Obj& entry, Obj& annot) {
  const Obj* const corners = SDF::FindDict(&entry, N::Rect);
  Rect rect(GetNumber(corners, "x1"), GetNumber(corners, "y1"), GetNumber(corners, "x2"), GetNumber(corners, "y2"));
  const double rotation = GetNumber(&entry, "Rotation");
  // The same swap as in DescribeRect, which undoes itself: (100, 170, 120, 220) becomes (100, 200,
  // 150, 220) again.
  if (rotation == 90 || rotation == 270)
    rect = {rect.x1, rect.y2 - (rect.x2 - rect.x1), rect.x1 + (rect.y2 - rect.y1), rect.y2};
  annot.PutRect(N::Rect, rect);
  if (rotation != 0) SDF::GetOrCreateDict(annot, N::MK).PutNumber(N::R, rotation);
  // The description counts pages from 1, the annotation from 0.
  annot.PutNumber("Page", GetNumber(&entry, "Page") - 1);
}

void RestoreBorder(const Obj& entry, Obj& annot) {
  // The cast gives both rows the same type of pointer; the owner is only read.
  for (const auto& [owner, from, to] : {std::tuple{SDF::FindDict(&entry, "Border"), "Color", N::BC},
                                        {const_cast<Obj*>(&entry), "BackgroundColor", N::BG}})
    if (const Obj* const color = SDF::FindArray(owner, from)) {
      Obj& copy = *SDF::GetOrCreateDict(annot, N::MK).PutArray(to);
      for (size_t i = 0; i < color->Size(); ++i) copy.PushBackNumber(RoundColor(*color->GetAt(i)));
    }
  const Obj* const border = SDF::FindDict(&entry, "Border");
  // A solid border of width 1 is what PDF assumes without a /BS, so none is written for it.
  if (!border || (SDF::HasName(border, "Style", "Solid") && GetNumber(border, "Width") == 1)) return;
  Obj& style = *annot.PutDict(N::BS);
  style.PutNumber(N::W, GetNumber(border, "Width"));
  for (const auto& [name, letter] : kBorderStyles)
    if (SDF::HasName(border, "Style", name)) style.PutName(N::S, letter);
}

// An appearance that isn't "Off" is the one of a widget that is switched on.
void RestoreState(const Obj& entry, Obj& annot) {
  // The type comes from RestoreField, so without an entry for the field there is nothing to do
  // here.
  if (!SDF::HasName(&annot, N::FT, "Btn")) return;
  const Obj* const state = SDF::FindName(&entry, "Appearance");
  // "_DEFAULT" stands for a widget that has states but no active one, so it is no value.
  if (state && !state->IsName("_DEFAULT")) annot.PutName(N::V, state->GetName());
  const Obj* const states = SDF::FindDict(&entry, "Appearances");
  if (!states) return;
  // Stops at the first name other than "Off"; further ones are not looked at.
  for (const SDF::DictEntry it : states->Entries())
    if (it.key->Text() != StringRef("Off")) return static_cast<void>(annot.PutString(N::N, it.key->Text()));
}

}  // namespace

void RestoreField(const Obj& field, Obj& node) {
  const Obj* const type = SDF::FindName(&field, "FieldType");
  if (type) node.PutName(N::FT, type->GetName());
  uint32_t flags = 0;
  // The kind isn't compared with the type of the field: a name that is listed sets its bit.
  for (const FieldFlagName& flag : kFieldFlagNames)
    if (HasNamedFlag(SDF::FindArray(&field, "Flags"), flag.name)) flags |= flag.bit;
  if (flags) node.PutNumber(N::Ff, flags);
  if (const UString tip = SDF::FindText(&field, N::TU); !tip.Empty()) node.PutText(N::TU, tip);
  // A length of 0 is kept, a negative one dropped.
  if (const Obj* const length = SDF::FindNumber(&field, "MaxLength"); length && length->GetNumber() >= 0)
    node.PutNumber("MaxLen", length->GetNumber());
  // A name is taken as it is, anything else only when it has text. The copy keeps the type of the
  // object, so a name stays a name.
  if (const Obj* const value = SDF::FindLive(&field, "DefaultValue");
      value && (value->IsName() || !SDF::FindText(&field, "DefaultValue").Empty()))
    node.PutCopy(N::DV, *value);
  if (const Obj* const options = SDF::FindArray(&field, "Options"))
    RestoreOptions(*options, type && type->IsName("Ch"), node);
  RestoreFont(SDF::FindDict(&field, "Font"), node);
  if (const Obj* const actions = SDF::FindDict(&field, "Actions")) RestoreTriggers(*actions, node);
}

void RestoreWidget(const Obj& entry, const Obj* field, Obj& annot) {
  annot.PutName(N::Type, N::Annot);
  annot.PutName(N::Subtype, N::Widget);
  annot.PutText(N::T, SDF::FindText(&entry, "Field"));
  if (field) RestoreField(*field, annot);
  RestorePlace(entry, annot);
  RestoreBorder(entry, annot);
  RestoreState(entry, annot);
  uint32_t flags = 0;
  // The reverse of the loop in AddWidget: no names at all give 4, as NoPrint is missing,
  // [/NoPrint] gives 0, and [/Hidden] gives 2 | 4 = 6.
  for (const WidgetFlagName& flag : kWidgetFlagNames)
    if (HasNamedFlag(SDF::FindArray(&entry, "Flags"), flag.name) != flag.when_clear) flags |= flag.bit;
  annot.PutNumber(N::F, flags);
  for (const char* const key : {"NM", "Author", "QoxCustomData"})
    if (const UString text = SDF::FindText(&entry, key); !text.Empty()) annot.PutText(key, text);
  if (const UString date = SDF::FindText(&entry, "ModifiedDate"); !date.Empty()) annot.PutText(N::M, date);
  for (const auto& [side, code] : {std::pair{"Centered", 1}, {"centered", 1}, {"Right-justified", 2}, {"right", 2}})
    if (SDF::HasName(&entry, "Quadding", side)) annot.PutNumber(N::Q, code);
  for (const auto& [from, to] : {std::pair{"Normal", N::CA}, {"Rollover", N::RC}, {"Down", N::AC}})
    if (const UString caption = SDF::FindText(SDF::FindDict(&entry, "Captions"), from); !caption.Empty())
      SDF::GetOrCreateDict(annot, N::MK).PutText(to, caption);
  // Must follow RestoreField, whose /DA it replaces. When this font has no name, nothing is
  // written and that of the field stays.
  if (const Obj* const extra = SDF::FindDict(&entry, "Extra")) RestoreFont(SDF::FindDict(extra, "Font"), annot);
  if (const Obj* const actions = SDF::FindDict(&entry, "Actions")) RestoreTriggers(*actions, annot);
  for (const char* const key : {"Lock", "Aprefs"})
    if (const Obj* const value = SDF::FindLive(&entry, key)) annot.PutCopy(key, *value);
}

}  // namespace qox::FDF
