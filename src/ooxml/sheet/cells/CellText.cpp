/*
 * Turns a cell and its look into a paragraph for the layout, and estimates or measures the room
 * that its text takes. Add is the center: Show formats the value, FindSide and FindScale settle
 * side and size, GetStyle supplies a shared style, and the text goes in as pieces, a filled line,
 * a number to be fitted or a plain run. MeasureWidth and MeasureHeight call Add on the desk of
 * m_meter and take the size from there. SurelyFits and CutToRoom work with letter widths kept for
 * each look, which avoids much of that measuring. These caches go by the address of the look, so
 * looks must stay where they are.
 */
#include "ooxml/sheet/cells/CellText.h"

#include "base/text/NumberFormat.h"
#include "layout/elements/insets/Insets.h"
#include "layout/paginate/inline/LineOrder.h"
#include "ooxml/formula/WrittenNumbers.h"

namespace qox::Sheets {

namespace {

using Common::DataFormatter;
using Layout::Justification;
using Layout::Overflow;
using Layout::ResolvedFormat;
using Layout::ResolvedParagraph;
using Layout::Unit;
using Across = CellAlignment::Across;

constexpr double kIndentStep = 7.5;           // points
constexpr double kLineOfFont = 1.28125;       // the height of wrapped lines, in font sizes
constexpr int kTextSections = 4;              // the last one is for texts
constexpr uint32_t kFirstRightToLeft = 0xD6;  // bytes of Hebrew letters begin so
constexpr uint32_t kLongestGeneral = 11;      // number that is shown as it is

// Semicolons in quotes or after a backslash don't separate: 0;"a;b";@ has three sections.
int CountSections(StringRef code) {
  int count = 1;
  bool is_quoted = false;
  for (uint32_t i = 0; i < code.size(); ++i) {
    if (code[i] == '\\')
      ++i;
    else if (code[i] == '"')
      is_quoted = !is_quoted;
    else
      count += code[i] == ';' && !is_quoted;
  }
  return count;
}

std::string ExpandTabs(StringRef text) {
  std::string expanded;
  for (const char c : text) c == '\t' ? expanded += "  " : expanded += c;
  return expanded;
}

bool IsRightToLeft(StringRef text) {
  // A quick test before the real one. In UTF-8 the lead byte 0xD6 begins at U+0580, just before
  // Hebrew, and bytes that continue a letter are below 0xC0, so Latin text ends here.
  const auto is_high = [](char byte) { return static_cast<uint8_t>(byte) >= kFirstRightToLeft; };
  return std::any_of(text.begin(), text.end(), is_high) && Layout::BeginsRightToLeft(text);
}

ShownValue Take(Common::FormatResult result) {
  return {std::move(result.text), result.color, std::move(result.fill), result.fill_place, false, true};
}

}  // namespace

bool IsNumber(const Cell& cell) {
  double value = 0;
  return (cell.kind == ValueKind::number || cell.kind == ValueKind::date) && cell.text.ParseDouble(&value);
}

bool IsWrapped(const CellLook& look) {
  // Stacked letters count as wrapped, which also keeps FindScale from shrinking them.
  return look.alignment && (look.alignment->wraps || look.alignment->rotation == CellAlignment::kStacked);
}

// Sets just what the look states, so that it can be laid over another one: a rich piece keeps the
// cell's font where it names none.
void PutTextLook(const TextLook& look, Layout::Style& style) {
  if (look.font) style.Set<&ResolvedFormat::font>(*look.font);
  if (look.size) style.Set<&ResolvedFormat::size>(Layout::ToUnits({*look.size}));
  if (look.color) style.Set<&ResolvedFormat::color>(*look.color);
  if (look.underline) style.Set<&ResolvedFormat::underline>(*look.underline);
  if (look.is_bold) style.SetFlags(Layout::e_bold, *look.is_bold);
  if (look.is_italic) style.SetFlags(Layout::e_italic, *look.is_italic);
  if (look.is_struck) style.SetFlags(Layout::e_strike, *look.is_struck);
  if (look.script) style.SetFlags(*look.script, true);
}

ShownValue CellTexts::Show(const Cell& cell, const CellLook& look) {
  // What is returned whenever no format applies or formatting fails.
  ShownValue stored{cell.text.ToStdString()};
  if (cell.text.empty() || cell.kind == ValueKind::boolean || cell.kind == ValueKind::error) return stored;
  const ValueFormat& format = m_source.formats.Get(look.value_format.value_or(0));
  DataFormatter& formatter = m_source.formats.GetFormatter();
  if (cell.kind == ValueKind::text) {
    // Texts have a format of their own just in the fourth section. With fewer sections they show
    // as stored.
    if (CountSections(format.code) < kTextSections) return stored;
    Common::FormatResult result = formatter.FormatText(cell.text, 0, format.code, format.locale);
    return result.is_taken ? Take(std::move(result)) : stored;
  }
  double value = 0;
  if (!cell.text.ParseDouble(&value)) return stored;
  // From here on the fallback is the number as FormatDouble writes it, not as the file spells it.
  stored.text = FormatDouble(value);
  stored.is_general = format.is_general;
  if (format.is_general) return stored;
  try {
    // Dates of such a workbook count from a later first day, so they are moved to the usual count
    // before formatting. Elapsed time is a span without a first day and stays as it is.
    const bool is_shifted = m_source.counts_from_1904 && !Calc::ShowsElapsedTime(format.code);
    const double serial = value + (is_shifted ? Calc::kDaysTo1904 : 0);
    Common::FormatResult result =
        format.is_date
            ? formatter.FormatText(FormatDouble(serial), DataFormatter::kDateTime, format.code, format.locale)
            : formatter.FormatText(stored.text, DataFormatter::kNumber, format.code, format.locale);
    // A date that the calendar doesn't have fills the cell with "#", as the fill is repeated over
    // its whole width.
    if (result.is_beyond_calendar) return {.text = {}, .fill = "#", .is_formatted = true};
    if (result.is_taken) return Take(std::move(result));
  } catch (const Common::Exception&) {
    // The code makes no sense for this value, which shows as it is.
  }
  return stored;
}

Justification CellTexts::FindSide(const Cell& cell, const CellLook& look, bool right_to_left) {
  switch (look.alignment ? look.alignment->across : Across::general) {
    case Across::left:
    case Across::fill:
      return Justification::start;
    case Across::right:
      return Justification::end;
    case Across::center:
    case Across::selection:
      return Justification::center;
    case Across::justify:
      return Justification::justify;
    case Across::distributed:
      return Justification::distribute;
    case Across::general:
      break;
  }
  if (cell.kind == ValueKind::boolean || cell.kind == ValueKind::error) return Justification::center;
  if (look.alignment && look.alignment->rotation == CellAlignment::kStacked) return Justification::center;
  // Without an alignment, numbers go to the end and texts to the start, or the other way round in
  // a sheet from right to left. A text that itself begins from right to left goes to the end in
  // both.
  const bool is_on_right = cell.kind == ValueKind::text ? right_to_left || IsRightToLeft(cell.text) : !right_to_left;
  return is_on_right ? Justification::end : Justification::start;
}

// Cells with the same key share one style. Whoever needs a change for a single cell makes it
// through Layout::Own, as Add does for links and colors.
const std::shared_ptr<Layout::Style>& CellTexts::GetStyle(const StyleKey& key) {
  std::shared_ptr<Layout::Style>& style = m_styles[key];
  if (style) return style;
  style = std::make_shared<Layout::Style>();
  PutTextLook(key.look->text, *style);
  style->Set<&ResolvedParagraph::justification>(key.side).Set<&ResolvedParagraph::overflow>(key.overflow);
  if (key.height > 0)
    style->Set<&ResolvedParagraph::height_rule>(Layout::LineHeightRule::exactly)
        .Set<&ResolvedParagraph::fixed_height>(key.height);
  // Two steps of indent are 15 points, on the side where the text stands. Centered text has no
  // such side and ignores them.
  if (const uint32_t steps = key.look->alignment ? key.look->alignment->indent : 0) {
    const Layout::GivenLength indent(Layout::Points{steps * kIndentStep});
    if (key.side == Justification::end)
      style->Set<&ResolvedParagraph::end_indent>(indent);
    else if (key.side != Justification::center)
      style->Set<&ResolvedParagraph::start_indent>(indent);
  }
  return style;
}

double CellTexts::FindScale(const Sheet& sheet, CellPlace place, const Cell& cell, const CellLook& look, Unit room) {
  // The endless room also ends a recursion: MeasureWidth calls Add, which calls this again, but
  // with kEndless, and so gets 1 without measuring.
  if (!look.alignment || !look.alignment->shrinks || IsWrapped(look) || room == Layout::kEndless) return 1;
  const Unit width = SurelyFits(cell.text, look, room) ? 0 : MeasureWidth(sheet, place, cell, look);
  // A text 200 wide in a room of 150 gets 0.75. The room counts as at least 1, so that the scale
  // stays above zero.
  return width > room ? std::max<double>(room, 1) / width : 1;
}

static void ScaleText(std::optional<double> size, double scale, Layout::Style& style) {
  // Text never gets smaller than one point, however narrow the cell.
  if (scale < 1 && size) style.Set<&ResolvedFormat::size>(Layout::ToUnits({std::max(*size * scale, 1.0)}));
}

void CellTexts::AddPieces(Layout::Paragraph& paragraph, const std::vector<TextPiece>& pieces, StringRef link,
                          double scale) {
  for (const TextPiece& piece : pieces) {
    auto style = paragraph.style;
    if (piece.look) PutTextLook(*piece.look, Layout::Own(style));
    // Must follow PutTextLook, which has just set the full size of the piece. A piece without a
    // size takes that of the paragraph, which Add has scaled already.
    if (piece.look && scale < 1) ScaleText(piece.look->size, scale, Layout::Own(style));
    if (!link.empty()) Layout::Own(style).Set<&ResolvedFormat::link>(link.ToStdString());
    paragraph.Add<Layout::TextRun>(ExpandTabs(piece.text), std::move(style));
  }
}

// What fills the cell stands in front of a tab that takes all room. Blanks in front of a number on the right fill
// nothing that is seen.
static void AddFilled(Layout::Paragraph& paragraph, ShownValue& shown, Unit room, bool is_on_right) {
  // The fill place is where the repeated character belongs: "$5" with the place 1 becomes a "$", a
  // tab up to the end of the room, and the "5" in front of that end.
  const StringRef before = StringRef(shown.text).SubView(0, shown.fill_place);
  if (shown.fill == " " && is_on_right && before.Trim(" ").empty()) {
    paragraph.Add<Layout::TextRun>(std::move(shown.text), paragraph.style);
    return;
  }
  // The tab needs text that begins at the start and isn't replaced when it is too wide, so side
  // and overflow of the shared style are set anew for this cell.
  Layout::Own(paragraph.style)
      .Set<&ResolvedParagraph::justification>(Justification::start)
      .Set<&ResolvedParagraph::overflow>(Overflow::runs_on)
      .Set<&ResolvedParagraph::tabs>(std::vector<Layout::TabStop>{
          {.position = room, .alignment = Layout::TabAlignment::end, .leader = shown.fill == " " ? "" : shown.fill}});
  shown.text.insert(shown.fill_place, 1, '\t');
  paragraph.Add<Layout::TextRun>(std::move(shown.text), paragraph.style);
}

Layout::Paragraph* CellTexts::Add(Layout::ContentNode& into, const Sheet& sheet, CellPlace place, const Cell& cell,
                                  const CellLook& look, Unit room, Unit height) {
  // Null means that nothing was added, which both measuring methods take as a size of 0.
  if (cell.text.empty() || (sheet.hides_zeros && cell.kind != ValueKind::text && cell.text == "0")) return nullptr;
  ShownValue shown = Show(cell, look);
  if (shown.text.empty() && shown.fill.empty()) return nullptr;
  const bool is_number = cell.kind == ValueKind::number || cell.kind == ValueKind::date;
  const bool wraps = IsWrapped(look) && !is_number;
  const Justification side = FindSide(cell, look, sheet.right_to_left);
  const bool shrinks = look.alignment && look.alignment->shrinks;
  const double scale = FindScale(sheet, place, cell, look, room);
  // A number that is cut off would read as another one, so it turns into hashes instead. One that
  // shrinks runs on, since its size was fitted to the room.
  const Overflow overflow = is_number && !shrinks ? Overflow::hashes : wraps ? Overflow::breaks : Overflow::runs_on;
  // A general number may lose digits to fit. "12.5" in a wide column is plain text, while
  // "0.333333333333" has more than 11 characters and becomes a field that is fitted later, with
  // the full text as its alternative.
  const bool is_fitted = shown.is_general && is_number && !shrinks &&
                         !(shown.text.size() <= kLongestGeneral && SurelyFits(shown.text, look, room));
  // Wrapped lines get a fixed height in place of the one passed in: 11 points give 14.09375. A
  // look that wraps must therefore have a size.
  if (wraps) height = Layout::ToUnits({*look.text.size * kLineOfFont});
  // Nothing may be measured from here on, as that would clear the desk.
  Layout::Paragraph& paragraph = into.Add<Layout::Paragraph>(GetStyle({&look, side, overflow, height}));
  if (scale < 1) ScaleText(look.text.size, scale, Layout::Own(paragraph.style));
  const StringRef link = sheet.FindLink(place);
  // The pieces hold the stored text, so they serve just while no format has replaced it.
  const std::vector<TextPiece>* pieces = shown.is_formatted ? nullptr : sheet.FindPieces(place);
  if (pieces) return AddPieces(paragraph, *pieces, link, scale), &paragraph;
  if (shown.color) Layout::Own(paragraph.style).Set<&ResolvedFormat::color>(*shown.color);
  if (!link.empty()) Layout::Own(paragraph.style).Set<&ResolvedFormat::link>(link.ToStdString());
  if (!shown.fill.empty()) {
    AddFilled(paragraph, shown, room, side == Justification::end);
  } else if (is_fitted) {
    auto& number = paragraph.Add<Layout::Field>(Layout::Field::Shows::fitted_number, paragraph.style);
    number.otherwise = std::move(shown.text);
  } else {
    if (shown.text.find('\t') != std::string::npos) shown.text = ExpandTabs(shown.text);
    paragraph.Add<Layout::TextRun>(std::move(shown.text), paragraph.style);
  }
  return &paragraph;
}

Unit CellTexts::MeasureWidth(const Sheet& sheet, CellPlace place, const Cell& cell, const CellLook& look) {
  // With endless room nothing shrinks or wraps at an edge, so this is the width of the text at its
  // full size.
  return Add(m_meter.GetDesk(), sheet, place, cell, look, Layout::kEndless) ? m_meter.TakeWidth() : 0;
}

Unit CellTexts::MeasureHeight(const Sheet& sheet, CellPlace place, const Cell& cell, const CellLook& look, Unit room) {
  return Add(m_meter.GetDesk(), sheet, place, cell, look, room) ? m_meter.TakeHeight(room) : 0;
}

// Letters that are set together are a bit narrower, or wider, than each by itself.
const std::array<uint16_t, 128>& CellTexts::MeasureLetters(const CellLook& look) {
  const auto [place, is_new] = m_letters.try_emplace(&look);
  std::array<uint16_t, 128>& letters = place->second;
  // Measuring every letter is slow, so it is done once for each look.
  if (!is_new) return letters;
  constexpr int kRepeated = 8;
  const auto& style = GetStyle({&look, Justification::start, Overflow::runs_on, 0});
  // Characters that aren't measured below count as wide as the font size. Entry 0 keeps that width
  // and stands for letters outside ASCII.
  letters.fill(static_cast<uint16_t>(std::min(Layout::ToUnits({*look.text.size}), Unit{UINT16_MAX})));
  // Each letter is measured eight times in a row and the average rounded up: 1000 units give 1000
  // / 8 + 1 = 126.
  for (char letter = ' ' + 1; letter < 0x7F; ++letter)
    letters[static_cast<size_t>(letter)] =
        static_cast<uint16_t>(m_meter.MeasureWidth(std::string(kRepeated, letter), style) / kRepeated + 1);
  // The loop begins after the blank, which gets the width of an "n".
  letters[' '] = letters['n'];
  return letters;
}

// Letters that are set together are a bit narrower, or wider, than each by itself.
bool CellTexts::SurelyFits(StringRef text, const CellLook& look, Unit room) {
  // The estimate errs on the wide side, so false just means that it isn't certain and the text has
  // to be measured.
  const std::array<uint16_t, 128>& letters = MeasureLetters(look);
  int64_t width = 0;
  for (const char c : text) {
    const auto byte = static_cast<uint8_t>(c);
    // In UTF-8 a byte from 0xC0 on begins a letter and counts for all of it. The bytes that
    // continue it add nothing.
    width += byte < 0x80 ? letters[byte] : byte >= 0xC0 ? letters[0] : 0;
    if (width > room) return false;
  }
  // Keeps 1/32 in reserve for letters that are wider together: a sum of 3200 needs a room of 3300.
  return width + width / 32 <= room;
}

// Texts of thousands of letters may stand in narrow cells.
StringRef CellTexts::CutToRoom(StringRef text, const CellLook& look, Unit room, bool keeps_end) {
  constexpr uint32_t kShort = 64;
  if (text.size() <= kShort) return text;
  const std::array<uint16_t, 128>& letters = MeasureLetters(look);
  // Errs the other way than SurelyFits, so that too much is kept rather than too little: the sum
  // begins two font sizes below zero, and letters count half. With a font size of 200, letters of
  // 100 and a room of 1000, it takes 1400 / 50 = 28 letters.
  int64_t width = -2 * int64_t{letters[0]};
  uint32_t count = 0;
  for (; count < text.size() && width < room; ++count) {
    const auto byte = static_cast<uint8_t>(text[keeps_end ? text.size() - 1 - count : count]);
    width += byte < 0x80 ? letters[byte] / 2 : 0;  // nobody knows how narrow the others are
    if (byte >= 0x80) width += letters[0] / 16;
  }
  const auto is_inside = [&text](uint32_t place) {
    return place > 0 && place < text.size() && (static_cast<uint8_t>(text[place]) & 0xC0) == 0x80;
  };
  // The cut may fall inside a UTF-8 letter. The loop then moves it outwards, so that the kept part
  // grows by the rest of that letter and stays valid.
  uint32_t cut = keeps_end ? text.size() - count : count;
  while (is_inside(cut)) keeps_end ? --cut : ++cut;
  return keeps_end ? text.SubView(static_cast<int32_t>(cut)) : text.SubView(0, cut);
}

Unit CellTexts::GetLineHeight(const CellLook& look) {
  const auto [height, is_new] = m_heights.try_emplace(&look);
  // The height 0 in the key leaves the line height to the font, as a fixed one would be measured
  // instead.
  if (is_new) height->second = m_meter.GetLineHeight(GetStyle({&look, Justification::start, Overflow::runs_on, 0}));
  return height->second;
}

}  // namespace qox::Sheets
