/*
 * Reads the head of a message or part into fields, and turns their values into UTF-8. The
 * constructor takes lines off the text it is given, so what is left there is the body. The getters
 * look a field up by name and decode on demand: encoded words for texts, escapes and pieces for
 * parameters. Both gather raw bytes before they convert them with DecodeMailText, because a
 * character may be cut between two pieces.
 */
#include "legacy/mail/mime/MimeHead.h"

#include <algorithm>
#include <map>

#include "base/core/Ascii.h"
#include "base/text/Base64Text.h"
#include "base/text/Unicode.h"
#include "legacy/cfb/TextDecode.h"

namespace qox::Legacy {

namespace {

constexpr StringRef kBlanks = " \t";
constexpr size_t kMostFields = 10'000;  // of a file that is no message, each line might be one

StringRef TakeLine(StringRef& text) {
  const StringRef line = text.TakeUntilChar('\n');
  text.ConsumePrefix("\n");
  return line.TrimEnd("\r");
}

// The opening quote is gone already; the loop's condition takes the closing one. A backslash is
// dropped just before a quote or another backslash, so C:\dir keeps its own.
std::string TakeQuoted(StringRef& text) {
  std::string value;
  while (!text.empty() && !text.ConsumePrefix("\"")) {
    if (text.StartsWith("\\\"") || text.StartsWith("\\\\")) text.TakeFront(1);
    value += text.TakeFront(1).Front();
  }
  return value;
}

using Parameters = std::map<std::string, std::string>;  // by their names in small letters

Parameters ReadParameters(StringRef field) {
  Parameters parameters;
  field.TakeUntilChar(';');
  while (field.ConsumePrefix(";")) {
    const std::string name = ToLower(field.TakeUntilAnyOf("=;").Trim(kBlanks).ToStdString());
    // A name without a value is skipped; its semicolon, still there, starts the next round.
    if (!field.ConsumePrefix("=")) continue;
    field = field.TrimStart(kBlanks);
    std::string value;
    if (field.ConsumePrefix("\"")) value = TakeQuoted(field);
    value += field.TakeUntilChar(';').TrimEnd(kBlanks).View();
    // Of two parameters with the same name, emplace keeps the first.
    parameters.emplace(name, std::move(value));
  }
  return parameters;
}

// One that tells its charset, or that stands in pieces. A "*" at the end of a name says that the value has escapes.
std::string JoinPieces(const Parameters& parameters, const std::string& name) {
  std::string bytes, charset;
  // Returns whether the piece exists, which ends the count at the first gap. The charset is looked
  // for in the first piece alone: utf-8''%C3%A4 and then .pdf give "ä.pdf".
  const auto add = [&](const std::string& piece, bool is_first) {
    const auto escaped = parameters.find(piece + "*"), plain = parameters.find(piece);
    if (escaped == parameters.end()) {
      if (plain != parameters.end()) bytes += plain->second;
      return plain != parameters.end();
    }
    StringRef value = escaped->second;
    if (is_first && value.Contains('\'')) {  // charset'language'value
      charset = value.TakeUntilChar('\'').ToStdString();
      value.ConsumePrefix("'");
      value.TakeUntilChar('\'');
      value.ConsumePrefix("'");
    }
    bytes += DecodeEscapes(value, '%');
    return true;
  };
  if (parameters.contains(name + "*"))
    add(name, true);
  else if (add(name + "*0", true))
    for (int i = 1; add(name + "*" + std::to_string(i), false); ++i) {
    }
  return DecodeMailText(bytes, charset);
}

struct EncodedWord {
  std::string charset, bytes;
};

// =?charset?Q?text?=, or with B for Base64. False: it is something else, and stays.
bool TakeWord(StringRef& text, EncodedWord& word) {
  // Works on a copy, so a word that turns out broken leaves the text where it was.
  StringRef rest = text;
  if (!rest.ConsumePrefix("=?")) return false;
  const StringRef charset = rest.TakeUntilChar('?').TakeUntilChar('*');  // a language may follow it
  rest.ConsumePrefix("?");
  const StringRef encoding = rest.TakeUntilChar('?');
  rest.ConsumePrefix("?");
  std::string content = rest.TakeUntilChar('?').ToStdString();
  const bool is_base64 = encoding.EqualsIgnoreCase("B");
  if ((!is_base64 && !encoding.EqualsIgnoreCase("Q")) || !rest.ConsumePrefix("?=")) return false;
  // Done before the escapes are decoded, so that an underscore written as =5F stays one.
  if (!is_base64) std::ranges::replace(content, '_', ' ');
  word = {ToLower(charset.ToStdString()), is_base64 ? DecodeMailBase64(content) : DecodeEscapes(content, '=')};
  text = rest;
  return true;
}

// Blanks between two encoded words count for nothing. A character may begin in one and end in the next.
std::string DecodeWords(StringRef text) {
  std::string decoded;
  EncodedWord last;
  const auto finish = [&] {
    decoded += DecodeMailText(last.bytes, last.charset);
    last = {};
  };
  while (!text.empty()) {
    const StringRef between = text.TakeFront(text.Find("=?"));
    EncodedWord word;
    if (!TakeWord(text, word)) {
      finish();
      decoded += between.View();
      // Takes the "=?" itself, or the same place would be found again without end.
      decoded += text.TakeFront(2).View();
      continue;
    }
    // An empty charset in last means that no word is waiting.
    const bool is_next = !last.charset.empty() && between.Trim(kBlanks).empty();
    // Joined as bytes: =C3 in one utf-8 word and =A4 in the next are one ä.
    if (is_next && word.charset == last.charset) {
      last.bytes += word.bytes;
      continue;
    }
    finish();
    if (!is_next) decoded += between.View();
    last = std::move(word);
  }
  finish();
  return decoded;
}

}  // namespace

// Fields beyond the limit are dropped, but their lines are still taken, so the text ends up behind
// the head all the same. Names stay views into the text, which must outlive the head; values are
// copies, as folded lines are added to them.
MimeHead::MimeHead(StringRef& text) {
  for (StringRef line; !(line = TakeLine(text)).empty();) {
    if (line.StartsWithAnyOf(kBlanks)) {
      if (!m_fields.empty()) m_fields.back().second += line.View();
    } else if (m_fields.size() < kMostFields) {
      const auto [name, value] = line.SplitAtChar(':');
      m_fields.emplace_back(name.TrimEnd(kBlanks), value.ToStdString());
    }
  }
}

// The view points into this object and must not outlive it.
StringRef MimeHead::Find(StringRef name) const {
  for (const auto& [known, value] : m_fields)
    if (known.EqualsIgnoreCase(name)) return StringRef(value).Trim(kBlanks);
  return {};
}

std::string MimeHead::GetText(StringRef name) const { return DecodeWords(DecodeMailText(Find(name), {})); }

std::string MimeHead::GetToken(StringRef name) const {
  return ToLower(Find(name).TakeUntilChar(';').Trim(kBlanks).ToStdString());
}

// The parameter has to be given in small letters, as the keys are.
std::string MimeHead::GetParameter(StringRef name, const std::string& parameter) const {
  const Parameters parameters = ReadParameters(Find(name));
  const std::string joined = JoinPieces(parameters, parameter);
  if (!joined.empty()) return joined;
  const auto plain = parameters.find(parameter);  // often with encoded words, against the rules
  return plain == parameters.end() ? std::string() : DecodeWords(DecodeMailText(plain->second, {}));
}

std::string DecodeMailText(StringRef bytes, StringRef charset) {
  const Bytes data(bytes.Bytes(), bytes.size());
  std::string name = ToLower(charset.Trim(kBlanks).ToStdString());
  if (name == "iso-8859-1") return DecodeText(data, e_page_western);  // as most programs mean it
  // A lone byte E9 is no valid UTF-8, so it is read as windows-1252 and becomes é.
  if (name == "us-ascii" || !IsKnownCharset(name)) name = Uni::IsStrictUTF8(bytes) ? "utf-8" : "windows-1252";
  return DecodeText(data, name);
}

std::string DecodeEscapes(StringRef text, char sign) {
  std::string bytes;
  bytes.reserve(text.size());
  while (!text.empty()) {
    bytes += text.TakeUntilChar(sign).View();
    // Sign and digits need three characters. =E9 gives 14 << 4 | 9 = 233; in =4G the sign is kept
    // as it is.
    const int high = text.size() > 2 ? HexDigit(text[1]) : -1, low = text.size() > 2 ? HexDigit(text[2]) : -1;
    if (high < 0 || low < 0) {
      bytes += text.TakeFront(1).View();
    } else {
      bytes += static_cast<char>(high << 4 | low);
      text.TakeFront(3);
    }
  }
  return bytes;
}

std::string DecodeMailBase64(StringRef text) {
  std::string digits = text.ToStdString();
  // This takes out line breaks and the padding "=" too, so the decoder gets bare digits.
  std::erase_if(digits, [](char c) { return !IsLetter(c) && !IsDigit(c) && c != '+' && c != '/'; });
  return Common::Base64DecodeText(digits);
}

}  // namespace qox::Legacy
