// A string's ways in from 8-bit and 32-bit text, and out to ASCII, UTF-8, UTF-32, PDF texts and PDF names.
#include <algorithm>
#include <cstring>
#include <ostream>

#include "base/core/Exception.h"
#include "base/core/StringStream.h"
#include "base/text/UString.h"
#include "base/text/Unicode.h"

namespace qox {
namespace {

constexpr char kHexDigits[] = "0123456789ABCDEF";

// These two keep the full length, but stop at the first zero: what follows it stays zero.

void AssignBytes(std::u16string& body, StringRef text, const std::array<char16_t, 256>* table) {
  body.assign(text.size(), u'\0');
  for (uint32_t i = 0; i < text.size(); ++i) {
    const unsigned char byte = text[i];
    if (byte == 0) return;
    // Without a table the byte's value is the unit, as in Latin-1.
    body[i] = table ? (*table)[byte] : byte;
  }
}

void AssignUnits(std::u16string& body, StringRef text, bool big_endian) {
  // An odd last byte is dropped: 5 bytes give 2 units.
  body.assign(text.size() / 2, u'\0');
  const unsigned char* in = text.Bytes();
  for (char16_t& unit : body) {
    // Put together from single bytes, so the host's byte order doesn't matter: 20 AC in big-endian
    // order is U+20AC.
    unit = static_cast<char16_t>(big_endian ? in[0] << 8 | in[1] : in[1] << 8 | in[0]);
    if (unit == 0) return;
    in += 2;
  }
}

void AssignPDFText(std::u16string& body, StringRef text) {
  // ConsumePrefix takes the mark off, so it doesn't become part of the body.
  if (text.ConsumePrefix("\xFE\xFF")) return AssignUnits(body, text, true);
  if (text.ConsumePrefix("\xFF\xFE")) return AssignUnits(body, text, false);
  if (text.ConsumePrefix("\xEF\xBB\xBF")) {
    body = Uni::ToUTF16Native(text);
  } else {
    AssignBytes(body, text, &Uni::PDFDocEncodingToUnicode);
  }
}

// UTF-8 stays readable, with "\x" written "\\x". In other bytes those from 0x80 up become "\xNN", and a backslash
// that would be misread before what follows becomes "\x5C".
void AssignEscaped(std::u16string& body, StringRef text) {
  const bool is_utf8 = Uni::IsStrictUTF8(text);
  if (is_utf8 && text.Find("\\x") == StringRef::kNotFound) {
    body = Uni::ToUTF16Native(text);
    return;
  }
  std::string escaped;
  escaped.reserve(text.size() + text.size() / 2);
  for (uint32_t i = 0; i < text.size(); ++i) {
    const unsigned char byte = text[i];
    const unsigned char next = i + 1 < text.size() ? text[i + 1] : 0;
    // The x itself follows in the next round. ConvertToName turns the doubled backslash back into
    // one.
    if (byte == '\\' && next == 'x') {
      escaped += "\\\\";
    } else if (!is_utf8 && (byte >= 0x80 || (byte == '\\' && (next == '\\' || next >= 0x80)))) {
      // A backslash kept before "\xE9" would make "\\xE9", which ConvertToName reads as the plain
      // text "\xE9"; so the bytes 5C E9 become "\x5C\xE9".
      escaped += "\\x";
      escaped += kHexDigits[byte >> 4];
      escaped += kHexDigits[byte & 15];
    } else {
      escaped += static_cast<char>(byte);
    }
  }
  // If the source wasn't UTF-8, only ASCII is left here, so the conversion gets well-formed input
  // either way.
  body = Uni::ToUTF16Native(escaped);
}

// Calls take(code_point) for each one. A high surrogate without its partner gives 0x81 and takes the next unit along.
template <class Take>
void ForEachCodePoint(UStringRef text, Take take) {
  for (uint32_t i = 0; i < text.size(); ++i) {
    const char16_t unit = text[i];
    // The upper six bits tell high surrogates, D800 to DBFF. A low one standing alone passes as
    // its own value.
    if (unit >> 10 != 0xD800 >> 10) {
      take(uint32_t{unit});
      continue;
    }
    // At the end of the text a zero fills in and leads to 0x81. The pair D83D DE00 gives 0x10000 +
    // (0x3D << 10 | 0x200) = 0x1F600.
    const char16_t next = ++i < text.size() ? text[i] : u'\0';
    take(next >> 10 == 0xDC00 >> 10 ? 0x10000u + ((unit & 0x3FFu) << 10 | (next & 0x3FFu)) : 0x81u);
  }
}

// Whether a PDF text string can hold the text in PDFDocEncoding: every unit has a byte, and they don't start like one
// of the marks of another encoding.
bool FitsPDFDocEncoding(UStringRef text) {
  const std::u16string_view view = text.View();
  if (view.starts_with(u"\u00FE\u00FF") || view.starts_with(u"\u00FF\u00FE") ||
      view.starts_with(u"\u00EF\u00BB\u00BF")) {
    return false;
  }
  // A zero unit fails as well and sends the text out as UTF-16; an empty text passes.
  return std::all_of(view.begin(), view.end(), [](char16_t unit) { return Uni::UnicodeToPDFDocEncoding(unit) > 0; });
}

// The text with U+FFFD for halves of pairs that stand alone: damaged documents have such texts.
std::u16string ReplaceHalfPairs(std::u16string text) {
  for (size_t i = 0; i < text.size(); ++i) {
    // The upper five bits cover both halves, D800 to DFFF.
    if (text[i] >> 11 != 0xD800 >> 11) continue;
    if (text[i] < 0xDC00 && i + 1 < text.size()) {
      ++i;
    } else {
      text[i] = u'\uFFFD';
    }
  }
  return text;
}

[[noreturn]] void ThrowNoName() { QOX_REQUIRE_AS("!bad_name_encoding", false, "UString does not represent a name"); }

}  // namespace

void UString::Assign(StringRef text, SourceEncoding encoding) {
  std::u16string& body = *m_body;
  if (text.empty()) return body.clear();
  switch (encoding) {
    case e_src_ascii:
    case e_src_default:
      return AssignBytes(body, text, nullptr);
    case e_src_pdfdoc:
      return AssignBytes(body, text, &Uni::PDFDocEncodingToUnicode);
    case e_src_cp1252:
      return AssignBytes(body, text, &Uni::CP1252ToUnicode);
    case e_src_pdftext:
      return AssignPDFText(body, text);
    case e_src_utf16be:
      // The mark is optional here and isn't kept.
      text.ConsumePrefix("\xFE\xFF");
      return AssignUnits(body, text, true);
    case e_src_utf8:
      body = Uni::ToUTF16Native(text);
      return;
    case e_src_escaped_bytes:
      return AssignEscaped(body, text);
  }
  body.clear();
}

std::string UString::ConvertToUtf8() const try {
  return Uni::FromUTF16Native(*m_body);
} catch (const Uni::UnicodeException&) {
  // Only reached when the plain conversion has raised, so well-formed text is never copied for the
  // repair.
  return Uni::FromUTF16Native(ReplaceHalfPairs(*m_body));
}

std::string UString::ConvertToAscii(bool latin1) const {
  // The first call measures, the second fills. Both need the same flags, or the size wouldn't
  // match the text.
  std::string result(WriteAscii(*this, nullptr, 0, false, latin1), '\0');
  WriteAscii(*this, result.data(), static_cast<uint32_t>(result.size()), false, latin1);
  return result;
}

std::u32string UString::ConvertToUtf32() const {
  std::u32string result;
  // A pair of units gives one element, so the unit count is enough.
  result.reserve(m_body->size());
  ForEachCodePoint(*m_body, [&](char32_t code_point) { result += code_point; });
  return result;
}

FlexVector<unsigned char, 128> UString::ConvertToPDFText() const {
  FlexVector<unsigned char, 128> result;
  result.Resize(WritePDFText(*this, nullptr, 0, false));
  WritePDFText(*this, reinterpret_cast<char*>(result.data()), result.size(), false);
  return result;
}

// Copies the text between escapes as UTF-8 and puts single bytes in place of the escapes. The view
// returned covers all that `out` holds, so the stream must be empty beforehand if the result is to
// be the name alone.
StringRef UString::ConvertToName(iStringStream& out) const {
  const std::u16string_view text = *m_body;
  size_t done = 0;  // what lies before is written
  const auto write_up_to = [&](size_t end) {
    if (end > done) Uni::AppendUTF8FromUTF16(text.substr(done, end - done), out);
  };
  for (size_t i = text.find(u"\\x"); i != text.npos; i = text.find(u"\\x", done)) {
    // Comparing with `done` also keeps text[i - 1] inside the text when the match is at its very
    // start.
    if (i > done && text[i - 1] == '\\') {  // "\\x" stands for "\x"
      write_up_to(i);
      out << "x";
      done = i + 2;
      continue;
    }
    if (i + 4 > text.size()) ThrowNoName();
    const char digits[] = {static_cast<char>(text[i + 2]), static_cast<char>(text[i + 3])};
    uint32_t byte;
    // AssignEscaped never writes "\x00", so a zero here isn't one of its escapes.
    if (!StringRef(digits, 2).ParseHexUInt32(&byte) || byte == 0) ThrowNoName();
    write_up_to(i);
    const char c = static_cast<char>(byte);
    out << StringRef(&c, 1);
    done = i + 4;
  }
  write_up_to(text.size());
  return out.GetStringRef();
}

// Units above 0x7F appear as escapes: U+00E9 prints as "\U00E9".
std::ostream& operator<<(std::ostream& out, const UString& text) { return out << text.ConvertToAscii(); }

void AssignText(UString& target, const char* text, int length, int encoding) {
  if (!text) throw Common::Exception("buf", __LINE__, "Common/UString", "qox::AssignText", "", 0);
  target.Assign(StringRef(text, length < 0 ? std::strlen(text) : length), UString::SourceEncoding(encoding));
}

UString FromUtf32(const uint32_t* text, int count) {
  size_t length = count;
  if (count < 0) {
    for (length = 0; text[length] != 0;) ++length;
  }
  UString result;
  result.Body().reserve(length);
  for (size_t i = 0; i < length; ++i) {
    // 0xFFFF and up go through PushBack, which stores 0x1F600 as the pair D83D DE00.
    if (text[i] < 0xFFFF) {
      result.Body() += static_cast<char16_t>(text[i]);  // a surrogate too
    } else {
      result.PushBack(text[i]);
    }
  }
  return result;
}

uint32_t WriteAscii(const UString& text, char* out, uint32_t size, bool terminate, bool latin1) {
  const char16_t limit = latin1 ? 0xFF : 0x7F;
  const std::u16string& body = text.Body();
  if (!out) {
    // An escape has six characters in place of one, hence five more: "a" and U+00E9 need 2 + 5 =
    // 7.
    const auto escaped = std::count_if(body.begin(), body.end(), [=](char16_t unit) { return unit > limit; });
    return static_cast<uint32_t>(body.size() + 5 * escaped + terminate);
  }
  if (size == 0) return 0;
  // A size of 0 has left already, so this can't wrap.
  const uint32_t room = size - terminate;
  uint32_t written = 0;
  for (const char16_t unit : body) {
    // An escape is written whole or not at all, and the text ends at the first unit that doesn't
    // fit.
    if (written + (unit > limit ? 6 : 1) > room) break;
    if (unit > limit) {
      out[written++] = '\\';
      out[written++] = 'U';
      for (int shift = 12; shift >= 0; shift -= 4) out[written++] = kHexDigits[unit >> shift & 15];
    } else {
      out[written++] = static_cast<char>(unit);
    }
  }
  if (terminate) out[written++] = '\0';
  return written;
}

uint32_t WriteUtf8(const UString& text, char* out, uint32_t size, bool terminate) {
  // Must come before the copy below, where `size - terminate` would wrap for 0.
  if (out && size == 0) return 0;
  const std::string utf8 = text.ConvertToUtf8();
  if (!out) return static_cast<uint32_t>(utf8.size() + terminate);
  auto written = static_cast<uint32_t>(utf8.copy(out, size - terminate));
  if (terminate) out[written++] = '\0';
  return written;
}

uint32_t WriteUtf32(const UString& text, uint32_t* out, uint32_t size, bool terminate) {
  uint32_t count = 0;
  const auto store = [&](uint32_t value) {
    if (out && count < size) out[count] = value;
    ++count;
  };
  ForEachCodePoint(text.View(), store);
  // Goes through `store`, so the zero is bounded and counted like the rest.
  if (terminate) store(0);
  return count;
}

uint32_t WritePDFText(const UString& text, char* out, uint32_t size, bool force_unicode) {
  const std::u16string& body = text.Body();
  if (!force_unicode && FitsPDFDocEncoding(body)) {
    if (!out) return text.GetLength();
    const uint32_t count = std::min(text.GetLength(), size);
    // FitsPDFDocEncoding has shown that every unit has a byte, so no -1 is cast here.
    std::transform(body.begin(), body.begin() + count, out, Uni::UnicodeToPDFDocEncoding);
    return count;
  }
  if (!out) return 2 * text.GetLength() + 2;
  if (size < 2) return 0;
  // One unit's room goes to the mark: a size of 7 holds 2 units, 6 bytes in all. A size below 2
  // would wrap here.
  const uint32_t count = std::min(text.GetLength(), size / 2 - 1);
  *out++ = '\xFE';
  *out++ = '\xFF';
  for (uint32_t i = 0; i < count; ++i) {
    *out++ = static_cast<char>(body[i] >> 8);
    *out++ = static_cast<char>(body[i]);
  }
  return 2 * count + 2;
}

}  // namespace qox
