// Fonts from a package (see ChunkedFileContainer.h). Its file "fonts_metadata.json", a font catalogue, tells which font
// serves a request; without it, fonts lie there under the names of their faces, such as "Arial Bold".
#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "graphics/font/FontMatcher.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "io/codecs/ChunkedFileContainer.h"

namespace qox::FontSupport {

class PackedFontLibrary : public iFontProvider,
                          public Filters::iDataProvider,
                          public std::enable_shared_from_this<PackedFontLibrary> {
public:
  // The bytes of the package, and the library that opens the faces, must outlive this one. A shared pointer must own
  // it.
  PackedFontLibrary(StringRef package, FT::FreeTypeLibrary& library);

  std::shared_ptr<FT::FreeTypeFace> FindFace(const FontFaceInfo& wanted, FT::FaceSize size) override;
  std::shared_ptr<FT::FreeTypeFace> FindFaceByName(StringRef entry, FT::FaceSize size) override;
  StringRef GetName() const override { return "PackedFontLibrary"; }
  bool HasEntry(StringRef name) { return !m_package.GetEntry(name).empty(); }
  std::unique_ptr<Filters::Filter> GetDataForPath(const char* name) override;

protected:
  virtual StringRef GetNamePrefix() const { return "packed:"; }  // of the names that data has in the library

private:
  std::shared_ptr<FT::FreeTypeFace> OpenEntry(const std::string& entry, const FontFaceInfo& wanted, FT::FaceSize size);

  std::mutex m_lock;
  Filters::ChunkedFileContainer m_package;
  FT::FreeTypeLibrary& m_library;
  std::optional<FontMatcher> m_matcher;
};

// Fonts that draw a box for whatever character: better than nothing.
class BoxFontLibrary final : public PackedFontLibrary {
public:
  using PackedFontLibrary::PackedFontLibrary;
  StringRef GetName() const override { return "BoxFontLibrary"; }

protected:
  StringRef GetNamePrefix() const override { return "box:"; }
};

// The built-in boxes, with faces of their own.
std::shared_ptr<BoxFontLibrary> GetBoxFontLibrary();

}  // namespace qox::FontSupport
