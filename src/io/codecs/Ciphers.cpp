/*
 * Runs RC4 and AES-CBC over a source, one buffer at a time. A Process call reads through m_reader
 * into the filter's own buffer, converts the bytes in place and returns how many are ready. The
 * cipher state carries over from call to call, so an iterator copies it together with the buffer
 * and gets a source placed at the same position.
 */
#include "io/codecs/Ciphers.h"

#include <cstring>

#include "base/core/Exception.h"
#include "os/Random.h"

namespace qox::Filters {

constexpr size_t kBlock = 16;

CipherFilter::CipherFilter(CipherFilter& origin) : ReadingFilter(origin.SourceFromHere(), origin.m_buf_size) {
  std::memcpy(mp_buf_begin, origin.mp_buf_begin, m_buf_size);
  mp_pos = mp_buf_begin + (origin.mp_pos - origin.mp_buf_begin);
  m_avail = origin.m_avail;
  m_count = origin.m_count;
  m_ended = origin.m_ended;
}

std::unique_ptr<Filter> CipherFilter::SourceFromHere() {
  // The window goes back before the source is asked for its position, which is where the new
  // iterator starts.
  m_reader.ReturnWindow();
  const ptrdiff_t position = Attached().Tell();
  std::unique_ptr<Filter> source = Attached().CreateInputIterator();
  source->Seek(position, e_begin);
  return source;
}

void CipherFilter::SetStreamLength(size_t n) {
  m_reader.ReturnWindow();
  Attached().SetStreamLength(n);
}

CryptoFilter::CryptoFilter(std::unique_ptr<Filter> source, const unsigned char* key, size_t key_size)
    : CipherFilter(std::move(source)) {
  RC4Init(&m_cipher, key, key_size);
}

std::unique_ptr<Filter> CryptoFilter::CreateInputIterator() { return std::unique_ptr<Filter>(new CryptoFilter(*this)); }

size_t CryptoFilter::Process() {
  const size_t n = m_reader.Read(mp_buf_begin, m_buf_size);
  RC4Crypt(&m_cipher, mp_buf_begin, mp_buf_begin, n);
  return n;
}

AESDecryptFilter::AESDecryptFilter(std::unique_ptr<Filter> source, const unsigned char* key, size_t key_size)
    : CipherFilter(std::move(source)) {
  QOX_REQUIRE(key_size == 16 || key_size == 32, "An AES key has 16 or 32 bytes");
  (key_size == 16 ? AesExpandDecryptKey128 : AesExpandDecryptKey256)(key, &m_key);
}

std::unique_ptr<Filter> AESDecryptFilter::CreateInputIterator() {
  return std::unique_ptr<Filter>(new AESDecryptFilter(*this));
}

size_t AESDecryptFilter::Process() {
  if (m_ended) return 0;
  if (!m_started) {
    m_started = true;
    m_ended = m_reader.Read(m_chain, kBlock) < kBlock;
    if (m_ended) return 0;
  }
  const size_t held = m_holds_block ? kBlock : 0;
  // The block held back is already decrypted: it moves to the front, and only what is read behind
  // it is decrypted.
  std::memmove(mp_buf_begin, mp_buf_end - held, held);
  size_t n = m_reader.Read(mp_buf_begin + held, m_buf_size - held);
  n -= n % kBlock;  // an incomplete block is damage: nothing can be made of it
  AesCbcDecrypt(&m_key, mp_buf_begin + held, mp_buf_begin + held, n, m_chain);
  n += held;
  // Even when more bytes follow they may be fewer than 16 and be dropped, which makes this block
  // the last, with padding to remove. So a full buffer of 4096 delivers 4080.
  m_holds_block = n == m_buf_size && m_reader.Peek() >= 0;
  if (m_holds_block) return n - kBlock;
  m_ended = true;
  // A last byte of 5 turns 32 bytes into 27.
  const size_t padding = n ? mp_buf_begin[n - 1] : 0;
  return padding <= kBlock ? n - padding : n;
}

AESEncryptFilter::AESEncryptFilter(std::unique_ptr<Filter> source, const unsigned char* key, size_t key_size)
    : CipherFilter(std::move(source)) {
  QOX_REQUIRE(key_size == 16 || key_size == 32, "An AES key has 16 or 32 bytes");
  (key_size == 16 ? AesExpandKey128 : AesExpandKey256)(key, &m_key);
}

size_t AESEncryptFilter::Process() {
  if (m_ended) return 0;
  unsigned char* data = mp_buf_begin;
  if (!m_started) {
    m_started = true;
    os::FillRandom(m_chain, kBlock);
    std::memcpy(data, m_chain, kBlock);
    data += kBlock;
  }
  // With a buffer of 4096 this is 4064 at first and 4080 later, both multiples of 16, so a fill
  // without padding holds whole blocks.
  const size_t room = mp_buf_end - data - kBlock;  // the rest is for the padding
  size_t n = m_reader.Read(data, room);
  if (n < room || m_reader.Peek() < 0) {
    m_ended = true;
    // 20 bytes get 12 more; 32 get a whole block of 16, so that the data always end in a count.
    const size_t padding = kBlock - n % kBlock;
    std::memset(data + n, static_cast<int>(padding), padding);
    n += padding;
  }
  AesCbcEncrypt(&m_key, data, data, n, m_chain);
  return data + n - mp_buf_begin;
}

}  // namespace qox::Filters
