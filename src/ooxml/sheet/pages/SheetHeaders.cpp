// A text has up to three parts, which "&L", "&C" and "&R" begin. What stands in front of the first one is in the
// middle.
//
//   &B &I &U &E     bold, italic, underlined once or twice: on, and off again
//   &12             the size
//   &"Arial,Bold"   the font; "+" is that of headings, "-" that of all other text
//   &KFF0000        the colour, or one of the theme: &K04+000
//   &P &N           number of the page, count of pages; &P+5 adds to the number
//   &A &F &D        names of the sheet and of the file, date
//   &G              the picture that the sheet has for this part
//   &&              "&"
//
// Other codes show nothing.
#include "ooxml/sheet/pages/SheetHeaders.h"

#include <cmath>

#include "base/format/SerialDateTime.h"
#include "io/schema/Xstring.h"
#include "io/schema/office/x.h"
#include "layout/elements/boxes/Box.h"
#include "layout/elements/insets/Insets.h"
#include "ooxml/sheet/cells/CellText.h"
#include "ooxml/sheet/objects/OldDrawing.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
using Layout::Justification;
using Layout::ResolvedFormat;
using XML::Node;

constexpr uint32_t kDateFormat = 14;
// TakeCode compares these with the capital form of a code, so "&p" counts as "&P". Their values
// join the waiting text instead of ending it, since they don't change the look.
constexpr StringRef kShownByPage = "PNAFD";  // codes of fields

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Goes through the text once. Plain characters gather in m_waiting and become a run when the look
// or the part may change, so neighbours of one look share a run. Build doesn't set m_part, m_look
// and m_waiting back, so each text needs an object of its own.
class HeaderText {
public:
  HeaderText(Workbook& workbook, const Worksheet& sheet, const HeaderPage& page, Layout::Alignment down, bool is_scaled)
      : m_workbook(workbook), m_sheet(sheet), m_page(page), m_down(down), m_scale(is_scaled ? page.scale : 1) {}

  // The three paragraphs must exist before Read, which adds runs through m_parts. The order of
  // kSides is that of m_part: 0 left, 1 middle, 2 right.
  std::shared_ptr<Layout::Group> Build(StringRef text) {
    auto group = std::make_shared<Layout::Group>();
    constexpr Justification kSides[] = {Justification::start, Justification::center, Justification::end};
    for (size_t part = 0; part < m_parts.size(); ++part) {
      auto& box = group->Add<Layout::Box>();  // of no height, so that all three begin at the same one
      box.excess = Layout::Excess::is_seen;
      box.down = m_down;
      auto style = MakeStyle({});
      style->Set<&Layout::ResolvedParagraph::justification>(kSides[part]);
      m_parts[part] = &box.Add<Layout::Paragraph>(std::move(style));
    }
    Read(text);
    return group;
  }

private:
  // Font and size come from the normal text of the workbook, but not its colour, bold, italic,
  // strike or underline: those start plain, and what the codes have set in the look then goes on
  // top.
  std::shared_ptr<Layout::Style> MakeStyle(const TextLook& look) const {
    TextLook whole = m_workbook.GetSource().styles.GetNormalText();
    whole.color = 0xFF000000;
    whole.is_bold = whole.is_italic = whole.is_struck = false;
    whole.underline = Layout::Underline::none;
    OOXML::Overlay(whole, look);
    // Behind the overlay, so that a size from the text is scaled like the normal one: "&12" at a
    // scale of 0.5 gives 6.
    whole.size = *whole.size * m_scale;
    auto style = std::make_shared<Layout::Style>();
    PutTextLook(whole, *style);
    return style;
  }

  // An "&" as the very last character has no code behind it and is dropped.
  void Read(StringRef text) {
    while (!text.empty()) {
      const char c = text.TakeFront(1)[0];
      if (c != '&') {
        m_waiting += c;
      } else if (!text.empty()) {
        TakeCode(text);
      }
    }
    Flush();
  }

  // Uses the look and part of this moment, so it has to run before either changes. The exchange
  // leaves m_waiting empty for the next run.
  void Flush() {
    if (!m_waiting.empty()) m_parts[m_part]->Add<Layout::TextRun>(std::exchange(m_waiting, {}), MakeStyle(m_look));
  }

