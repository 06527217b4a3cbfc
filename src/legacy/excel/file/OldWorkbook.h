// A workbook of Excel 97 to 2003: the part of its stream that holds for all sheets, read once. Whoever wants more reads
// the records themselves.
//
//   sheet      32 bits place of its part in the stream, 8 bits: 1 hidden, 2 more so; 8 bits kind, the name
//   password   16 bits kind: 1; then as OldPassword reads it. All is encrypted in blocks of 1024 bytes but the heads of
//              records, the bodies of some, and the places of sheets
#pragma once

#include "legacy/cfb/CompoundFile.h"
#include "legacy/excel/file/BiffIndex.h"
#include "legacy/excel/file/BiffText.h"
#include "legacy/excel/file/OldReferences.h"
#include "legacy/excel/file/SheetIndex.h"

namespace qox::Legacy {

// Callers know these words.
inline constexpr char kTooOldWorkbook[] =
    "Could not convert the file because it was created by an unsupported application (Excel 95 or older).";

// Excel 95 and its predecessors may write the records alone, in no compound file. `start`: 4 bytes or more
bool BeginsTooOldWorkbook(StringRef start) noexcept;

struct OldSheet {
  enum class Kind : uint8_t { cells = 0, macros = 1, chart = 2, program = 6 };

  std::string name;
  Kind kind = Kind::cells;
  uint8_t visibility = 0;  // 0: it is shown
  Bytes records;           // with its `begin`; empty: the file has none
  SheetIndex index = {};

  bool IsWritten() const noexcept { return kind == Kind::cells || kind == Kind::chart; }
};

class OldWorkbook {
public:
  // Raises an error when it can't be opened, of code 2 for a missing password.
  OldWorkbook(CompoundFile file, StringRef password);
  OldWorkbook(const OldWorkbook&) = delete;
  OldWorkbook& operator=(const OldWorkbook&) = delete;

  const CompoundFile& GetFile() const noexcept { return m_file; }
  const std::shared_ptr<const void>& GetOwner() const noexcept { return m_stream.owner; }  // of all bytes
  const BiffIndex& GetRecords() const noexcept { return m_records; }                       // besides those of sheets
  const std::vector<OldSheet>& GetSheets() const noexcept { return m_sheets; }
  const SharedTextTable& GetTexts() const noexcept { return m_texts; }
  const OldReferences& GetReferences() const noexcept { return m_references; }
  const std::map<uint16_t, std::string>& GetNumberCodes() const noexcept { return m_number_codes; }
  std::string FindNumberCode(uint16_t number) const;        // also those that every program knows; empty: there is none
  std::string GetNumberCode(uint16_t cell_format) const;    // of cells in this format
  uint32_t GetColour(uint32_t index) const noexcept;        // of the palette: 0xRRGGBB
  uint32_t GetDrawnColour(uint32_t colour) const noexcept;  // as options of shapes have it
  bool CountsFrom1904() const { return ByteFields(m_records.GetLast(BiffId::counts_from_1904)).Get<uint16_t>(0) == 1; }

private:
  void ReadGlobals();
  void ReadSheets();
  void ReadPalette();

  CompoundFile m_file;
  ByteSpan m_stream;
  BiffIndex m_records{{}};
  std::vector<OldSheet> m_sheets;
  SharedTextTable m_texts;
  OldReferences m_references;
  std::map<uint16_t, std::string> m_number_codes;  // "0.00", by their numbers
  std::vector<uint32_t> m_palette;
};

}  // namespace qox::Legacy
