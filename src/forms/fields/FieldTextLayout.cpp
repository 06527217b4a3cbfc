/*
 * Places the text of a field in its box and writes it as text runs. Write chooses the way:
 * WriteLines breaks the text of a multiline field, and WriteLine puts everything else on one line
 * or hands it to WriteCells, one letter to a cell. Where the field gives no size, one is found
 * first from the room, since positions and line breaks depend on it. Widths are measured for a
 * size of 1 and multiplied by the size. The baselines are counted from the lower edge of the box,
 * so y falls from line to line.
 */
#include "forms/fields/FieldTextLayout.h"

#include <algorithm>
#include <cmath>

#include "annots/text/AppearanceText.h"
#include "base/text/BIDIwrap.h"

namespace qox::PDF {
namespace {

constexpr size_t kMostLines = 10000;              // whatever a file has, nobody scrolls further
constexpr double kLeastSize = 4, kMostSize = 12;  // of several lines that are to fit

UString ToUString(std::u16string_view text) { return UString(text.data(), static_cast<int>(text.size())); }

// Fields with one line show others behind it.
UString JoinLines(const UString& text) {
  std::u16string joined;
  char16_t last = 0;
  for (const char16_t unit : text.Body()) {
    const bool is_break = unit == u'\n' || unit == u'\r';
    // A carriage return with its line feed makes one blank: "a\r\nb" becomes "a b", while two line
    // feeds make two.
    if (unit != u'\n' || last != u'\r') joined += is_break ? u' ' : unit;
    last = unit;
  }
  return ToUString(joined);
}

class FieldTextLayout {
public:
  FieldTextLayout(const FieldText& text, const Widget& widget, const UprightBox& box, AppearanceStream& appearance)
      : m_text(text),
        m_field(widget.GetField()),
        m_box(box),
        m_border(GetFrameWidth(widget)),
        m_align(m_field.GetJustification()),
        m_appearance(appearance),
        m_widths(text.font) {}

  void Write() {
    if (m_field.GetFlag(Field::e_multiline) && m_field.GetType() == Field::e_text && !FitsOneLine())
      WriteLines();
    else
      WriteLine();
  }

private:
  void SetSize(double size) { m_appearance.builder.Path().State().SetFont(m_text.font, size); }

  // Low fields for several lines have their text on one when it fits there with small letters.
  bool FitsOneLine() {
    constexpr double kLowest = 24, kSmallSize = 5.9;
    const std::u16string_view text = m_text.text.Body();
    const double room = (m_box.width - 2 * m_border) * m_text.width_factor;
    // This holds just for fields without a size of their own and for texts without line breaks,
    // which would be lost on one line.
    return m_text.size == 0 && m_box.height - 2 * m_border < kLowest &&
           text.find_first_of(u"\r\n") == std::u16string_view::npos && m_widths.Of(text) * kSmallSize < room;
  }

  double FitSize(double width) const {
    double room = std::min(0.95 * m_box.width, m_box.width - 2 * m_border);
    if (m_field.GetType() == Field::e_choice) {  // with room for the arrow that viewers show
      // In a box of 100 by 20 the arrow takes 16, which leaves a room of 84. It never costs more
      // than a quarter of the width.
      const double arrow = std::max(std::min(0.8 * m_box.height, 24.), 12.);
      if (arrow > 0.05 * m_box.width) room = std::max(0.75 * m_box.width, m_box.width - arrow);
    }
    // Starts from the height and shrinks in steps of 5 percent. With a box of 100 by 20, a border
    // of 1 and a text 10 wide at size 1, it goes from 17 down to about 9.2, where the text fits
    // into 95. Around a size of 4 it gives up, and the text may be wider than the room.
    double size = 0.85 * m_box.height;
    while (size > kLeastSize && width * size > room) size *= 0.95;
    return size;
  }

  void WriteLine() {
    const UString line = ToDrawnOrder(JoinLines(m_text.text));
    if (HasCells()) return WriteCells(line.Body());
    const double width = m_widths.Of(line.Body());
    const double size = m_text.size > 0 ? m_text.size : FitSize(width);
    // Negative when the text is too wide; a centered line then sticks out equally on both sides.
    const double room = m_box.width - width * size;
    const double x = m_align == Field::e_centered          ? room / 2
                     : m_align == Field::e_right_justified ? room - m_border
                                                           : m_border;
    SetSize(size);
    WriteTextLine(line, m_text.font, {x, GetMiddleBaseline(size)}, m_appearance);
  }

  double GetMiddleBaseline(double size) const {
    const double depth = std::abs(m_text.font.GetDescent()) / 1000;
    // For a height of 20, a size of 10 and a depth of 0.2 the baseline is at (20 - 8) / 2 = 6.
    const double middle = (m_box.height - (1 - depth) * size) / 2;
    if (m_border <= middle) return middle;
    constexpr double kCapitals = 0.72;  // their height; in a low box they matter more than what reaches below the line
    // Reached when the middle lies below the border, so the lower bound can't exceed the upper
    // one, as std::clamp requires. With a height of 10, a size of 12, a depth of 0.2 and a border
    // of 1, the middle would be 0.2; the capitals ask for 10 - 8.64 = 1.36, which is taken.
    return std::clamp(m_box.height - kCapitals * size, middle, depth * size + m_border);
  }

  bool HasCells() const {
    return m_field.GetType() == Field::e_text && m_field.GetFlag(Field::e_comb) &&
           !m_field.GetFlag(Field::e_multiline) && !m_field.GetFlag(Field::e_password);
  }

