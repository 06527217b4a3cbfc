/*
 * Turns text with numeric codes into text with the template's own markups. ReadPlainTranslation
 * cuts the file in two: the font table goes through ReadFonts into a map, and PlainReader walks
 * the text before it. Read looks for a code at each place, Apply writes the beginning of its
 * markup, and Close writes the ends of those still open. The macros read the reader's current
 * paragraph and font at the moment they are expanded, so both must be set first. A reader serves
 * for one text, as Read moves its result out.
 */
#include "editor/translate/PlainTranslation.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "base/text/XmlEscape.h"
#include "editor/EditError.h"
#include "editor/formats/CharacterMap.h"
#include "editor/formats/Macros.h"

namespace qox::PDF::Editor {
namespace {

constexpr char kBegin[] = "1D00D1";  // the code of the document itself
constexpr size_t kMostDigits = 99;

// Of two that begin alike, the first one counts. Texts don't need the others, whose codes go.
constexpr struct {
  const char* name;
  bool is_written;
} kSections[] = {{"BOLD MARKUP", false},
                 {"ITALIC MARKUP", false},
                 {"MONO SPACED MARKUP", false},
                 {"SERIF MARKUP", true},
                 {"SANS SERIF MARKUP", false},
                 {"SUPER SCRIPT MARKUP", false},
                 {"SUB SCRIPT MARKUP", false},
                 {"HIGHLIGHT", false},
                 {"COLOUR", false},
                 {"COLOUR_ID", false},
                 {"IS_RAW_CHAR", false},
                 {"CLASS SPAN", false},
                 {"FOOTNOTE REFERENCE", false},
                 {"PARA MARKUP", true},
                 {"TABLE MARKUP", false},
                 {"ROW MARKUP", false},
                 {"CELL MARKUP", false},
                 {"STORY MARKUP", true},
                 {"UNDERLINE MARKUP", false},
                 {"DECORATION MARKUP", false},
                 {"FONT MARKUP", true},
                 {"FONT SIZE MARKUP", false},
                 {"DOC MARKUP", true},
                 {"TEXT RISE MARKUP", false},
                 {"TEXT SCALE MARKUP", false},
                 {"BULLET LIST", false},
                 {"LIST ITEM", false},
                 {"CHARSTYLE_DEFS MARKUP", false},
                 {"CHARSTYLE_USE MARKUP", false},
                 {"SEGMENTS MARKUP", false},
                 {"GALLEY_DEFS MARKUP", false},
                 {"IS RAW CHAR MARKUP", false},
                 {"HREF MARKUP", false}};

struct CodedMarkup {
  StringRef section, prefix, suffix, begin, end;
  bool is_written;
  bool holds_others;  // else it stands alone, such as a line end
};

std::vector<CodedMarkup> ReadMarkups(const Preferences& preferences) {
  std::vector<CodedMarkup> markups;
  for (const auto& [name, is_written] : kSections) {
    const auto find = [&preferences, section = name](const char* key) {
      const std::string* const text = preferences.Find(section, key);
      return text ? StringRef(*text) : StringRef();
    };
    // An empty prefix would match at each place, and if the suffix were empty too, the code would
    // have the length 0 and Read would never get on.
    if (!preferences.Find(name, "Start") || find("Prefix").empty()) continue;
    const bool holds_others = !find("Nesting Level").TrimStart(" \t\r\n").StartsWith("-");
    markups.push_back({name, find("Prefix"), find("Suffix"), find("Start"), find("End"), is_written, holds_others});
  }
  return markups;
}

// An entry is four hexadecimal digits, a name and the end mark: "0001TimesBold9F" gives 1 and the
// nine letters from index 4 to 13. The first entry that breaks this form ends the reading, and the
// fonts before it stay. Of two with the same number, the first one counts.
std::map<uint32_t, std::string> ReadFonts(std::string_view table) {
  constexpr size_t kDigits = 4;
  std::map<uint32_t, std::string> fonts;
  while (true) {
    table.remove_prefix(std::min(table.find_first_not_of(" \t\r\n"), table.size()));
    // The search starts behind the digits, as these may hold the end mark themselves: 009F is the
    // number 159.
    const size_t end = table.find(kFontEnd, kDigits);
    if (end == table.npos) return fonts;
    uint32_t number = 0;
    for (const char c : table.substr(0, kDigits)) {
      if (HexDigit(c) < 0) return fonts;
      number = number * 16 + static_cast<uint32_t>(HexDigit(c));
    }
    fonts.emplace(number, table.substr(kDigits, end - kDigits));
    table.remove_prefix(end + sizeof kFontEnd - 1);
  }
}

class PlainReader {
public:
  PlainReader(const Preferences& preferences, std::map<uint32_t, std::string> fonts)
      : m_markups(ReadMarkups(preferences)), m_characters(preferences), m_fonts(std::move(fonts)) {
    m_macros.Add("FID", 0, [this](const Macros::Arguments&) { return m_paragraph; });
    m_macros.Add("FONTID", 0, [this](const Macros::Arguments&) { return m_font; });
    m_macros.Add("FONTNAME", 0, [this](const Macros::Arguments&) { return XMLEscapeAttribute(m_font_name); });
    // What only documents can tell, no translation needs.
    for (const char* const name : {"DOCNAME", "FNAME", "SOURCELANG", "XLIFFVERSION", "PAGECOUNT", "PAGE", "PAGEUID",
                                   "GALLEY_ID", "GALLEY_IDS", "GALLEY_OID", "GALLEY_OIDS", "Align", "LISTLEVEL"})
      m_macros.Add(name, 0, [](const Macros::Arguments&) { return std::string(); });
    // If the map changes an ampersand, its output counts as escaped, and AddText must not escape
    // it a second time.
    m_escapes = m_characters.Map("&") != "&";
  }

