// What a choice field offers. An option is a text, or a pair of the value that is stored and the text that is shown:
//
//   /Opt [(red) [(g) (green)]]
#pragma once

#include "pdf/field/Field.h"

namespace qox::PDF {

class ChoiceOptions {
public:
  static constexpr size_t kNone = SIZE_MAX;

  explicit ChoiceOptions(Field field);
  bool Exist() const noexcept { return m_options; }
  size_t Count() const { return m_options ? m_options->Size() : 0; }
  UString GetText(size_t index) const;  // as shown; empty when there is no such option
  UString GetStoredText(size_t index) const;
  size_t Find(const SDF::Obj& value) const;  // the option that stores this string, else the one that shows it
  size_t FindShown(const UString& text) const;
  UString GetTextOf(const SDF::Obj& value) const;  // as shown; the value's own text when no option stores it

private:
  size_t FindPart(const UString& wanted, size_t part) const;
  UString GetPartText(size_t index, size_t part) const;

  const SDF::Obj* m_options;  // may be null
};

}  // namespace qox::PDF
