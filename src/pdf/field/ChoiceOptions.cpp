#include "pdf/field/ChoiceOptions.h"

#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

enum Part : size_t { kStored, kShown };

// Null when the option is damaged.
const Obj* GetPart(const Obj& option, size_t part) {
  const Obj* text = option.IsArray() && option.Size() >= 2 ? option.GetAt(part) : &option;
  return text->IsString() ? text : nullptr;
}

}  // namespace

ChoiceOptions::ChoiceOptions(Field field) : m_options(SDF::FindArray(field.FindNamedNode(), N::Opt)) {}

UString ChoiceOptions::GetPartText(size_t index, size_t part) const {
  const Obj* text = index < Count() ? GetPart(*m_options->GetAt(index), part) : nullptr;
  return text ? text->GetAsPDFText() : UString();
}
UString ChoiceOptions::GetText(size_t index) const { return GetPartText(index, kShown); }
UString ChoiceOptions::GetStoredText(size_t index) const { return GetPartText(index, kStored); }

// Texts are compared, not bytes: programs encode the same value in different ways.
size_t ChoiceOptions::FindPart(const UString& wanted, size_t part) const {
  for (size_t i = 0; i < Count(); ++i)
    if (const Obj* text = GetPart(*m_options->GetAt(i), part); text && text->GetAsPDFText() == wanted) return i;
  return kNone;
}
size_t ChoiceOptions::FindShown(const UString& text) const { return FindPart(text, kShown); }

size_t ChoiceOptions::Find(const Obj& value) const {
  if (!value.IsString()) return kNone;
  const UString text = value.GetAsPDFText();
  const size_t stored = FindPart(text, kStored);
  return stored != kNone ? stored : FindPart(text, kShown);
}

UString ChoiceOptions::GetTextOf(const Obj& value) const {
  if (!value.IsString()) return {};
  const UString text = value.GetAsPDFText();
  const size_t stored = FindPart(text, kStored);
  return stored != kNone ? GetText(stored) : text;
}

}  // namespace qox::PDF
