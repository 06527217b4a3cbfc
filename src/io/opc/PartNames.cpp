/*
 * Orders and builds part names. CompareNaturally walks two names side by side, taking runs of
 * digits as numbers and other characters one by one, and the maps of parts and relationship ids
 * rest on its order. The other functions derive names from names by splitting off the folder or
 * the extension.
 */
#include "io/opc/PartNames.h"

#include <algorithm>

#include "base/sys/Path.h"

namespace qox::opc {

namespace {

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

StringRef TakeDigits(StringRef& text) { return text.TakeWhile(IsDigit); }

int CompareNumbers(StringRef a, StringRef b) {
  // Without leading zeros the longer run is the greater number, so numbers of any length compare
  // without overflow.
  const StringRef digits_a = a.TrimStart("0"), digits_b = b.TrimStart("0");
  if (digits_a.size() != digits_b.size()) return digits_a.size() < digits_b.size() ? -1 : 1;
  if (int order = digits_a.View().compare(digits_b.View())) return order;
  // "image02" and "image2" have equal values but must stay two names, so the order can't be 0
  // here.
  if (a.size() != b.size()) return a.size() > b.size() ? -1 : 1;  // more zeros first
  return 0;
}

signed char Fold(char c, bool ignore_case) {
  return static_cast<signed char>(ignore_case && c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c);
}

}  // namespace

int CompareNaturally(StringRef a, StringRef b, bool ignore_case) {
  while (!a.empty() && !b.empty()) {
    if (IsDigit(a[0]) && IsDigit(b[0])) {
      if (int order = CompareNumbers(TakeDigits(a), TakeDigits(b))) return order;
      continue;
    }
    const int order = Fold(a[0], ignore_case) - Fold(b[0], ignore_case);
    if (order) return order;
    a.TakeFront(1);
    b.TakeFront(1);
  }
  // When one name is the beginning of the other, the shorter comes first.
  return b.empty() ? !a.empty() : -1;
}

bool IsValidPartName(StringRef name) {
  return !name.Contains('[') && !name.Contains(']') && name.Back() != '.' && !name.EndsWith(".rels");
}

std::string GetRelationshipsPartName(StringRef source) {
  if (source.empty()) return "/_rels/.rels";
  const auto [folder, name] = SplitLastPathComponent(source);
  return folder.ToStdString() + "_rels/" + name.ToStdString() + ".rels";
}

std::string ResolveTarget(StringRef source, StringRef target) {
  if (target.StartsWith("/")) return NormalizePath(target).GetStringRef().ToStdString();
  while (target.ConsumePrefix("./")) {  // NormalizePath keeps one behind the first slash
  }
  // From "/word/document.xml" the target "media/image7.png" becomes "/word/media/image7.png".
  const StringRef folder = source.empty() ? StringRef("/") : SplitLastPathComponent(source).first;
  return NormalizePath(JoinPath(folder, target)).GetStringRef().ToStdString();
}

std::pair<StringRef, StringRef> SplitNumberedName(StringRef name) {
  const auto [stem, extension] = SplitFileExtension(name);
  return {stem.TrimEnd("0123456789"), extension};
}

}  // namespace qox::opc
