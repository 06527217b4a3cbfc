// Takes HTML apart into tags, words and white space. Nothing is refused: what is wrong gets a warning.
#pragma once

#include <string>
#include <vector>

#include "base/sys/RunInfo.h"

namespace qox::Layout {

enum class HTMLTag : uint8_t {
  unknown,
  p,
  a,
  br,
  hr,
  b,
  strong,
  em,
  i,
  u,
  ins,
  ol,
  ul,
  li,
  h1,
  h2,
  h3,
  h4,
  h5,
  h6,
  span,
  table,
  tr,
  th,
  td,
  thead,
  tbody,
  tfoot,
  html,
  head,
  body,
  division,  // all others that text before and behind them doesn't run into
  unseen,    // whose text is none of the document
  empty,     // others that have no end tag
};

struct HTMLAttribute {
  StringRef name;
  std::string value;
};

struct HTMLElement {
  HTMLTag tag = HTMLTag::unknown;
  std::vector<HTMLAttribute> attributes;

  const std::string* GetAttribute(StringRef name) const;  // in any case; null: it has none
};

class HTMLTokenizer {
public:
  // The text must outlive it. Without `info` there are no warnings.
  HTMLTokenizer(StringRef text, RunInfo* info) : m_rest(text), m_info(info) {}

  enum class Token { end_of_text, start_tag, end_tag, whole_element, word, white_space };
  Token Next();

  // The element, or the word, that the last token is
  const HTMLElement& GetElement() const { return m_element; }
  const std::string& GetWord() const { return m_word; }

private:
  Token ReadTag();
  void ReadAttribute();
  std::string ReadValue();
  void SkipUnseen(StringRef name);
  std::string DecodeCharacterReferences(StringRef text) const;
  uint32_t DecodeCharacterReference(StringRef& text) const;
  uint32_t DecodeNumber(StringRef& text) const;
  void Warn(const char* message) const;

  StringRef m_rest;
  RunInfo* const m_info;
  HTMLElement m_element;
  std::string m_word;
};

uint32_t FindHTMLCharacter(StringRef name);  // 0: none has it

}  // namespace qox::Layout
