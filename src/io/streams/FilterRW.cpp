/*
 * Reads and writes through a window borrowed from a filter, from m_begin to m_end, with m_cur
 * moving through it, so that single bytes need no virtual call. The filter learns what was used
 * when ReturnWindow consumes the bytes up to m_cur; Refill does this before it borrows the next
 * window. Seek, Tell, Count and the flushes return the window first for the same reason, and so
 * must anyone who wants to use the filter directly in between. CopyToFilter joins a reader and a
 * writer for a whole transfer.
 */
#include "io/streams/FilterRW.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

#include "base/core/Exception.h"

namespace qox::Filters {
namespace {

// Zero bytes come in long runs: eight at a time from aligned addresses.
unsigned char* SkipZeros(unsigned char* p, const unsigned char* end) {
  while (p != end && *p == 0 && reinterpret_cast<uintptr_t>(p) % 8) ++p;
  // From address 5, twenty zeros take 3 single steps, two blocks of 8 and 1 last step. A block
  // that isn't all zero is left to the loop below, which finds the exact byte.
  for (uint64_t eight; end - p >= 8; p += 8) {
    std::memcpy(&eight, p, 8);
    if (eight) break;
  }
  while (p != end && *p == 0) ++p;
  return p;
}

}  // namespace

void FilterRWBase::AttachFilter(Filter& filter) noexcept {
  // The old window is dropped, not consumed, so call ReturnWindow before changing filters.
  m_filter = &filter;
  m_cur = m_begin = m_end = nullptr;
}

Filter& FilterRWBase::GetFilter() const {
  QOX_REQUIRE(m_filter, "No filter is attached");
  return *m_filter;
}

void FilterRWBase::ReturnWindow() {
  const unsigned char* begin = m_begin;
  const unsigned char* cur = m_cur;
  // Cleared before Consume, so that an error there can't lead to the same bytes being handed back
  // twice.
  m_cur = m_begin = m_end = nullptr;
  if (cur) m_filter->Consume(cur - begin);
}

size_t FilterRWBase::Refill() {
  if (!m_filter) return 0;
  ReturnWindow();
  // Size comes before Begin because some filters move to their next bytes in Size.
  const size_t size = m_filter->Size();
  m_begin = m_cur = m_filter->Begin();
  m_end = m_begin + size;
  return size;
}

void FilterRWBase::Seek(ptrdiff_t offset, Filter::ReferencePos origin) {
  // A seek from the current position must count from m_cur, and a Consume after the seek would
  // shift the new position.
  ReturnWindow();
  GetFilter().Seek(offset, origin);
}

ptrdiff_t FilterRWBase::Tell() {
  ReturnWindow();
  return GetFilter().Tell();
}

size_t FilterRWBase::Count() {
  ReturnWindow();
  return GetFilter().Count();
}

void FilterRWBase::Flush() {
  ReturnWindow();
  GetFilter().Flush();
}

void FilterRWBase::FlushAll() {
  ReturnWindow();
  GetFilter().FlushAll();
}

size_t FilterReader::Refill() {
  QOX_REQUIRE(!m_filter || m_filter->IsInputFilter(), "This filter is written, not read");
  return FilterRWBase::Refill();
}

size_t FilterReader::Read(unsigned char* buffer, size_t n) {
  size_t done = 0;
  // Fewer than n bytes come back only when Refill finds no more, which is also the case without a
  // filter.
  while (done < n && (m_cur != m_end || Refill())) {
    const size_t part = std::min<size_t>(m_end - m_cur, n - done);
    std::memcpy(buffer + done, m_cur, part);
    m_cur += part;
    done += part;
  }
  return done;
}

const unsigned char* FilterReader::PeekWindow(size_t n) {
  if (m_cur == m_end) Refill();
  // Null doesn't mean the end: with 3 bytes left in the window and n = 4, more may follow in the
  // next one.
  return static_cast<size_t>(m_end - m_cur) >= n ? m_cur : nullptr;
}

bool FilterReader::ReadFromWindow(unsigned char* buffer, size_t n) {
  const unsigned char* window = PeekWindow(n);
  if (!window) return n == 0;
  std::memcpy(buffer, window, n);
  m_cur += n;
  return true;
}

int FilterReader::SkipWhile(const bool (&skip)[256]) {
  while (m_cur != m_end || Refill()) {
    while (m_cur != m_end && skip[*m_cur]) m_cur = *m_cur ? m_cur + 1 : SkipZeros(m_cur, m_end);
    // The byte that ended the run is returned but not consumed; -1 means the end.
    if (m_cur != m_end) return *m_cur;
  }
  return -1;
}

void FilterReader::AppendUntil(const bool (&stop)[256], std::string& out) {
  do {
    auto to = m_cur;  // for the compiler, the member could be one of the bytes
    while (to != m_end && !stop[*to]) ++to;
    out.append(reinterpret_cast<const char*>(m_cur), to - m_cur);
    // Must be stored before Refill, which consumes up to m_cur. The stop byte itself stays unread.
    m_cur = to;
  } while (m_cur == m_end && Refill());
}

size_t FilterReader::TotalFilterSize() {
  Filter& filter = GetFilter();
  QOX_REQUIRE(filter.CanSeek(), "Need a seekable filter");
  ReturnWindow();
  const ptrdiff_t position = filter.Tell();
  filter.Seek(0, Filter::e_begin);
  const ptrdiff_t begin = filter.Tell();
  filter.Seek(0, Filter::e_end);
  const ptrdiff_t end = filter.Tell();
  filter.Seek(position, Filter::e_begin);
  // A difference, so that it holds also for a filter whose first position isn't 0.
  return end - begin;
}

void FilterWriter::NeedRoom() {
  QOX_REQUIRE(!m_filter || !m_filter->IsInputFilter(), "This filter is read, not written");
  // Without a filter Refill gives 0, so writing raises an error where reading just ends.
  if (!Refill()) QOX_FAIL("Output stream is corrupt");
}

size_t FilterWriter::WriteBuffer(const unsigned char* data, size_t n) {
  for (size_t done = 0; done < n;) {
    if (m_cur == m_end) NeedRoom();
    const size_t part = std::min<size_t>(m_end - m_cur, n - done);
    std::memcpy(m_cur, data + done, part);
    m_cur += part;
    done += part;
  }
  return n;
}

void FilterWriter::WriteString(const char* text) {
  if (text) WriteBuffer(reinterpret_cast<const unsigned char*>(text), std::strlen(text));
}

void FilterWriter::WriteLine(const char* text, char terminator) {
  WriteString(text);
  WriteUChar(terminator);
}

void FilterWriter::WriteInt64(int64_t v) {
  char digits[24];
  // The longest value has 20 characters with its sign. to_chars sets no terminator, so the length
  // comes from its end pointer.
  WriteString(StringRef(digits, std::to_chars(digits, std::end(digits), v).ptr - digits));
}

void FilterWriter::WriteUInt64(uint64_t v) {
  char digits[24];
  WriteString(StringRef(digits, std::to_chars(digits, std::end(digits), v).ptr - digits));
}

void FilterWriter::WriteDouble(double v) {
  char buffer[64];
  const char* text = GetNumberWriteProc()(v, buffer, sizeof buffer);
  WriteString(text ? text : "0");
}

void FilterWriter::WriteExactDouble(double v) {
  const double magnitude = std::fabs(v);
  // Whole numbers, infinities and NaN go to WriteDouble. Within these bounds the shortest fixed
  // form that reads back as the same value fits into 64 characters: 0.1 gives "0.1".
  const bool has_more_digits = v != std::floor(v) && magnitude > 1e-30 && magnitude < 1e15;
  // A number writer that was set in place of the default one is always respected.
  if (!has_more_digits || GetNumberWriteProc() != DefaultNumberWriteProc) return WriteDouble(v);
  char digits[64];
  const char* const end = std::to_chars(digits, std::end(digits), v, std::chars_format::fixed).ptr;
  WriteString(StringRef(digits, end - digits));
}

void FilterWriter::WriteHex(const unsigned char* data, size_t n) {
  static constexpr char kDigits[] = "0123456789ABCDEF";
  for (; n; --n, ++data) {
    WriteUChar(kDigits[*data >> 4]);
    WriteUChar(kDigits[*data & 15]);
  }
}

void FilterWriter::WriteBase64(const unsigned char* data, size_t n) {
  static constexpr char kDigits[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  for (; n >= 3; n -= 3, data += 3) {
    // Three bytes make 24 bits and four digits of 6 bits, highest first: "Man" becomes "TWFu".
    const uint32_t bits = data[0] << 16 | data[1] << 8 | data[2];
    for (int shift = 18; shift >= 0; shift -= 6) WriteUChar(kDigits[bits >> shift & 63]);
  }
  if (n == 0) return;
  // Missing bytes count as zero bits and their digits become padding: "M" gives "TQ==" and "Ma"
  // gives "TWE=".
  const uint32_t bits = data[0] << 16 | (n == 2 ? data[1] << 8 : 0);
  WriteUChar(kDigits[bits >> 18]);
  WriteUChar(kDigits[bits >> 12 & 63]);
  WriteUChar(n == 2 ? kDigits[bits >> 6 & 63] : '=');
  WriteUChar('=');
}

void FilterWriter::WriteUInt64LittleEndian(uint64_t v) {
  unsigned char bytes[8];
  // Shifting makes the order independent of the machine: 0x0102 is written as 02 01 and six zeros.
  for (int i = 0; i < 8; ++i) bytes[i] = static_cast<unsigned char>(v >> 8 * i);
  WriteBuffer(bytes, sizeof bytes);
}

// The source is asked first: a sink that is exactly full has taken everything.
size_t FilterWriter::WriteFilter(FilterReader& source, size_t max) {
  size_t done = 0;
  while ((max == 0 || done < max) && source.Peek() >= 0) {
    if (m_cur == m_end) NeedRoom();
    size_t room = m_end - m_cur;
    // With max 100 and 90 done, a room of 64 is cut to 10. A max of 0 means no limit.
    if (max) room = std::min(room, max - done);
    // Reads straight into the sink's window, with no buffer in between.
    const size_t part = source.Read(m_cur, room);
    m_cur += part;
    done += part;
  }
  return done;
}

size_t CopyToFilter(Filter& source, Filter& sink, size_t max) {
  FilterReader reader(source);
  FilterWriter writer(sink);
  const size_t copied = writer.WriteFilter(reader, max);
  // Puts the source right behind the last byte copied, so what max left over can be read next.
  reader.ReturnWindow();
  // Flushes the sink alone; filters attached to it are reached by FlushAll.
  writer.Flush();
  return copied;
}

}  // namespace qox::Filters
