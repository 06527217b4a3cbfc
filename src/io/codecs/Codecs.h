// The byte codecs. A decoder is an input filter over its source, an encoder an output filter over its sink; both own
// the filter below them. An encoder is complete only after Flush, a GZIPEncode after Finish.
//
// Decoders take damaged data as the end of the data, unless said otherwise.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "io/streams/Filter.h"
#include "io/streams/FilterRW.h"

struct inflate_state;
struct z_stream_s;
struct BrotliDecoderStateStruct;

namespace qox::Filters {

struct FaxCode;

// What decoders share that read their source through a FilterReader.
class ReadingFilter : public BufFilter {
public:
  void AttachFilter(std::unique_ptr<Filter> source) override;
  std::unique_ptr<Filter> ReleaseAttachedFilter() override;
  void Flush() override { m_reader.Flush(); }

protected:
  ReadingFilter(std::unique_ptr<Filter> source, size_t buffer_size);

  FilterReader m_reader;
  bool m_ended = false;
};

// What encoders share that write their sink through a FilterWriter.
class WritingFilter : public BufFilter {
public:
  void AttachFilter(std::unique_ptr<Filter> sink) override;
  std::unique_ptr<Filter> ReleaseAttachedFilter() override;

protected:
  WritingFilter(std::unique_ptr<Filter> sink, size_t buffer_size);
  size_t Pending() const { return mp_pos - mp_buf_begin; }  // bytes written into the buffer
  void EmptyBuffer();                                       // runs Process

  FilterWriter m_writer;
};

// The level that encoders take when they are given a negative one; -1 is zlib's own default.
void SetDefaultFlateCompressionLevel(int level) noexcept;
int GetDefaultFlateCompressionLevel() noexcept;

// `raw`: a bare deflate stream, without zlib's header and checksum. What follows the stream stays in the source.
class FlateDecode final : public BufFilter {
public:
  explicit FlateDecode(std::unique_ptr<Filter> source, bool raw = false);
  ~FlateDecode() override;
  const char* GetName() const override { return "FlateDecode"; }
  void Flush() override {}
  bool IsComplete() const noexcept { return m_is_complete; }  // it was read to its end, without any damage
  bool IsDamaged() const noexcept { return m_is_damaged; }    // not when it only ends early

private:
  size_t Process() override;
  void DropLastMatch();

  std::unique_ptr<inflate_state> m_state;
  uint32_t m_ahead = 0;  // bytes that the state has read, but that are still in the source
  bool m_ended = false;
  bool m_is_complete = false;
  bool m_is_damaged = false;
};

// What the two encoders share. They gather what is written and pack it as a whole, which takes half the time. Only data
// that are too long for this go through a stream.
class DeflateFilter : public BufFilter {
public:
  ~DeflateFilter() override;

protected:
  DeflateFilter(std::unique_ptr<Filter> sink, int level, size_t buffer_size, bool raw);
  // Compress into the sink.
  void Deflate(const unsigned char* data, size_t size);
  void EndDeflate();
  size_t Pending() const { return mp_pos - mp_buf_begin; }

  bool m_finished = false;

private:
  void Start(size_t size);
  void PutIntoStream(const unsigned char* data, size_t size);
  int DeflateWindow(int flush);
  void PackGathered();

  std::vector<unsigned char> m_gathered;
  std::unique_ptr<z_stream_s> m_stream;
  const int m_level;
  const bool m_is_raw;
};

class FlateEncode final : public DeflateFilter {
public:
  explicit FlateEncode(std::unique_ptr<Filter> sink, int level = -1, size_t buffer_size = 4096, bool raw = false)
      : DeflateFilter(std::move(sink), level, buffer_size, raw) {}
  const char* GetName() const override { return "FlateEncode"; }
  const char* GetDecodeName() const override { return "FlateDecode"; }
  void Flush() override;  // ends the stream: nothing can be written afterwards

private:
  size_t Process() override;
};

// One gzip member. Flush does nothing; Finish ends the member and raises what goes wrong, while the destructor,
// which ends an unfinished one, has to swallow it.
class GZIPEncode final : public DeflateFilter {
public:
  explicit GZIPEncode(std::unique_ptr<Filter> sink);
  ~GZIPEncode() override;
  const char* GetName() const override { return "GZIPEncode"; }
  void Flush() override {}
  void Finish();

private:
  size_t Process() override;

