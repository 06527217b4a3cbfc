// Deflate and gzip: packed by libdeflate, unpacked by ISA-L, which take half of zlib's time. Libdeflate packs whole
// buffers only, so zlib does what is too long for one, and what is too short to be worth its tables.
#include <isa-l/igzip_lib.h>
#include <libdeflate.h>
#include <zlib.h>

#include <algorithm>
#include <atomic>
#include <bit>
#include <new>

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "os/FreshPages.h"

namespace qox::Filters {
namespace {

constexpr size_t kMostGathered = 2 << 20;
constexpr size_t kLeastPacked = 1000;  // about here, both libraries take the same time

std::atomic<int> g_default_level{-1};

// Most streams are short: with fresh memory for each, they would take longer to open than to read. So one state that is
// out of use waits for the next stream.
std::atomic<inflate_state*> g_spare_state;

inflate_state* TakeState() {
  inflate_state* const spare = g_spare_state.exchange(nullptr, std::memory_order_acquire);
  return spare ? spare : new inflate_state;
}

// The libraries count in 32 bits, windows of mapped files can be longer.
uInt Clamp(size_t size) { return static_cast<uInt>(std::min<size_t>(size, 1u << 30)); }

// ISA-L leaves them in use as a whole, which makes all code slow that uses only their lower halves.
void ReleaseVectorRegisters() {
#ifdef __x86_64__
  if (__builtin_cpu_supports("avx")) asm volatile("vzeroupper");
#endif
}

}  // namespace

void SetDefaultFlateCompressionLevel(int level) noexcept { g_default_level = std::clamp(level, -1, 9); }
int GetDefaultFlateCompressionLevel() noexcept { return g_default_level; }

FlateDecode::FlateDecode(std::unique_ptr<Filter> source, bool raw)
    : BufFilter(std::move(source), 32768, true), m_state(TakeState()) {
  isal_inflate_init(m_state.get());
  m_state->crc_flag = raw ? ISAL_DEFLATE : ISAL_ZLIB;
}

FlateDecode::~FlateDecode() { delete g_spare_state.exchange(m_state.release(), std::memory_order_acq_rel); }

// A wrong checksum changes nothing: the data have gone out before it.
size_t FlateDecode::Process() {
  inflate_state& state = *m_state;
  if (m_ended) {  // by damage, before which there may be more than fitted into the buffer
    const size_t size = std::min<size_t>(state.tmp_out_valid - state.tmp_out_processed, m_buf_size);
    std::copy_n(state.tmp_out_buffer + state.tmp_out_processed, size, mp_buf_begin);
    state.tmp_out_processed += static_cast<int32_t>(size);
    return size;
  }
  state.next_out = mp_buf_begin;
  state.avail_out = Clamp(m_buf_size);
  while (state.avail_out && !m_ended) {
    const uint32_t available = Clamp(Attached().Size());
    state.next_in = Attached().Begin() + m_ahead;
    state.avail_in = available - m_ahead;
    const int error = isal_inflate(&state);
    ReleaseVectorRegisters();
    m_is_damaged = error != 0;
    m_is_complete = !error && state.block_state == ISAL_BLOCK_FINISH;
    m_ended = error || m_is_complete || !available;
    // What is read ahead may lie behind the end, so it is taken from the source only when more is needed.
    const uint32_t taken = available - state.avail_in;
    const bool needs_more = state.avail_out && !m_ended;
    m_ahead = needs_more ? 0 : std::min(static_cast<uint32_t>(state.read_in_length) / 8, taken);
    Attached().Consume(taken - m_ahead);
    if (error == ISAL_INVALID_LOOKBACK) DropLastMatch();
  }
  return state.next_out - mp_buf_begin;
}

// When a match lies before the data, its bytes are counted, but they are whatever was in memory.
void FlateDecode::DropLastMatch() {
  constexpr ptrdiff_t kLongest = 258;
  inflate_state& state = *m_state;
  const ptrdiff_t kept = std::min<ptrdiff_t>(state.tmp_out_valid - state.tmp_out_processed, kLongest);
  state.tmp_out_valid -= static_cast<int32_t>(kept);
  state.next_out -= std::min(state.next_out - mp_buf_begin, kLongest - kept);
}

DeflateFilter::DeflateFilter(std::unique_ptr<Filter> sink, int level, size_t buffer_size, bool raw)
    : BufFilter(std::move(sink), std::max<size_t>(buffer_size, 1), false),
      m_stream(std::make_unique<z_stream>()),
      m_level(std::clamp(level < 0 ? GetDefaultFlateCompressionLevel() : level, -1, 9)),
      m_is_raw(raw) {}

DeflateFilter::~DeflateFilter() { deflateEnd(m_stream.get()); }

// The window needs to hold all data, the other tables grow with the memory level. They take more time than little data
// itself.
void DeflateFilter::Start(size_t size) {
  const int bits = std::clamp(static_cast<int>(std::bit_width(size)), 10, MAX_WBITS);
  const int memory = std::min(bits - 6, 8);
  deflateInit2(m_stream.get(), m_level, Z_DEFLATED, m_is_raw ? -bits : bits, memory, Z_DEFAULT_STRATEGY);
}

int DeflateFilter::DeflateWindow(int flush) {
  z_stream& z = *m_stream;
  const uInt room = m_attached ? Clamp(Attached().Size()) : 0;
  QOX_REQUIRE_AS("avail_out != 0", room, "The attached stream is corrupt");
  z.next_out = Attached().Begin();
  z.avail_out = room;
  const int result = deflate(&z, flush);
  Attached().Consume(room - z.avail_out);
  return result;
}

void DeflateFilter::Deflate(const unsigned char* data, size_t size) {
  if (!m_stream->state) {
    if (size <= kMostGathered - m_gathered.size()) {
      m_gathered.insert(m_gathered.end(), data, data + size);
      return;
    }
    Start(kMostGathered);
    PutIntoStream(m_gathered.data(), m_gathered.size());
    std::vector<unsigned char>().swap(m_gathered);
  }
  PutIntoStream(data, size);
}

void DeflateFilter::PutIntoStream(const unsigned char* data, size_t size) {
  z_stream& z = *m_stream;
  z.next_in = const_cast<unsigned char*>(data);
  for (size_t rest = size; rest;) {
    const uInt given = z.avail_in = Clamp(rest);
    QOX_REQUIRE_AS("false", DeflateWindow(Z_NO_FLUSH) == Z_OK, "Error encoding a Flate stream");
    rest -= given - z.avail_in;
  }
}

void DeflateFilter::EndDeflate() {
  if (!m_stream->state) {
    if (m_gathered.size() >= kLeastPacked) return PackGathered();
    Start(m_gathered.size());
    PutIntoStream(m_gathered.data(), m_gathered.size());
  }
  m_stream->avail_in = 0;
  int result;
  while ((result = DeflateWindow(Z_FINISH)) == Z_OK) {
  }
  QOX_REQUIRE_AS("result == Z_STREAM_END", result == Z_STREAM_END, "Error encoding a Flate stream");
}

namespace {

constexpr int kDefaultLevel = 6, kBestLevel = 8;  // the next one takes half as long again for next to nothing

// Who packs many streams gets the same one each time: its memory takes longer than a short stream.
std::atomic<libdeflate_compressor*> g_spare_packers[kBestLevel + 1];  // by level

libdeflate_compressor* TakePacker(int level) {
  constexpr size_t kSize = 640 << 10;  // about
  if (libdeflate_compressor* const spare = g_spare_packers[level].exchange(nullptr)) return spare;
  libdeflate_compressor* const packer = libdeflate_alloc_compressor(level);
  if (!packer) throw std::bad_alloc();
  static std::atomic<int> packers = 0;  // the first ones get fresh memory, all others what these had
  if (packers < 2 && ++packers) os::PreparePages(packer, kSize);
  return packer;
}

}  // namespace

void DeflateFilter::PackGathered() {
  const int level = m_level < 0 ? kDefaultLevel : std::min(m_level, kBestLevel);
  const auto give_back = [level](libdeflate_compressor* packer) {
    libdeflate_free_compressor(g_spare_packers[level].exchange(packer));
  };
  const std::unique_ptr<libdeflate_compressor, decltype(give_back)> packer(TakePacker(level), give_back);
  const size_t most =
      (m_is_raw ? libdeflate_deflate_compress_bound : libdeflate_zlib_compress_bound)(packer.get(), m_gathered.size());
  const auto packed = std::make_unique_for_overwrite<unsigned char[]>(most);
  const size_t size = (m_is_raw ? libdeflate_deflate_compress : libdeflate_zlib_compress)(
      packer.get(), m_gathered.data(), m_gathered.size(), packed.get(), most);
  for (size_t done = 0; done < size;) {
    const size_t room = m_attached ? std::min(Attached().Size(), size - done) : 0;
    QOX_REQUIRE_AS("avail_out != 0", room, "The attached stream is corrupt");
    std::copy_n(packed.get() + done, room, Attached().Begin());
    Attached().Consume(room);
    done += room;
  }
  std::vector<unsigned char>().swap(m_gathered);
}

size_t FlateEncode::Process() {
  if (m_finished) return 0;
  Deflate(mp_buf_begin, Pending());
  return m_buf_size;
}

void FlateEncode::Flush() {
  if (m_finished) return;
  Process();
  EndDeflate();
  m_finished = true;
  m_avail = 0;
  Attached().Flush();
}

GZIPEncode::GZIPEncode(std::unique_ptr<Filter> sink) : DeflateFilter(std::move(sink), -1, 4096, true) {}

GZIPEncode::~GZIPEncode() {
  try {
    if (m_attached) Finish();
  } catch (...) {  // whoever wants to know calls Finish
  }
}

size_t GZIPEncode::Process() {
  if (m_finished) return 0;
  m_finished = true;  // unless all goes well: the destructor must not complete a member with a hole
  if (!m_has_header) {
    static constexpr unsigned char kHeader[10] = {0x1F, 0x8B, 8, 0, 0, 0, 0, 0, 0, 10};
    FilterWriter writer(Attached());
    writer.WriteBuffer(kHeader, sizeof kHeader);
    writer.Flush();
    m_has_header = true;
  }
  m_crc = libdeflate_crc32(m_crc, mp_buf_begin, Pending());
  m_size += static_cast<uint32_t>(Pending());
  Deflate(mp_buf_begin, Pending());
  m_finished = false;
  return m_buf_size;
}

void GZIPEncode::Finish() {
  if (m_finished) return;
  Process();
  m_finished = true;
  m_avail = 0;
  EndDeflate();
  FilterWriter writer(Attached());
  writer.WriteUInt64LittleEndian(m_crc | uint64_t{m_size} << 32);
  writer.Flush();
}

}  // namespace qox::Filters
