/*
 * Reads the font, colour and style tables of an RTF document and answers questions about them
 * later. Each reader walks through its group token by token and fills a container of the header,
 * while an RtfText gathers and decodes the names. The document's code page must be known before,
 * since it is the first choice for those names. The lookups accept numbers that the tables lack.
 */
#include "legacy/rtf/format/RtfHeader.h"

#include <algorithm>
#include <cstdio>

#include "io/schema/office/Tokens.h"
#include "legacy/rtf/read/RtfText.h"

namespace qox::Legacy {

namespace {

namespace tok = XML::tok;

// From the charset of a font to the code page of its texts: 128 gives 932. For a charset that
// isn't here the font's code page stays as it was, at first 0, which means that of the document.
constexpr std::pair<int32_t, uint32_t> kCodePages[] = {
    {0, 1252},   {2, e_page_symbol}, {77, 10000}, {78, 10001}, {79, 10003}, {80, 10008}, {81, 10002},
    {82, 1361},  {83, 10005},        {84, 10004}, {85, 10006}, {86, 10081}, {87, 10021}, {88, 10029},
    {89, 10007}, {128, 932},         {129, 949},  {130, 1361}, {134, 936},  {136, 950},  {161, 1253},
    {162, 1254}, {163, 1258},        {177, 1255}, {178, 1256}, {179, 1256}, {180, 1256}, {181, 1255},
    {186, 1257}, {204, 1251},        {222, 874},  {238, 1250}, {254, 437},  {255, 850}};

constexpr std::pair<StringRef, XML::Token> kFamilies[] = {
    {"froman", tok::roman},  {"fswiss", tok::swiss}, {"fmodern", tok::modern}, {"fscript", tok::script},
    {"fdecor", tok::modern}, {"ftech", tok::auto_},  {"fbidi", tok::auto_}};

// Behind the name of a font may stand what script it is for.
std::string CutFontName(StringRef text) {
  // First the semicolon ends the name, then the bracket, and the blank before it goes: "Serif
  // (Greek);" becomes "Serif".
  text = text.TakeUntilChar(';');
  return text.TakeUntilChar('(').Trim(" ").ToStdString();
}

// Groups that begin with \* may be skipped by whoever doesn't know them.
class OptionalGroups {
public:
  // Whether the group went.
  bool Skip(RtfReader& reader, const RtfToken& token, bool is_known) {
    // The sign only leaves a mark, and the next token decides: an unknown word skips its group,
    // anything else is read as usual. The mark lasts for that one token.
    if (token.kind == RtfToken::sign && token.text == "*") return m_is_optional = true;
    const bool is_skipped = std::exchange(m_is_optional, false) && token.kind == RtfToken::word && !is_known;
    if (is_skipped) reader.SkipGroup();
    return is_skipped;
  }

private:
  bool m_is_optional = false;
};

}  // namespace

void RtfHeader::ReadFonts(RtfReader& reader) {
  // Points into the map, whose elements stay in place when others are added.
  RtfFont* font = nullptr;
  RtfText text(code_page);
  OptionalGroups optional;
  // The name is complete only when the next font begins or the table ends, so both call this.
  // Taking the text also empties it for the next name.
  const auto finish = [&] {
    const std::string name = CutFontName(text.Take());
    if (font && font->name.empty()) font->name = name;
  };
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    if (optional.Skip(reader, *token, token->text == "falt")) continue;
    if (token->Is("f")) {
      finish();
      // A number that is defined twice keeps only the later definition.
      font = &(fonts[token->number] = {});
      text.SetCodePage(code_page);
    } else if (token->Is("falt")) {
      const std::string name = CutFontName(ReadRtfText(reader, text.GetCodePage()));
      if (font) font->other_name = name;
    } else if (token->kind != RtfToken::word || token->text == "u") {
      text.Add(*token, 1);
    } else if (font && token->text == "fcharset") {
      font->charset = token->number;
      const auto* row = std::ranges::find(kCodePages, token->number, &std::pair<int32_t, uint32_t>::first);
      if (row != std::end(kCodePages)) font->code_page = row->second;
      // Symbol fonts have a page of their own for their texts, but their names are still read with
      // the page that held before.
      if (font->code_page && font->code_page != e_page_symbol) text.SetCodePage(font->code_page);
    } else if (font && token->text == "cpg") {
      font->code_page = static_cast<uint32_t>(token->number);
    } else if (font && token->text == "fprq") {
      font->pitch = token->number;
    } else if (font) {
      const auto* row = std::ranges::find(kFamilies, token->text, &std::pair<StringRef, XML::Token>::first);
      if (row != std::end(kFamilies)) font->family = row->second;
    }
  }
  finish();
}