  uint32_t m_crc = 0;
  uint32_t m_size = 0;  // of the data, as far as 32 bits hold it
  bool m_has_header = false;
};

// Undoes the PNG row filters; each row is led by its filter type. Raises when the sizes make no row.
class PNGPredictorDecode final : public ReadingFilter {
public:
  PNGPredictorDecode(std::unique_ptr<Filter> source, int bits_per_component, int colors, int columns);
  const char* GetName() const override { return "PNGPredictorDecode"; }

private:
  size_t Process() override;

  size_t m_pixel_bytes;
  std::vector<unsigned char> m_prior;  // the last row of the fill before
};

// Undoes horizontal differencing (TIFF predictor 2) of samples of 1 to 32 bits. Raises when the sizes make no row.
class TIFFPredictorDecode final : public ReadingFilter {
public:
  TIFFPredictorDecode(std::unique_ptr<Filter> source, int bits_per_component, int colors, int columns);
  const char* GetName() const override { return "TIFFPredictorDecode"; }

private:
  size_t Process() override;
  void UndoRow(unsigned char* row);

  int m_bits;
  size_t m_columns;
  size_t m_row_size;
  std::vector<uint32_t> m_samples;  // the running sample of each colour
};

// Filters rows of `columns` bytes with "Up". Only whole rows are written, the rest waits for more.
class PNGPredictorEncode final : public WritingFilter {
public:
  PNGPredictorEncode(std::unique_ptr<Filter> sink, int columns);
  const char* GetName() const override { return "PNGPredictorEncode"; }
  void Flush() override;

private:
  size_t Process() override;

  std::vector<unsigned char> m_prior;
  std::vector<unsigned char> m_filtered;
};

// `early_change`: 1 when codes grow one code early, as PDF has it by default, else 0.
class LZWDecode final : public ReadingFilter {
public:
  explicit LZWDecode(std::unique_ptr<Filter> source, int early_change = 1);
  const char* GetName() const override { return "LZWDecode"; }

private:
  static constexpr int kClear = 256, kEndOfData = 257, kFirstFree = 258, kTableSize = 4097;
  struct Entry {
    uint16_t length;
    uint16_t prefix;
    unsigned char first;
    unsigned char last;
  };

  size_t Process() override;
  int NextCode();
  void Clear();

  std::array<Entry, kTableSize> m_table;
  uint32_t m_bits = 0;
  int m_num_bits = 0;
  int m_width = 9;
  int m_next = kFirstFree;
  int m_previous = kClear;
  int m_early_change;
};

class RunLengthDecode final : public ReadingFilter {
public:
  explicit RunLengthDecode(std::unique_ptr<Filter> source) : ReadingFilter(std::move(source), 4096) {}
  const char* GetName() const override { return "RunLengthDecode"; }

private:
  size_t Process() override;
};

class ASCII85Decode final : public ReadingFilter {
public:
  explicit ASCII85Decode(std::unique_ptr<Filter> source, size_t buffer_size = 256);
  const char* GetName() const override { return "ASCII85Decode"; }
  std::unique_ptr<Filter> CreateInputIterator() override;

private:
  size_t Process() override;
  int NextChar();  // '~' also at the end of the input
};

// Lines hold `line_width` + 1 characters.
class ASCII85Encode final : public WritingFilter {
public:
  explicit ASCII85Encode(std::unique_ptr<Filter> sink, uint32_t line_width = 72, size_t buffer_size = 256)
      : WritingFilter(std::move(sink), buffer_size), m_line_width(line_width) {}
  const char* GetName() const override { return "ASCII85Encode"; }
  const char* GetDecodeName() const override { return "ASCII85Decode"; }
  void Flush() override;  // writes the end marker: what is written afterwards is dropped

private:
  size_t Process() override;
  void WriteDigits(int count);
  void WriteChar(unsigned char c);

