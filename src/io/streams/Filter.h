// The one stream interface: every source or sink of bytes, and every codec, is a Filter.
//
// Bytes move in windows. A reader asks Size (0: the end), reads from Begin and Consumes what it took; a writer asks
// Size (0: no more room), fills from Begin and Consumes what it wrote. Filters form chains: a filter owns the one
// attached to it, a decoder its source, an encoder its sink.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

namespace qox {
class UString;
}

namespace qox::Filters {

class Filter {
public:
  enum ReferencePos { e_begin = 0, e_cur = 1, e_end = 2 };

  explicit Filter(std::unique_ptr<Filter> attached = nullptr) noexcept;
  Filter(const Filter&) = delete;
  Filter& operator=(const Filter&) = delete;
  virtual ~Filter();

  virtual void AttachFilter(std::unique_ptr<Filter> filter);
  virtual std::unique_ptr<Filter> ReleaseAttachedFilter();
  virtual Filter* GetAttachedFilter() const;
  virtual Filter* GetSourceFilter();  // the last one of the chain

  virtual const char* GetName() const = 0;
  virtual const char* GetDecodeName() const { return GetName(); }

  virtual unsigned char* Begin() = 0;
  virtual size_t Size() = 0;
  virtual void Consume(size_t n) = 0;
  virtual size_t Count() const = 0;
  virtual size_t SetCount(size_t n) = 0;         // returns the old count
  virtual void SetStreamLength(size_t /*n*/) {}  // an input filter delivers at most n more bytes
  virtual void Flush() = 0;
  virtual bool IsInputFilter() const = 0;

  virtual bool CanSeek() const { return false; }
  virtual void Seek(ptrdiff_t offset, ReferencePos origin);
  virtual ptrdiff_t Tell();
  // A new input filter over the same data, with its own position.
  virtual std::unique_ptr<Filter> CreateInputIterator();
  virtual const UString& GetFilePath() const;
  virtual size_t Truncate(size_t new_size);  // returns the length reached
  virtual size_t GetTotalSize();
  virtual bool CanSetReadMode() const { return false; }
  virtual void SetReadMode(bool read);

  void FlushAll();
  // Writes all data from the current position on.
  void WriteToFile(const UString& path, bool append);

protected:
  // Input: puts the next bytes into the buffer and returns their number, 0 at the end.
  // Output: passes on what was written and returns the room there is now.
  virtual size_t Process() = 0;
  Filter& Attached() const;  // raises an error when there is none: it may have been released

  std::unique_ptr<Filter> m_attached;
};

size_t GetFilterSizeIfSeekable(Filter& filter);
size_t GetFilterSize(Filter& filter);

// Implements the windows over one buffer; a derived filter only refills or drains it in Process.
class BufFilter : public Filter {
public:
  BufFilter(std::unique_ptr<Filter> attached, size_t buffer_size, bool is_input);
  ~BufFilter() override;

  unsigned char* Begin() override;
  size_t Size() override;
  void Consume(size_t n) override;
  size_t Count() const override { return m_count; }
  size_t SetCount(size_t n) override;
  bool IsInputFilter() const override { return m_is_input; }
  virtual void Reset();

protected:
  // Over memory of somebody else.
  BufFilter(std::span<unsigned char> memory, bool is_input) noexcept;

  bool m_is_input;
  bool m_owns_buffer;
  unsigned char* mp_buf_begin;
  unsigned char* mp_buf_end;
  size_t m_buf_size;
  unsigned char* mp_pos;  // the next byte to read or write
  size_t m_avail;         // readable or free bytes from there
  size_t m_count = 0;
};

}  // namespace qox::Filters
