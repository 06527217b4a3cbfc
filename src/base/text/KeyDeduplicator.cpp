/*
 * Supplies the numbered candidates that Deduplicate tries in turn. Each generator owns a copy of
 * the key and a counter, so it starts at "_1" and doesn't depend on the caller's key. None of them
 * ever returns false, so the search ends only at a free key.
 */
#include "base/text/KeyDeduplicator.h"

namespace qox {
namespace {

std::string Numbered(const std::string& key, unsigned n) { return key + "_" + std::to_string(n); }

}  // namespace

SimpleStringDeduplicator::Generator SimpleStringDeduplicator::MakeCandidateGenerator(const std::string& key) const {
  return [key, n = 0u](std::string& candidate) mutable {
    candidate = Numbered(key, ++n);
    return true;
  };
}

SimpleByteStrDeduplicator::Generator SimpleByteStrDeduplicator::MakeCandidateGenerator(const ByteKey& key) const {
  return [base = key.GetStringRef().ToStdString(), n = 0u](ByteKey& candidate) mutable {
    candidate = ByteKey(StringRef(Numbered(base, ++n)));
    return true;
  };
}

StrMapKeyDeduplicator::Generator StrMapKeyDeduplicator::MakeCandidateGenerator(const KeyAndValue& key) const {
  return [key, n = 0u](KeyAndValue& candidate) mutable {
    candidate = {Numbered(key.first, ++n), key.second};
    return true;
  };
}

}  // namespace qox
