// Turns a key that is taken into a free one: "Sect" becomes "Sect_1", "Sect_2" and so on.
#pragma once

#include <functional>
#include <string>
#include <utility>

#include "base/core/FlexVector.h"

namespace qox {

template <class Key>
class KeyDeduplicator {
public:
  using Generator = std::function<bool(Key&)>;  // writes the next candidate; false when there are no more

  explicit KeyDeduplicator(std::function<bool(const Key&)> is_taken) : m_is_taken(std::move(is_taken)) {}
  virtual ~KeyDeduplicator() = default;

  virtual Generator MakeCandidateGenerator(const Key& key) const = 0;

  // The key itself when it is free; an empty one when the candidates run out.
  Key Deduplicate(const Key& key) const {
    Key candidate = key;
    if (!m_is_taken(candidate)) return candidate;
    const Generator next = MakeCandidateGenerator(key);
    while (next(candidate))
      if (!m_is_taken(candidate)) return candidate;
    return Key{};
  }

private:
  std::function<bool(const Key&)> m_is_taken;
};

class SimpleStringDeduplicator final : public KeyDeduplicator<std::string> {
public:
  using KeyDeduplicator::KeyDeduplicator;
  Generator MakeCandidateGenerator(const std::string& key) const override;
};

using ByteKey = FlexVector<unsigned char, 128>;
class SimpleByteStrDeduplicator final : public KeyDeduplicator<ByteKey> {
public:
  using KeyDeduplicator::KeyDeduplicator;
  Generator MakeCandidateGenerator(const ByteKey& key) const override;
};

// Only the first text changes, the second goes with it.
using KeyAndValue = std::pair<std::string, std::string>;
class StrMapKeyDeduplicator final : public KeyDeduplicator<KeyAndValue> {
public:
  using KeyDeduplicator::KeyDeduplicator;
  Generator MakeCandidateGenerator(const KeyAndValue& key) const override;
};

}  // namespace qox
