/*
 * Decides what a field shows. ShowField splits the instruction, puts the texts of inner fields
 * into its pieces and calls the function that a table gives for the field's name. The function
 * answers with a FieldContent: the result from the file is kept, or there is a text, an element, a
 * link or a page field whose value is found later. What must outlast a single field is kept in
 * parts of the build, such as the styles that STYLEREF asks for.
 */
#include "ooxml/word/fields/FieldKinds.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "base/format/DataFormatter.h"
#include "base/format/SerialDateTime.h"
#include "base/text/Language.h"
#include "layout/values/DocumentText.h"
#include "ooxml/word/fields/DocumentProperty.h"
#include "ooxml/word/fields/TableOfContents.h"

namespace qox::OOXML {

namespace {

using Layout::Field;
using Layout::NumberFormat;

FieldContent KeepResult() { return {.keeps_result = true}; }

FieldContent ShowPageNumber(Field::Shows shows, const FieldCall& call) {
  return {.page = PageField{.shows = shows, .format = call.instruction.format}};
}

// Fields around a hidden one still count with it.
FieldContent ShowCount(Field::Shows shows, const FieldCall& call) {
  FieldContent content = ShowPageNumber(shows, call);
  // The count itself is still returned; this flag only asks for the rest to be hidden, if the
  // options say so.
  content.hides_rest = call.build.document.options.hides_page_count;
  return content;
}
FieldContent ShowPageCount(const FieldCall& call) { return ShowCount(Field::Shows::page_count, call); }
FieldContent ShowSectionPages(const FieldCall& call) { return ShowCount(Field::Shows::section_page_count, call); }

FieldContent ShowPageOfAnchor(const FieldCall& call) {
  // Without an anchor there is no page to look up, so the file's result stays. The "@" before the
  // anchor sets such links apart from addresses.
  const std::string& anchor = call.instruction.GetArgument(0);
  if (anchor.empty()) return KeepResult();
  FieldContent content = ShowPageNumber(Field::Shows::page_of_anchor, call);
  content.page->anchor = anchor;
  if (call.instruction.Find('h')) content.link = "@" + anchor;
  return content;
}

// The text of the reference isn't computed anew: the file's result stays and merely gains a link,
// or an empty one if no anchor is given.
FieldContent LinkReference(const FieldCall& call) {
  const std::string& anchor = call.instruction.GetArgument(0);
  return {.keeps_result = true, .link = anchor.empty() ? "" : "@" + anchor};
}

FieldContent LinkAddress(const FieldCall& call) {
  // The switch \l names a place within the target; without it, the link is made from the address
  // alone.
  const std::string* anchor = call.instruction.Find('l');
  return {.keeps_result = true, .link = MakeLink(call.instruction.GetArgument(0), anchor ? *anchor : "")};
}

// own_words is the offset in the instruction at which the third word begins, behind the field's
// name and its first argument. With fewer words it is the end of the instruction, so that none of
// it counts as the button's own.
FieldContent ShowButton(const FieldCall& call) {
  const std::vector<FieldWord> words = SplitInstruction(call.field.instruction);
  return {.text = call.instruction.rest,
          .own_words = words.size() > 2 ? words[2].begin : call.field.instruction.size()};
}

FieldContent ShowJump(const FieldCall& call) {
  FieldContent content{.text = call.instruction.rest};
  const StringRef text = StringRef(content.text).Trim(" ");
  // The size is checked because a lone quote both starts and ends the text. The view points into
  // content.text, so the inner part is copied before it is assigned.
  if (text.size() > 1 && text.StartsWith("\"") && text.EndsWith("\""))
    content.text = text.SubView(1, text.size() - 2).ToStdString();
  content.link = "@" + call.instruction.GetArgument(0);
  return content;
}

// Word once wrote the letters of dates in the language of its menus: "TT.MM.JJJJ". They tell which one that was.
void TranslateDateLetters(std::string& picture) {
  constexpr struct {
    char day;
    StringRef year;
  } kLetters[] = {{'t', "jj"}, {'j', "aa"}, {'g', "aa"}, {'d', "aa"}, {'d', "jj"}};
  // This copy in lower case is made once and stays valid as an index into the picture, because
  // replacements below keep the length.
  const std::string lower = ToLower(picture);
  const auto has = [&](std::string_view letters) { return lower.find(letters) != std::string::npos; };
  // The first row whose day letter and year pair both occur wins. "TT.MM.JJJJ" has "t" and "jj",
  // so it takes the first row and becomes "dd.MM.yyyy".
  const auto* found = std::ranges::find_if(
      kLetters, [&](const auto& row) { return has(std::string_view(&row.day, 1)) && has(row.year.View()); });
  // A "y" shows that the picture already uses the letters that the formatter knows.
  if (found == std::end(kLetters) || has("y")) return;
  bool is_quoted = false;
  for (size_t i = 0; i < picture.size(); ++i) {
    // Words in quotes are text and keep their letters.
    is_quoted ^= picture[i] == '"';
    if (is_quoted) continue;
    if (lower[i] == found->day) picture[i] = 'd';
    if (lower.compare(i, 2, found->year.View()) == 0) picture.replace(i++, 2, "yy");  // not the letter of "AM/PM"
  }
}

// A date that was written in the language that the caller reads stays as it is.
FieldContent ShowDate(const FieldCall& call) {
  // A locked field keeps its result, whatever its language.
  if (call.field.is_locked) return KeepResult();
  const std::string& locale = call.build.document.options.locale;
  const std::string language = call.run.language.value_or(StringRef()).ToStdString();
  // Both languages must be known to be compared. If either is missing, the date is written anew.
  const bool is_readable = !locale.empty() && !language.empty() &&
                           Common::LanguageFromLocale(locale) == Common::LanguageFromLocale(language);
  const std::string* picture = call.instruction.Find('@');
  std::string code = picture && !picture->empty() ? *picture : "mm/dd/yyyy";
  // This must come before the letters are translated, since TranslateDateLetters recognizes double
  // quotes alone.
  std::ranges::replace(code, '\'', '"');  // around words that stay as they are
  TranslateDateLetters(code);
  // The formatter takes the moment as text, in the form of a serial day number.
  const std::string today = std::to_string(Common::SerialDateTime::Now().serial);
  Common::DataFormatter formatter;
  return {.keeps_result = is_readable,
          .text = formatter.FormatText(today, Common::DataFormatter::kDateTime, code, language).text};
}

FieldContent ShowProperty(const FieldCall& call) {
  // Without the option to update fields, the package isn't even searched. An empty property counts
  // as missing below, so the old result isn't replaced by nothing.
  if (!call.build.document.options.updates_fields) return KeepResult();
  std::string text = FindDocumentProperty(*call.build.document.file.package, call.instruction.GetArgument(0));
  if (text.empty()) return KeepResult();
  return {.text = std::move(text)};
}

// SYMBOL 61623 \f Wingdings \s 12, or 0xF0B7
FieldContent ShowSymbol(const FieldCall& call) {
  StringRef number = call.instruction.GetArgument(0);
  uint32_t code = 0, size = 0;
  const bool is_known = number.ConsumePrefixIgnoreCase("0x") ? number.ParseHexUInt32(&code) : number.ParseUInt32(&code);
  // A code that can't be read, is zero or lies beyond Unicode shows nothing; the file's result
  // isn't kept here.
  if (!is_known || code == 0 || code > 0x10FFFF) return {};
  // Codes above 0xFFFF need two UTF-16 units. 0xD7C0 is 0xD800 less 0x40, which takes off the
  // 0x10000 that the encoding subtracts: 0x1F600 gives 0xD83D and 0xDE00.
  const std::u16string text = code > 0xFFFF ? std::u16string{static_cast<char16_t>(0xD7C0 + (code >> 10)),
                                                             static_cast<char16_t>(0xDC00 + (code & 0x3FF))}
                                            : std::u16string(1, static_cast<char16_t>(code));
  FieldContent content{.text = Layout::ToDocumentText(text)};
  if (const std::string* font = call.instruction.Find('f')) content.font = *font;
  const std::string* points = call.instruction.Find('s');
  // A point has 12700 EMU, so 12 becomes 152400. Sizes from 2000 points on are ignored, like those
  // that can't be read.
  if (points && StringRef(*points).ParseUInt32(&size) && size < 2000) content.size = XML::Emu{size} * 12700;
  return content;
}

// In headers, the field shows the text of a paragraph on the page. DocTitle names a control, no style.
FieldContent ShowStyledText(const FieldCall& call) {
  const std::string& name = call.instruction.GetArgument(0);
  if (!call.story.is_repeated || name.empty() || StringRef(name).StartsWith("DocTitle")) return KeepResult();
  // STYLEREF 1 means the style "heading 1"; longer names are looked up as they stand.
  const bool is_level = name.size() == 1 && IsDigit(name[0]);  // of headings
  const WordStyle* style = call.build.document.styles.FindNamed(is_level ? "heading " + name : name);
  if (!style) return KeepResult();
  // The style is noted in the build and the anchor below is its running name, so both must come
  // from the same style.
  call.build.Part<RunningStyles>().styles.insert(style);
  // One of these switches is enough to ask for the paragraph's number in place of its text.
  const bool is_number = call.instruction.Find('n') || call.instruction.Find('r') || call.instruction.Find('w');
  return {.page = PageField{.shows = Field::Shows::running_text,
                            .anchor = GetRunningName(*style, is_number),
                            .takes_last = call.instruction.Find('l') != nullptr}};
}

// Unlike KeepResult, this drops the result that the file has.
FieldContent ShowNothing(const FieldCall&) { return {}; }

struct Kind {
  StringRef name;
  FieldContent (*show)(const FieldCall&);
};
// Names are compared without regard to case. A name that isn't listed is taken for a formula if it
// starts with "=", otherwise its result stays.
constexpr Kind kKinds[] = {
    {"PAGE", ShowPage},
    {"NUMPAGES", ShowPageCount},
    {"SECTIONPAGES", ShowSectionPages},
    {"PAGEREF", ShowPageOfAnchor},
    {"REF", LinkReference},
    {"HYPERLINK", LinkAddress},
    {"GOTOBUTTON", ShowJump},
    {"MACROBUTTON", ShowButton},
    {"IF", ShowChoice},
    {"LISTNUM", ShowListNumber},
    {"AUTONUM", ShowAutoNumber},
    {"FORMCHECKBOX", ShowCheckBox},
    {"FORMDROPDOWN", ShowSelection},
    {"DATE", ShowDate},
    {"DOCPROPERTY", ShowProperty},
    {"SYMBOL", ShowSymbol},
    {"STYLEREF", ShowStyledText},
    {"DISPLAYBARCODE", ShowBarcode},
    {"EQ", ShowEquation},
    {"TOC", ShowContents},
    {"TC", RecordContentsEntry},
    {"SEQ", RecordSequence},
    {"ASK", ShowNothing},
    {"SET", ShowNothing},
};

}  // namespace

FieldContent ShowField(const FieldPlace& place) {
  // The instruction is split before the inner texts are filled in, so a quote or backslash in such
  // a text can't start a new word or switch. place.field.instruction itself stays unfilled:
  // functions that read it, such as ShowFormula, must fill in the inner fields themselves.
  FieldInstruction instruction(place.field.instruction);
  const auto fill = [&](std::string& text) { text = FillInnerFields(text, place.field.inner); };
  std::ranges::for_each(instruction.arguments, fill);
  for (auto& [name, value] : instruction.switches) fill(value);
  fill(instruction.rest);
  for (const Kind& kind : kKinds)
    if (kind.name.EqualsIgnoreCase(instruction.name)) return kind.show({place, instruction});
  // The name may hold more than the sign, as in "=2*3", and may have backslashes before it, so its
  // start is tested and not the whole.
  if (StringRef(instruction.name).TrimStart("\\").StartsWith("=")) return ShowFormula({place, instruction});
  return KeepResult();
}

}  // namespace qox::OOXML
