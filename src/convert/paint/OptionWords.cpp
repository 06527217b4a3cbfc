/*
 * Looks up an option and gives the position of its word in the list, so the order of the list sets
 * the numbers: "PDFX" in kOverprints is 2. Capitals matter: "on" isn't found.
 */
#include "convert/paint/OptionWords.h"

#include <algorithm>

#include "base/text/UString.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

std::optional<uint32_t> FindOptionWord(const SDF::Obj* options, const char* key, std::span<const char* const> words) {
  const SDF::Obj* const value = SDF::FindLive(options, key);
  if (!value) return std::nullopt;
  const std::string word = value->IsName() ? std::string(value->GetName()) : value->GetAsPDFText().ConvertToUtf8();
  const auto found = std::ranges::find(words, word);
  if (found == words.end()) return std::nullopt;
  return static_cast<uint32_t>(found - words.begin());
}

}  // namespace qox::PDF
