// The styles of a Word document, each with all that it inherits.
#pragma once

#include <map>
#include <string>

#include "ooxml/word/format/ParagraphProperties.h"

namespace qox::OOXML {

struct WordStyle {
  StringRef GetName() const;  // as users see it
  StringRef GetId() const;

  const XML::Node* node = nullptr;  // w:style; null: the document names no default
  const WordStyle* base = nullptr;
  RunProperties run;              // with those of its bases, without the defaults of the document
  ParagraphProperties paragraph;  // likewise
  std::optional<XML::Emu> list_start_indent, list_first_indent;  // that hold in its list, too: no base names one above
  enum class State : uint8_t { unread, in_chain, done } state = State::unread;  // while the sheet is made
};

class StyleSheet {
public:
  // Styles that are based on each other in a circle end where it closes. The standard one may be that of a new
  // document.
  StyleSheet(const XML::Node* styles, const FormatContext& context, bool has_new_standard);

  // Ids differ by case. Of styles with one id the last counts.
  const WordStyle* Find(XML::Token kind, StringRef id) const;
  const WordStyle* FindOfRun(const XML::Node& properties) const;  // that w:rStyle names
  // A paragraph's style by the name that users see, in whatever language, or by its id.
  const WordStyle* FindNamed(StringRef name) const;
  const WordStyle& GetDefault(XML::Token kind) const;
  const WordStyle& FindOrDefault(XML::Token kind, std::optional<StringRef> id) const;

  RunProperties default_run;
  ParagraphProperties default_paragraph;

private:
  void ReadDefaults(const XML::Node* defaults, const FormatContext& context);
  static void SetNewStandard(const FormatContext& context, WordStyle& style);
  void Resolve(WordStyle& style, const FormatContext& context);

  using Key = std::pair<XML::Token, std::string>;
  std::map<Key, WordStyle> m_styles;
  std::map<XML::Token, const WordStyle*> m_defaults;
  std::map<std::string, const WordStyle*> m_named;  // those of paragraphs, see NormalizeStyleName
};

}  // namespace qox::OOXML
