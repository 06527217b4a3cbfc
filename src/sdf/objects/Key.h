// What a dictionary is asked for: a built-in name by its slot, or a text. It copies nothing and is passed by value.
#pragma once

#include <string>

#include "base/core/StringRef.h"
#include "sdf/objects/BuiltInNames.h"

namespace qox::SDF {

class Name;

class Key {
public:
  constexpr Key(N slot) noexcept : m_slot(static_cast<int32_t>(slot)) {}
  Key(StringRef text) noexcept;  // ends at the first zero byte: no name holds one
  Key(const char* text) noexcept : Key(StringRef(text)) {}
  Key(const std::string& text) noexcept : Key(StringRef(text)) {}
  Key(const Name& name) noexcept;

  bool IsBuiltIn() const noexcept { return m_slot >= 0; }
  N Slot() const noexcept { return static_cast<N>(m_slot); }  // of a built-in name
  StringRef Text() const noexcept { return IsBuiltIn() ? StringRef(BuiltInText(Slot())) : StringRef(m_text, m_size); }

private:
  const char* m_text = nullptr;  // of a name that is not built in
  uint32_t m_size = 0;
  int32_t m_slot;
};

}  // namespace qox::SDF
