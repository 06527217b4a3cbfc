#include "editor/formats/MarkedText.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "base/core/Rounding.h"
#include "base/text/UString.h"
#include "base/text/Unicode.h"
#include "base/values/CSSStyle.h"
#include "base/values/WebColor.h"
#include "editor/EditError.h"
#include "layout/template/markup/HTMLTokenizer.h"

namespace qox::PDF::Editor {
namespace {

constexpr size_t kMostLevels = 200;       // of marks within each other; deeper ones change nothing
constexpr size_t kDeepestLevel = 10'000;  // no text has as many
constexpr double kHeadingSizes[] = {2, 1.5, 1.17, 1, 0.83, 0.67};

bool IsXMLName(StringRef name) { return name == "amp" || name == "lt" || name == "gt" || name == "quot"; }

bool IsHeading(const std::string& name) {
  return name.size() == 2 && name[0] == 'h' && name[1] >= '1' &&
         name[1] < '1' + static_cast<int>(std::size(kHeadingSizes));
}

bool IsParagraph(const std::string& name) { return name == "p" || name == "li" || name == "div" || IsHeading(name); }
bool IsList(const std::string& name) { return name == "ul" || name == "ol"; }

std::optional<double> ReadNumber(StringRef text) {
  double number = 0;
  return text.TrimStart(" ").ConsumeDouble(&number) ? std::optional(number) : std::nullopt;
}

std::optional<uint32_t> ReadColour(const std::string& text) {
  std::optional<uint32_t> colour = ReadWebColor(text);
  if (!colour) colour = ReadWebColor('#' + text);
  return colour ? std::optional(*colour & 0xFFFFFF) : std::nullopt;
}

void ReadSize(StringRef value, MarkedStyle& style) {
  constexpr std::pair<const char*, double> kWords[] = {{"xx-small", 0.57}, {"x-small", 0.71}, {"small", 0.86},
                                                       {"medium", 1},      {"large", 1.29},   {"x-large", 1.71},
                                                       {"xx-large", 2.57}};
  for (const auto& [word, times] : kWords)
    if (value.EqualsIgnoreCase(word)) {
      style.times_larger = times;
      style.size = 0;
    }
  if (const std::optional<double> size = ReadNumber(value); size && *size > 0) {
    style.size = *size;
    style.times_larger = 0;
  }
}

char ReadAlignment(StringRef name) {
  constexpr std::pair<const char*, char> kNames[] = {{"left", 'L'},    {"center", 'C'},     {"right", 'R'},
                                                     {"justify", 'F'}, {"justifyAll", 'A'}, {"justifyRight", 'f'}};
  for (const auto& [known, code] : kNames)
    if (name.EqualsIgnoreCase(known)) return code;
  return 0;
}

void ReadDeclarations(const CSSStyle& css, MarkedStyle& style) {
  const auto read = [&css](const char* name, auto use) {
    if (const auto found = css.declarations.find(name); found != css.declarations.end()) use(found->second);
  };
  read("font-weight", [&](const std::string& value) { style.is_bold = ToLower(value).find("bold") != value.npos; });
  read("font-style", [&](const std::string& value) { style.is_italic = ToLower(value).find("italic") != value.npos; });
  read("text-decoration", [&](const std::string& value) {
    style.is_underlined = value.find("underline") != value.npos;
    style.is_struck = value.find("line-through") != value.npos;
  });
  read("underline", [&](const std::string& value) { style.is_underlined = ReadNumber(value).value_or(0) != 0; });
  read("font-family", [&](const std::string& value) { style.font = value; });
  read("font-size", [&](const std::string& value) { ReadSize(value, style); });
  read("color", [&](const std::string& value) { style.colour = ReadColour(value); });
  read("colid", [&](const std::string& value) { style.swatch = ToInt32Saturated(ReadNumber(value).value_or(-1)); });
  read("text-rise", [&](const std::string& value) { style.rise = ReadNumber(value); });
  read("text-scale", [&](const std::string& value) { style.width = ReadNumber(value); });
  read("letter-spacing", [&](const std::string& value) { style.spacing = ReadNumber(value); });
  read("link", [&](const std::string& value) { style.link = value; });
}

// "12-3": of paragraph 12, the style 3
void ReadOriginal(std::string_view id, MarkedStyle& style) {
  uint32_t number = 0;
  if (const size_t middle = id.rfind('-'); middle != id.npos && StringRef(id.substr(middle + 1)).ParseUInt32(&number))
    style.original = number;
}

void ReadElement(const std::string& name, pugi::xml_node node, MarkedStyle& style) {
  if (name == "b" || name == "strong" || IsHeading(name)) style.is_bold = true;
  if (name == "i" || name == "em") style.is_italic = true;
  if (name == "u") style.is_underlined = true;
  if (name == "s" || name == "strike") style.is_struck = true;
  if (name == "sup") style.rise = 1;
  if (name == "sub") style.rise = -1;
  if (IsHeading(name)) style.times_larger = kHeadingSizes[name[1] - '1'];
  if (name == "a") style.link = node.attribute("href").value();
  if (name == "g" || name == "pc") ReadOriginal(node.attribute("id").value(), style);
  if (const std::string_view colours = node.attribute("class").value(); colours.starts_with("colid:"))
    ReadDeclarations(CSSStyle(colours), style);
  if (const pugi::xml_attribute css = node.attribute("style")) ReadDeclarations(CSSStyle(css.value()), style);
}

class MarkedTextReader {
public:
  std::vector<MarkedParagraph> Read(pugi::xml_node root) {
    for (pugi::xml_node node = root;; node = node.next_sibling()) {
      Enter(node);
      while (node.first_child()) Enter(node = node.first_child());
      while (node != root && !node.next_sibling()) {
        Leave(node);
        node = node.parent();
      }
      Leave(node);
      if (node == root) return std::move(m_paragraphs);
    }
  }

private:
  void Enter(pugi::xml_node node) {
    if (node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata) AddText(node.value());
    if (node.type() != pugi::node_element) return;
    if (m_styles.size() > kDeepestLevel) FailEdit(EditCode::limit_check, "Too many elements within each other");
    m_styles.push_back(m_styles.back());
    const std::string name = ToLower(std::string(node.name()));
    if (name == "br") Add(U'\n');
    if (name == "tab") Add(U'\t');
    if (IsList(name)) m_lists.push_back(name == "ol");
    if (IsParagraph(name)) BeginParagraph(name, node);
    if (m_styles.size() > kMostLevels) return;
    const auto style = std::make_shared<MarkedStyle>(*m_styles.back());
    ReadElement(name, node, *style);
    m_styles.back() = style;
  }