  std::string Read(std::string_view text) {
    size_t begin = 0;
    for (size_t i = 0; i < text.size();) {
      const std::optional<Code> code = FindCode(text.substr(i));
      if (!code) {
        ++i;
        continue;
      }
      if (begin > 0) AddText(text.substr(begin, i - begin));
      i += code->length;
      // One blank behind a written code only sets it apart and goes with it. Behind a code for
      // which nothing is written, the blank belongs to the text and stays.
      if (Apply(*code) && i < text.size() && text[i] == ' ') ++i;
      begin = i;
    }
    if (begin > 0) AddText(text.substr(begin));
    Close(0);
    return std::move(m_text);
  }

private:
  struct Code {
    const CodedMarkup* markup;
    size_t length;
    std::string number;
  };

  // Tries the markups in the order of kSections and takes the first whose prefix is followed by
  // digits alone up to its suffix. Leading zeros go, so "0012" becomes "12"; no digits at all, or
  // only zeros, give "0". An empty suffix is found at once, so its number is "0" as well.
  std::optional<Code> FindCode(std::string_view text) const {
    for (const CodedMarkup& markup : m_markups) {
      if (!text.starts_with(markup.prefix.View())) continue;
      const std::string_view rest = text.substr(markup.prefix.size(), kMostDigits + markup.suffix.size());
      const size_t end = rest.find(markup.suffix.View());
      if (end == rest.npos || !std::ranges::all_of(rest.substr(0, end), IsDigit)) continue;
      const std::string_view digits = rest.substr(0, end);
      const size_t first = digits.find_first_not_of('0');
      return Code{&markup, markup.prefix.size() + end + markup.suffix.size(),
                  first == digits.npos ? "0" : std::string(digits.substr(first))};
    }
    return {};
  }

  // False: nothing is written for it.
  bool Apply(const Code& code) {
    const CodedMarkup& markup = *code.markup;
    // Text has no codes for ends: a markup ends where the next of its kind begins, along with all
    // that was opened inside it. With story, paragraph and font open, a new paragraph code finds
    // index 1, and Close(1) ends font and paragraph but leaves the story.
    if (markup.holds_others)
      if (const auto last = std::ranges::find(m_open.rbegin(), m_open.rend(), &markup); last != m_open.rend())
        Close(static_cast<size_t>(m_open.rend() - last) - 1);
    if (!markup.is_written) return false;
    // Only set now, after Close: the end of the former paragraph was still expanded with its own
    // number.
    if (markup.section == "PARA MARKUP") m_paragraph = code.number;
    if (markup.section == "FONT MARKUP") {
      uint32_t number = 0;
      // A font that the table lacks writes nothing. m_font and m_font_name keep their former
      // values.
      if (!StringRef(code.number).ParseUInt32(&number) || !m_fonts.contains(number)) return false;
      m_font = code.number;
      m_font_name = m_fonts[number];
    }
    m_text += m_macros.Expand(markup.begin);
    if (markup.holds_others) m_open.push_back(&markup);
    return true;
  }

  void AddText(std::string_view text) {
    const std::string mapped = m_characters.Map(text);
    m_text += m_escapes ? mapped : XMLEscape(mapped);
  }

  void Close(size_t count) {
    for (; m_open.size() > count; m_open.pop_back()) m_text += m_macros.Expand(m_open.back()->end);
  }

  // m_open and Code point into this vector, so it must not change while the reader lives.
  const std::vector<CodedMarkup> m_markups;
  CharacterMap m_characters;
  bool m_escapes = false;  // the template does it
  std::map<uint32_t, std::string> m_fonts;
  Macros m_macros;
  std::string m_paragraph{"0"}, m_font{"0"}, m_font_name;
  std::vector<const CodedMarkup*> m_open;  // at most one of each kind
  std::string m_text;
};

}  // namespace

bool IsPlainTranslation(StringRef file) {
  file.ConsumePrefix("\xEF\xBB\xBF");
  return !file.TrimStart(" \t\r\n").StartsWith("<") && file.View().find(kBegin) != std::string_view::npos;
}

std::string ReadPlainTranslation(StringRef file, const Preferences& markups) {
  const std::string_view text = file.View();
  const size_t table = text.find(kFontTable);
  if (table == text.npos) FailEdit(EditCode::does_not_exist, "Missing font table in translation file");
  const size_t begin = text.find(kBegin);
  // This also catches a missing code of the document, as npos is greater than any position.
  if (begin > table) FailEdit(EditCode::invalid_data, "Invalid Translation file");
  return PlainReader(markups, ReadFonts(text.substr(table + sizeof kFontTable - 1)))
      .Read(text.substr(begin, table - begin));
}

}  // namespace qox::PDF::Editor
