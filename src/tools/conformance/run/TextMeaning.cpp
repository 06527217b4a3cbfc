/*
 * Language tags and replacement texts are tested here, and in a conversion an entry that fails is
 * erased from its dictionary, not corrected.
 */
#include "tools/conformance/run/TextMeaning.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;

// In part 1, only letters
bool IsLanguage(StringRef tag, bool allows_digits) {
  // In "en-US" the first part is "en", then each hyphen must be followed by 1 to 8 characters.
  // "en-" fails for its empty part, and "es-419" passes only where digits are allowed.
  constexpr uint32_t kLongestPart = 8;
  const auto is_letter = [](unsigned char c) { return IsLetter(c); };
  const auto is_word = [&](unsigned char c) { return IsLetter(c) || (allows_digits && IsDigit(c)); };
  if (const uint32_t size = tag.TakeWhile(is_letter).size(); size == 0 || size > kLongestPart) return false;
  while (tag.ConsumePrefix("-"))
    if (const uint32_t size = tag.TakeWhile(is_word).size(); size == 0 || size > kLongestPart) return false;
  return tag.empty();
}

}  // namespace

void CheckLanguage(ConformanceRun& run, SDF::Obj& owner) {
  const SDF::Obj* const language = SDF::FindLive(&owner, N::Lang);
  if (!language) return;
  // An entry of another type becomes "?", which is no letter and so fails the test below. An empty
  // text is accepted.
  const std::string tag = language->IsString() || language->IsName() ? language->GetUTF8String() : "?";
  if (tag.empty() || IsLanguage(tag, !run.IsPart1())) return;
  if (run.Report(run.IsPDFA() ? Finding::bad_language : Finding::bad_language_ua, &owner)) owner.Erase(N::Lang);
}

bool CheckMarkTexts(ConformanceRun& run, SDF::Obj& properties) {
  // Either check may erase an entry, so comparing the sizes is enough to notice it.
  const size_t size = properties.Size();
  if (run.NeedsStructure()) CheckLanguage(run, properties);
  const UString replacement = SDF::FindText(&properties, N::ActualText);
  if (run.IsPart4() && std::ranges::any_of(replacement.View().View(), IsPrivate) &&
      run.Report(Finding::private_actual_text))
    properties.Erase(N::ActualText);
  return properties.Size() != size;
}

}  // namespace qox::PDF::PDFA
