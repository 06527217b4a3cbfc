/*
 * Opens font faces from the entries of a package. A request becomes an entry name, through the
 * catalogue if there is one, and OpenEntry hands it to the FreeType library with this object as
 * the provider of the data. GetDataForPath takes the same prefixed names and finds the bytes in
 * the package.
 */
#include "graphics/font/PackedFontLibrary.h"

#include "base/core/BuiltinData.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::FontSupport {

PackedFontLibrary::PackedFontLibrary(StringRef package, FT::FreeTypeLibrary& library)
    : m_package(package, &m_lock), m_library(library) {
  const StringRef metadata = m_package.GetEntry("fonts_metadata.json");
  if (!metadata.empty()) m_matcher.emplace(JSONValue::ParseJSON(metadata));
}

std::shared_ptr<FT::FreeTypeFace> PackedFontLibrary::FindFace(const FontFaceInfo& wanted, FT::FaceSize size) {
  return OpenEntry(m_matcher ? m_matcher->Match(wanted, "").url : wanted.GetDisplayName(), wanted, size);
}

std::shared_ptr<FT::FreeTypeFace> PackedFontLibrary::FindFaceByName(StringRef entry, FT::FaceSize size) {
  FontFaceInfo wanted;
  wanted.family = entry.ToStdString();
  return HasEntry(entry) ? OpenEntry(wanted.family, wanted, size) : nullptr;
}

std::shared_ptr<FT::FreeTypeFace> PackedFontLibrary::OpenEntry(const std::string& entry, const FontFaceInfo& wanted,
                                                               FT::FaceSize size) {
  if (entry.empty()) return nullptr;
  FT::FaceRequest request;
  // This throws unless a shared pointer owns the object, so no face can be opened from the
  // constructor.
  request.provider = std::static_pointer_cast<Filters::iDataProvider>(shared_from_this());
  // "a.ttc#A Bold" gives the data name "packed:a.ttc" and the font name "A Bold".
  const size_t hash = entry.find('#');  // a font in a collection
  request.data_name = GetNamePrefix().ToStdString() + entry.substr(0, hash);
  if (hash != std::string::npos) request.font_name = entry.substr(hash + 1);
  return m_library.GetFace(request, wanted, size);
}

std::unique_ptr<Filters::Filter> PackedFontLibrary::GetDataForPath(const char* name) {
  StringRef entry = name;
  // Names without the prefix belong to other providers.
  if (!entry.ConsumePrefix(GetNamePrefix())) return nullptr;
  const StringRef data = m_package.GetEntry(entry);
  return data.empty() ? nullptr : std::make_unique<Filters::ExtBufInputFilter>(data.Bytes(), data.size());
}

std::shared_ptr<BoxFontLibrary> GetBoxFontLibrary() {
  // Declared before the boxes, which refer to it, so that it is destroyed after them.
  static FT::FreeTypeLibrary library;
  static const auto boxes =
      std::make_shared<BoxFontLibrary>(StringRef(BuiltinBoxFonts().data(), BuiltinBoxFonts().size()), library);
  return boxes;
}

}  // namespace qox::FontSupport
