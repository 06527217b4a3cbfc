// A CID-keyed program, in this order:
//
//   header, name, top dictionary, texts, (no subroutines)
//   charset      the CIDs of the glyphs
//   FDSelect     all glyphs belong to the one font dictionary
//   CharStrings  the glyphs
//   FDArray      the font dictionary
//   Private      what hinting wants to know
//
// A plain one has neither FDSelect nor FDArray: the top dictionary leads to Private.
//
// Lists have the form of an INDEX: the number of items, and when there are any, the size of an offset, the offsets of
// all items and of the end, counted from 1, and the items.
#include "graphics/font/CFFFontBuilder.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/core/Exception.h"
#include "graphics/font/CFFNumbers.h"
#include "graphics/font/OutlineReducer.h"

namespace qox::PDF::Fnt {
namespace {

// Operators of dictionaries; those above 0xC00 are escaped.
enum DictOperator : uint32_t {
  e_font_bbox = 5,
  e_blue_values = 6,
  e_other_blues = 7,
  e_family_blues = 8,
  e_family_other_blues = 9,
  e_std_hw = 10,
  e_std_vw = 11,
  e_charset = 15,
  e_charstrings = 17,
  e_private = 18,
  e_font_matrix = 0xC07,
  e_ros = 0xC1E,
  e_cid_font_version = 0xC1F,
  e_cid_count = 0xC22,
  e_fd_array = 0xC24,
  e_fd_select = 0xC25,
  e_font_name = 0xC26,
};
enum CharstringOperator : char { e_rlineto = 5, e_rrcurveto = 8, e_endchar = 14, e_rmoveto = 21 };

void PutEntry(std::string& dict, std::initializer_list<double> operands, DictOperator op) {
  for (double operand : operands) PutDictReal(dict, operand);
  PutBigEndian(dict, op, op > 0xFF ? 2 : 1);
}

void PutIndex(std::string& out, std::span<const uint32_t> ends, StringRef items) {
  PutBigEndian(out, static_cast<uint32_t>(ends.size()), 2);
  if (ends.empty()) return;
  out += 4;
  PutBigEndian(out, 1, 4);
  for (uint32_t end : ends) PutBigEndian(out, end + 1, 4);
  out += items.View();
}

std::string IndexOf(StringRef item) {
  const uint32_t end = item.size();
  std::string index;
  PutIndex(index, {&end, 1}, item);
  return index;
}

// Texts that dictionaries refer to by number.
class Texts {
public:
  void Add(std::string text) { m_texts.push_back(std::move(text)); }
  uint32_t GetStringID(StringRef text) {
    const auto found = std::find(m_texts.begin(), m_texts.end(), text.View());
    const uint32_t id =
        static_cast<uint32_t>(found - m_texts.begin()) + 391;  // the format has numbers of its own below
    if (found == m_texts.end()) Add(text.ToStdString());
    return id;
  }
  std::string MakeIndex() const {
    std::vector<uint32_t> ends;
    std::string all, index;
    for (const std::string& text : m_texts) ends.push_back(static_cast<uint32_t>((all += text).size()));
    PutIndex(index, ends, all);
    return index;
  }

private:
  std::vector<std::string> m_texts;
};

// Zones and stems of an ordinary text face
std::string MakePrivate() {
  std::string dict;
  const auto put_zones = [&dict](std::initializer_list<int> edges, DictOperator op) {
    int before = 0;
    for (int edge : edges) PutDictInteger(dict, edge - std::exchange(before, edge));
    PutEntry(dict, {}, op);
  };
  put_zones({-16, 0, 424, 438, 656, 670, 676, 692, 738, 746}, e_blue_values);
  put_zones({-244, -244, 260, 266, 400, 400}, e_other_blues);
  put_zones({-16, 0, 416, 428, 646, 658, 676, 692, 732, 742}, e_family_blues);
  put_zones({-242, -242, 256, 263, 394, 394}, e_family_other_blues);
  PutEntry(dict, {36}, e_std_hw);
  PutEntry(dict, {136}, e_std_vw);
  return dict;
}

constexpr Rect kNoBox{HUGE_VAL, HUGE_VAL, -HUGE_VAL, -HUGE_VAL};

struct Places {
  double charset = 0, fd_select = 0, charstrings = 0, fd_array = 0, private_dict = 0;
  friend bool operator==(const Places&, const Places&) = default;
};

}  // namespace

CFFFontBuilder::CFFFontBuilder() : m_box(kNoBox) {}

void CFFFontBuilder::AddGlyph(double width, std::span<const double> coordinates,
                              std::span<const unsigned char> operators) {
  QOX_REQUIRE(m_ends.size() < 65535, "The font has too many glyphs");
  GlyphOutline reduced;
  if (operators.size() > max_operators) {
    reduced =
        ReduceOutline({{operators.begin(), operators.end()}, {coordinates.begin(), coordinates.end()}}, max_operators);
    operators = reduced.codes;
    coordinates = reduced.points;
  }
  m_charstrings.resize(m_ends.empty() ? 0 : m_ends.back());  // without what a glyph that failed has left
  Rect box = m_box;
  double from_x = 0, from_y = 0;
  // Places are rounded, not steps: roundings would add up, and outlines not close.
  const auto to_program = [this](double v) {
    return rounding ? std::nearbyint(v * scale * rounding) / rounding : v * scale;
  };
  PutCharstringNumber(m_charstrings, std::nearbyint(width * scale));
  for (unsigned char op : operators) {
    if (op < e_move || op > e_curve) continue;
    const size_t size = op == e_curve ? 6 : 2;
    QOX_REQUIRE(coordinates.size() >= size, "The outline lacks points");
    for (size_t i = 0; i < size; i += 2) {
      const double x = coordinates[i], y = -coordinates[i + 1];
      const double to_x = to_program(x), to_y = to_program(y);
      PutCharstringNumber(m_charstrings, to_x - from_x);
      PutCharstringNumber(m_charstrings, to_y - from_y);
      from_x = to_x;
      from_y = to_y;
      box = {std::min(box.x1, x), std::min(box.y1, y), std::max(box.x2, x), std::max(box.y2, y)};
    }
    coordinates = coordinates.subspan(size);
    m_charstrings += op == e_move ? e_rmoveto : op == e_line ? e_rlineto : e_rrcurveto;
  }
  m_charstrings += e_endchar;
  QOX_REQUIRE(m_charstrings.size() < 1u << 30, "The font is too large");
  m_ends.push_back(static_cast<uint32_t>(m_charstrings.size()));
  m_box = box;
}

std::string CFFFontBuilder::Finish(StringRef name, std::span<const uint16_t> cids) {
  QOX_REQUIRE(cids.size() == (m_ends.empty() ? 0 : m_ends.size() - 1), "The font needs a CID for each glyph");
  m_charstrings.resize(m_ends.empty() ? 0 : m_ends.back());
  Texts texts;
  const double font_name = texts.GetStringID(name);
  texts.GetStringID("");
  const double registry = texts.GetStringID("Kavello"), ordering = texts.GetStringID("Identity");

  const std::string head = std::string{1, 0, 4, 4} + IndexOf(name);
  const std::string text_index = texts.MakeIndex() + std::string(2, '\0');  // and no subroutines
  std::string charset(1, '\0'), fd_select{3, 0, 1, 0, 0, 0}, charstrings;
  for (uint16_t cid : cids) PutBigEndian(charset, cid, 2);
  PutBigEndian(fd_select, static_cast<uint32_t>(m_ends.size()), 2);
  PutIndex(charstrings, m_ends, m_charstrings);
  const std::string private_dict = MakePrivate();
  const double cid_count = m_ends.empty() ? 0 : cids.empty() ? 1 : *std::max_element(cids.begin(), cids.end()) + 1;
  const Rect box = m_box.x1 > m_box.x2 ? Rect() : m_box;

  // The dictionaries tell where the tables are, and grow with these numbers until they are right.
  std::string top, font;
  for (Places at, found;; at = found) {
    top.clear();
    PutEntry(top, {registry, ordering, 0}, e_ros);
    PutEntry(top, {cid_count}, e_cid_count);
    PutEntry(top, {scale * box.x1, scale * box.y1, scale * box.x2, scale * box.y2}, e_font_bbox);
    PutEntry(top, {0.001, 0, 0, 0.001, 0, 0}, e_font_matrix);
    PutEntry(top, {at.charset}, e_charset);
    PutEntry(top, {at.charstrings}, e_charstrings);
    PutEntry(top, {5}, e_cid_font_version);
    PutEntry(top, {at.fd_select}, e_fd_select);
    PutEntry(top, {at.fd_array}, e_fd_array);
    top = IndexOf(top);

    font.clear();
    PutEntry(font, {1, 0, 0, 1, 0, 0}, e_font_matrix);
    if (!name.empty()) PutEntry(font, {font_name}, e_font_name);
    PutEntry(font, {static_cast<double>(private_dict.size()), at.private_dict}, e_private);
    font = IndexOf(font);

    found.charset = static_cast<double>(head.size() + top.size() + text_index.size());
    found.fd_select = found.charset + charset.size();
    found.charstrings = found.fd_select + fd_select.size();
    found.fd_array = found.charstrings + charstrings.size();
    found.private_dict = found.fd_array + font.size();
    if (found == at) break;
  }

  Reset();
  return head + top + text_index + charset + fd_select + charstrings + font + private_dict + std::string(2, '\0');
}

void CFFFontBuilder::Reset() {
  m_charstrings.clear();
  m_ends.clear();
  m_box = kNoBox;
}

std::string CFFFontBuilder::FinishPlain(StringRef name, uint32_t units_per_em, const Rect& box) {
  m_charstrings.resize(m_ends.empty() ? 0 : m_ends.back());
  const auto count = static_cast<uint32_t>(m_ends.size());
  // The names of glyphs are the texts from number 1 on. The format has the first 390 of them.
  Texts texts;
  for (uint32_t i = 391; i < count; ++i) texts.Add("g" + std::to_string(i));
  const std::string head = std::string{1, 0, 4, 4} + IndexOf(name);
  const std::string text_index = texts.MakeIndex() + std::string(2, '\0');  // and no subroutines
  std::string charset, charstrings;
  if (count > 1) {
    charset = {2, 0, 1};
    PutBigEndian(charset, count - 2, 2);
  }
  PutIndex(charstrings, m_ends, m_charstrings);
  const std::string private_dict = MakePrivate();

  std::string top;
  for (Places at, found;; at = found) {
    top.clear();
    PutEntry(top, {box.x1, box.y1, box.x2, box.y2}, e_font_bbox);
    PutEntry(top, {1.0 / units_per_em, 0, 0, 1.0 / units_per_em, 0, 0}, e_font_matrix);
    if (!charset.empty()) PutEntry(top, {at.charset}, e_charset);
    PutEntry(top, {at.charstrings}, e_charstrings);
    PutEntry(top, {static_cast<double>(private_dict.size()), at.private_dict}, e_private);
    top = IndexOf(top);
    found.charset = static_cast<double>(head.size() + top.size() + text_index.size());
    found.charstrings = found.charset + charset.size();
    found.private_dict = found.charstrings + charstrings.size();
    if (found == at) break;
  }
  Reset();
  return head + top + text_index + charset + charstrings + private_dict + std::string(2, '\0');
}

}  // namespace qox::PDF::Fnt
