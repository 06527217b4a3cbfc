/*
 * Builds a CMap from its program and answers lookups in it. The constructors let CMapStmParser
 * fill four tables, one for each length of codes, and then apply what the stream's dictionary or
 * the name adds. Lookups go through these tables first and turn to the parent for what they don't
 * have. Codes beyond the first plane are handed out as code points, though the tables may hold
 * them as surrogate pairs, so both forms are converted here.
 */
#include "pdf/font/CMapStm.h"

#include <algorithm>

#include "pdf/font/CMapStmParser.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/read/PDFAComplianceImpl.h"

namespace qox::PDF::Fnt {
namespace {

constexpr int kTooHighCID = 11215;
constexpr uint32_t kHighestCID = 65535;
constexpr int kMaxLevels = 8;  // of parents: a CMap may lead back to itself

bool IsBeyondFirstPlane(uint32_t code) { return code >= 0x10000 && code <= 0x10FFFF; }

// CMaps over UTF-16 have the characters beyond the first plane as pairs of surrogates.
uint32_t PackedSurrogates(uint32_t code) {
  // U+1F600 becomes 0xF600 here; its upper ten bits give 0xD83D and its lower ten 0xDE00, packed
  // as 0xD83DDE00.
  code -= 0x10000;
  return (0xD800 | code >> 10) << 16 | 0xDC00 | (code & 0x3FF);
}

// The reverse of PackedSurrogates. Comparing the top six bits of each half tells a high surrogate
// followed by a low one; any other code is returned unchanged.
uint32_t JoinSurrogates(uint32_t code) {
  const uint32_t high = code >> 16, low = code & 0xFFFF;
  if (high >> 10 != 0xD800 >> 10 || low >> 10 != 0xDC00 >> 10) return code;
  return 0x10000 + ((high & 0x3FF) << 10 | (low & 0x3FF));
}

SDF::Document* ImplOf(const SDF::Obj& stream) {
  SDF::Document* doc = stream.GetDoc();
  return doc;
}

}  // namespace

// Compares byte by byte, not as numbers: 0x8530 lies between 0x8140 and 0x9FFC, but its second
// byte 0x30 is below 0x40, so just one byte matches.
int32_t CodeSpace::MatchingBytes(uint32_t code) const noexcept {
  for (int32_t i = 0; i < length; ++i) {
    const int shift = 8 * (length - 1 - i);
    const uint32_t byte = code >> shift & 0xFF;
    if (byte < (first >> shift & 0xFF) || byte > (last >> shift & 0xFF)) return i;
  }
  return length;
}

// The order matters: the dictionary's UseCMap and WMode are applied after the program and so have
// the last word. CheckCIDs needs the finished tables.
CMapStm::CMapStm(SDF::Obj& stream, int level) : CMap(true), m_stream(&stream) {
  const auto program = stream.GetDecodedStream();
  CMapStmParser(ImplOf(stream), *program).ParseCMap(*this, level);
  if (SDF::Obj* parent = stream.FindObj(SDF::N::UseCMap)) SetParent(*parent, level);
  if (const SDF::Obj* mode = SDF::FindNumber(&stream, "WMode"))
    m_is_horizontal = static_cast<int>(mode->GetNumber()) != 1;
  CheckCIDs();
}

// There is no stream here, so m_stream stays null. As the name is already set, a CMapName in the
// program doesn't replace it.
CMapStm::CMapStm(StringRef name, Filters::Filter& program, int level) : CMap(true), m_name(name.View()) {
  CMapStmParser(nullptr, program).ParseCMap(*this, level);
  if (name.EndsWith("-V")) m_is_horizontal = false;
}

// Counted from level 0, a chain gets at most eight parents; the last CMap then stays without one.
// A parent with longer codes makes this CMap multi-byte as well.
void CMapStm::SetParent(SDF::Obj& name_or_stream, int level) {
  if (level >= kMaxLevels) return;
  try {
    m_parent = CreateAt(name_or_stream, level + 1);
  } catch (const CMapNotFoundExc&) {  // what the CMap maps itself is still good
    m_parent = nullptr;
  }
  if (m_parent && !m_parent->IsSingleByte()) m_is_single_byte = false;
}

void CMapStm::CheckCIDs() const {
  PDFA::PDFAComplianceImpl* log = PDFA::FindLog(ImplOf(*m_stream), 8);
  if (!log) return;
  for (const CMapTable& table : m_tables) {
    for (const CMapTable::Range& range : table.Ranges()) {
      // Values rise with the codes, so the last one is tested: ten codes from CID 65530 on end at
      // 65539. One such range is enough for the error.
      if (!range.text_size && range.ValueOf(range.last) > kHighestCID) return log->AddError(kTooHighCID);
    }
  }
}

// The length of the code isn't known, so the tables are searched from the shortest codes to the
// longest. The result keeps the form of the code that matched, since values are counted from the
// start of the range in that form.
CMapStm::Found CMapStm::Find(uint32_t code) const {
  auto find = [this](uint32_t wanted) -> Found {
    for (const CMapTable& table : m_tables) {
      if (const CMapTable::Range* range = table.Find(wanted)) return {&table, range, wanted};
    }
    return {};
  };
  const Found found = IsBeyondFirstPlane(code) ? find(PackedSurrogates(code)) : Found();
  return found.range ? found : find(code);
}

uint32_t CMapStm::MapToCID(uint32_t code) const {
  if (const Found found = Find(code); found.range) return found.table->FirstValue(*found.range, found.code);
  return m_parent ? m_parent->MapToCID(code) : 0;
}

// Tries the first one, two, three and four bytes, and the shortest mapped code wins. Missing bytes
// count as zero, so that after the loop `bytes` holds four, as ReadUnmapped expects. Without a
// parent at least 1 is returned for text that isn't empty, so that a caller gets past an unknown
// byte.
int32_t CMapStm::ReadCode(StringRef text, uint32_t& code, uint32_t& cid) const {
  code = cid = 0;
  if (text.empty()) return 0;
  uint32_t bytes = 0;
  for (uint32_t i = 0; i < 4; ++i) {
    bytes = bytes << 8 | (i < text.size() ? text.Bytes()[i] : 0);
    const CMapTable::Range* range = m_tables[i].Find(bytes);
    if (!range) continue;
    code = i == 3 ? JoinSurrogates(bytes) : bytes;
    cid = m_tables[i].FirstValue(*range, bytes);
    return static_cast<int32_t>(i + 1);
  }
  const int32_t length = ReadUnmapped(bytes, code);
  if (!m_parent) return std::max(length, 1);
  uint32_t parents_code;
  const int32_t parents_length = m_parent->ReadCode(text, parents_code, cid);
  // If the parent has no CID either, this CMap's own code space decides on the length, and `code`
  // is already set by ReadUnmapped.
  if (length && !cid) return length;
  code = parents_code;
  return parents_length;
}

// A code that nothing maps is as long as those of the code space that has it, or else the most of its first bytes.
int32_t CMapStm::ReadUnmapped(uint32_t bytes, uint32_t& code) const {
  int32_t best = 0, length = 0;
  for (const CodeSpace& space : m_code_spaces) {
    const uint32_t candidate = bytes >> 8 * (4 - space.length);
    const int32_t matching = space.MatchingBytes(candidate);
    // Full matches score 96 to 99 and partial ones at most 26. Shorter spaces win among full
    // matches; more matching bytes win among partial ones. Of equal scores the first stays, and a
    // space without a matching first byte is never chosen.
    const int32_t quality = matching == space.length ? 100 - matching : matching ? 10 * matching - space.length : 0;
    if (quality <= best) continue;
    best = quality;
    length = space.length;
    code = length == 4 ? JoinSurrogates(candidate) : candidate;
  }
  return length;
}

// False means that no CMap in the chain maps the code, for which U+FFFD is given, or that there is
// no room at all. A text longer than `units` is cut off.
bool CMapStm::MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count) const {
  count = 0;
  if (units.empty()) return false;
  const Found found = Find(code);
  if (!found.range) {
    if (m_parent) return m_parent->MapToUnicode(code, units, count);
    units[0] = 0xFFFD;
    count = 1;
    return false;
  }
  for (const char16_t unit : found.table->TextBefore(*found.range).substr(0, units.size())) units[count++] = unit;
  if (static_cast<size_t>(count) < units.size()) {
    units[count++] = static_cast<char16_t>(found.range->ValueOf(found.code));
  }
  return true;
}

}  // namespace qox::PDF::Fnt
