// AES (FIPS 197) for keys of 128, 192 and 256 bits, with the modes that the library needs. It runs on the processor's
// AES instructions when there are any, else on tables; key schedules are the same for both.
//
// Every function returns 0 for success and 1 for a schedule that was never expanded or a length that is no whole
// number of blocks. Output may overwrite its own input. Nothing here allocates.
#pragma once

#include <cstddef>
#include <cstdint>

namespace qox {

struct AesKeySchedule {
  alignas(16) uint8_t roundKeys[15 * 16];
  uint8_t lastRoundKey;  // offset of the last round key: 160, 192 or 224
  uint16_t cfbPosition;  // the next byte of the feedback block, 0 to 15
};

int AesExpandKey128(const uint8_t* key, AesKeySchedule* schedule) noexcept;
int AesExpandKey192(const uint8_t* key, AesKeySchedule* schedule) noexcept;
int AesExpandKey256(const uint8_t* key, AesKeySchedule* schedule) noexcept;
int AesExpandDecryptKey128(const uint8_t* key, AesKeySchedule* schedule) noexcept;
int AesExpandDecryptKey192(const uint8_t* key, AesKeySchedule* schedule) noexcept;
int AesExpandDecryptKey256(const uint8_t* key, AesKeySchedule* schedule) noexcept;

int AesEncryptBlock(const uint8_t in[16], uint8_t out[16], const AesKeySchedule* schedule) noexcept;
int AesDecryptBlock(const uint8_t in[16], uint8_t out[16], const AesKeySchedule* decrypt_schedule) noexcept;
int AesEcbDecrypt(const uint8_t* in, uint8_t* out, size_t size, const AesKeySchedule* decrypt_schedule) noexcept;

// These leave the last ciphertext block in `iv`, so that the next call goes on with the chain.
int AesCbcEncrypt(const AesKeySchedule* schedule, const uint8_t* in, uint8_t* out, size_t size,
                  uint8_t iv[16]) noexcept;
int AesCbcDecrypt(const AesKeySchedule* decrypt_schedule, const uint8_t* in, uint8_t* out, size_t size,
                  uint8_t iv[16]) noexcept;

// CFB-128 decrypts with an encryption schedule, and in pieces of any length: schedule and feedback keep the place.
int AesCfbDecrypt(const uint8_t* in, uint8_t* out, size_t size, uint8_t feedback[16],
                  AesKeySchedule* schedule) noexcept;

}  // namespace qox