  // The text begins behind the "&" and must not be empty. Whatever belongs to the code is taken
  // off its front, so that Read goes on behind it.
  void TakeCode(StringRef& text) {
    const char first = text[0];
    const char code = first >= 'a' && first <= 'z' ? static_cast<char>(first - 32) : first;
    if (code == '&') {
      m_waiting += '&';
      text.TakeFront(1);
      return;
    }
    if (kShownByPage.Contains(code)) {
      text.TakeFront(1);
      // Page number and count alone take an offset: in "&A+5" the "+5" stays plain text.
      const int32_t offset = code == 'P' || code == 'N' ? TakeOffset(text) : 0;
      if (!m_page.number && (code == 'P' || code == 'N')) return AddField(code, offset);
      m_waiting += Show(code, offset);
      return;
    }
    // All codes from here on may change the look or the part, or add a picture, so the text before
    // them needs its run first.
    Flush();
    // The digit is still in the text here, because it is part of the size.
    if (IsDigit(code)) return TakeSize(text);
    text.TakeFront(1);
    // Compares the character as it was written: small letters don't begin a part. A new part
    // starts with an empty look, so bold from the left one doesn't reach the middle.
    if (first == 'L' || first == 'C' || first == 'R') {
      m_part = first == 'L' ? 0 : first == 'C' ? 1 : 2;
      m_look = {};
    } else if (code == 'B') {
      m_look.is_bold = !m_look.is_bold.value_or(false);
    } else if (code == 'I') {
      m_look.is_italic = !m_look.is_italic.value_or(false);
    } else if (code == 'U' || code == 'E') {
      const Layout::Underline wanted = code == 'U' ? Layout::Underline::plain : Layout::Underline::two;
      // The two kinds replace each other, and the same one again ends it: "&E&U" is underlined
      // once, and another "&U" ends that.
      m_look.underline = m_look.underline == wanted ? Layout::Underline::none : wanted;
    } else if (code == 'K') {
      TakeColor(text.TakeFront(6));
    } else if (code == '"') {
      TakeFont(text);
    } else if (code == 'G') {
      AddPicture();
    }
  }

  void AddPicture() {
    // The picture is found by the letter of the part and by whether this is a footer, which m_down
    // tells: BuildFooter passes end, BuildHeader begin.
    const auto picture = FindHeaderPicture(m_sheet, "LCR"[m_part], m_down == Layout::Alignment::end);
    if (!picture || !picture->source) return;
    const auto scale = [this](Layout::Unit length) { return static_cast<Layout::Unit>(length * m_scale); };
    m_parts[m_part]->Add<Layout::Image>(picture->source, Layout::Vec{scale(picture->size.x), scale(picture->size.y)});
  }

  // Nobody knows yet which page it is.
  void AddField(char code, int32_t offset) {
    if (code == 'N' && m_workbook.GetOptions().hides_page_count) return;
    // The field is an element of its own, so the text in front of it has to be added first to keep
    // the order.
    Flush();
    using Layout::Field;
    const auto style = MakeStyle(m_look);
    const auto shows = code == 'P' ? Field::Shows::page : Field::Shows::page_count;
    if (!offset) return void(m_parts[m_part]->Add<Field>(shows, style));
    // Runs after this object is gone, so it keeps copies of the kind, style and offset. It has the
    // plain field shown and adds to that: "&P+5" on page 3 gives "8". A result that is no number
    // gives nothing.
    m_parts[m_part]->Add<Field>(Field::Shows::computed, style).compute = [=](const Field::Show& show) {
      int32_t number = 0;
      return StringRef(show(Field(shows, style))).ParseInt32(&number) ? std::optional(std::to_string(number + offset))
                                                                      : std::nullopt;
    };
  }

  // A sign counts only with a digit right behind it; otherwise nothing is taken and the sign stays
  // text, as in "&P-&N". "+5" gives 5, "-3" gives -3.
  static int32_t TakeOffset(StringRef& text) {
    if (text.size() < 2 || (text[0] != '+' && text[0] != '-') || !IsDigit(text[1])) return 0;
    const bool is_negative = text.TakeFront(1)[0] == '-';
    uint32_t offset = 0;
    text.ConsumeUInt32(&offset);
    // Held at INT32_MAX, so that it fits the signed type and can be negated.
    const auto value = static_cast<int32_t>(std::min<uint32_t>(offset, INT32_MAX));
    return is_negative ? -value : value;
  }

  std::string Show(char code, int32_t offset) const {
    if (code == 'A') return m_sheet.entry->name;
    if (code == 'F') return m_workbook.GetName();
    if (code == 'D') return ShowDate();
    if (code == 'N' && m_workbook.GetOptions().hides_page_count) return {};
    // In 64 bits, since an unsigned sum would wrap: page 2 with an offset of -5 gives "-3".
    return std::to_string(int64_t{code == 'P' ? m_page.number : m_page.page_count} + offset);
  }
  std::string ShowDate() const {
    CellSource& source = m_workbook.GetSource();
    // The whole part of a serial date is the day, so floor drops the time.
    return source.formats.GetFormatter()
        .Format(std::floor(Common::SerialDateTime::Now().serial), Common::DataFormatter::kDateTime,
                source.formats.Get(kDateFormat).code)
        .text;
  }

