// Reading and writing through a filter: a virtual call per window, never per byte.
#pragma once

#include <cstdint>

#include "base/core/StringRef.h"
#include "io/streams/Filter.h"
#include "io/streams/NumberText.h"

namespace qox::Filters {

// Neither destruction nor attaching hands the window back: written bytes are lost, read ones come again.
class FilterRWBase {
public:
  FilterRWBase() noexcept = default;
  explicit FilterRWBase(Filter& filter) noexcept : m_filter(&filter) {}

  void AttachFilter(Filter& filter) noexcept;
  Filter* GetAttachedFilter() const noexcept { return m_filter; }
  void Seek(ptrdiff_t offset, Filter::ReferencePos origin);
  ptrdiff_t Tell();
  size_t Count();
  void Flush();
  void FlushAll();
  // Hands the used part of the window back to the filter and empties it: the filter then stands where this one did.
  void ReturnWindow();

protected:
  Filter& GetFilter() const;  // raises an error when there is none yet
  size_t Refill();            // the next window's size; 0 at the end, or when the sink takes no more

  Filter* m_filter = nullptr;
  unsigned char* m_cur = nullptr;
  unsigned char* m_begin = nullptr;
  unsigned char* m_end = nullptr;
};

class FilterReader : public FilterRWBase {
public:
  using FilterRWBase::FilterRWBase;

  int Get() { return m_cur != m_end || Refill() ? *m_cur++ : -1; }
  int Peek() { return m_cur != m_end || Refill() ? *m_cur : -1; }
  size_t Read(unsigned char* buffer, size_t n);
  bool ReadFromWindow(unsigned char* buffer, size_t n);         // all n bytes or none
  const unsigned char* PeekWindow(size_t n);                    // null when the window holds fewer
  int SkipWhile(const bool (&skip)[256]);                       // the first byte that stays, not consumed, or -1
  void AppendUntil(const bool (&stop)[256], std::string& out);  // all bytes before the next one of the set
  size_t TotalFilterSize();

private:
  size_t Refill();  // raises an error for a filter that is written: it gives room without an end
};

class FilterWriter : public FilterRWBase {
public:
  using FilterRWBase::FilterRWBase;

  void WriteUChar(unsigned char c) {
    if (m_cur == m_end) NeedRoom();
    *m_cur++ = c;
  }
  size_t WriteBuffer(const unsigned char* data, size_t n);
  void WriteString(const char* text);
  void WriteString(StringRef text) { WriteBuffer(text.Bytes(), text.size()); }
  void WriteLine(const char* text, char terminator = '\n');
  void WriteInt16(int16_t v) { WriteInt64(v); }
  void WriteUInt16(uint16_t v) { WriteUInt64(v); }
  void WriteInt32(int32_t v) { WriteInt64(v); }
  void WriteUInt32(uint32_t v) { WriteUInt64(v); }
  void WriteInt64(int64_t v);
  void WriteUInt64(uint64_t v);
  void WriteDouble(double v);       // with six digits, unless a client writes numbers its own way
  void WriteExactDouble(double v);  // with all the digits it has
  void WriteHex(const unsigned char* data, size_t n);
  void WriteBase64(const unsigned char* data, size_t n);
  void WriteUInt64LittleEndian(uint64_t v);
  size_t WriteFilter(FilterReader& source, size_t max = 0);  // max 0: to the end

private:
  void NeedRoom();  // raises "Output stream is corrupt" when the sink takes no more
};

size_t CopyToFilter(Filter& source, Filter& sink, size_t max = 0);

}  // namespace qox::Filters