  void WriteCells(std::u16string_view line) {
    // Without a maximal length there are no cells, and nothing is written. Letters beyond the last
    // cell are dropped.
    const auto cells = static_cast<size_t>(std::max(m_field.GetMaxLen(), 0));
    std::vector<std::u16string_view> letters;
    double widest = 0;
    // Low surrogates stay with the unit before them, so a surrogate pair takes one cell and isn't
    // torn apart.
    for (size_t at = 0, end; at < line.size() && letters.size() < cells; at = end) {
      end = at + 1;
      while (end < line.size() && (line[end] & 0xFC00) == 0xDC00) ++end;
      letters.push_back(line.substr(at, end - at));
      widest = std::max(widest, m_widths.Of(letters.back()));
    }
    const double width = m_box.width / static_cast<double>(std::max<size_t>(cells, 1));
    double size = m_text.size > 0 ? m_text.size : FitSize(m_widths.Of(line));
    // A size chosen here is reduced until the widest letter fits its cell; a size given by the
    // field is kept.
    if (m_text.size == 0 && widest * size > width) size = width / widest;
    SetSize(size);
    const double y = GetMiddleBaseline(size);
    // Three letters in five cells begin at index 2 unless they are aligned to the left. The
    // difference can't wrap around, as there are no more letters than cells.
    const size_t first = m_align == Field::e_left_justified ? 0 : cells - letters.size();
    for (size_t i = 0; i < letters.size(); ++i) {
      const double x = static_cast<double>(first + i) * width + (width - m_widths.Of(letters[i]) * size) / 2;
      WriteTextLine(ToUString(letters[i]), m_text.font, {x, y}, m_appearance);
    }
  }

  double GetIndent() const { return m_align == Field::e_left_justified ? 2 : 0; }
  double GetLineRoom() const { return (m_box.width - 2 * m_border - GetIndent()) * m_text.width_factor; }

  // The size with which the lines just fill the height, as far as they may.
  double FitLines() {
    const std::u16string_view text = m_text.text.Body();
    const double height = 0.85 * m_box.height;
    double low = 0, high = height, size = height;
    // Halves the range of sizes until the lines fill the height to within 1, or the range is down
    // to 0.1. A box without height skips the loop and ends with the least size.
    for (int step = 0; step < 100 && high - low > 0.1; ++step) {
      size = (low + high) / 2;
      const double line = kLineHeight * size;
      // Two lines more than fit are enough to know that a size is too large, which spares breaking
      // the rest of a long text.
      const auto most = static_cast<size_t>(std::min<double>(height / line, kMostLines)) + 2;
      const double rest =
          height - static_cast<double>(BreakIntoLines(text, GetLineRoom() / size, most, m_widths).size()) * line;
      if (std::abs(rest) < 1) break;
      (rest > 0 ? low : high) = size;
    }
    return std::clamp(size, kLeastSize, kMostSize);
  }

  void WriteLines() {
    const bool fits = m_text.size == 0;
    const double size = fits ? FitLines() : m_text.size;
    // The leading of the field counts only beside a size of its own, as it wouldn't suit a size
    // found here.
    const double advance = fits || m_text.leading == 0 ? kLineHeight * size : m_text.leading;
    const double room = GetLineRoom();
    const auto lines = BreakIntoLines(m_text.text.Body(), room / size, kMostLines, m_widths);
    const double first_x = m_border + GetIndent();
    double y = GetFirstBaseline(size, lines.size());
    SetSize(size);
    // Decided once for the whole text, so that a line without letters of its own direction is
    // ordered like its neighbours.
    const bool from_right = ICU::RunsFromRight(m_text.text.Body());
    for (const std::u16string_view line : lines) {
      const UString drawn = ToDrawnOrder(ToUString(line), from_right);
      const double rest = room - m_widths.Of(drawn.Body()) * size;  // joined letters are narrower
      const double shift = m_align == Field::e_centered ? rest / 2 : m_align == Field::e_right_justified ? rest : 0;
      // An empty line writes nothing but still moves y down.
      if (!line.empty()) WriteTextLine(drawn, m_text.font, {first_x + shift, y}, m_appearance);
      y -= advance;
    }
  }

  // Scripts with high letters get more room above.
  double GetFirstBaseline(double size, size_t lines) const {
    const InkRange ink = GetInkRange(m_text.text, m_text.font, kMostSize);
    // From 0.8 for ordinary letters up to 1.8: an ink height of 12 at size 12 gives 12 / 9.6 - 1 +
    // 0.8 = 1.05.
    const double share = std::clamp((ink.top - ink.bottom) / (0.8 * kMostSize) - 1, 0., 1.) + 0.8;
    const double line = kLineHeight * size;
    const double first = line > m_box.height ? m_box.height * share : line;
    const double gap = m_box.height - first > 3 ? 1.5 : 0;
    // Several lines start higher, by a third of the space left above the first one's letters.
    return m_box.height - first - gap + (lines > 1 ? (gap + first - share * size) / 3 : 0);
  }

  // The text, the box and the appearance are held by reference and must outlive this object, which
  // WriteFieldText uses as a temporary.
  const FieldText& m_text;
  const Field m_field;
  const UprightBox& m_box;
  const double m_border;
  const Field::Justification m_align;
  AppearanceStream& m_appearance;
  TextWidths m_widths;
};

}  // namespace

void WriteFieldText(const FieldText& text, const Widget& widget, const UprightBox& box, AppearanceStream& appearance) {
  if (!text.text.Empty()) FieldTextLayout(text, widget, box, appearance).Write();
}

void WriteTextLine(const UString& line, const Font& font, Point place, AppearanceStream& appearance) {
  Element& run = appearance.builder.CreateTextRunFromUString(line, font);
  // The matrix is set anew for each run, so its place doesn't depend on the run before.
  run.SetTextMatrix({1, 0, 0, 1, place.x, place.y});
  appearance.writer.WriteElement(run);
}

}  // namespace qox::PDF
