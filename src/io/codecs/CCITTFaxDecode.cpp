// CCITTFaxDecode of Codecs.h: rows of black and white runs, of groups 3 and 4.
#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "io/codecs/FaxCodes.h"

namespace qox::Filters {
namespace {

struct RunEntry {
  int16_t run;
  uint8_t length;  // 0: no code begins like this
};
using RunTable = std::array<RunEntry, 1 << kLongestFaxCode>;

// The code that any next 13 bits begin with.
constexpr RunTable MakeRunTable(bool black) {
  RunTable table{};
  for (int i = 0; i < kNumFaxCodes; ++i) {
    const FaxCode code = kFaxCodes[black][i];
    const int rest = kLongestFaxCode - code.length;
    for (int tail = 0; tail < 1 << rest; ++tail)
      table[code.bits << rest | tail] = {static_cast<int16_t>(FaxRun(i)), code.length};
  }
  return table;
}
constexpr RunTable kRunTables[2] = {MakeRunTable(false), MakeRunTable(true)};

size_t RowSize(int columns) {
  constexpr int kMaxColumns = 1 << 29;
  QOX_REQUIRE(columns <= kMaxColumns, "Bad stream");
  return (std::max(columns, 0) + 7) / 8;
}

void InvertBits(unsigned char* row, uint32_t from, uint32_t to) {
  const auto first = static_cast<unsigned char>(0xFF >> (from & 7));
  const auto last = static_cast<unsigned char>(~(0xFF >> (to & 7)));
  unsigned char* const begin = row + from / 8;
  unsigned char* const end = row + to / 8;
  if (begin == end) {
    *begin ^= first & last;
    return;
  }
  *begin ^= first;
  if (begin + 1 != end) std::memset(begin + 1, ~begin[1], end - begin - 1);
  if (last) *end ^= last;
}

}  // namespace

class CCITTFaxDecode::RowDecoder {
public:
  RowDecoder(FilterReader& reader, int k, bool aligned, uint32_t columns, bool end_of_block, int damage_allowed)
      : m_reader(reader),
        m_k(k),
        m_is_aligned(aligned),
        m_columns(columns),
        m_has_end_of_block(end_of_block),
        m_damage_allowed(damage_allowed),
        m_is_2d(k < 0),
        m_reference(k > 0 ? 0 : 4, columns) {}

  bool BeginRow();  // false when no row follows
  void DecodeRow();
  void DrawRow(unsigned char* row) const;  // onto white
  bool LacksReference() const { return m_is_2d && m_reference.empty(); }
  bool IsTooDamaged() const { return m_is_too_damaged; }

private:
  uint32_t Peek(int n);  // zeros behind the end of the data
  void Skip(int n);
  bool AtDataEnd() { return m_num_bits == 0 && m_reader.Peek() < 0; }
  bool AtEndOfLine() { return Peek(11) == 0; }
  bool SkipEndOfLine();
  void ReadTag();

  void Decode1D();
  void Decode2D();
  bool ReadRun();
  void EndRunAt(int64_t position);
  void CompleteRow();
  void CountDamage() { m_is_too_damaged |= m_damage++ >= m_damage_allowed; }
  void CountDamageAndResynchronize();

  FilterReader& m_reader;
  const int m_k;
  const bool m_is_aligned;
  const uint32_t m_columns;
  const bool m_has_end_of_block;
  const int m_damage_allowed;

  uint64_t m_bits = 0;
  int m_num_bits = 0;  // the lowest ones of m_bits are still to read
  bool m_is_2d;
  int m_damage = 0;
  bool m_is_too_damaged = false;

