// What formulas of old Excel files refer to by numbers: names, sheets, and other files.
//
//   name           16 bits flags: 0 hidden, 1 function, 5 built-in; 8 bits unused, 8 bits length, 16 bits size of its
//                  formula, 16 bits unused, 16 bits number of its sheet (0: all), 32 bits unused, the text, the formula
//   other file     16 bits number of sheets; 0x0401: this file, 0x3A01: functions that programs add; else its address
//                  and the names of its sheets
//   other name     16 bits flags, 32 bits unused, the text behind its length in 8 bits
//   other sheets   16 bits number, then for each 16 bits number of the file, first and last sheet; -1: deleted, -2:
//                  none
#pragma once

#include <string>
#include <vector>

#include "legacy/excel/file/BiffIndex.h"

namespace qox::Legacy {

struct OldFormula {
  Bytes tokens, constants;  // the latter belong to some of the tokens
};

struct OldName {
  std::string name;    // "_xlnm.Print_Area"
  uint16_t sheet = 0;  // from 1 on; 0: all
  bool is_hidden = false, is_built_in = false;
  OldFormula formula;
};

struct OtherFile {
  enum class Kind : uint8_t { own, functions, other } kind = Kind::own;
  uint32_t number = 0;  // among those of the kind `other`, from 1 on
  std::string address;  // as it is stored
  std::vector<std::string> sheets, names;
};

struct SheetSpan {
  uint16_t file = 0;
  int16_t first = 0, last = 0;
};

class OldReferences {
public:
  OldReferences() = default;
  explicit OldReferences(const BiffIndex& records);

  const std::vector<OldName>& GetNames() const noexcept { return m_names; }
  const std::vector<OtherFile>& GetFiles() const noexcept { return m_files; }
  const SheetSpan* FindSpan(uint16_t number) const noexcept {
    return number < m_spans.size() ? &m_spans[number] : nullptr;
  }
  const OtherFile* FindFile(const SheetSpan* span) const noexcept {
    return span && span->file < m_files.size() ? &m_files[span->file] : nullptr;
  }

private:
  std::vector<OldName> m_names;
  std::vector<OtherFile> m_files;
  std::vector<SheetSpan> m_spans;
};

}  // namespace qox::Legacy
