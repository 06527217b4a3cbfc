/*
 * Turns copies of FDF widgets into widgets of the document's form. CanJoin has to see the widgets
 * before Join does: it throws if the document has an unfitting field, and records in m_planned and
 * m_apart which names will be fields, which will be nodes above them, and which clash. Join reads
 * m_apart to choose between a field of its own and a place in the field tree, then copies the
 * entries and adds the font that the text needs.
 */
#include "forms/fdf/merge/WidgetJoiner.h"

#include <algorithm>

#include "annots/text/AppearanceText.h"
#include "base/core/Exception.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// Entries that only FDF documents have, and those that the field of the widget has instead of it
constexpr std::string_view kOfExchange[] = {"T", "N", "BC", "BG", "ButtonLabel", "R", "Page", "Aprefs"};
// They are skipped when the widget joins a field that exists, so that field keeps its value, flags
// and options.
constexpr std::string_view kOfFields[] = {"FT", "Ff", "V", "DV", "DA", "Opt", "MaxLen", "TU", "TM", "I", "TI"};

template <size_t kCount>
bool IsOneOf(const std::string_view (&keys)[kCount], StringRef key) {
  return std::ranges::find(keys, key.View()) != std::end(keys);
}

// The widget must have its own /FT, as the name is dereferenced unchecked. CanJoin tests that
// first.
Field::Type GetType(const Obj& widget) {
  return Field(const_cast<Obj*>(&widget)).GetTypeFromFT(*SDF::FindName(&widget, N::FT));
}
// Check boxes and radio buttons share the type /Btn, and CanJoin lets one stand for the other.
bool IsSwitch(Field::Type type) { return type == Field::e_check || type == Field::e_radio; }

}  // namespace

bool WidgetJoiner::CanJoin(const Obj& widget) {
  const UString name = SDF::FindText(&widget, N::T);
  if (name.Empty() || !SDF::FindName(&widget, N::FT)) return false;
  const Field::Type type = GetType(widget);
  if (type == Field::e_null) return false;
  const auto require = [&name](bool is_possible) {
    QOX_REQUIRE(is_possible, "The field %s doesn't fit those of the document", name.ConvertToUtf8().c_str());
  };
  const auto fits = [type](Field::Type other) { return other == type || (IsSwitch(other) && IsSwitch(type)); };
  UString remaining;
  // For the name a.b in a document that has just a, the node is a and `remaining` is b.
  if (const Obj* const node = m_fields.FindDeepest(name, remaining)) {
    const Obj* const kids = SDF::FindArray(node, N::Kids);
    // Kids with a /T are fields, kids without are widgets. The first one decides for them all.
    const bool has_fields = kids && kids->Size() && SDF::FindLive(kids->GetAt(0), N::T);
    const Field field(const_cast<Obj*>(node));
    const bool is_field = !has_fields && field.FindAttribute(N::FT);
    // With nothing remaining, the node must be a field of a fitting type. Otherwise new fields go
    // below it, which a field that has no fields below it can't take.
    require(remaining.Empty() ? is_field && fits(field.GetType()) : has_fields || !is_field);
    if (remaining.Empty()) return true;
  }
  // Damaged forms have fields of one name that don't fit each other. They stay apart, as they are there.
  const std::u16string& full = name.Body();
  // The name a.b.c enters a and a.b as e_null, a node without a type. If a was planned as a text
  // before, or comes as one later, that doesn't fit. &= lets the loop go on, so the remaining
  // prefixes are entered too.
  bool fits_others = true;
  for (size_t period = full.find(u'.'); period != full.npos; period = full.find(u'.', period + 1))
    fits_others &= m_planned.try_emplace(full.substr(0, period), Field::e_null).first->second == Field::e_null;
  fits_others &= fits(m_planned.try_emplace(full, type).first->second);
  // The first widget that planned the name keeps it, and the later type is the one set apart.
  if (!fits_others) m_apart.emplace(full, type);
  return true;
}

Obj& WidgetJoiner::MakeApart(const UString& name, const Obj& type) {
  Obj& form = SDF::GetOrCreateDict(*m_doc.GetDocument().GetRoot(), N::AcroForm);
  Obj& field = *m_doc.GetHandle()->CreateIndirectDict();
  // The whole name becomes one /T at the top of the form, so a.b makes no node a.
  field.PutText(N::T, name);
  field.PutCopy(N::FT, type);
  SDF::GetOrCreateArray(form, N::Fields).PushBack(&field);
  return field;
}

Obj& WidgetJoiner::Join(const Obj& copy) {
  const UString name = SDF::FindText(&copy, N::T);
  UString remaining;
  const bool is_apart = m_apart.contains({name.Body(), GetType(copy)});
  // This has to be known before Create, after which the field exists in either case.
  const bool is_new = is_apart || !m_fields.FindDeepest(name, remaining) || !remaining.Empty();
  bool joins_other = false;
  Obj& widget = is_apart ? MakeApart(name, *SDF::FindName(&copy, N::FT))
                         : *m_fields.Create(name, GetType(copy), joins_other).GetSDFObj();
  for (const SDF::DictEntry entry : copy.Entries()) {
    const StringRef key = entry.key->Text();
    if (!IsOneOf(kOfExchange, key) && (is_new || !IsOneOf(kOfFields, key))) widget.PutCopy(*entry.key, *entry.value);
  }
  // In the copy these stand in the widget itself, in the document they belong into /MK.
  // ButtonLabel becomes its /CA.
  for (const char* const key : {"BC", "BG", "R"})
    if (const Obj* const value = SDF::FindLive(&copy, key)) SDF::GetOrCreateDict(widget, N::MK).PutCopy(key, *value);
  if (const UString label = SDF::FindText(&copy, "ButtonLabel"); !label.Empty())
    SDF::GetOrCreateDict(widget, N::MK).PutText(N::CA, label);
  AddFont(widget);
  return widget;
}

// Readers look for the font of a text among those of the form.
void WidgetJoiner::AddFont(const Obj& widget) {
  const Obj* const appearance = SDF::FindLive(&widget, N::DA);
  const std::string text =
      appearance && appearance->IsString() ? SDF::BytesOf(*appearance).ToStdString() : std::string();
  // In "/F1 12 Tf" the slash is at 0 and the blank at 3, which gives F1. Without a slash, or with
  // nothing after it, no font is added.
  const size_t begin = text.find('/'), end = std::min(text.find_first_of(" \t\r\n", begin), text.size());
  if (begin == text.npos || end <= begin + 1) return;
  const std::string name = text.substr(begin + 1, end - begin - 1);
  Obj& form = *SDF::FindDict(m_doc.GetDocument().GetRoot(), N::AcroForm);
  Obj& fonts = SDF::GetOrCreateDict(SDF::GetOrCreateDict(form, N::DR), N::Font);
  // A font that the form has under this name stays.
  if (!fonts.FindObj(name)) fonts.PutCopy(name, *FindTextFont(*m_doc.GetHandle(), name, {}).GetSDFObj());
}

void RestoreOnState(const Obj& copy, Obj& widget) {
  const Obj* const state = SDF::FindLive(&copy, N::N);
  // In such a copy /N may hold the name of the on state as a string or name. Other kinds of object
  // are ignored, and so are annotations that aren't widgets.
  if (!state || !(state->IsString() || state->IsName()) || !SDF::HasName(&widget, N::Subtype, N::Widget)) return;
  const StringRef name = state->IsName() ? StringRef(state->GetName()) : SDF::BytesOf(*state);
  if (!name.empty()) RenameOnState(widget, name);
}

}  // namespace qox::PDF