  // The pixels where the colour changes, rising; rows start white. The reference row ends with some m_columns; the
  // first one is white, but mixed data has none.
  std::vector<uint32_t> m_changes;
  std::vector<uint32_t> m_reference;
  int64_t m_position = 0;
};

uint32_t CCITTFaxDecode::RowDecoder::Peek(int n) {
  while (m_num_bits < n) {
    const int byte = m_reader.Get();
    if (byte < 0) return m_bits << (n - m_num_bits) & ((1u << n) - 1);
    m_bits = m_bits << 8 | static_cast<unsigned>(byte);
    m_num_bits += 8;
  }
  return m_bits >> (m_num_bits - n) & ((1u << n) - 1);
}

void CCITTFaxDecode::RowDecoder::Skip(int n) { m_num_bits = std::max(m_num_bits - n, 0); }

// With the fill bits before it. False when no data follows.
bool CCITTFaxDecode::RowDecoder::SkipEndOfLine() {
  while (!AtDataEnd()) {
    const auto next = static_cast<uint8_t>(Peek(8));
    Skip(std::countl_zero(next) + (next != 0));
    if (next) return !AtDataEnd();
  }
  return false;
}

void CCITTFaxDecode::RowDecoder::ReadTag() {
  if (m_k <= 0) return;
  m_is_2d = Peek(1) == 0;
  Skip(1);
}

bool CCITTFaxDecode::RowDecoder::BeginRow() {
  if (AtDataEnd()) return false;
  const bool had_end_of_line = AtEndOfLine();
  if (had_end_of_line && !SkipEndOfLine()) return false;
  ReadTag();
  // Two ends of line are the end of the block.
  return !(had_end_of_line && m_has_end_of_block && AtEndOfLine());
}

void CCITTFaxDecode::RowDecoder::DecodeRow() {
  m_changes.clear();
  m_position = 0;
  if (m_is_2d) {
    Decode2D();
  } else {
    Decode1D();
  }
  CompleteRow();
  m_reference = m_changes;
  m_reference.insert(m_reference.end(), 4, m_columns);
  if (m_is_aligned) Skip(m_num_bits & 7);
}

void CCITTFaxDecode::RowDecoder::Decode1D() {
  while (m_position < m_columns) {
    if (ReadRun()) continue;
    if (AtEndOfLine()) {
      CountDamage();
    } else {
      CountDamageAndResynchronize();
    }
    return;
  }
}

// b is the index of b1 of the standards: the reference row's next change to the colour opposite to the current one.
void CCITTFaxDecode::RowDecoder::Decode2D() {
  size_t b = 0;
  while (m_position < m_columns) {
    const uint32_t code = Peek(7);
    const int zeros = std::countl_zero(code) - 25;
    if (zeros >= 6) {  // an end of line or an extension
      EndRunAt(m_columns);
      CountDamageAndResynchronize();
      return;
    }
    if (zeros == 3) {  // pass
      Skip(4);
      m_position = m_reference[b + 1];
    } else if (zeros == 2) {  // horizontal
      Skip(3);
      if (!ReadRun() || !ReadRun()) {
        CountDamageAndResynchronize();
        return;
      }
    } else {  // vertical: 1, 01x, 00001x, 000001x, where x tells the side
      static constexpr int kDistance[] = {0, 1, 0, 0, 2, 3};
      const int distance = kDistance[zeros];
      const bool right = distance && code >> (5 - zeros) & 1;
      Skip(zeros + 1 + (distance != 0));
      const int64_t change = int64_t{m_reference[b]} + (right ? distance : -distance);
      QOX_REQUIRE_AS("int(b1 - a0 - tab_entry->Param)>=0", change >= m_position, "Bad stream");
      EndRunAt(change);
    }
    if ((b ^ m_changes.size()) & 1) b = b ? b - 1 : 1;
    while (m_reference[b] <= m_position && m_reference[b] < m_columns) b += 2;
  }
}

// Of the current colour. False, with the code left in place, when there is none.
bool CCITTFaxDecode::RowDecoder::ReadRun() {
  const RunTable& table = kRunTables[m_changes.size() & 1];
  int64_t length = 0;
  for (;;) {
    const RunEntry entry = table[Peek(kLongestFaxCode)];
    if (entry.length == 0) return false;
    Skip(entry.length);
    length += entry.run;
    if (entry.run < 64) break;
  }
  EndRunAt(m_position + length);
  return true;
}

// An empty run takes the change before it back, so that there are never more changes than pixels.
void CCITTFaxDecode::RowDecoder::EndRunAt(int64_t position) {
  m_position = position;
  const auto change = static_cast<uint32_t>(std::min<int64_t>(position, int64_t{m_columns} + 1));
  if (!m_changes.empty() && m_changes.back() == change) {
    m_changes.pop_back();
  } else {
    m_changes.push_back(change);
  }
}

// Runs that leave the row go, and what is missing is white.
void CCITTFaxDecode::RowDecoder::CompleteRow() {
  if (m_position == m_columns) return;
  CountDamage();
  while (!m_changes.empty() && m_changes.back() > m_columns) m_changes.pop_back();
  if (m_position > m_columns) m_position = m_changes.empty() ? 0 : m_changes.back();
  if (m_changes.size() & 1) EndRunAt(m_position);
}

// Rows can only be found again by their end of line.
void CCITTFaxDecode::RowDecoder::CountDamageAndResynchronize() {
  CountDamage();
  if (m_k < 0) return;
  while (!AtDataEnd() && !AtEndOfLine()) Skip(1);
}

void CCITTFaxDecode::RowDecoder::DrawRow(unsigned char* row) const {
  for (size_t i = 0; i < m_changes.size(); i += 2) {
    const uint32_t end = i + 1 < m_changes.size() ? m_changes[i + 1] : m_columns;
    if (m_changes[i] < end) InvertBits(row, m_changes[i], end);
  }
}

CCITTFaxDecode::CCITTFaxDecode(std::unique_ptr<Filter> source, int k, bool end_of_line, bool encoded_byte_align,
                               int columns, int rows, bool end_of_block, bool black_is_1, int damaged_rows_before_error)
    : ReadingFilter(std::move(source), RowSize(columns)),
      m_decoder(std::make_unique<RowDecoder>(m_reader, k, encoded_byte_align && !end_of_line, std::max(columns, 0),
                                             end_of_block || rows == 0,
                                             end_of_line && k >= 0 ? damaged_rows_before_error : 0)),
      m_white(black_is_1 ? 0 : 0xFF),
      m_rows_left(rows > 0 ? rows : -1) {
  std::memset(mp_buf_begin, m_white, m_buf_size);
}

CCITTFaxDecode::~CCITTFaxDecode() = default;

bool CCITTFaxDecode::DecodeRow() {
  if (m_ended) return false;
  m_ended = true;  // also when this throws
  if (!m_decoder->BeginRow()) return false;
  if (m_decoder->LacksReference()) {
    m_rows_left = 0;
    return false;
  }
  m_decoder->DecodeRow();
  std::memset(mp_buf_begin, m_white, m_buf_size);
  m_decoder->DrawRow(mp_buf_begin);
  m_ended = m_decoder->IsTooDamaged();
  return true;
}

size_t CCITTFaxDecode::Process() {
  if (m_rows_left == 0) return 0;
  // When the data ends before the rows do, the last row stays in the buffer and comes again.
  if (!DecodeRow() && m_rows_left <= 0) return 0;
  if (m_rows_left > 0) --m_rows_left;
  return m_buf_size;
}

}  // namespace qox::Filters
