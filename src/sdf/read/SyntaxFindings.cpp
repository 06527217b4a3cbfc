/*
 * Turns what the lexer meets into codes in the document's conformance log. The level is fixed at
 * construction and gives the part of the standard, which decides the limits that apply. Add and
 * AddFor drop everything when there is no log, and filter again for level 12, so the checks
 * needn't treat that level apart.
 */
#include "sdf/read/SyntaxFindings.h"

#include <climits>
#include <cmath>

#include "base/text/Unicode.h"
#include "sdf/doc/Document.h"
#include "sdf/read/PDFAComplianceImpl.h"
#include "sdf/read/PDFALevel.h"

namespace qox::SDF {

// INT_MAX lets every level but 0 through. The members are initialized in the order of their
// declaration, and each builds on the one before. Without a log the part comes out as 3, so the
// part alone doesn't tell whether anything is checked.
SyntaxFindings::SyntaxFindings(Document* doc) noexcept
    : m_log(PDF::PDFA::FindLog(doc, INT_MAX)), m_level(m_log ? m_log->level : 0), m_part(PDF::PDFA::GetPart(m_level)) {}

// The last level only asks whether the document is damaged.
void SyntaxFindings::Add(SyntaxFinding finding) const {
  if (m_log && (m_level < 12 || finding == SyntaxFinding::corrupt)) m_log->AddError(static_cast<int32_t>(finding));
}

void SyntaxFindings::AddFor(SyntaxFinding finding, uint32_t object_number) const {
  if (m_log && m_level < 12) m_log->AddError(static_cast<int32_t>(finding), object_number);
}

void SyntaxFindings::OnName(StringRef bytes) const {
  if (!m_log) return;
  if (m_part <= 3 && bytes.size() > 127) Add(SyntaxFinding::long_name);
  if (m_part >= 2 && !Uni::IsStrictUTF8(bytes)) Add(SyntaxFinding::name_not_utf8);
}

void SyntaxFindings::OnString(size_t size) const {
  if (!m_log) return;
  if (m_part == 1 && size > 65535) Add(SyntaxFinding::long_string);
  if ((m_part == 2 || m_part == 3) && size > 32767) Add(SyntaxFinding::long_string_of_part_2);
}

void SyntaxFindings::OnArray(size_t size) const {
  if (m_log && m_part == 1 && size > 8191) Add(SyntaxFinding::long_array);
}

void SyntaxFindings::OnDict(size_t size) const {
  if (m_log && m_part == 1 && size > 4095) Add(SyntaxFinding::large_dict);
}

double SyntaxFindings::OnNumber(StringRef text, bool converted, double value) const {
  if (!converted) OnDoubtful();
  // Part 4 has no limits here. Level 12 counts as part 0 and goes on, but Add discards the
  // findings below.
  if (!m_log || m_part > 3) return value;
  const bool is_real = text.Contains('.');
  if (m_part == 1) {
    // 1/65536 is about 0.0000153, so 2.00001 becomes 2 and 2.0001 stays. The limit below sees the
    // rounded value: 32767.00001 passes.
    if (is_real && std::fabs(value - std::nearbyint(value)) <= 1.0 / 65536) value = std::nearbyint(value);
    if (!converted || (is_real && std::fabs(value) > 32767.0)) Add(SyntaxFinding::large_real);
  } else if (!converted || (is_real && std::fabs(value) > 3.403e38)) {
    Add(SyntaxFinding::huge_real);
  } else if (is_real && value != 0 && std::fabs(value) < 1.175e-38) {
    Add(SyntaxFinding::tiny_real);
  }
  // Text without a point counts as an integer: 2147483648 is reported, 2147483648.0 is not.
  if (converted && !is_real && (value < INT32_MIN || value > INT32_MAX)) Add(SyntaxFinding::large_integer);
  return value;
}

}  // namespace qox::SDF
