// A CMap that is read from its program: from a stream of a document, or from a predefined one.
//
// What it doesn't map itself, it leaves to its parent, the CMap that its program or its stream names with "usecmap".
#pragma once

#include <array>
#include <string>

#include "pdf/font/CMap.h"
#include "pdf/font/CMapTable.h"

namespace qox::Filters {
class Filter;
}

namespace qox::PDF::Fnt {

// Codes of one length, of which each byte lies between those of the first and the last one.
struct CodeSpace {
  int32_t length;
  uint32_t first, last;

  int32_t MatchingBytes(uint32_t code) const noexcept;  // from the front, of a code of the same length
};

class CMapStm final : public CMap {
public:
  // `level` counts the CMaps that have this one for a parent.
  explicit CMapStm(SDF::Obj& stream, int level = 0);
  CMapStm(StringRef name, Filters::Filter& program, int level = 0);
  static std::shared_ptr<const CMap> CreateAt(SDF::Obj& name_or_stream, int level);

  uint32_t MapToCID(uint32_t code) const override;
  int32_t ReadCode(StringRef text, uint32_t& code, uint32_t& cid) const override;
  bool MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count) const override;
  SDF::Obj* GetSDFObj() const override { return m_stream; }
  StringRef GetName() const override { return m_name; }
  bool IsSingleByte() const override { return m_is_single_byte; }

  // For documents that must not depend on CMaps which are not predefined:
  // Takes over what such parents map. With `header`, the comments that their programs begin with are appended to it.
  void FlattenUseCMap(std::string* header);
  // Replaces the program in the document. It maps to CIDs, or else to text.
  void WriteStream(bool maps_to_cids, StringRef header) const;

private:
  friend class CMapStmParser;

  struct Found {
    const CMapTable* table = nullptr;
    const CMapTable::Range* range = nullptr;
    uint32_t code = 0;
  };
  Found Find(uint32_t code) const;
  int32_t ReadUnmapped(uint32_t bytes, uint32_t& code) const;
  void SetParent(SDF::Obj& name_or_stream, int level);
  void CheckCIDs() const;
  std::vector<std::string> DescribeCodeSpaces() const;
  std::string ComposeProgram(bool maps_to_cids, StringRef header) const;

  std::array<CMapTable, 4> m_tables;  // by the length of the codes
  std::vector<CodeSpace> m_code_spaces;
  SDF::Obj* m_stream = nullptr;
  std::string m_name;
  std::shared_ptr<const CMap> m_parent;
  bool m_is_single_byte = true;
};

}  // namespace qox::PDF::Fnt
