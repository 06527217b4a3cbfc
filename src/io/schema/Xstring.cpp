#include "io/schema/Xstring.h"

#include <charconv>
#include <optional>

#include "base/text/Unicode.h"

namespace qox::XML {
namespace {

constexpr size_t kLength = 7;  // of "_x000D_"

std::optional<uint32_t> ReadEscape(std::string_view text) {
  if (text.size() < kLength || !text.starts_with("_x") || text[kLength - 1] != '_') return std::nullopt;
  uint32_t code;
  const char* const end = text.data() + kLength - 1;
  const auto [read, error] = std::from_chars(text.data() + 2, end, code, 16);
  return error == std::errc() && read == end ? std::optional(code) : std::nullopt;
}

void Append(uint32_t code, std::string& out) {
  uint8_t bytes[4];
  size_t size = 0;
  Uni::CodePoint_to_UTF8_Multi(code, bytes, sizeof bytes, &size);
  out.append(reinterpret_cast<const char*>(bytes), size);
}

}  // namespace

std::string DecodeXstring(StringRef text) {
  std::string decoded;
  std::string_view rest = text.View();
  for (size_t at = rest.find("_x"); at != rest.npos; at = rest.find("_x")) {
    const std::optional<uint32_t> code = ReadEscape(rest.substr(at));
    if (!code) {
      decoded += rest.substr(0, at + 1);
      rest.remove_prefix(at + 1);
      continue;
    }
    decoded += rest.substr(0, at);
    rest.remove_prefix(at + kLength);
    if (*code == '\r') {
      if (!rest.starts_with('\n')) decoded += '\n';
    } else if (*code < 0xD800 || *code > 0xDFFF) {
      Append(*code, decoded);
    } else if (const uint32_t second = ReadEscape(rest).value_or(0);
               *code < 0xDC00 && second >= 0xDC00 && second <= 0xDFFF) {
      Append(0x10000 + ((*code - 0xD800) << 10) + (second - 0xDC00), decoded);
      rest.remove_prefix(kLength);
    }
  }
  return decoded += rest;
}

}  // namespace qox::XML
