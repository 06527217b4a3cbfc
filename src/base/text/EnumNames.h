// The names that PDF has for the values of an enumeration. What a table doesn't know maps to its catch-all, the
// largest value, so that unknown kinds survive as "Unknown".
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "base/core/StringRef.h"

namespace qox {

class SimpleEnumMapper {
public:
  // The names of the values 0, 1, 2 and so on; the last one is the catch-all.
  constexpr explicit SimpleEnumMapper(std::span<const char* const> names) noexcept : m_names(names) {}

  int32_t GetType(StringRef name) const noexcept;
  const char* GetName(int32_t value) const noexcept;

private:
  std::span<const char* const> m_names;
};

extern const SimpleEnumMapper kActionTypes;
extern const SimpleEnumMapper kAnnotationTypes;
extern const SimpleEnumMapper kFileAttachmentIcons;
extern const SimpleEnumMapper kLineEndingStyles;
extern const SimpleEnumMapper kRubberStampIcons;
extern const SimpleEnumMapper kTextNoteIcons;

}  // namespace qox
