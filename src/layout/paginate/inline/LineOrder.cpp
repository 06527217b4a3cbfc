// Neighbours that were written in the same direction form a stretch. Within it the bidirectional algorithm finds the
// visual runs; the stretches themselves follow each other in the direction of the line.
#include "layout/paginate/inline/LineOrder.h"

#include <algorithm>

#include "base/text/BIDIwrap.h"
#include "base/text/Unicode.h"

namespace qox::Layout {
namespace {

constexpr char16_t kObject = 0xFFFC;  // stands for an item without text

// Takes at least one byte, so that loops over broken UTF-8 come to an end. What cannot be read
// counts as U+FFFD.
uint32_t TakeCodePoint(StringRef& text) {
  uint32_t code_point;
  const size_t length = Uni::TryCodePointFromUTF8(text.Bytes(), text.size(), &code_point);
  text.TakeFront(std::max<uint32_t>(length, 1));
  return length ? code_point : 0xFFFD;
}

// The blocks that Unicode keeps for such scripts, and the mark for them. Asking ICU would load its tables for each
// bullet.
bool MayRunToTheLeft(uint32_t c) {
  // This is only a first sieve: HasOwnDirection still asks ICU about what passes, as not all that
  // stands in these blocks runs to the left.
  return (c >= 0x590 && c < 0x900) || c == 0x200F || (c >= 0xFB1D && c < 0xFE00) || (c >= 0xFE70 && c < 0xFEFF) ||
         (c >= 0x10800 && c < 0x11000) || (c >= 0x1E800 && c < 0x1F000);
}

bool HasOwnDirection(StringRef text) {
  while (!text.empty()) {
    if (text.Bytes()[0] < 0x80) {
      text.TakeFront(1);
      continue;
    }
    const uint32_t code_point = TakeCodePoint(text);
    // Embeddings, overrides and isolates can turn Latin text as well, so they count without any
    // letter that runs to the left.
    const bool control =
        (code_point >= 0x202A && code_point <= 0x202E) || (code_point >= 0x2066 && code_point <= 0x2069);
    if (control || (MayRunToTheLeft(code_point) && ICU::GetDirectionClass(code_point) == 1)) return true;
  }
  return false;
}

// Gathers the pieces of all stretches in one list, so AddStretch has to be called in the order in
// which the stretches are drawn.
class Orderer {
public:
  explicit Orderer(std::span<const LineItem> items) : m_items(items) {}

  void AddStretch(uint32_t first, uint32_t end) {
    ReadText(first, end);
    // The converter serves all stretches and appends its runs, so those of the stretch before have
    // to go, or they would be added again.
    m_converter.m_visual_runs.Clear();
    m_converter.m_open_controls.Clear();
    m_converter.SetText(UString(m_text), 0, m_text.size());
    m_converter.CalculateAndAppendVisualRuns(0, m_items[first].right_to_left);
    for (const auto& run : m_converter.m_visual_runs) AddRun(run.m_start, run.m_start + run.m_length, run.m_direction);
  }

  std::vector<LineItem> TakePieces() { return std::move(m_pieces); }

private:
  struct Unit {  // of the UTF-16 text: where it comes from
    uint32_t item, byte;
  };

  void ReadText(uint32_t first, uint32_t end) {
    m_text.clear();
    m_units.clear();
    for (uint32_t i = first; i < end; ++i) {
      StringRef rest = m_items[i].text;
      // Without a unit of its own, an item that has no text would vanish from the line.
      if (rest.empty()) Append(kObject, {i, 0});
      while (!rest.empty()) {
        const uint32_t byte = m_items[i].text.size() - rest.size();
        Append(TakeCodePoint(rest), {i, byte});
      }
    }
  }

  void Append(uint32_t code_point, Unit unit) {
    char16_t units[2];
    size_t count;
    Uni::CodePoint_to_UTF16Nat(code_point, units, 2, &count);
    m_text.append(units, count);
    // One entry for each UTF-16 unit keeps m_units in step with m_text. In a text of alef, space,
    // emoji, space and "b", the emoji has two entries with byte 3, and the "b" is unit 5 but byte
    // 8.
    m_units.insert(m_units.end(), count, unit);
  }

  void AddRun(uint32_t start, uint32_t end, bool right_to_left) {
    const size_t first_piece = m_pieces.size();
    while (start < end) {
      // A run may cover several items and may begin or end inside of one. Each item that it
      // touches gives one piece.
      const Unit unit = m_units[start];
      while (start < end && m_units[start].item == unit.item) ++start;
      LineItem piece = m_items[unit.item];
      // If the next unit is of the same item, its byte is where to cut; otherwise the piece goes
      // to the end of the text.
      const bool ends_inside = start < m_units.size() && m_units[start].item == unit.item;
      const uint32_t end_byte = ends_inside ? m_units[start].byte : piece.text.size();
      piece.text = piece.text.SubView(unit.byte, end_byte - unit.byte);
      piece.right_to_left = right_to_left;
      m_pieces.push_back(piece);
    }
    // Only the pieces of this run change places: an alef, a picture and a bet as items 0, 1 and 2
    // are drawn as 2, 1, 0. The text within a piece stays in the order of reading.
    if (right_to_left) std::reverse(m_pieces.begin() + first_piece, m_pieces.end());
  }

  std::span<const LineItem> m_items;
  ICU::BidiConverter m_converter;
  std::u16string m_text;
  std::vector<Unit> m_units;
  std::vector<LineItem> m_pieces;
};

}  // namespace

std::vector<LineItem> OrderLine(std::span<const LineItem> items, bool right_to_left) {
  const auto turns = [](const LineItem& item) { return item.right_to_left || HasOwnDirection(item.text); };
  // If nothing turns, the order of reading is that of drawing, and no converter is needed.
  if (!right_to_left && std::none_of(items.begin(), items.end(), turns)) return {items.begin(), items.end()};

  std::vector<uint32_t> starts;
  for (uint32_t i = 0; i < items.size(); ++i)
    if (i == 0 || items[i].right_to_left != items[i - 1].right_to_left) starts.push_back(i);
  // The end closes the last stretch, which goes from starts[i] to starts[i + 1] like the others.
  // Without items there are no stretches.
  starts.push_back(items.size());

  Orderer orderer(items);
  const size_t stretches = starts.size() - 1;
  for (size_t i = 0; i < stretches; ++i) {
    const size_t stretch = right_to_left ? stretches - 1 - i : i;
    orderer.AddStretch(starts[stretch], starts[stretch + 1]);
  }
  return orderer.TakePieces();
}

bool BeginsRightToLeft(StringRef text) {
  while (!text.empty()) {
    const uint32_t code_point = text.Bytes()[0] < 0x80 ? text.TakeFront(1)[0] : text.PopFrontCodePoint();
    // The bit 0x20 makes capitals small: 'A' (0x41) becomes 0x61, while '[' (0x5B) becomes 0x7B,
    // just past 'z'. Other ASCII characters are passed over without asking ICU.
    const bool is_letter = code_point >= 0x80 || ((code_point | 0x20) >= 'a' && (code_point | 0x20) <= 'z');
    if (!is_letter) continue;
    const int direction = ICU::GetDirectionClass(code_point);
    // Class 2 decides nothing, so the search goes on. A text that never decides counts as left to
    // right.
    if (direction != 2) return direction == 1;
  }
  return false;
}

}  // namespace qox::Layout
