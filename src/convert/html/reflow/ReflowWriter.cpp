/*
 * Turns the lines, zones and tables that a structure walk hands over into HTML paragraphs, images
 * and tables. A line is cut into glyphs, blanks and zones in reading order, then joins the open
 * paragraph or begins a new one. SetLook opens and closes spans and marks around the letters,
 * whose areas go into m_letters; the size of that list numbers the letters for the marks. Figures
 * slip in ahead of the lines below them. Finish must come last, and TakeLetters after it.
 */
#include "convert/html/reflow/ReflowWriter.h"

#include <algorithm>
#include <cstdio>

#include "base/text/BIDIwrap.h"
#include "base/text/Base64Text.h"
#include "base/text/PresentationForms.h"
#include "base/text/XmlEscape.h"
#include "convert/html/pages/HtmlText.h"
#include "convert/paint/PathMarkup.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/font/Font.h"
#include "text/structure/SameStyle.h"

namespace qox::HTML {
namespace {

using PDF::Annot;
using PDF::AppendNumber;
using PDF::Text::LineView;
using PDF::Text::PageText;
using PDF::Text::Style;
using PDF::Text::Zone;

// Takes in the blocks from Hebrew up to the extended Arabic ones, and the presentation forms of
// both scripts.
bool IsRightToLeft(char32_t c) {
  return (c >= 0x590 && c <= 0x8FF) || (c >= 0xFB1D && c <= 0xFDFF) || (c >= 0xFE70 && c <= 0xFEFF);
}
bool HasRightToLeft(std::u16string_view text) {
  return std::ranges::any_of(text, [](char16_t c) { return IsRightToLeft(c); });
}
bool HasPrivate(const std::u32string& codes) {
  return std::ranges::any_of(codes, [](char32_t c) { return (c >= 0xE000 && c < 0xF900) || c >= 0xF0000; });
}

// By most of its letters
bool RunsFromRight(std::u16string_view line) {
  // Units below 'A', such as digits, blanks and commas, have no say. Three Hebrew and two Latin
  // letters run from the right, as 2 * 3 > 5; a tie or a line without letters runs from the left.
  const auto letters = std::ranges::count_if(line, [](char16_t c) { return c >= 'A'; });
  return 2 * std::ranges::count_if(line, [](char16_t c) { return IsRightToLeft(c); }) > letters;
}

// Pale colours become darker, as there is no ground that they stand on.
std::string GetReadableColor(const Style& style) {
  constexpr int kMost = 382;
  int rgb[] = {style.red, style.green, style.blue};
  const int sum = rgb[0] + rgb[1] + rgb[2];
  if (sum > kMost) {
    // Each component gives up a third of the excess. White has the sum 765, so each loses 128 and
    // #7F7F7F comes out.
    const int less = static_cast<int>((sum - kMost) / 3. + 0.5);
    for (int& component : rgb) component -= less;
    if (int* const missing = std::ranges::find_if(rgb, [](int c) { return c < 0; }); missing != std::end(rgb)) {
      // What one component can't give, the other two share. Yellow, 255, 255, 0, first becomes
      // 212, 212, -43; the others then lose 21 more, which makes #BFBF00.
      const int share = *missing / 2;
      for (int& component : rgb) component += share;
      *missing = 0;
    }
  }
  char text[32];
  std::snprintf(text, sizeof text, "#%02X%02X%02X", std::max(rgb[0], 0), std::max(rgb[1], 0), std::max(rgb[2], 0));
  return text;
}

std::string GetFontSize(const Style& style) {
  std::string rule = "font-size:";
  AppendNumber(rule, style.size, 2);
  return rule + "pt;";
}

Point GetMiddle(const Quad& q) { return (q[0] + q[1] + q[2] + q[3]) * 0.25; }

}  // namespace

// The number of flags comes from the member m_figures, which has to be declared ahead of
// m_are_placed; the parameter has been moved from by then.
ReflowWriter::ReflowWriter(const ReflowSource& source, std::vector<Rect> figures)
    : m_source(source),
      m_upright(source.page.GetDefaultMatrix()),
      m_figures(std::move(figures)),
      m_are_placed(m_figures.size()) {
  m_draw.GetRasterizer().KeepContent(true);  // a page may have many pictures
}

std::string ReflowWriter::Finish() {
  EndText();
  PlaceFigures(nullptr);
  return std::move(m_markup);
}

// Lines

void ReflowWriter::Add(const LineView& line) {
  const Rect box = line.GetBox();
  const auto covers = [&](const Rect& figure) { return figure.Contains((box.x1 + box.x2) / 2, (box.y1 + box.y2) / 2); };
  // The middle of the line decides, so a line that only reaches into a figure stays. A dropped
  // line returns before it can place figures.
  if (m_source.options.drops_text_over_images && std::ranges::any_of(m_figures, covers)) return;
  // This may end the open paragraph, so it comes before the checks of m_is_open.
  PlaceFigures(&box);

  const PageText& text = *line.text;
  const std::u16string_view all(text.units);
  const auto begin = static_cast<size_t>(line.GetFirstWord().word[PDF::Text::e_text_begin]);
  const std::u16string_view units = all.substr(begin, std::min(all.find(u'\n', begin), all.size()) - begin);
  const std::vector<Piece> pieces = ReadLine(line, units);
  const bool right_to_left = RunsFromRight(units);
  // One paragraph has one direction. The new one is stored only after EndText and before Write,
  // where OpenText reads it.
  if (m_is_open && (right_to_left != m_right_to_left || BeginsParagraph(line))) EndText();
  m_right_to_left = right_to_left;
  if (m_is_open && NeedsBlank(pieces)) Write(U" ", {m_look.style, false}, {}, {});
  // The marks are narrowed to the line first, so that each letter is tested against few of them.
  Write(pieces, text, m_source.marks.FindOn(box));
  m_boxes.push_back(box);
  m_line = FindStyle(line);
  m_last = pieces.back().style;
}

// Lines that the extraction hasn't put into a paragraph join when they lie near each other. Then it goes on unless the
// style changes with the line.
bool ReflowWriter::BeginsParagraph(const LineView& line) const {
  constexpr size_t kMostLines = 50;
  const Style* const style = FindStyle(line);
  if (!style || !m_line) return false;
  if (line.GetParagraph() == 0) {
    const Rect box = line.GetBox();
    const double most = 2 * std::min(m_line->size, style->size);
    const auto is_near = [&](const Rect& other) {
      const double x = std::min(box.x2, other.x2) - std::max(box.x1, other.x1);
      const double y = std::min(box.y2, other.y2) - std::max(box.y1, other.y1);
      return (x > 0 && -y <= most) || (y > 0 && -x <= most);
    };
    // Any of the latest lines will do, not just the last one, and the limit bounds the work for
    // long paragraphs.
    const auto first = m_boxes.end() - static_cast<ptrdiff_t>(std::min(m_boxes.size(), kMostLines));
    if (std::none_of(first, m_boxes.end(), is_near)) return true;
  }
  // Both must differ: the main styles of the two lines, and the styles where they meet. A bold
  // phrase that runs over the line end thus keeps the paragraph together.
  return !AreEqual(m_line, style) && !AreEqual(m_last, &line.text->styles[line.text->style_of[static_cast<size_t>(
                                                           line.GetFirstWord().word[PDF::Text::e_text_begin])]]);
}

// A hyphen at the end of a line divides a word, but not in front of these: "pre- and postwar".
bool ReflowWriter::NeedsBlank(const std::vector<Piece>& line) const {
  const auto is_hyphen = [](char32_t c) { return c < 0x10000 && PDF::Text::IsHyphen(static_cast<char16_t>(c)); };
  const size_t size = m_end.size();
  if (size == 0 || m_end.back() == ' ') return false;
  // Only a single hyphen right behind a letter can divide a word. One that stands alone or follows
  // a blank or another hyphen serves as a dash and gets its blank.
  if (!is_hyphen(m_end.back()) || size < 2 || m_end[size - 2] == ' ' || is_hyphen(m_end[size - 2])) return true;
  std::u32string word;
  for (const Piece& piece : line) {
    if (piece.codes.empty()) break;
    word += piece.codes;
  }
  // The exception keeps "pri-" and "or" together as one word.
  return (word == U"and" || word == U"or") && !m_end.ends_with(U" pri-");
}

// In the order in which people read it
std::vector<ReflowWriter::Piece> ReflowWriter::ReadLine(const LineView& line, std::u16string_view units) const {
  const PageText& page = *line.text;
  // This needs units to be a view into page.units, not a copy.
  const auto begin = static_cast<size_t>(units.data() - page.units.data());
  // Gives for each unit in reading order its place in units, so that positions, styles and areas
  // are still found after reordering.
  std::vector<uint32_t> places;
  std::u16string text(units);
  if (ICU::IsLeftToRightOnly(units)) {
    for (uint32_t i = 0; i < units.size(); ++i) places.push_back(i);
  } else {
    text = ICU::VisualToLogical(units, RunsFromRight(units), false, places);
  }
  std::vector<Piece> pieces;
  for (size_t i = 0, end = 0; i < text.size(); i = end) {
    const size_t unit = begin + places[i];
    // Units that share a position come from one glyph and make one piece: three letters of a
    // ligature at position 40 give a single piece. Negative positions are no glyphs, and each of
    // them is a piece of its own.
    const int32_t position = page.positions[unit];
    end = i + 1;
    while (position >= 0 && end < text.size() && page.positions[begin + places[end]] == position) ++end;
    Piece& piece = pieces.emplace_back(Piece{unit, &page.styles[page.style_of[unit]], {}});
    if (position >= 0) {
      const std::u16string_view letters = std::u16string_view(text).substr(i, end - i);
      piece.codes = GetCodes(letters, position);
      piece.is_right_to_left = HasRightToLeft(letters);
    } else if (position < PDF::Text::kBreakPosition) {
      piece.zone = &GetZone(page, unit);
    }
  }
  return pieces;
}

// The font has the glyph under a code that may be a private one. Text that stands in for what is drawn has none.
std::u32string ReflowWriter::GetCodes(std::u16string_view letters, int32_t position) const {
  constexpr std::u16string_view kUnknown = u"\uFFFD";
  const UString text{std::u16string(letters)};
  const PDF::ExportFont::Glyph* const glyph = m_source.glyphs.Find(position);
  if (!glyph) return text.ConvertToUtf32();
  const std::u16string shown = Uni::DecomposeString({glyph->text.data(), glyph->text.size()}).Body();
  // The glyph's own code is used only if the font agrees about the letters: as they are,
  // decomposed, in reverse order, or when it knows no text for the glyph. Otherwise the letters
  // themselves are written, and a browser shows those.
  const bool is_same = shown == letters || glyph->text == letters || glyph->text == kUnknown ||
                       std::ranges::equal(shown, std::u16string(letters.rbegin(), letters.rend()));
  return is_same ? std::u32string(1, glyph->code) : text.ConvertToUtf32();
}

// Browsers take private codes for Latin letters, so that words of other scripts with one must be told their direction.
void ReflowWriter::Write(const std::vector<Piece>& line, const PageText& text, const Marks& marks) {
  bool is_forced = false, has_blank = false;
  Marks before;
  for (size_t i = 0; i < line.size(); ++i) {
    const Piece& piece = line[i];
    if (piece.zone) {
      // A paragraph that opens with a zone has no style of its own, so spans for later letters
      // spell out all their rules.
      if (!m_is_open) OpenText(nullptr);
      Draw(*piece.zone);
      // The zone counts as a blank, so NeedsBlank asks for none if the line ends here.
      m_end = U" ";
      has_blank = false;
      continue;
    }
    if (piece.codes.empty()) {
      // A blank is only noted here and written when a letter follows. Those at the start or end of
      // a line or right beside a zone vanish.
      has_blank = i > 0 && !line[i - 1].zone;
      continue;
    }
    // The decision is made at the start of a word and holds for all of it, as an override on some
    // letters would break their order.
    if (i == 0 || line[i - 1].codes.empty()) {
      bool right_to_left = false, is_private = false;
      for (size_t k = i; k < line.size() && !line[k].codes.empty(); ++k) {
        right_to_left |= line[k].is_right_to_left;
        is_private |= HasPrivate(line[k].codes);
      }
      is_forced = right_to_left && is_private;
    }
    const Quad& area = text.quads[piece.unit];
    const Marks now = marks.empty() ? Marks() : m_source.marks.FindAt(marks, GetMiddle(area));
    // The blank gets only the marks on both sides of it. Between letters with {0, 2} and {2, 3} it
    // has {2}, so a highlight runs on over words while a mark that ends with a word doesn't reach
    // past it.
    if (std::exchange(has_blank, false)) {
      Marks both;
      std::ranges::set_intersection(before, now, std::back_inserter(both));
      Write(U" ", {m_look.style, false}, both, {});
    }
    Write(piece.codes, {piece.style, is_forced}, now, area);
    before = now;
  }
}

void ReflowWriter::Write(const std::u32string& codes, const Look& look, const Marks& marks, const Quad& area) {
  // Just enough for the longest ending that NeedsBlank looks for, " pri-".
  constexpr size_t kEnd = 5;
  // Must come before the letters are added, as it takes the size of m_letters for the number of
  // the first one.
  SetLook(look, marks);
  for (const char32_t code : codes) {
    AppendCharacter(m_markup, code);
    // With 10 letters so far, a code above 0xFFFF takes the numbers 10 and 11, like its two UTF-16
    // units.
    m_letters.insert(m_letters.end(), code > 0xFFFF ? 2 : 1, area);  // callers count as scripts of web pages do
  }
  m_end += codes;
  if (m_end.size() > kEnd) m_end.erase(0, m_end.size() - kEnd);
}

// Paragraphs

void ReflowWriter::OpenText(const Style* style) {
  m_is_open = true;
  m_paragraph = style;
  // Letters in the paragraph's own style match this look and need no span.
  m_look = {style};
  m_markup += m_right_to_left ? "<p dir=\"rtl\"" : "<p dir=\"ltr\"";
  if (style) {
    m_markup += " class=\"" + GetClass(style) + "\" style=\"" + GetFontSize(*style);
    if (!m_source.options.font_family.empty()) m_markup += "font-weight:" + std::to_string(GetWeight(*style)) + ";";
    m_markup += "color:" + GetReadableColor(*style) + ";\"";
  }
  m_markup += '>';
}

void ReflowWriter::EndText() {
  if (m_is_open) {
    // Marks lie inside the span, so they close first. The empty list then ends their ranges at the
    // last letter, before m_marks is cleared. Without an open paragraph only the state is reset,
    // so callers needn't check.
    CloseMarks();
    m_source.marks.Change(m_marks, {}, static_cast<int32_t>(m_letters.size()));
    m_markup += m_has_span ? "</span></p>\n" : "</p>\n";
  }
  m_is_open = m_has_span = false;
  m_marks.clear();
  m_end.clear();
  m_boxes.clear();
  m_line = m_last = nullptr;
}

void ReflowWriter::SetLook(const Look& look, const Marks& marks) {
  if (!m_is_open) OpenText(look.style);
  if (look == m_look && marks == m_marks) return;
  // Even if only the look changes, the marks must close and open again, since they are nested in
  // its span.
  CloseMarks();
  m_source.marks.Change(m_marks, marks, static_cast<int32_t>(m_letters.size()));
  if (look != m_look) {
    if (m_has_span) m_markup += "</span>";
    const std::string attributes = GetAttributes(look);
    m_has_span = !attributes.empty();
    if (m_has_span) m_markup += "<span" + attributes + '>';
    m_look = look;
  }
  m_marks = marks;
  // Comes last, as it reads both m_look and m_marks.
  OpenMarks();
}

std::string ReflowWriter::GetClass(const Style* style) const {
  const HtmlFont* const font = UseFont(m_source.fonts, PDF::Font(style->font));
  return font ? "s1 " + font->name : "s1";
}

std::string ReflowWriter::GetAttributes(const Look& look) const {
  const Style &style = *look.style, *const base = m_paragraph;
  std::string rules, attributes;
  // Rules that equal the paragraph's are left out; if nothing remains, SetLook writes no span at
  // all.
  if (!base || base->size != style.size) rules += GetFontSize(style);
  if (!m_source.options.font_family.empty() && (!base || GetWeight(*base) != GetWeight(style)))
    rules += "font-weight:" + std::to_string(GetWeight(style)) + ";";
  const std::string color = GetReadableColor(style);
  if (!base || GetReadableColor(*base) != color) rules += "color:" + color + ";";
  if (look.is_forced) rules += "unicode-bidi:bidi-override;direction:rtl;";
  if (!rules.empty()) attributes += " style=\"" + rules + '"';
  const std::string name = GetClass(&style);
  if (!base || GetClass(base) != name) attributes += " class=\"" + name + '"';
  return attributes;
}

void ReflowWriter::OpenMarks() {
  for (const uint32_t i : m_marks) {
    const ReflowMark& mark = m_source.marks.Get(i);
    if (mark.type == Annot::e_link) {
      m_markup += "<a href=\"" + XMLEscapeAttribute(mark.target) + "\">";
      continue;
    }
    if (!m_source.options.shows_marks) continue;
    char color[16];
    std::snprintf(color, sizeof color, "#%06X", mark.color);
    if (mark.type == Annot::e_highlight) {
      m_markup += std::string("<span style=\"background-color:") + color + "\">";
      continue;
    }
    // The outer element's colour is that of the drawn line; the inner span gives the letters their
    // own colour back.
    m_markup += std::string(mark.type == Annot::e_strike_out ? "<s" : "<u") + " style=\"color:" + color +
                (mark.type == Annot::e_squiggly ? "; text-decoration-style: wavy;" : "") +
                "\"><span style=\"color:" + GetReadableColor(*m_look.style) + "\">";
  }
}

// Goes backwards to keep the nesting, under the same conditions as OpenMarks; the two must change
// together.
void ReflowWriter::CloseMarks() {
  for (size_t i = m_marks.size(); i-- > 0;) {
    const Annot::Type type = m_source.marks.Get(m_marks[i]).type;
    if (type == Annot::e_link) {
      m_markup += "</a>";
    } else if (m_source.options.shows_marks) {
      m_markup += type == Annot::e_highlight ? "</span>" : type == Annot::e_strike_out ? "</span></s>" : "</span></u>";
    }
  }
}

// Tables, zones and figures

std::string ReflowWriter::GetBox(const Rect& box) const {
  if (!m_source.options.has_boxes) return {};
  std::string attribute = " data-bbox=\"";
  for (const double value : {box.x1, box.y1, box.x2, box.y2}) {
    AppendNumber(attribute, value);
    attribute += ',';
  }
  // The comma behind the last number becomes the closing quote.
  attribute.back() = '"';
  return attribute;
}

void ReflowWriter::BeginTable(const PDF::Text::Table& table) {
  EndText();
  m_markup += "<table";
  if (table.confidence > 0) PDF::AppendAttribute(m_markup, "data-confidence", table.confidence);
  m_markup += GetBox(table.box) + " border=\"1\">\n";
}

void ReflowWriter::BeginCell(const PDF::Text::TableCell* cell) {
  m_markup += "<td";
  if (cell) {
    m_markup += GetBox(cell->box);
    // Both ends count: from column 2 to column 4 are 3 columns.
    const int32_t columns = cell->last_column - cell->first_column + 1, rows = cell->last_row - cell->first_row + 1;
    if (columns > 1) PDF::AppendAttribute(m_markup, "colspan", columns);
    if (rows > 1) PDF::AppendAttribute(m_markup, "rowspan", rows);
  }
  m_markup += '>';
}

void ReflowWriter::Add(const Zone& zone) {
  EndText();
  m_markup += "<p>";
  Draw(zone);
  m_markup += "</p>\n";
}

// A figure comes in front of the first line that stands below it.
void ReflowWriter::PlaceFigures(const Rect* line) {
  constexpr double kTolerance = 2;
  for (size_t i = 0; i < m_figures.size(); ++i) {
    if (m_are_placed[i]) continue;
    if (line) {
      // Both are compared as the reader sees them, also on a turned page. With its bottom at 300,
      // a figure waits while the line's top is above 302 or the two share no width.
      const Rect figure = m_figures[i].Transform(m_upright), text = line->Transform(m_upright);
      if (text.y2 > figure.y1 + kTolerance || text.x1 > figure.x2 || text.x2 < figure.x1) continue;
    }
    m_are_placed[i] = true;
    Add(Zone{.kind = PDF::Text::ZoneKind::image, .box = m_figures[i]});
  }
}

void ReflowWriter::Draw(const Zone& zone) {
  constexpr double kPixels = 4. / 3;  // a point
  const Rect& box = zone.box;
  m_draw.SetClipRect({box.x1, box.y1 - 1, box.x2 + 1, box.y2});
  // Undoes the turns of the zone: one turn needs three more, and none stays none.
  m_draw.SetRotate(static_cast<PDF::PageRotate>((4 - zone.turns) % 4));
  Filters::MemoryFilter file(0x4000, false);
  Filters::FilterWriter out(file);
  m_draw.ExportStream(m_source.page, out, "PNG", nullptr);
  out.Flush();

  double width = std::abs(box.x2 - box.x1), height = std::abs(box.y2 - box.y1);
  // The box is measured on the unturned page. An odd sum of turns makes a box of 200 by 100 stand
  // 100 wide and 200 high; two turns leave it as it is.
  if ((static_cast<uint32_t>(m_source.page.GetRotation()) + zone.turns) % 2 == 1) std::swap(width, height);
  m_markup += "<img";
  if (zone.kind != PDF::Text::ZoneKind::image) {
    m_markup += std::string(" data-type=\"") + GetZoneName(zone.kind) + '"';
    if (zone.confidence > 0) PDF::AppendAttribute(m_markup, "data-confidence", zone.confidence);
    m_markup += GetBox(box);
  }
  const auto add = [&](const char* name, double points, int decimals) {
    m_markup += name;
    AppendNumber(m_markup, points * kPixels, decimals);
    m_markup += "px;";
  };
  m_markup += " alt=\"\" style=\"";
  add("max-width:", width, 0);
  add("max-height:", height, 0);
  // The image fills a narrow screen but grows no wider than on the page: 150 points allow at most
  // 200 pixels.
  m_markup += "width:100%;height:auto;";
  if (zone.left) add("margin-left:", *zone.left, 3);
  if (zone.right) add("margin-right:", *zone.right, 3);
  if (zone.bottom) add("margin-bottom:", *zone.bottom, 3);
  m_markup += "\" src=\"data:image/png;base64," + Common::Base64EncodeText(file.GetBuffer(), file.Count()) + "\" />";
}

}  // namespace qox::HTML
