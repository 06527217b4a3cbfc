/*
 * Reads the style table of an old Word file and answers questions about it by style number. The
 * constructor goes through the records once, decodes each with ReadStyle and then makes its name
 * and identifier unique. A style's number is its place in the table, so empty records keep a slot
 * of their own. Text and paragraph formats stay raw bytes, which IsOn walks later to find out
 * whether a flag holds through the chain of base styles.
 */
#include "legacy/word/tables/OldStyles.h"

#include <algorithm>
#include <set>

#include "legacy/cfb/TextDecode.h"

namespace qox::Legacy {

namespace {

// The row in the table below is the style's kind, so rows must not be moved or dropped: kind 65 is
// NormalCharacter, shown as "Default Paragraph Font". The id is what other elements refer to, the
// name what is written as the style's name.
struct StyleName {
  const char *id, *name;
};

// Built-in styles by their kinds. Other programs know them by these names, whatever language Word had.
// clang-format off
constexpr StyleName kBuiltIn[] = {
    {"Normal", "Normal"}, {"Heading1", "heading 1"}, {"Heading2", "heading 2"}, {"Heading3", "heading 3"},
    {"Heading4", "heading 4"}, {"Heading5", "heading 5"}, {"Heading6", "heading 6"}, {"Heading7", "heading 7"},
    {"Heading8", "heading 8"}, {"Heading9", "heading 9"}, {"Index1", "index 1"}, {"Index2", "index 2"},
    {"Index3", "index 3"}, {"Index4", "index 4"}, {"Index5", "index 5"}, {"Index6", "index 6"}, {"Index7", "index 7"},
    {"Index8", "index 8"}, {"Index9", "index 9"}, {"TOC1", "toc 1"}, {"TOC2", "toc 2"}, {"TOC3", "toc 3"},
    {"TOC4", "toc 4"}, {"TOC5", "toc 5"}, {"TOC6", "toc 6"}, {"TOC7", "toc 7"}, {"TOC8", "toc 8"}, {"TOC9", "toc 9"},
    {"NormalIndent", "Normal Indent"}, {"FootnoteText", "footnote text"}, {"AnnotationText", "annotation text"},
    {"Header", "header"}, {"Footer", "footer"}, {"IndexHeading", "index heading"}, {"Caption", "caption"},
    {"ToCaption", "table of figures"}, {"EnvelopeAddress", "envelope address"}, {"EnvelopeReturn", "envelope return"},
    {"FootnoteReference", "footnote reference"}, {"AnnotationReference", "annotation reference"},
    {"LineNumber", "line number"}, {"PageNumber", "page number"}, {"EndnoteReference", "endnote reference"},
    {"EndnoteText", "endnote text"}, {"TableOfAuthoring", "table of authorities"}, {"Macro", "macro"},
    {"TOAHeading", "toa heading"}, {"List", "List"}, {"ListBullet", "List Bullet"}, {"ListNumber", "List Number"},
    {"List2", "List 2"}, {"List3", "List 3"}, {"List4", "List 4"}, {"List5", "List 5"},
    {"ListBullet2", "List Bullet 2"}, {"ListBullet3", "List Bullet 3"}, {"ListBullet4", "List Bullet 4"},
    {"ListBullet5", "List Bullet 5"}, {"ListNumber2", "List Number 2"}, {"ListNumber3", "List Number 3"},
    {"ListNumber4", "List Number 4"}, {"ListNumber5", "List Number 5"}, {"Title", "Title"}, {"Closing", "Closing"},
    {"Signature", "Signature"}, {"NormalCharacter", "Default Paragraph Font"}, {"BodyText", "Body Text"},
    {"BodyTextIndent", "Body Text Indent"}, {"ListContinue", "List Continue"}, {"ListContinue2", "List Continue 2"},
    {"ListContinue3", "List Continue 3"}, {"ListContinue4", "List Continue 4"}, {"ListContinue5", "List Continue 5"},
    {"MessageHeader", "Message Header"}, {"Subtitle", "Subtitle"}, {"Salutation", "Salutation"}, {"Date", "Date"},
    {"BodyText1I", "Body Text First Indent"}, {"BodyText1I2", "Body Text First Indent 2"},
    {"NoteHeading", "Note Heading"}, {"BodyText2", "Body Text 2"}, {"BodyText3", "Body Text 3"},
    {"BodyTextIndent2", "Body Text Indent 2"}, {"BodyTextIndent3", "Body Text Indent 3"},
    {"BlockQuote", "Block Text"}, {"Hyperlink", "Hyperlink"}, {"FollowedHyperlink", "FollowedHyperlink"},
    {"Strong", "Strong"}, {"Emphasis", "Emphasis"}, {"NavPane", "Document Map"}, {"PlainText", "Plain Text"},
    {"AutoSignature", "E-mail Signature"}, {"FormTop", "HTML Top of Form"}, {"FormBottom", "HTML Bottom of Form"},
    {"HtmlNormal", "Normal (Web)"}, {"HtmlAcronym", "HTML Acronym"}, {"HtmlAddress", "HTML Address"},
    {"HtmlCite", "HTML Cite"}, {"HtmlCode", "HTML Code"}, {"HtmlDfn", "HTML Definition"},
    {"HtmlKbd", "HTML Keyboard"}, {"HtmlPre", "HTML Preformatted"}, {"htmlSamp", "HTML Sample"},
    {"HtmlTt", "HTML Typewriter"}, {"HtmlVar", "HTML Variable"}, {"TableNormal", "Normal Table"},
    {"AnnotationSubject", "annotation subject"}, {"NormalList", "No List"}, {"OutlineList1", "Outline List 1"},
    {"OutlineList2", "Outline List 2"}, {"OutlineList3", "Outline List 3"}, {"TableSimple", "Table Simple 1"},
    {"TableSimple2", "Table Simple 2"}, {"TableSimple3", "Table Simple 3"}, {"TableClassic1", "Table Classic 1"},
    {"TableClassic2", "Table Classic 2"}, {"TableClassic3", "Table Classic 3"}, {"TableClassic4", "Table Classic 4"},
    {"TableColorful1", "Table Colorful 1"}, {"TableColorful2", "Table Colorful 2"},
    {"TableColorful3", "Table Colorful 3"}, {"TableColumns1", "Table Columns 1"},
    {"TableColumns2", "Table Columns 2"}, {"TableColumns3", "Table Columns 3"}, {"TableColumns4", "Table Columns 4"},
    {"TableColumns5", "Table Columns 5"}, {"TableGrid1", "Table Grid 1"}, {"TableGrid2", "Table Grid 2"},
    {"TableGrid3", "Table Grid 3"}, {"TableGrid4", "Table Grid 4"}, {"TableGrid5", "Table Grid 5"},
    {"TableGrid6", "Table Grid 6"}, {"TableGrid7", "Table Grid 7"}, {"TableGrid8", "Table Grid 8"},
    {"TableList1", "Table List 1"}, {"TableList2", "Table List 2"}, {"TableList3", "Table List 3"},
    {"TableList4", "Table List 4"}, {"TableList5", "Table List 5"}, {"TableList6", "Table List 6"},
    {"TableList7", "Table List 7"}, {"TableList8", "Table List 8"}, {"Table3DFx1", "Table 3D effects 1"},
    {"Table3DFx2", "Table 3D effects 2"}, {"Table3DFx3", "Table 3D effects 3"},
    {"TableContemporary", "Table Contemporary"}, {"TableElegant", "Table Elegant"},
    {"TableProfessional", "Table Professional"}, {"TableSubtle1", "Table Subtle 1"},
    {"tableSubtle2", "Table Subtle 2"}, {"TableWeb1", "Table Web 1"}, {"TableWeb2", "Table Web 2"},
    {"TableWeb3", "Table Web 3"}, {"Acetate", "Balloon Text"}, {"TableGrid", "Table Grid"},
    {"TableTheme", "Table Theme"},
};
// clang-format on

constexpr uint16_t kSameAsStyle = 0x80, kOppositeOfStyle = 0x81;  // as values of flags

// A built-in style takes its id from the table, or its kind as digits where the table ends before
// it, so kind 200 gives "200". For others the id is the name with blanks, brackets and quotes
// spelled out: "My (own)" becomes "My_s__op_own_cp_".
std::string MakeId(const OldStyle& style) {
  if (style.IsBuiltIn()) return style.kind < std::size(kBuiltIn) ? kBuiltIn[style.kind].id : std::to_string(style.kind);
  std::string id;
  for (const char c : style.name) {
    constexpr std::pair<char, const char*> kReplaced[] = {
        {' ', "_s_"}, {'(', "_op_"}, {')', "_cp_"}, {'\'', "_sq_"}, {'"', "_bs_"}};
    const auto* row = std::ranges::find(kReplaced, c, &std::pair<char, const char*>::first);
    if (row == std::end(kReplaced))
      id += c;
    else
      id += row->second;
  }
  return id;
}

// The name, and where the formats begin behind it. Some files state a wrong size of the fixed part.
std::optional<std::string> ReadName(Bytes data, size_t fixed_size, bool is_wide, size_t& end) {
  // The length and the closing unit are each as wide as a letter.
  const size_t width = is_wide ? 2 : 1;
  // The stated size is tried first, then 10. The first place from which the whole name fits into
  // the record is taken.
  for (const size_t at : {fixed_size, size_t{10}}) {
    const size_t length = ByteFields(data).Get<uint8_t>(at) * width;
    if (at + width >= data.size() || at + width + length > data.size()) continue;
    // A wide name of 6 letters at 10 has its length in 2 bytes, 12 bytes of text and 2 that close
    // it, so the formats begin at 26.
    end = at + width + length + width;
    const Bytes name = data.subspan(at + width, length);
    return CleanText(DecodeText(name, is_wide ? uint32_t{e_page_utf16} : uint32_t{e_page_western}));
  }
  return std::nullopt;
}

}  // namespace

// The table opens with a block of general data that states its own length, followed by the
// records, each behind 16 bits of length. If that block is shorter than 4 bytes, the count and the
// size of the fixed part cannot both be there, and no styles are read.
OldStyles::OldStyles(const OldWordFile& file) : m_form(file.GetForm()) {
  ByteReader reader(file.GetTable(OldWordTable::styles));
  const ByteFields info(reader.ReadBytes(reader.Read<uint16_t>()));
  if (info.GetSize() < 4) return;
  for (size_t i = 0; i < m_fonts.size(); ++i) m_fonts[i] = info.Get<uint16_t>(12 + 2 * i);
  std::set<std::string> names, ids;
  // The stated count is an upper limit; reading also ends with the data.
  for (size_t left = info.Get<uint16_t>(0); left > 0 && !reader.AtEnd(); --left) {
    const Bytes data = reader.ReadBytes(reader.Read<uint16_t>());
    // Too short for a style, but the slot is kept. Otherwise the numbers by which styles and
    // paragraphs refer to later ones would shift.
    if (data.size() <= 12) {
      m_styles.emplace_back();
      continue;
    }
    // A name already in use gets the style's own number added: a second "Quote" in slot 17 becomes
    // "Quote_17". This comes before the id is made, as that of a style that is not built in
    // derives from the name.
    OldStyle style = ReadStyle(data, info.Get<uint16_t>(2));
    while (!names.insert(style.name).second) style.name += "_" + std::to_string(m_styles.size());
    // Unique names are not enough, since "a b" and "a_s_b" both give the id "a_s_b".
    style.id = MakeId(style);  // that of a built-in one may be the name of another
    while (!ids.insert(style.id).second) style.id += "_" + std::to_string(m_styles.size());
    m_styles.push_back(std::move(style));
  }
}

// Decodes one record: packed fields at fixed places, then the name, then up to three formats. The
// formats are views into the file's table and not copies here.
OldStyle OldStyles::ReadStyle(Bytes data, size_t fixed_size) const {
  const ByteFields fields(data);
  OldStyle style;
  style.kind = fields.Get<uint16_t>(0) & 0xFFF;
  // Two values share these 16 bits: 0x0032 is type 2 with base 3. The next field is split alike,
  // into the number of formats and the style that follows.
  style.type = fields.Get<uint16_t>(2) & 15;
  style.base = fields.Get<uint16_t>(2) >> 4;
  style.next = fields.Get<uint16_t>(4) >> 4;
  // Shorter fixed parts end before these fields, and the bytes there already belong to the name.
  // The flags need 10 bytes, the link 12.
  if (fixed_size >= 10) {
    const auto flags = fields.Get<uint16_t>(8);
    style.is_hidden = flags >> 1 & 1;
    style.is_half_hidden = flags >> 8 & 1;
    style.is_locked = flags >> 9 & 1;
  }
  if (fixed_size >= 12) style.link = fields.Get<uint16_t>(10) & 0xFFF;
  size_t at = 0;
  const auto name = ReadName(data, fixed_size, m_form == ModifierForm::word_97, at);
  // Without the name it is unknown where the formats begin, so the style keeps just its fixed
  // fields.
  if (!name) return style;
  // The table's name wins over the stored one, which may be in the language of the Word that wrote
  // it.
  style.name = style.IsBuiltIn() && style.kind < std::size(kBuiltIn) ? kBuiltIn[style.kind].name : *name;

  using Formats = std::array<std::optional<Bytes> OldStyle::*, 3>;
  // Which member takes each format, in the order of the file. Where there is a null pointer, the
  // format is read past and dropped.
  constexpr Formats kOfParagraphs{&OldStyle::paragraph_format, &OldStyle::text_format, nullptr};
  constexpr Formats kOfText{&OldStyle::text_format, nullptr, nullptr};
  constexpr Formats kOfTables{&OldStyle::table_format, &OldStyle::paragraph_format, &OldStyle::text_format};
  constexpr Formats kOfNumbering{&OldStyle::paragraph_format, nullptr, nullptr};
  // Types other than the three named here are read as paragraph styles.
  const Formats formats = style.type == OldStyle::text        ? kOfText
                          : style.type == OldStyle::table     ? kOfTables
                          : style.type == OldStyle::numbering ? kOfNumbering
                                                              : kOfParagraphs;
  // The record may state up to 15 formats; no more than the three known places are read.
  const size_t count = std::min<size_t>(fields.Get<uint16_t>(4) & 15, formats.size());
  ByteReader reader(data, at);
  for (size_t i = 0; i < count; ++i) {
    // Each format starts at an even offset within the record. One of 5 bytes with its 2 bytes of
    // length ends at an odd place, so a byte is skipped before the next.
    reader.Skip(reader.Tell() & 1);
    Bytes format = reader.ReadBytes(reader.Read<uint16_t>());
    // Two bytes stand before the modifiers of a paragraph format and are not part of them. The
    // minimum turns a format of a single byte into an empty one instead of cutting past its end.
    if (formats[i] == &OldStyle::paragraph_format) format = format.subspan(std::min<size_t>(2, format.size()));
    // An empty format leaves the member unset, so the style counts as having none.
    if (formats[i] && !format.empty()) style.*formats[i] = format;
  }
  return style;
}

// Null for an empty slot as well as for a number out of range, so callers can pass numbers
// straight from the file. The pointer leads into the table itself.
const OldStyle* OldStyles::Find(size_t number) const noexcept {
  return number < m_styles.size() && m_styles[number] ? &*m_styles[number] : nullptr;
}

// An empty string stands for a missing style; those who write references take it as a sign to
// leave them out.
std::string OldStyles::GetId(size_t number) const {
  const OldStyle* style = Find(number);
  return style ? style->id : std::string();
}

// Tells whether a flag of text, given by its modifier code, is on in a style once its bases are
// counted in. The chain is gathered from the style up to its root and then applied from the root
// down, as a style's value may depend on that of its base.
bool OldStyles::IsOn(size_t number, uint16_t code) const {
  std::vector<const OldStyle*> chain;  // each once, whatever their links say
  for (const OldStyle* style = Find(number); style && chain.size() <= m_styles.size(); style = Find(style->base))
    chain.push_back(style);
  // More links than there are styles means that some style came twice and the bases run in a
  // circle. The flag then counts as off.
  if (chain.size() > m_styles.size()) return false;
  bool is_on = false;
  // If the base sets 1, a style with 0x81 turns the flag off, while one with 0x80 or without the
  // modifier leaves it on.
  for (auto style = chain.rbegin(); style != chain.rend(); ++style) {
    Modifier modifier;
    for (Modifiers list((*style)->text_format.value_or(Bytes()), m_form); list.Next(modifier);) {
      if (modifier.code != code) continue;
      const auto value = modifier.Get<uint8_t>();
      if (value == kOppositeOfStyle) is_on = !is_on;
      // Of the plain values 1 alone switches on; others switch off, whatever the base said.
      if (value != kOppositeOfStyle && value != kSameAsStyle) is_on = value == 1;
    }
  }
  return is_on;
}

}  // namespace qox::Legacy
