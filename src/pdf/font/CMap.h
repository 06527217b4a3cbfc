// CMaps: they cut the bytes of shown text into character codes of one to four bytes, and map codes to CIDs (the
// Encoding of a composite font) or to Unicode text (the ToUnicode entry of any font).
//
// A CMap never changes once it is made, so fonts and threads share it. The predefined ones are parsed once.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "base/core/Exception.h"
#include "base/core/StringRef.h"

namespace qox::SDF {
class Obj;
}

namespace qox::PDF::Fnt {

class CMap {
public:
  // A predefined CMap can't be loaded.
  class CMapNotFoundExc : public Common::Exception {
  public:
    using Exception::Exception;
    const char* GetName() const noexcept override { return "CMapNotFoundExc"; }
  };

  // Of a name or a stream; null for a stream that is no CMap. Raises CMapNotFoundExc for a name that nobody knows.
  static std::shared_ptr<const CMap> Create(SDF::Obj& name_or_stream);
  static std::shared_ptr<const CMap> CreateFromName(StringRef name);
  static bool IsPredefinedName(StringRef name);  // of those that every reader has, Identity-H and -V among them
  static bool IsCollection(StringRef name);      // of characters, such as "Adobe-Korea1", whose CIDs have a known text
  // Appends the CIDs of all codes. False when there is no such CMap or the text ends inside a code.
  static bool DecodeToCIDs(StringRef bytes, StringRef cmap_name, std::vector<uint16_t>& cids);

  virtual ~CMap() = default;

  // The CID, or the first unit of the text, that the code stands for; 0 for none.
  virtual uint32_t MapToCID(uint32_t code) const = 0;
  // Reads the next code and answers how many bytes it takes: none for an empty text, else at least 1, and more than
  // there are when the text ends inside of it. A pair of UTF-16 surrogates gives the code of its character.
  virtual int32_t ReadCode(StringRef text, uint32_t& code, uint32_t& cid) const = 0;
  // Writes the text of a code, cut to the room in `units`. False when the code has none.
  virtual bool MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count) const = 0;
  virtual SDF::Obj* GetSDFObj() const { return nullptr; }  // the stream; null for a predefined CMap
  virtual StringRef GetName() const = 0;
  virtual bool IsHorizontal() const { return m_is_horizontal; }
  virtual bool IsSingleByte() const { return false; }  // every code is one byte

protected:
  explicit CMap(bool is_horizontal) : m_is_horizontal(is_horizontal) {}

  bool m_is_horizontal;
};

// Two-byte codes that are the CIDs themselves: Identity-H and Identity-V.
class CMapIdentity final : public CMap {
public:
  // Fonts that this library makes may have UTF-16 for their codes. Only there do two surrogates make one code: in
  // others they are two glyphs that happen to have such numbers.
  enum class Codes { TwoBytes, UTF16 };

  explicit CMapIdentity(bool is_horizontal, Codes codes = Codes::TwoBytes) : CMap(is_horizontal), m_codes(codes) {}

  uint32_t MapToCID(uint32_t code) const override { return code; }
  int32_t ReadCode(StringRef text, uint32_t& code, uint32_t& cid) const override;
  bool MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count) const override;
  StringRef GetName() const override { return m_is_horizontal ? "Identity-H" : "Identity-V"; }

private:
  Codes m_codes;
};

// Forgets the predefined CMaps; fonts keep those that they use.
void ReleasePredefinedCMaps() noexcept;

}  // namespace qox::PDF::Fnt
