// Values in DER, the encoding of certificates and signatures, put together from the inside out: a tag, the length of
// the content, the content.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace qox::Crypto::DER {

using Bytes = std::vector<uint8_t>;

enum Tag : uint8_t {
  kBoolean = 0x01,
  kInteger = 0x02,
  kOctetString = 0x04,
  kNull = 0x05,
  kObjectIdentifier = 0x06,
  kSequence = 0x30,
  kSet = 0x31,
  kContext = 0xA0,  // plus the number of the field: the content is a value with a tag of its own, or several
};

Bytes Value(uint8_t tag, std::span<const uint8_t> content);
// The content is several values, one behind the other.
Bytes Value(uint8_t tag, std::initializer_list<std::span<const uint8_t>> values);

// The content is a set: DER has its values in the order of their bytes.
Bytes SetOf(uint8_t tag, std::vector<std::span<const uint8_t>> values);

Bytes Unsigned(std::span<const uint8_t> magnitude);  // an integer from its bytes, most significant first
Bytes Unsigned(uint64_t number);
// Raises an error for what can't be written: fewer than two numbers, or first ones that the standard doesn't know.
Bytes Identifier(std::span<const uint32_t> arcs);

// The content of a value that begins with this tag and fills the data; an error when it is anything else.
std::span<const uint8_t> ContentOf(uint8_t tag, std::span<const uint8_t> value);

// The values in a content, each with its tag and length. What can't be read ends the list.
std::vector<std::span<const uint8_t>> Split(std::span<const uint8_t> content);

}  // namespace qox::Crypto::DER
