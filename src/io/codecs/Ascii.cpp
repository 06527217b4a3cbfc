// Binary data as printable text: base 85, hexadecimal, base 64.
#include <algorithm>
#include <cstring>

#include "io/codecs/Codecs.h"

namespace qox::Filters {
namespace {

constexpr int kGroup = 5;  // digits for 4 bytes

constexpr bool IsPdfSpace(int c) { return c == 0 || c == 9 || c == 10 || c == 12 || c == 13 || c == 32; }

// 'G' is taken for a digit, too: files exist that need it.
int HexDigit(int c) {
  if (c >= '0' && c <= '9') return c - '0';
  // Turns capitals into small letters; a negative c, the end of the data, stays negative.
  c |= 0x20;
  return c >= 'a' && c <= 'g' ? c - 'a' + 10 : -1;
}

}  // namespace

// Process writes whole groups of 4 bytes, so a smaller buffer would never take one and would look
// like the end of the data.
ASCII85Decode::ASCII85Decode(std::unique_ptr<Filter> source, size_t buffer_size)
    : ReadingFilter(std::move(source), std::max<size_t>(buffer_size, 4)) {}

// The end of the data is reported as '~', so that data without its end mark ends in the same way.
int ASCII85Decode::NextChar() {
  int c;
  do c = m_reader.Get();
  while (IsPdfSpace(c));
  return c < 0 ? '~' : c;
}

// Any character counts as a digit, wrapping around in 32 bits.
size_t ASCII85Decode::Process() {
  unsigned char* to = mp_buf_begin;
  while (!m_ended && mp_buf_end - to >= 4) {
    uint32_t value = 0;
    int digits = 0;
    int c = NextChar();
    // Stands for a whole group of zeros: value stays 0 and four bytes are written.
    if (c == 'z') {
      digits = kGroup;
    } else {
      for (; c != '~'; c = NextChar()) {
        value = value * 85 + c - '!';
        if (++digits == kGroup) break;
      }
    }
    if (digits < kGroup) {
      m_ended = true;
      if (m_reader.Peek() == '>') m_reader.Get();
      // A short last group is filled up with the highest digit, 84, as the encoder cut digits off.
      // The byte 77 is encoded as the digits 24 and 63; filled with 84 they give 77 again, with
      // zeros only 76.
      for (int i = digits; i < kGroup; ++i) value = value * 85 + ('u' - '!');
    }
    // One byte fewer than there are digits, so a lone digit yields nothing.
    for (int i = 1; i < digits; ++i, value <<= 8) *to++ = static_cast<unsigned char>(value >> 24);
  }
  return to - mp_buf_begin;
}

std::unique_ptr<Filter> ASCII85Decode::CreateInputIterator() {
  std::unique_ptr<Filter> source = Attached().CreateInputIterator();
  // The new iterator starts at the present position of the source, not at its beginning.
  if (source && source->CanSeek()) source->Seek(Attached().Tell(), e_begin);
  return std::make_unique<ASCII85Decode>(std::move(source), m_buf_size);
}

size_t ASCII85Encode::Process() {
  if (m_finished) return m_buf_size;
  for (const unsigned char* from = mp_buf_begin; from != mp_pos; ++from) {
    // The tuple outlives the call, so a group may be spread over two buffers.
    m_tuple = m_tuple << 8 | *from;
    if (++m_in_tuple < 4) continue;
    if (m_tuple == 0) {
      WriteChar('z');
    } else {
      WriteDigits(kGroup);
    }
    m_in_tuple = 0;
  }
  return m_buf_size;
}

void ASCII85Encode::WriteDigits(int count) {
  unsigned char digits[kGroup];
  // The lowest digit comes first, hence the backward loop. Five divisions bring any 32-bit value
  // to 0, which leaves m_tuple clear for the next group.
  for (int i = kGroup; i--; m_tuple /= 85) digits[i] = static_cast<unsigned char>('!' + m_tuple % 85);
  for (int i = 0; i < count; ++i) WriteChar(digits[i]);
}

void ASCII85Encode::WriteChar(unsigned char c) {
  m_writer.WriteUChar(c);
  if (m_on_line++ >= m_line_width) {
    m_writer.WriteUChar('\n');
    m_on_line = 0;
  }
}

void ASCII85Encode::Flush() {
  // Must come before m_finished is set, since Process drops its input from then on.
  EmptyBuffer();
  if (!m_finished) {
    m_finished = true;
    if (m_in_tuple) {
      // Moves the bytes to the top of the tuple: a single one is shifted by 24 bits and written as
      // two digits. A short group of zeros is written as digits too, never as 'z'.
      m_tuple <<= 8 * (4 - m_in_tuple);
      WriteDigits(m_in_tuple + 1);
    }
    // Keeps the two characters of the end mark on one line.
    if (uint64_t{m_on_line} + 2 > m_line_width) m_writer.WriteUChar('\n');
    m_writer.WriteString("~>");
  }
  m_writer.Flush();
}

int ASCIIHexDecode::NextDigit() {
  int c;
  do c = m_reader.Get();
  while ((c >= 8 && c <= 13) || c == ' ');
  return HexDigit(c);
}

size_t ASCIIHexDecode::Process() {
  unsigned char* to = mp_buf_begin;
  while (!m_ended && to != mp_buf_end) {
    const int high = NextDigit();
    const int low = high < 0 ? -1 : NextDigit();
    // Any character that is neither blank nor digit ends the data, as does its end. A missing
    // second digit counts as 0, so a last "7" gives 0x70.
    m_ended = low < 0;
    if (high >= 0) *to++ = static_cast<unsigned char>(high * 16 + std::max(low, 0));
  }
  return to - mp_buf_begin;
}

size_t Base64Encode::Process() {
  if (m_finished) return m_buf_size;
  const unsigned char* from = mp_buf_begin;
  // Completes the group left by the last call. With 1 byte kept and 6 new ones, two go here, three
  // are written below and one is kept again.
  if (m_in_group) {
    while (m_in_group < 3 && from != mp_pos) m_group[m_in_group++] = *from++;
    if (m_in_group < 3) return m_buf_size;
    m_writer.WriteBase64(m_group, 3);
  }
  m_in_group = (mp_pos - from) % 3;
  m_writer.WriteBase64(from, mp_pos - from - m_in_group);
  std::memcpy(m_group, mp_pos - m_in_group, m_in_group);
  return m_buf_size;
}

void Base64Encode::Flush() {
  EmptyBuffer();
  // Only here may a group of fewer than 3 bytes be written, since nothing can follow it.
  if (!m_finished) m_writer.WriteBase64(m_group, m_in_group);
  m_finished = true;
  m_writer.Flush();
}

}  // namespace qox::Filters