  // Takes two digits at most: "&123" sets 12 and leaves "3" as text. A size of 0 is taken off but
  // changes nothing.
  void TakeSize(StringRef& text) {
    const uint32_t digits = text.size() > 1 && IsDigit(text[1]) ? 2 : 1;
    uint32_t size = 0;
    if (text.TakeFront(digits).ParseUInt32(&size) && size > 0) m_look.size = size;
  }

  void TakeColor(StringRef color) {
    uint32_t rgb = 0;
    // A sign as the third character marks a colour of the theme, and the two digits in front are
    // its index, read as hexadecimal: "04+000" asks for colour 4. If they can't be read, the
    // colour stays as it was.
    if (color.size() > 2 && (color[2] == '+' || color[2] == '-')) {
      if (StringRef(color.SubView(0, 2)).ParseHexUInt32(&rgb))
        m_look.color = m_workbook.GetSource().colors.GetThemeColor(rgb);
    } else {
      // The upper byte makes it opaque, and six characters that are no number give black.
      m_look.color = color.ParseHexUInt32(&rgb) ? 0xFF000000 | rgb : 0xFF000000;
    }
  }

  void TakeFont(StringRef& text) {
    // Without a closing quote the name goes on to the end of the text.
    const uint32_t end = std::min(text.FindChar('"'), text.size());
    const StringRef quoted = text.TakeFront(end);
    text.TakeFront(1);
    const uint32_t comma = std::min(quoted.FindChar(','), quoted.size());
    const StringRef name = quoted.SubView(0, comma), style = quoted.SubView(static_cast<int32_t>(comma));
    const OOXML::FlowTheme& theme = m_workbook.GetTheme();
    const StringRef font = name == "+" ? theme.major.latin : name == "-" ? theme.minor.latin : name;
    if (!font.empty()) m_look.font = font.ToStdString();
    // Both are set either way, so a font without a style also ends an earlier "&B" or "&I".
    // "Arial,Bold Italic" turns on both. An empty name keeps the font but still sets these.
    m_look.is_bold = style.Find("Bold") != StringRef::kNotFound;
    m_look.is_italic = style.Find("Italic") != StringRef::kNotFound;
  }

  Workbook& m_workbook;
  const Worksheet& m_sheet;
  const HeaderPage& m_page;
  const Layout::Alignment m_down;
  const double m_scale;
  std::array<Layout::Paragraph*, 3> m_parts{};
  size_t m_part = 1;
  TextLook m_look;
  std::string m_waiting;  // text that has its look, but no run yet
};

struct HeaderNames {
  XML::Name first, even, other;
};
constexpr HeaderNames kHeaders{x::el::firstHeader, x::el::evenHeader, x::el::oddHeader};
constexpr HeaderNames kFooters{x::el::firstFooter, x::el::evenFooter, x::el::oddFooter};

std::shared_ptr<const Layout::Group> Build(Workbook& workbook, const Worksheet& sheet, const HeaderPage& page,
                                           const HeaderNames& names, Layout::Alignment down) {
  const Node* all = sheet.root->Child(x::el::headerFooter);
  if (!all || !workbook.GetOptions().has_sheet_headers) return nullptr;
  // A first page comes before an even one. Neither falls back on the other text: if the sheet
  // wants its own for the first page but has none, that page shows nothing.
  const bool is_first = page.is_first && all->Get(x::HeaderFooter::differentFirst).value_or(false);
  const bool is_even =
      page.number && page.number % 2 == 0 && all->Get(x::HeaderFooter::differentOddEven).value_or(false);
  const Node* text = all->Child(is_first ? names.first : is_even ? names.even : names.other);
  if (!text || text->Text().empty()) return nullptr;
  const bool is_scaled = all->Get(x::HeaderFooter::scaleWithDoc).value_or(true);
  // The object borrows the page and the decoded text, which both last until this statement ends;
  // the group it returns holds neither.
  return HeaderText(workbook, sheet, page, down, is_scaled).Build(XML::DecodeXstring(text->Text()));
}

}  // namespace

// Looks through all the texts, also those for first or even pages, because the answer is for the
// whole sheet and not for one page.
bool ShowsPageCount(const Worksheet& sheet) {
  const Node* all = sheet.root->Child(x::el::headerFooter);
  for (const Node* text = all ? all->First() : nullptr; text; text = text->Next())
    if (text->Text().Find("&N") != StringRef::kNotFound || text->Text().Find("&n") != StringRef::kNotFound) return true;
  return false;
}

std::shared_ptr<const Layout::Group> BuildHeader(Workbook& workbook, const Worksheet& sheet, const HeaderPage& page) {
  return Build(workbook, sheet, page, kHeaders, Layout::Alignment::begin);
}

std::shared_ptr<const Layout::Group> BuildFooter(Workbook& workbook, const Worksheet& sheet, const HeaderPage& page) {
  return Build(workbook, sheet, page, kFooters, Layout::Alignment::end);
}

}  // namespace qox::Sheets