  uint32_t m_line_width;
  uint32_t m_on_line = 0;
  uint32_t m_tuple = 0;
  int m_in_tuple = 0;
  bool m_finished = false;
};

class ASCIIHexDecode final : public ReadingFilter {
public:
  explicit ASCIIHexDecode(std::unique_ptr<Filter> source) : ReadingFilter(std::move(source), 256) {}
  const char* GetName() const override { return "ASCIIHexDecode"; }

private:
  size_t Process() override;
  int NextDigit();  // -1 at the end
};

class Base64Encode final : public WritingFilter {
public:
  explicit Base64Encode(std::unique_ptr<Filter> sink, size_t buffer_size = 256)
      : WritingFilter(std::move(sink), buffer_size) {}
  const char* GetName() const override { return "Base64Encode"; }
  void Flush() override;  // writes the padding: what is written afterwards is dropped

private:
  size_t Process() override;

  unsigned char m_group[3];
  size_t m_in_group = 0;
  bool m_finished = false;
};

class BrotliDecode final : public BufFilter {
public:
  explicit BrotliDecode(std::unique_ptr<Filter> source);
  ~BrotliDecode() override;
  const char* GetName() const override { return "BrotliDecode"; }
  void Flush() override {}

private:
  size_t Process() override;

  BrotliDecoderStateStruct* m_state;
  bool m_ended = false;
};

// 5 bytes of properties (lc + 9 * (lp + 5 * pb), then the dictionary's size, least significant byte first), then the
// bare LZMA stream. Raises on damaged data, but not when the data ends early.
class LZMADecode final : public BufFilter {
public:
  explicit LZMADecode(std::unique_ptr<Filter> source);
  ~LZMADecode() override;
  const char* GetName() const override { return "LZMADecode"; }
  void Flush() override {}

private:
  struct Decoder;

  size_t Process() override;

  std::unique_ptr<Decoder> m_decoder;  // made from the properties, on the first fill
  bool m_ended = false;
};

// Fax data (ITU-T T.4 and T.6) to rows of 1-bit pixels. The parameters are those of PDF. Damaged rows are completed
// in white; when `rows` is known and the data ends early, the last row is repeated.
class CCITTFaxDecode final : public ReadingFilter {
public:
  CCITTFaxDecode(std::unique_ptr<Filter> source, int k, bool end_of_line, bool encoded_byte_align, int columns,
                 int rows, bool end_of_block, bool black_is_1, int damaged_rows_before_error);
  ~CCITTFaxDecode() override;
  const char* GetName() const override { return "CCITTFaxDecode"; }

private:
  class RowDecoder;

  size_t Process() override;
  bool DecodeRow();

  std::unique_ptr<RowDecoder> m_decoder;
  unsigned char m_white;
  int m_rows_left;  // negative: nobody knows
};

// Rows of 1-bit pixels, 1 is black, to Group 4 data without any end of line or end of block (PDF: /K -1
// /EndOfBlock false /BlackIs1 true). Flush ends the data; an incomplete last row is dropped.
class CCITTFaxEncode final : public WritingFilter {
public:
  CCITTFaxEncode(std::unique_ptr<Filter> sink, uint32_t width, size_t buffer_size = 65536);
  const char* GetName() const override { return "CCITTFaxEncode"; }
  const char* GetDecodeName() const override { return "CCITTFaxDecode"; }
  void AttachFilter(std::unique_ptr<Filter> sink) override;
  void Flush() override;

private:
  size_t Process() override;
  void FindChanges(const unsigned char* row);
  void EncodeRow();
  void PutRun(uint32_t length, bool black);
  void Put(FaxCode code);

  uint32_t m_width;
  std::vector<uint32_t> m_changes;  // the pixels where the colour changes, then some `width`
  std::vector<uint32_t> m_reference;
  uint32_t m_bits = 0;
  int m_num_bits = 0;
  bool m_finished = false;
};

// The cipher of the library's own security handler: a repeated 32-bit word, so that decrypting is encrypting.
class KavelloCustomDecryptFilter final : public BufFilter {
public:
  KavelloCustomDecryptFilter(std::unique_ptr<Filter> source, uint32_t key);
  const char* GetName() const override { return "KavelloCustomDecryptFilter"; }
  void Flush() override {}

private:
  size_t Process() override;

  uint32_t m_word;
};

}  // namespace qox::Filters
