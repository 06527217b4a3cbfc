/*
 * Gets back the HTML that an RTF document was made of. HtmlReader goes through the tokens once:
 * ReadWord handles the words that steer it, and what it turns down goes to m_text as text unless
 * it is fenced. State is saved at each opening brace and restored at the closing one, so fonts and
 * fences end with their group.
 */
#include "legacy/mail/outlook/HtmlInRtf.h"

#include "legacy/rtf/format/RtfHeader.h"
#include "legacy/rtf/read/RtfText.h"

namespace qox::Legacy {

namespace {

class HtmlReader {
public:
  explicit HtmlReader(Bytes rtf) : m_reader(rtf) {}

  std::string Read() {
    for (RtfToken token = m_reader.Next(); token.kind != RtfToken::end; token = m_reader.Next()) {
      // True just for the token right behind \*, as each token overwrites the flag.
      const bool is_optional = std::exchange(m_is_optional, token.kind == RtfToken::sign && token.text == "*");
      if (token.kind == RtfToken::open) {
        m_text.StopSkipping();
        m_groups.push_back(m_state);
      } else if (token.kind == RtfToken::close) {
        m_text.StopSkipping();
        // A closing brace too many ends the document; what was read until then is kept.
        if (m_groups.empty()) break;
        m_state = m_groups.back();
        m_groups.pop_back();
        m_text.SetCodePage(m_state.code_page);
      } else if (token.kind != RtfToken::word || !ReadWord(token, is_optional)) {
        if (!m_state.is_fenced) m_text.Add(token, m_state.replaced);
      }
    }
    return m_html + m_text.Take();
  }

private:
  struct State {
    uint32_t code_page = e_page_western;
    int replaced = 1;
    bool is_fenced = false;
  };

  // False when it stands for text.
  bool ReadWord(const RtfToken& word, bool is_optional) {
    constexpr StringRef kSkipped[] = {"colortbl", "stylesheet", "info", "pntext", "pict"};
    // Must come before the test of is_optional: the group begins with \* but its content is the
    // tag itself, so {\*\htmltag64 <p>} has to run on as text.
    if (word.Is("htmltag")) return true;
    if (is_optional || std::ranges::find(kSkipped, word.text) != std::end(kSkipped)) {
      m_reader.SkipGroup();
    } else if (word.Is("fonttbl")) {
      m_header.ReadFonts(m_reader);
      // The table stands in a group of its own, so the default font's page goes into the saved
      // state, which the closing brace makes current.
      if (!m_groups.empty()) m_groups.back().code_page = m_header.GetCodePage(m_header.default_font);
    } else if (word.Is("ansicpg")) {
      m_header.code_page = static_cast<uint32_t>(word.number);
    } else if (word.Is("deff")) {
      m_header.default_font = word.number;
    } else if (word.Is("f")) {
      m_state.code_page = m_header.GetCodePage(word.number);
      m_text.SetCodePage(m_state.code_page);
    } else if (word.Is("uc")) {
      m_state.replaced = word.number;
    } else if (word.Is("htmlrtf")) {
      m_state.is_fenced = word.GetNumber(1) != 0;
    } else if (word.Is("par") || word.Is("line")) {
      // A fenced \par is still reported as handled, or it would be passed on as text.
      if (!m_state.is_fenced) m_html += m_text.Take() + "\r\n";
    } else if (word.Is("tab")) {
      if (!m_state.is_fenced) m_text.AddCharacter('\t');
    } else {
      return false;
    }
    return true;
  }

  RtfReader m_reader;
  RtfHeader m_header;
  RtfText m_text;
  State m_state;
  std::vector<State> m_groups;
  bool m_is_optional = false;
  std::string m_html;
};

}  // namespace

bool HoldsHtml(Bytes rtf) {
  constexpr int kFirst = 20;  // words that may stand before the one that says so
  RtfReader reader(rtf);
  for (int i = 0; i < kFirst; ++i)
    if (reader.Next().Is("fromhtml")) return true;
  return false;
}

std::string TakeHtml(Bytes rtf) { return HtmlReader(rtf).Read(); }

}  // namespace qox::Legacy
