/*
 * Cuts HTML into words, white space and tags, one for each call of Next. The position is `m_rest`,
 * which every step shortens from the front, and the caller finds the latest word or element in
 * `m_word` and `m_element`. ReadTag collects the attributes of a tag, and character references are
 * decoded in words and attribute values alike. Faulty markup is reported through Warn and reading
 * goes on; whether start and end tags match is left to the caller.
 */
#include "layout/template/markup/HTMLTokenizer.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "base/text/Unicode.h"
#include "layout/template/markup/CSSValues.h"

namespace qox::Layout {
namespace {

constexpr struct {
  std::string_view name;
  HTMLTag tag;
} kTags[] = {
    {"p", HTMLTag::p},         {"a", HTMLTag::a},           {"br", HTMLTag::br},       {"hr", HTMLTag::hr},
    {"b", HTMLTag::b},         {"strong", HTMLTag::strong}, {"em", HTMLTag::em},       {"i", HTMLTag::i},
    {"u", HTMLTag::u},         {"ins", HTMLTag::ins},       {"ol", HTMLTag::ol},       {"ul", HTMLTag::ul},
    {"li", HTMLTag::li},       {"h1", HTMLTag::h1},         {"h2", HTMLTag::h2},       {"h3", HTMLTag::h3},
    {"h4", HTMLTag::h4},       {"h5", HTMLTag::h5},         {"h6", HTMLTag::h6},       {"span", HTMLTag::span},
    {"table", HTMLTag::table}, {"tr", HTMLTag::tr},         {"th", HTMLTag::th},       {"td", HTMLTag::td},
    {"thead", HTMLTag::thead}, {"tbody", HTMLTag::tbody},   {"tfoot", HTMLTag::tfoot}, {"html", HTMLTag::html},
    {"head", HTMLTag::head},   {"body", HTMLTag::body},
};
// Blocks with no treatment of their own share one tag, so the reader need not know them apart.
constexpr std::string_view kDivisions[] = {"address", "article", "aside", "blockquote", "center", "dd",
                                           "div",     "dl",      "dt",    "figure",     "footer", "form",
                                           "header",  "main",    "nav",   "pre",        "section"};
// Their content is no text to show, so ReadTag skips it together with the end tag.
constexpr std::string_view kUnseen[] = {"script", "style", "title"};
// These never have an end tag and so must not come out as start tags, which would wait for one.
constexpr std::string_view kEmpty[] = {"area", "base", "col",   "embed",  "img",   "input",
                                       "link", "meta", "param", "source", "track", "wbr"};

HTMLTag FindTag(StringRef name) {
  const std::string lower = ToLower(name.ToStdString());
  for (const auto& [known, tag] : kTags)
    if (known == lower) return tag;
  if (std::ranges::count(kDivisions, lower)) return HTMLTag::division;
  if (std::ranges::count(kUnseen, lower)) return HTMLTag::unseen;
  return std::ranges::count(kEmpty, lower) ? HTMLTag::empty : HTMLTag::unknown;
}

bool IsWhiteSpace(char c) { return kCSSWhiteSpace.Contains(c); }
bool IsNameCharacter(char c) { return IsLetter(c) || IsDigit(c); }
bool IsVoid(HTMLTag tag) { return tag == HTMLTag::br || tag == HTMLTag::hr; }

}  // namespace

const std::string* HTMLElement::GetAttribute(StringRef name) const {
  // When an attribute is written twice, the first one counts.
  const auto found = std::ranges::find_if(
      attributes, [&](const HTMLAttribute& attribute) { return attribute.name.EqualsIgnoreCase(name); });
  return found == attributes.end() ? nullptr : &found->value;
}

void HTMLTokenizer::Warn(const char* message) const {
  if (m_info) m_info->Warn("HTML parse error: " + std::string(message));
}

HTMLTokenizer::Token HTMLTokenizer::Next() {
  while (!m_rest.empty()) {
    // A whole run of white space makes one token.
    if (!m_rest.TakeWhile(IsWhiteSpace).empty()) return Token::white_space;
    if (m_rest.Front() != '<') {
      // The word is cut out before it is decoded, so a "<" or a space written as a character
      // reference stays part of it and starts no tag.
      m_word = DecodeCharacterReferences(m_rest.TakeWhile([](char c) { return c != '<' && !IsWhiteSpace(c); }));
      return Token::word;
    }
    // Comments must be tried before declarations, which begin alike but end at the first ">", a
    // character that a comment may contain.
    if (m_rest.ConsumePrefix("<!--")) {
      m_rest = m_rest.After("-->").second;
    } else if (m_rest.StartsWith("<!") || m_rest.StartsWith("<?")) {
      m_rest = m_rest.After(">").second;
    } else {
      return ReadTag();
    }
  }
  return Token::end_of_text;
}

HTMLTokenizer::Token HTMLTokenizer::ReadTag() {
  m_rest.ConsumePrefix("<");
  if (m_rest.empty()) Warn("Invalid opening tag");
  const bool is_end = m_rest.ConsumePrefix("/");
  const StringRef name = m_rest.TakeWhile(IsNameCharacter);
  const HTMLTag tag = FindTag(name);
  // Drops the attributes of the tag before.
  m_element = {tag, {}};
  if (is_end && IsVoid(tag)) Warn("Void element end tag.");
  // Void and empty elements are whole even without a slash. This holds for their end tags too, so
  // a br written as an end tag still breaks the line.
  bool is_whole = IsVoid(tag) || tag == HTMLTag::empty;
  // The condition itself takes the closing ">". White space is skipped before each look, so the
  // loop sees either the end of the tag or the start of an attribute.
  for (m_rest.TakeWhile(IsWhiteSpace); !m_rest.empty() && !m_rest.ConsumePrefix(">"); m_rest.TakeWhile(IsWhiteSpace)) {
    if (is_end) Warn("End tag contains extra characters.");
    if (m_rest.ConsumePrefix("/>")) {
      if (tag != HTMLTag::unknown && !is_whole) Warn("Self-closing non-void element");
      // A slash at the end closes any element, even a paragraph, for which there is a warning; the
      // caller then gets neither a start nor an end tag for it.
      is_whole = true;
      break;
    }
    ReadAttribute();
  }
  if (is_whole) return Token::whole_element;
  if (tag == HTMLTag::unseen && !is_end) {
    SkipUnseen(name);
    return Token::whole_element;
  }
  return is_end ? Token::end_tag : Token::start_tag;
}

void HTMLTokenizer::SkipUnseen(StringRef name) {
  while (!m_rest.empty()) {
    // Goes from one end tag to the next until the name fits, so another end tag inside a script's
    // string doesn't end the skipping.
    m_rest = m_rest.After("</").second;
    if (!m_rest.ConsumePrefixIgnoreCase(name)) continue;
    m_rest = m_rest.After(">").second;
    return;
  }
}

void HTMLTokenizer::ReadAttribute() {
  const StringRef name = m_rest.TakeWhile([](char c) { return !StringRef("\"'>/=").Contains(c) && !IsWhiteSpace(c); });
  m_rest.TakeWhile(IsWhiteSpace);
  const bool has_value = m_rest.ConsumePrefix("=");
  if (name.empty()) {
    Warn("Invalid attribute name.");
    // Drops what can't begin a name, such as a stray quote or slash. Without this nothing would be
    // taken, and the loop in ReadTag would never end.
    if (!has_value && !m_rest.empty()) m_rest.TakeFront(1);
  }
  // An attribute without "=" is kept with an empty value, so GetAttribute finds it and doesn't
  // return null.
  std::string value = has_value ? ReadValue() : std::string();
  if (!name.empty()) m_element.attributes.push_back({name, std::move(value)});
}

std::string HTMLTokenizer::ReadValue() {
  m_rest.TakeWhile(IsWhiteSpace);
  const char quote = m_rest.Front();
  if (quote != '"' && quote != '\'') {
    const StringRef value =
        m_rest.TakeWhile([](char c) { return !StringRef("\"'>=").Contains(c) && !IsWhiteSpace(c); });
    if (value.empty()) Warn("Empty unquoted attribute value.");
    return DecodeCharacterReferences(value);
  }
  m_rest.TakeFront(1);
  const uint32_t end = m_rest.FindChar(quote);
  if (end == StringRef::kNotFound) Warn("Unclosed quoted attribute value.");
  // Without a closing quote the value is all the rest of the text, as the end is limited to its
  // size.
  const StringRef value = m_rest.TakeFront(std::min(end, m_rest.size()));
  if (!m_rest.empty()) m_rest.TakeFront(1);
  return DecodeCharacterReferences(value);
}

std::string HTMLTokenizer::DecodeCharacterReferences(StringRef text) const {
  std::string decoded;
  while (!text.empty()) {
    decoded += text.TakeWhile([](char c) { return c != '&'; }).View();
    if (!text.ConsumePrefix("&")) break;
    // Decoding works on a copy, so a failure takes nothing: only "&" is added and the letters
    // behind it follow as plain text. "a&amp;b" becomes "a&b", and since the result isn't read
    // again, "&amp;lt;" stays "&lt;".
    StringRef rest = text;
    if (const uint32_t character = DecodeCharacterReference(rest)) {
      decoded += Uni::FromUTF32(&character, 1, false);
      text = rest;
    } else {
      decoded += '&';
    }
  }
  return decoded;
}

// Returns 0 for what is none.
uint32_t HTMLTokenizer::DecodeCharacterReference(StringRef& text) const {
  if (text.ConsumePrefix("#")) return DecodeNumber(text);
  const uint32_t character = FindHTMLCharacter(text.TakeWhile(IsNameCharacter));
  // The semicolon is taken if it is there. Without it only characters below 0xFF pass: "&copy"
  // (0xA9) is decoded, while "&euro" (0x20AC) gives a warning and stays as written.
  if (!character || text.ConsumePrefix(";") || character < 0xFF) return character;
  Warn("Character named reference doesn't have semicolon terminator.");
  return 0;
}

uint32_t HTMLTokenizer::DecodeNumber(StringRef& text) const {
  // "&#x41;" and "&#65;" both give "A".
  const bool is_hex = text.ConsumePrefixIgnoreCase("x");
  const StringRef digits = text.TakeWhile([&](char c) { return is_hex ? HexDigit(c) >= 0 : IsDigit(c); });
  uint32_t character = 0;
  if (!(is_hex ? digits.ParseHexUInt32(&character) : digits.ParseUInt32(&character))) {
    Warn(is_hex ? "Invalid hex numeric character reference." : "Invalid decimal numeric character reference.");
    return 0;
  }
  // Unlike with most named references, a missing semicolon brings a warning but the character
  // still counts.
  if (!text.ConsumePrefix(";")) Warn("Character reference doesn't have semicolon terminator.");
  // Refuses null, the carriage return, the control characters from 0x80 to 0x9F, surrogates and
  // what lies beyond Unicode. The 0 returned for them makes the caller keep the reference as it
  // was written.
  const bool is_valid = character != 0 && character != 0x0D && !(character >= 0x80 && character <= 0x9F) &&
                        !(character >= 0xD800 && character <= 0xDFFF) && character <= 0x10FFFF;
  if (!is_valid) Warn("Invalid numeric character reference (out of range).");
  return is_valid ? character : 0;
}

}  // namespace qox::Layout
