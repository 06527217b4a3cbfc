// What the conformance check of a document has to say about its syntax. Without a check, all this is a null pointer.
#pragma once

#include "base/core/StringRef.h"

namespace qox::PDF::PDFA {
class PDFAComplianceImpl;
}

namespace qox::SDF {

class Document;

class SyntaxFindings {
public:
  explicit SyntaxFindings(Document* doc) noexcept;

  explicit operator bool() const noexcept { return m_log; }
  int Level() const noexcept { return m_level; }
  void Add(int code) const;
  void AddFor(int code, uint32_t object_number) const;

  void OnCorrupt() const { Add(11); }
  // What other programs may read otherwise, though it breaks no rule of PDF/A. Only the last level asks for it.
  void OnDoubtful() const {
    if (m_level == 12) Add(11);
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
