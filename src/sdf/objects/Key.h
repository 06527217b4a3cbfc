// What a dictionary is asked for: a built-in name by its slot, or a text. It copies nothing and is passed by value.
#pragma once

#include <string>

#include "base/core/StringRef.h"
#include "sdf/objects/BuiltInNames.h"

namespace qox::SDF {

class Name;

const Name& BuiltInKey(N slot) noexcept;  // the one object that is the key of this name in every dictionary

class Key {
public:
  Key(N slot) noexcept : m_built_in(&BuiltInKey(slot)) {}
  Key(StringRef text) noexcept : m_text(text) {
    if (int slot = Lookup(text.data(), text.size()); slot >= 0) m_built_in = &BuiltInKey(N(slot));
  }
  Key(const char* text) noexcept : Key(StringRef(text)) {}
  Key(const std::string& text) noexcept : Key(StringRef(text)) {}
  Key(const Name& name) noexcept;

  const Name* BuiltIn() const noexcept { return m_built_in; }  // null when the text is no built-in name
  StringRef Text() const noexcept;

private:
  const Name* m_built_in = nullptr;
  StringRef m_text;  // not set when made from a slot
};

}  // namespace qox::SDF
