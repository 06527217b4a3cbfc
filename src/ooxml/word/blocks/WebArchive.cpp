/*
 * Finds the first HTML page in a MIME message and returns its decoded bytes. FindPage reads the
 * head of a part, decodes the part if it is HTML, and otherwise cuts a multipart at its boundary
 * lines and calls itself for each piece. The pieces are views into the archive, and only the page
 * found is copied out.
 */
#include "ooxml/word/blocks/WebArchive.h"

#include "base/core/Ascii.h"
#include "base/core/StringStream.h"

namespace qox::OOXML {

namespace {

constexpr int kDeepest = 10;  // parts in each other

// Moves `text` behind the line. At the end of the text the line is empty, which also ends the loop
// in TakeHead.
StringRef TakeLine(StringRef& text) {
  const StringRef line = text.TakeUntilChar('\n');
  text.ConsumePrefix("\n");
  return line.TrimEnd("\r");
}

struct Head {
  std::string type, encoding;  // in small letters, but for the boundary in the type
};

// The lines up to the first empty one. Those that begin with a blank go on.
Head TakeHead(StringRef& text) {
  Head head;
  // The field that a continued line belongs to. It is null after a field that isn't kept, so the
  // rest of that field is dropped too.
  std::string* last = nullptr;
  for (StringRef line; !(line = TakeLine(text)).empty();) {
    if (line.StartsWithAnyOf(" \t")) {
      // The boundary often stands on such a second line, so it has to be joined to the type.
      if (last) *last += line.View();
    } else {
      const auto [name, value] = line.SplitAtChar(':');
      last = name.EqualsIgnoreCase("Content-Type")                ? &head.type
             : name.EqualsIgnoreCase("Content-Transfer-Encoding") ? &head.encoding
                                                                  : nullptr;
      if (last) *last = value.Trim(" \t").ToStdString();
    }
  }
  return head;
}

// That of boundary="x"
std::string FindBoundary(StringRef type) {
  // Searched in small letters but cut from the original, because the case of a boundary counts.
  // The 9 added below is the length of "boundary=".
  const size_t begin = ToLower(type.ToStdString()).find("boundary=");
  if (begin == std::string::npos) return {};
  StringRef value = type.SubView(static_cast<int32_t>(begin + 9));
  return (value.ConsumePrefix("\"") ? value.TakeUntilChar('"') : value.TakeUntilAnyOf("; \t")).ToStdString();
}

// "=3D" is "=", and a line that ends with "=" goes on.
std::string DecodeQuotedPrintable(StringRef text) {
  std::string decoded;
  while (!text.empty()) {
    decoded += text.TakeUntilChar('=').View();
    // An "=" at the end of a line vanishes together with the line break.
    if (!text.ConsumePrefix("=") || text.ConsumePrefix("\r\n") || text.ConsumePrefix("\n")) continue;
    uint32_t code = 0;
    const StringRef digits = text.TakeFront(2);
    // "3D" is 0x3D, the character "=". Digits that aren't hexadecimal add nothing.
    if (digits.ParseHexUInt32(&code)) decoded += static_cast<char>(code);
  }
  return decoded;
}

std::string Decode(StringRef text, StringRef encoding) {
  if (encoding.EqualsIgnoreCase("quoted-printable")) return DecodeQuotedPrintable(text);
  // Encodings such as 7bit and 8bit leave the bytes as they are.
  if (!encoding.EqualsIgnoreCase("base64")) return text.ToStdString();
  FlexStringStream<256> out;
  return text.Base64DecodedMultiline(out).ToStdString();
}

std::optional<std::string> FindPage(StringRef part, int depth) {
  const Head head = TakeHead(part);
  StringRef type = head.type;
  if (type.ConsumePrefixIgnoreCase("text/html")) return Decode(part, head.encoding);
  const std::string boundary = FindBoundary(type);
  // Pictures and other parts end here with nothing, as do multiparts nested too deeply, which
  // bounds the recursion.
  if (!type.ConsumePrefixIgnoreCase("multipart/") || boundary.empty() || depth > kDeepest) return {};
  const std::string mark = "--" + boundary;
  const char* begin = nullptr;  // of the inner part in hand
  while (!part.empty()) {
    const StringRef line = TakeLine(part);
    if (!line.StartsWith(mark)) continue;
    // Before the first mark `begin` is null, so text ahead of the parts is skipped. Each later
    // mark ends the part in hand, and the first page found wins.
    if (begin)
      if (auto page = FindPage({begin, static_cast<size_t>(line.data() - begin)}, depth + 1)) return page;
    begin = part.data();
  }
  // The last part is searched even when the file breaks off without an end mark.
  return begin ? FindPage({begin, static_cast<size_t>(part.data() - begin)}, depth + 1) : std::nullopt;
}

}  // namespace

std::optional<std::string> FindWebPage(StringRef archive) { return FindPage(archive, 0); }

}  // namespace qox::OOXML
