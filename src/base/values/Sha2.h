// SHA-256, SHA-384 and SHA-512 (FIPS 180-4). Nothing here allocates: the caller owns the context, makes it ready with
// Init, feeds it with Update, and finds it ready for the next message after Final.
#pragma once

#include <cstddef>
#include <cstdint>

namespace qox {

template <class Word>
struct Sha2Context {
  uint8_t buffer[16 * sizeof(Word)];  // the block that is not full yet: byteCount modulo its size
  Word state[8];
  uint64_t byteCount;
};
using Sha256Context = Sha2Context<uint32_t>;
using Sha512Context = Sha2Context<uint64_t>;  // of SHA-384 too

void Sha256Init(Sha256Context* context) noexcept;
void Sha384Init(Sha512Context* context) noexcept;
void Sha512Init(Sha512Context* context) noexcept;

void Sha256Update(Sha256Context* context, const uint8_t* data, size_t size) noexcept;
void Sha512Update(Sha512Context* context, const uint8_t* data, size_t size) noexcept;

void Sha256Final(Sha256Context* context, uint8_t digest[32]) noexcept;
void Sha384Final(Sha512Context* context, uint8_t digest[48]) noexcept;
void Sha512Final(Sha512Context* context, uint8_t digest[64]) noexcept;

// One block into the state.
void Sha256Compress(const uint8_t block[64], uint32_t state[8]) noexcept;
void Sha512Compress(const uint8_t block[128], uint64_t state[8]) noexcept;

}  // namespace qox
