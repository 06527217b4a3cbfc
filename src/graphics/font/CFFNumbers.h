// Numbers as Compact Font Format has them: operands of its dictionaries, and of the Type 2 programs that draw glyphs.
#pragma once

#include <cstdint>
#include <string>

namespace qox::PDF::Fnt {

void PutBigEndian(std::string& out, uint32_t value, int num_bytes);

void PutDictInteger(std::string& out, int32_t value);
void PutDictReal(std::string& out, double value);  // to six digits

// Type 2 programs have no literals for what is beyond 16 bits: such numbers are computed.
void PutCharstringInteger(std::string& out, int32_t value);
void PutCharstringNumber(std::string& out, double value);  // to 1/65536

}  // namespace qox::PDF::Fnt
