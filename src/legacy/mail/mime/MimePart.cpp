/*
 * Cuts a multipart into its parts and undoes the encoding in which a part was sent. The pieces are
 * views into the content, so the text must outlive them, while decoded bytes are copies.
 * FindWebPage uses both to search nested parts depth first for the first HTML.
 */
#include "legacy/mail/mime/MimePart.h"

namespace qox::Legacy {

namespace {

// "=3D" is "=", and a line that ends with "=" goes on. Blanks at the end of a line were added on the way.
std::string DecodeQuotedPrintable(StringRef text) {
  // Lines are trimmed and joined before the escapes are decoded, so a blank written as =20 at the
  // end of a line survives.
  std::string joined;
  joined.reserve(text.size());
  while (!text.empty()) {
    const StringRef line = text.TakeUntilChar('\n');
    const bool has_end = text.ConsumePrefix("\n");
    StringRef content = line.TrimEnd(" \t\r");
    const bool goes_on = content.ConsumeSuffix("=");
    joined += content.View();
    // The trim took the carriage return as well.
    if (!goes_on && line.EndsWith("\r")) joined += '\r';
    if (!goes_on && has_end) joined += '\n';
  }
  return DecodeEscapes(joined, '=');
}

// The line break before a boundary belongs to the boundary, not to the part.
std::string_view CutLineEnd(std::string_view text) {
  if (text.ends_with('\n')) text.remove_suffix(1);
  if (text.ends_with('\r')) text.remove_suffix(1);
  return text;
}

std::optional<std::string> FindPage(StringRef text, int depth) {
  const MimePart part(text);
  if (part.head.GetToken("Content-Type") == "text/html") return part.Decode();
  if (depth < kDeepestMimePart)
    for (const StringRef inner : part.Split())
      if (auto page = FindPage(inner, depth + 1)) return page;
  return {};
}

}  // namespace

std::vector<StringRef> MimePart::Split() const {
  const std::string boundary = head.GetParameter("Content-Type", "boundary");
  if (boundary.empty() || !IsMultipart()) return {};
  const std::string mark = "--" + boundary;
  const std::string_view text = content.View();
  constexpr size_t kNone = std::string_view::npos;
  std::vector<StringRef> parts;
  size_t begin = kNone;  // of the part in hand
  for (size_t at = 0; (at = text.find(mark, at)) != kNone;) {
    const size_t start = at;
    at += mark.size();
    // The mark counts at the beginning of a line alone.
    if (start > 0 && text[start - 1] != '\n') continue;
    const size_t end = std::min(text.find('\n', at), text.size());
    const StringRef rest = StringRef(text.substr(at, end - at)).TrimEnd(" \t\r");
    at = end;
    if (!rest.empty() && rest != "--") continue;  // a longer boundary of another part
    if (begin != kNone) parts.emplace_back(CutLineEnd(text.substr(begin, start - begin)));
    // An empty rest starts the next part; "--" ends them all, and what follows is ignored. Text
    // before the first boundary falls away too, as begin is still kNone there.
    begin = rest.empty() ? std::min(end + 1, text.size()) : kNone;
    if (!rest.empty()) break;
  }
  // Without a closing boundary the last part runs to the end.
  if (begin != kNone) parts.emplace_back(text.substr(begin));
  return parts;
}

std::string MimePart::Decode() const {
  const std::string encoding = head.GetToken("Content-Transfer-Encoding");
  if (encoding == "quoted-printable") return DecodeQuotedPrintable(content);
  // Any other encoding is passed on unchanged.
  return encoding == "base64" ? DecodeMailBase64(content) : content.ToStdString();
}

std::optional<std::string> FindWebPage(StringRef archive) { return FindPage(archive, 0); }

}  // namespace qox::Legacy
