/*
 * Cuts UTF-8 text into clusters and tells of one its composed form and its script. TakeCluster
 * moves its argument forward, so calling it until the text is empty walks through the whole text.
 */
#include "layout/paginate/fonts/Clusters.h"

#include <unicode/uchar.h>
#include <unicode/unorm2.h>
#include <unicode/uscript.h>

#include "base/text/Unicode.h"

namespace qox::Layout {
namespace {

constexpr uint32_t kJoiner = 0x200D, kNonJoiner = 0x200C;

bool ContinuesCluster(uint32_t code_point) {
  if (code_point < 0x300) return false;
  if (code_point == kJoiner || code_point == kNonJoiner) return true;
  // Skin tones of emoji are symbols by category, not marks, so they need a question of their own.
  return (U_GET_GC_MASK(static_cast<UChar32>(code_point)) & U_GC_M_MASK) ||
         u_hasBinaryProperty(static_cast<UChar32>(code_point), UCHAR_EMOJI_MODIFIER);
}

}  // namespace

StringRef TakeCluster(StringRef& text) {
  StringRef rest = text;
  uint32_t last = rest.PopFrontCodePoint();
  // ASCII never continues a cluster, not even behind a joiner, so plain text is done after one
  // byte.
  while (!rest.empty() && rest.Bytes()[0] >= 0x80) {
    StringRef next = rest;
    const uint32_t code_point = next.PopFrontCodePoint();
    // A joiner also binds the character behind it, whatever that is; a non-joiner just belongs to
    // the one before.
    if (last != kJoiner && !ContinuesCluster(code_point)) break;
    last = code_point;
    rest = next;
  }
  return text.TakeFront(text.size() - rest.size());
}

std::string Compose(StringRef cluster) {
  const std::u16string text = Uni::ToUTF16Native(cluster);
  std::u16string composed(text.size() + 4, 0);  // composing lengthens no text but a few letters of old standards
  UErrorCode error = U_ZERO_ERROR;
  const int32_t length = unorm2_normalize(unorm2_getNFCInstance(&error), text.data(), text.size(), composed.data(),
                                          composed.size(), &error);
  // A result too long for the buffer counts as a failure, too, and leaves the cluster as it was.
  if (U_FAILURE(error)) return cluster.ToStdString();
  return Uni::FromUTF16Native({composed.data(), static_cast<uint32_t>(length)});
}

int GetScript(StringRef cluster) {
  UErrorCode error = U_ZERO_ERROR;
  const UScriptCode script = uscript_getScript(static_cast<UChar32>(cluster.PopFrontCodePoint()), &error);
  // Accents and others that take the script of their neighbours count as common when they come
  // first.
  return U_FAILURE(error) || script == USCRIPT_INHERITED ? kCommonScript : script;
}

}  // namespace qox::Layout
