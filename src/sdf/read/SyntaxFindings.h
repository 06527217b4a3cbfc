// What the conformance check of a document has to say about its syntax. Without a check, all this is a null pointer.
#pragma once

#include "base/core/StringRef.h"

namespace qox::PDF::PDFA {
class PDFAComplianceImpl;
}

namespace qox::SDF {

class Document;

// By the numbers that callers read in a report of conformance
enum class SyntaxFinding : int32_t {
  corrupt = 11,
  object_stream = 14,
  xref_stream = 15,
  bytes_before_header = 121,
  no_binary_comment = 122,  // behind the header
  wrong_header = 123,
  no_identifier = 131,
  bytes_behind_end = 133,
  identifiers_differ = 134,  // the ones of a linearized file
  empty_identifier = 135,
  xref_range_not_parted = 141,  // by one space
  xref_not_on_own_line = 142,
  odd_hex_digits = 161,
  wrong_end_of_stream_keyword = 171,
  wrong_stream_length = 173,
  object_number_not_parted = 181,
  generation_not_parted = 182,
  object_not_on_own_line = 183,
  endobj_not_on_own_line = 184,
  text_behind_obj = 185,
  text_behind_endobj = 186,
  name_not_utf8 = 187,
  long_array = 1121,
  large_dict = 1122,
  long_name = 1123,
  large_integer = 1124,
  large_real = 1127,  // in part 1
  tiny_real = 1128,
  huge_real = 1129,
  long_string = 11211,            // in part 1
  long_string_of_part_2 = 11212,  // and of part 3
};

class SyntaxFindings {
public:
  explicit SyntaxFindings(Document* doc) noexcept;

  explicit operator bool() const noexcept { return m_log; }
  int Level() const noexcept { return m_level; }
  void Add(SyntaxFinding finding) const;
  void AddFor(SyntaxFinding finding, uint32_t object_number) const;

  void OnCorrupt() const { Add(SyntaxFinding::corrupt); }
  // What other programs may read otherwise, though it breaks no rule of PDF/A. Only the last level asks for it.
  void OnDoubtful() const {
    if (m_level == 12) Add(SyntaxFinding::corrupt);
  }
  // Real numbers keep their text then: some programs read "1.0" as 0 where an integer belongs.
  bool KeepsReals() const noexcept { return m_level == 12; }
  void OnName(StringRef bytes) const;
  void OnString(size_t size) const;
  void OnArray(size_t size) const;
  void OnDict(size_t size) const;
  // Part 1 takes a real number that nearly is an integer for that integer.
  double OnNumber(StringRef text, bool converted, double value) const;

private:
  PDF::PDFA::PDFAComplianceImpl* m_log;
  int m_level;  // 1 to 12
  int m_part;
};

}  // namespace qox::SDF