  void Leave(pugi::xml_node node) {
    if (node.type() != pugi::node_element) return;
    m_styles.pop_back();
    const std::string name = ToLower(std::string(node.name()));
    if (IsList(name)) m_lists.pop_back();
    if (IsParagraph(name)) m_is_open = m_is_untouched = m_needs_blank = false;
  }

  void BeginParagraph(const std::string& name, pugi::xml_node node) {
    if (!m_is_untouched) m_paragraphs.emplace_back();  // else it is in one that says nothing itself
    m_is_open = m_is_untouched = true;
    m_needs_blank = false;
    MarkedParagraph& paragraph = m_paragraphs.back();
    if (name == "li") {
      paragraph.list_level = std::max<uint32_t>(static_cast<uint32_t>(m_lists.size()), 1);
      paragraph.is_numbered = !m_lists.empty() && m_lists.back();
    }
    const CSSStyle css(node.attribute("style").value());
    if (const auto place = css.declarations.find("text-align"); place != css.declarations.end())
      paragraph.alignment = ReadAlignment(place->second);
  }

  void AddText(const char* value) {
    const std::string text = StringRef(value).Contains('&') ? DecodeHTMLNames(value) : value;
    const bool is_blank = text.find_first_not_of(" \t\n") == text.npos;
    if (!m_is_open && is_blank && (text.find('\n') != text.npos || !m_paragraphs.empty()))
      return;  // between paragraphs
    const std::u32string units = UString(text).ConvertToUtf32();
    for (size_t i = 0; i < units.size();) {
      const std::u32string blanks = units.substr(i, units.find_first_not_of(U" \t\n", i) - i);
      if (blanks.find(U'\n') != blanks.npos)
        m_needs_blank = true;
      else
        for (const char32_t blank : blanks) Add(blank);
      i += blanks.size();
      if (i == units.size()) break;
      Add(units[i] == U'\r' ? U'\n' : units[i]);
      ++i;
    }
  }

  void Add(char32_t unit) {
    if (!m_is_open) {
      m_paragraphs.emplace_back();
      m_is_open = true;
    }
    m_is_untouched = false;
    std::vector<MarkedRun>& runs = m_paragraphs.back().runs;
    const bool needs_blank =
        std::exchange(m_needs_blank, false) && unit != U'\n' && !runs.empty() && runs.back().text.back() != U'\n';
    if (runs.empty() || runs.back().style != m_styles.back()) runs.push_back({{}, m_styles.back()});
    if (needs_blank) runs.back().text += U' ';
    runs.back().text += unit;
  }

  std::vector<MarkedParagraph> m_paragraphs;
  std::vector<std::shared_ptr<const MarkedStyle>> m_styles{std::make_shared<const MarkedStyle>()};
  std::vector<bool> m_lists;    // that are open: whether they have numbers
  bool m_is_open = false;       // the last paragraph takes text
  bool m_is_untouched = false;  // and has none yet
  bool m_needs_blank = false;   // in front of the next letter
};

}  // namespace

std::u32string MarkedParagraph::GetText() const {
  std::u32string text;
  for (const MarkedRun& run : runs) text += run.text;
  return text;
}

std::vector<MarkedParagraph> ReadMarkedText(pugi::xml_node text) { return MarkedTextReader().Read(text); }

std::string DecodeHTMLNames(StringRef text) {
  std::string result;
  while (!text.empty()) {
    result += text.TakeUntilChar('&').View();
    if (!text.ConsumePrefix("&")) break;
    StringRef rest = text;
    const StringRef name = rest.TakeWhile([](char c) { return IsLetter(c) || IsDigit(c); });
    const uint32_t character = rest.Front() == ';' && !IsXMLName(name) ? Layout::FindHTMLCharacter(name) : 0;
    if (character) {
      result += Uni::FromUTF32(&character, 1, false);
      text = rest.SubView(1);
    } else {
      result += '&';
    }
  }
  return result;
}

}  // namespace qox::PDF::Editor
