/*
 * Finds font files to stand in for fonts that aren't embedded. One registry, behind one lock, maps
 * a family name and then a style key to a file and the index of a face in it. Registering opens
 * the faces of a file in turn and enters each, and looking up falls back from the exact name to
 * the family, then to the nearest style. A lookup for a font tries this registry first, and the
 * setting for its character collection after that.
 */
#include "pdf/font/FontSubstFiles.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <map>
#include <mutex>

#include "base/sys/Settings.h"
#include "graphics/font/FontFaceInfo.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "io/streams/StdFile.h"
#include "pdf/font/FontImpl.h"

namespace qox::PDF::Fnt {
namespace {

struct Style {
  bool is_bold, is_italic;

  const char* Key() const noexcept {
    return is_bold ? is_italic ? "BoldItalic" : "Bold" : is_italic ? "Italic" : "Regular";
  }
  friend bool operator==(const Style&, const Style&) = default;
};

struct FontName {
  std::string family;
  Style style;

  explicit FontName(StringRef name) {
    const auto info = FontSupport::FontFaceInfo::FromName(name);
    family = info.family;
    // A weight of 700 or more counts as bold, so a semi-bold name at 600 is filed or sought as not
    // bold.
    style = {FontSupport::WeightOfCode(info.WeightCode()) >= 700, info.IsItalic()};
  }
};

struct Registry {
  std::mutex lock;
  std::map<std::string, std::map<std::string, FontFile>> families;  // by style
};
// Never destroyed: fonts may be used while the process ends.
Registry& Registered() {
  static auto& registry = *new Registry;
  return registry;
}

}  // namespace

bool RegisterSubstFontFile(StringRef name, const std::string& path) {
  std::vector<unsigned char> bytes;
  if (!Filters::FileIntoBuffer(UString(StringRef(path)), bytes)) return false;
  const auto& engine = FT::GetFontLibrary()->GetEngine();
  const FontName wanted(name);
  // Face 0 stands for `name` when no face belongs to the family that the name asks for.
  FontFile own{path, 0};
  bool has_own = false, is_own_exact = false;
  Registry& registry = Registered();
  std::lock_guard lock(registry.lock);
  try {
    // The number of faces is known only once a face is open, so the loop starts with a count of 1
    // and corrects it.
    for (int32_t i = 0, count = 1; i < count; ++i) {
      const FT::FaceHandle face = engine->OpenFace(bytes, i);
      count = static_cast<int32_t>(face->num_faces);
      const FontName found(face->family_name ? StringRef(face->family_name) : name);
      const Style style{(face->style_flags & FT_STYLE_FLAG_BOLD) != 0, (face->style_flags & FT_STYLE_FLAG_ITALIC) != 0};
      registry.families[found.family][style.Key()] = {path, i};
      if (found.family != wanted.family || is_own_exact) continue;
      // The first face of the family is taken, then an exact style replaces it. With "Regular" at
      // 0 and "Bold" at 1, a bold name gets 0 and then 1.
      if (!has_own || style == wanted.style) own.index = i;
      has_own = true;
      is_own_exact = style == wanted.style;
    }
  } catch (const FT::FreeTypeException&) {
    return false;
  }
  // An entry that already has this key stays as it is.
  registry.families.try_emplace(name.ToStdString(), std::map<std::string, FontFile>{{wanted.style.Key(), own}});
  return true;
}

FontFile FindRegisteredSubstFont(StringRef name) {
  Registry& registry = Registered();
  std::lock_guard lock(registry.lock);
  if (registry.families.empty()) return {};
  const FontName wanted(name);
  auto family = registry.families.find(name.ToStdString());
  if (family == registry.families.end()) family = registry.families.find(wanted.family);
  if (family == registry.families.end()) return {};
  const auto& styles = family->second;
  // Bold italic tries "BoldItalic", "Italic", "Bold". After that comes the first key in the map's
  // order, so a family with only "Bold" and "Italic" answers "Bold" for a regular name.
  for (const char* key :
       {wanted.style.Key(), wanted.style.is_italic ? "Italic" : "", wanted.style.is_bold ? "Bold" : ""}) {
    if (const auto found = styles.find(key); found != styles.end()) return found->second;
  }
  return styles.begin()->second;
}

void ForgetRegisteredSubstFonts() noexcept {
  Registry& registry = Registered();
  std::lock_guard lock(registry.lock);
  registry.families.clear();
}

FontFile FindSubstFile(const FontImpl& font) {
  if (FontFile registered = FindRegisteredSubstFont(font.GetName()); !registered.path.empty()) return registered;
  if (font.GetType() != Font::e_CIDType0 && font.GetType() != Font::e_CIDType2) return {};
  const char* const kOrderings[] = {"Japan2", "Japan", "Korea", "CNS1", "GB1"};
  // One number more than there are orderings: when none fits, the index is 5 and gives 0. "Japan2"
  // must stand before "Japan", which would match it too; "Japan1" gets index 1.
  constexpr int kNumbers[] = {2, 1, 5, 4, 3, 0};
  const StringRef ordering = font.GetOrdering();
  const auto found = std::ranges::find_if(kOrderings, [&](StringRef start) { return ordering.StartsWith(start); });
  return {Lumosa::GetFontSubst(kNumbers[found - std::begin(kOrderings)])};
}

}  // namespace qox::PDF::Fnt
