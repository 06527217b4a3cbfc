/*
 * Derives cache names from a document's full path, as a readable flat key and a hash that still
 * tells letter case and punctuation apart.
 */
#include "base/sys/FileNames.h"

#include <cstdio>
#include <filesystem>

#include "base/core/Ascii.h"

namespace qox {
namespace {

namespace fs = std::filesystem;

constexpr size_t kLongestKey = 100;  // bytes; file systems take names of 255

std::string FullPath(const UString& path) {
  const fs::path given(path.ConvertToUtf8());
  std::error_code error;
  // canonical resolves links but needs an existing file; otherwise the path is only made absolute.
  const fs::path canonical = fs::canonical(given, error);
  return error ? fs::absolute(given).string() : canonical.string();
}

std::string FlatKey(const std::string& path) {
  std::string key;
  bool replaced = false;
  for (const char c : path) {
    const bool replace = std::string_view("?%*:|\"<>. \\/").find(c) != std::string_view::npos;
    // A run of replaced characters gives one underscore: "a. b" becomes "a_b".
    if (replace && replaced) continue;
    replaced = replace;
    key += replace ? '_' : ToLower(c);
  }
  return key;
}

}  // namespace

bool IsPdfFileName(StringRef path) { return path.size() >= 4 && StringRef(path.end() - 4, 4).EqualsIgnoreCase(".pdf"); }

UString MakePathKey(const UString& path) { return UString(FlatKey(FullPath(path))); }

UString MakeCacheName(const UString& path) {
  const std::string full = FullPath(path);
  uint64_t hash = 0x3FFFFFFFFFFE5;
  // Unsigned arithmetic wraps without harm, and the cast keeps bytes above 127 from counting as
  // negative.
  for (const char c : full) hash = hash * 31 + static_cast<unsigned char>(c);
  char digits[17];
  std::snprintf(digits, sizeof digits, "%016llX", static_cast<unsigned long long>(hash));
  const std::string key = FlatKey(full);
  // The longest result has 100 + 1 + 16 = 117 bytes.
  return UString(key.size() > kLongestKey ? digits : key + "_" + digits);
}

}  // namespace qox
