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

UString ChoiceOptions::GetText(size_t index) const {
  const Obj* text = index < Count() ? GetPart(*m_options->GetAt(index), kShown) : nullptr;
  return text ? text->GetAsPDFText() : UString();
}

// Texts are compared, not bytes: programs encode the same value in different ways.
size_t ChoiceOptions::FindString(const Obj& value, size_t part) const {
  const UString wanted = value.GetAsPDFText();
  for (size_t i = 0; i < Count(); ++i)
    if (const Obj* text = GetPart(*m_options->GetAt(i), part); text && text->GetAsPDFText() == wanted) return i;
  return kNone;
}

size_t ChoiceOptions::Find(const Obj& value) const {
  if (!value.IsString()) return kNone;
  const size_t stored = FindString(value, kStored);
  return stored != kNone ? stored : FindString(value, kShown);
}

UString ChoiceOptions::GetTextOf(const Obj& value) const {
  if (!value.IsString()) return {};
  const size_t stored = FindString(value, kStored);
  return stored != kNone ? GetText(stored) : value.GetAsPDFText();
}

}  // namespace qox::PDF
