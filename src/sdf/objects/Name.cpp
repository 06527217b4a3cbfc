// Name of Objects.h, and the keys of dictionaries.
#include <cstring>

#include "sdf/objects/Objects.h"

namespace qox::SDF {

Key::Key(StringRef text) noexcept : m_slot(Lookup(text.data(), text.size())) {
  if (m_slot >= 0) return;
  m_text = text.DataOrEmpty();
  m_size = static_cast<uint32_t>(strnlen(m_text, text.size()));
}

// The built-in keys lie side by side, in the order of their slots.
std::optional<N> FindSlot(const Name& key) noexcept {
  const auto first = reinterpret_cast<uintptr_t>(&BuiltInKey(N{})), address = reinterpret_cast<uintptr_t>(&key);
  if (address < first || address >= first + kBuiltInSlots * sizeof(Name)) return std::nullopt;
  return static_cast<N>((address - first) / sizeof(Name));
}

Key::Key(const Name& name) noexcept {
  const std::optional<N> slot = FindSlot(name);
  *this = slot ? Key(*slot) : Key(name.Text());
}

Name::Name(Key text, bool is_key) : Obj(is_key ? Kind::BuiltInKey : Kind::Name), m_text(nullptr) {
  if (text.IsBuiltIn()) {
    m_text = BuiltInText(text.Slot());
    return;
  }
  StringRef bytes = text.Text();
  if (bytes.size() < sizeof m_short) {
    SetKind(is_key ? Kind::ShortKey : Kind::ShortName);
    std::memcpy(m_short, bytes.DataOrEmpty(), bytes.size());
    m_short[bytes.size()] = 0;
    return;
  }
  char* block = new char[bytes.size() + 1];
  std::memcpy(block, bytes.data(), bytes.size());
  block[bytes.size()] = 0;
  m_text = block;
  SetKind(is_key ? Kind::LongKey : Kind::LongName);
}

// The new text may come from the old one, so that goes last.
void Name::Assign(Key text) {
  Name fresh(text);
  std::swap(m_text, fresh.m_text);
  Kind kind = GetKind();
  SetKind(fresh.GetKind());
  fresh.SetKind(kind);
}

bool NameCompare::operator()(const Name* a, const Name* b) const noexcept {
  return std::strcmp(a->c_str(), b->c_str()) < 0;
}

}  // namespace qox::SDF