void RtfHeader::ReadColours(RtfReader& reader) {
  // Only the first table with entries counts, because a second one would shift the numbers of the
  // colours.
  if (!colours.empty()) return reader.SkipGroup();
  std::optional<uint32_t> colour;
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    const int shift = token->Is("red") ? 16 : token->Is("green") ? 8 : token->Is("blue") ? 0 : -1;
    if (shift >= 0)
      colour = (colour.value_or(0) & ~(0xFFu << shift)) | (static_cast<uint32_t>(token->number) & 0xFF) << shift;
    if (token->kind != RtfToken::letters) continue;
    for (const char c : token->text)
      if (c == ';') colours.push_back(std::exchange(colour, std::nullopt));
  }
}

void RtfHeader::ReadStyles(RtfReader& reader) {
  RtfText text(code_page);
  OptionalGroups optional;
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    const bool is_known = token->Is("cs") || token->Is("ts") || token->Is("ds");
    if (optional.Skip(reader, *token, is_known)) continue;
    // Each group directly within the table is a style, and its name is complete when that group
    // closes.
    if (token->kind == RtfToken::open && group.GetDepth() == 1) styles.emplace_back();
    if (token->kind == RtfToken::close && group.GetDepth() == 0) {
      StringRef name = styles.back().name = text.Take();
      name.ConsumeSuffix(";");
      // The name still looks into the string that is assigned here, so it is copied out first.
      styles.back().name = name.Trim(" ").ToStdString();
    }
    // What stands in deeper groups is neither name nor property of the style.
    if (group.GetDepth() != 1) continue;
    RtfStyle& style = styles.back();
    const auto take = [&](StringRef word, int32_t& into) {
      if (token->Is(word)) into = token->number;
    };
    const auto take_kind = [&](StringRef word, RtfStyle::Kind kind) {
      if (!token->Is(word)) return;
      style.number = token->number;
      style.kind = kind;
    };
    take_kind("s", RtfStyle::paragraph);
    take_kind("cs", RtfStyle::character);
    take_kind("ts", RtfStyle::table);
    take_kind("ds", RtfStyle::section);
    take("sbasedon", style.base);
    take("snext", style.next);
    take("slink", style.link);
    take("spriority", style.priority);
    if (token->Is("slocked")) style.is_locked = true;
    text.Add(*token, 1);
  }
}

// A font without a name counts as missing here, though GetCodePage still uses its code page.
const RtfFont* RtfHeader::FindFont(int32_t number) const {
  const auto found = fonts.find(number);
  return found == fonts.end() || found->second.name.empty() ? nullptr : &found->second;
}

uint32_t RtfHeader::GetCodePage(int32_t font) const {
  const auto found = fonts.find(font);
  return found != fonts.end() && found->second.code_page ? found->second.code_page : code_page;
}

bool RtfHeader::HasStyle(int32_t number) const {
  return std::ranges::find(styles, number, &RtfStyle::number) != styles.end();
}

bool RtfHeader::HasList(int32_t number) const {
  // Paragraphs name an override, which in turn names a list. Both must exist, as AddOverride
  // writes nothing for an override without its list.
  if (number <= 0) return false;  // 0: a paragraph without numbers
  const auto found = std::ranges::find(overrides, number, &RtfListOverride::number);
  return found != overrides.end() && std::ranges::find(lists, found->list, &RtfList::id) != lists.end();
}

// A number outside the table gives `unknown`, which must not be null, and an entry without a value
// gives an empty text. 0xFF8000 gives "FF8000": ReadColours keeps to 24 bits, so six digits and
// the final zero fit.
std::string RtfHeader::GetColour(int32_t number, const char* unknown) const {
  if (number < 0 || static_cast<size_t>(number) >= colours.size()) return unknown;
  if (!colours[number]) return {};
  char text[8];
  std::snprintf(text, sizeof text, "%06X", *colours[number]);
  return text;
}

}  // namespace qox::Legacy
