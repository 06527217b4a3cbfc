/*
 * Decodes dictionaries of symbols and the regions composed of them, from numbers that are coded
 * either arithmetically or in Huffman codes. Both ways in read the flags and the rest of the
 * header first, choose tables if the coding needs them, and only then let the number decoder begin
 * on the bytes that are left. From there on the order of the reads is the format: one number too
 * many or too few shifts what follows. A dictionary that refines runs the text decoder for single
 * symbols on its own numbers and contexts, so what these have learned carries over from symbol to
 * symbol.
 */
#include "io/images/jbig2dec/SymbolDecoder.h"

#include <algorithm>

namespace qox::Filters::JBIG2 {
namespace {

// The kinds of numbers, each of which has contexts, or a table, of its own
enum Kind {
  // of text
  e_strip,
  e_first_symbol,
  e_next_symbol,
  e_place_in_strip,
  e_is_refined,
  e_more_width,
  e_more_height,
  e_move_x,
  e_move_y,
  e_refinement_size,
  // of dictionaries
  e_more_class_height,
  e_more_symbol_width,
  e_num_instances,
  e_row_size,
  e_exported,
  e_num_kinds
};

// The width of the largest index: 5 things need 3 bits, as 4 is 100 in binary, while 4 things need
// 2. One thing or none needs no bits.
int CountBits(uint64_t n) { return n < 2 ? 0 : std::bit_width(n - 1); }  // that can number so many things

// The numbers of one segment, in either of the two codings.
class NumberDecoder {
public:
  explicit NumberDecoder(bool is_huffman) : m_is_huffman(is_huffman) {}
  // Comes after the header and before the first number. The arithmetic decoder exists only from
  // here on, and only in that coding, so Arithmetic() can't be used earlier or for Huffman data.
  void Begin(Bytes data) {
    m_bits = BitReader(data);
    if (!m_is_huffman) m_arithmetic.emplace(data);
  }

  bool IsHuffman() const noexcept { return m_is_huffman; }
  ArithmeticDecoder& Arithmetic() { return *m_arithmetic; }
  BitReader& Bits() noexcept { return m_bits; }
  // Only the address is kept, so the table has to outlive this decoder.
  void SetTable(Kind kind, const HuffmanTable& table) { m_tables[kind] = &table; }

  // Empty when the data hold the mark that ends a list in place of a number. Get is for places
  // where that mark is not allowed.
  std::optional<int64_t> GetInList(Kind kind) {
    return m_is_huffman ? m_tables[kind]->Decode(m_bits) : m_arithmetic->DecodeNumber(m_contexts[kind]);
  }
  int64_t Get(Kind kind) {
    const std::optional<int64_t> number = GetInList(kind);
    QOX_REQUIRE(number, "Bad JBIG2 data");
    return *number;
  }

  void SetIdBits(int bits) {
    m_id_bits = bits;
    if (!m_is_huffman) m_id_contexts.resize(size_t{1} << bits);
  }
  void SetIdTable(HuffmanTable table) { m_ids = std::move(table); }
  uint64_t GetId() {
    if (!m_is_huffman) return m_arithmetic->DecodeId(m_id_contexts, m_id_bits);
    // Without a table of ids, as in dictionaries, Huffman data hold them as plain bits. An end
    // mark in place of an id becomes -1, the largest uint64_t, which GetKnown then rejects as out
    // of range.
    return m_ids ? static_cast<uint64_t>(m_ids->Decode(m_bits).value_or(-1)) : m_bits.Get(m_id_bits);
  }

private:
  const bool m_is_huffman;
  BitReader m_bits;
  std::optional<ArithmeticDecoder> m_arithmetic;
  std::array<NumberContexts, e_num_kinds> m_contexts{};
  std::array<const HuffmanTable*, e_num_kinds> m_tables{};
  int m_id_bits = 0;
  std::vector<Context> m_id_contexts;
  std::optional<HuffmanTable> m_ids;
};

// Tables are chosen among standard ones; the last choice is the next of those that other segments bring along.
class TableChooser {
public:
  TableChooser(NumberDecoder& numbers, const Shared& shared) : m_numbers(numbers), m_tables(shared.tables) {}
  // A choice equal to `own` takes the next table of the other segments, and any other is an index
  // into `standard`: choice 1 of {6, 7} gives standard table 7, choice 2 fails. As m_next moves on
  // with each table taken, the order of the calls decides which kind gets which table.
  void Choose(Kind kind, uint32_t choice, std::initializer_list<int> standard, uint32_t own = 3) {
    if (choice != own) {
      QOX_REQUIRE(choice < standard.size(), "Bad JBIG2 data");
      return m_numbers.SetTable(kind, HuffmanTable::Standard(standard.begin()[choice]));
    }
    QOX_REQUIRE(m_next < m_tables.size(), "Bad JBIG2 data");
    m_numbers.SetTable(kind, *m_tables[m_next++]);
  }

private:
  NumberDecoder& m_numbers;
  const std::vector<const HuffmanTable*>& m_tables;
  size_t m_next = 0;
};

// Apart from what DecodeSymbol sets, the defaults are the layout of a symbol composed within a
// dictionary: strips one row high, top left corners, no gap.
struct TextLayout {
  uint32_t num_symbols = 0;
  int strip_bits = 0;                                           // a strip is 1 << strip_bits rows high
  bool is_transposed = false, at_top = true, at_right = false;  // the corner of a symbol that is placed
  int32_t gap = 0;                                              // between symbols, besides what the data say
  Operator how = Operator::unite;
  bool refines = false;
  RefinementTemplate refinement;
};

// Holds nothing but references, so it can be made anew for each symbol of a dictionary while the
// contexts and the place in the data go on in the objects behind them.
class TextDecoder {
public:
  TextDecoder(NumberDecoder& numbers, PixelContexts& refinement, const Symbols& symbols, Budget& budget)
      : m_numbers(numbers), m_refinement(refinement), m_symbols(symbols), m_budget(budget) {}

  void Decode(const TextLayout& layout, Bitmap& bitmap) {
    const int64_t strip_height = int64_t{1} << layout.strip_bits;
    // The first number is negated, and the first strip adds its own distance to it. With strips of
    // 4 rows, a first number of 2 and then a 3, that strip begins in row -8 + 12 = 4.
    int64_t strip = -m_numbers.Get(e_strip) * strip_height, line_start = 0;
    for (uint32_t count = 0; count < layout.num_symbols;) {
      strip += m_numbers.Get(e_strip) * strip_height;
      // Relative to the start of the line before, not to where its last symbol ended, hence kept
      // apart from `at`.
      line_start += m_numbers.Get(e_first_symbol);
      for (int64_t at = line_start; count < layout.num_symbols; ++count) {
        int64_t row = strip;
        // Strips of one row leave no row to choose, and then the data hold no number for it.
        if (layout.strip_bits)
          row += m_numbers.IsHuffman() ? m_numbers.Bits().Get(layout.strip_bits) : m_numbers.Get(e_place_in_strip);
        at = Place(layout, GetSymbol(layout), at, row, bitmap);
        const std::optional<int64_t> distance = m_numbers.GetInList(e_next_symbol);
        // The distance or end mark is read after the last symbol, too. Leaving by break skips the
        // increment of the loop, so the symbol just placed is counted here.
        if (!distance) {
          ++count;
          break;
        }
        at += *distance + layout.gap;
      }
    }
  }

  // One that is much like a symbol that is known.
  SharedBitmap Refine(const Bitmap& reference, uint64_t width, uint64_t height, int64_t x, int64_t y,
                      const RefinementTemplate& pixels) {
    // Keeps both moves small enough for the casts to int32_t below.
    constexpr int64_t kFar = 1 << 29;
    QOX_REQUIRE(std::abs(x) < kFar && std::abs(y) < kFar, "Bad JBIG2 data");
    auto result = std::make_shared<Bitmap>(m_budget.MakeBitmap(width, height));
    const Offset place{static_cast<int32_t>(x), static_cast<int32_t>(y)};
    if (!m_numbers.IsHuffman()) {
      DecodeRefinement(m_numbers.Arithmetic(), m_refinement, pixels, reference, place, *result);
    } else {
      // In Huffman data a refinement is an arithmetically coded piece led by its size in bytes.
      // Its decoder starts afresh each time, but m_refinement keeps what earlier pieces have
      // taught it.
      const auto size = static_cast<uint64_t>(m_numbers.Get(e_refinement_size));
      ArithmeticDecoder data(m_numbers.Bits().GetBytes(size));
      DecodeRefinement(data, m_refinement, pixels, reference, place, *result);
    }
    return result;
  }

  const SharedBitmap& GetKnown() {
    const uint64_t id = m_numbers.GetId();
    // In a dictionary m_symbols is still growing, so this also rejects the id of a symbol that is
    // not decoded yet, though the id bits have room for it.
    QOX_REQUIRE(id < m_symbols.size(), "Bad JBIG2 data");
    return m_symbols[id];
  }

private:
  SharedBitmap GetSymbol(const TextLayout& layout) {
    const SharedBitmap& known = GetKnown();
    if (!layout.refines) return known;
    if (!(m_numbers.IsHuffman() ? m_numbers.Bits().Get(1) : m_numbers.Get(e_is_refined))) return known;
    const int64_t width = m_numbers.Get(e_more_width), height = m_numbers.Get(e_more_height);
    const int64_t x = m_numbers.Get(e_move_x), y = m_numbers.Get(e_move_y);
    const Bitmap& reference = *known;
    // Half of the growth goes into the place of the reference, which keeps it about centred before
    // x and y are added. The shift rounds down: 3 more columns give 1, 3 fewer give -2.
    return Refine(reference, static_cast<uint64_t>(reference.GetWidth() + width),
                  static_cast<uint64_t>(reference.GetHeight() + height), (width >> 1) + x, (height >> 1) + y,
                  layout.refinement);
  }

  // Answers where the symbol ends on its line.
  int64_t Place(const TextLayout& layout, const SharedBitmap& symbol, int64_t at, int64_t row, Bitmap& bitmap) {
    const int64_t width = symbol->GetWidth(), height = symbol->GetHeight();
    const int64_t advance = (layout.is_transposed ? height : width) - 1;
    const bool is_at_end = layout.is_transposed ? !layout.at_top : layout.at_right;
    // When the corner is at the far end, `at` moves there before drawing, and the corner is taken
    // back below. On an untransposed line, a symbol 10 wide at 100 is drawn from x = 100 and
    // answers 109, whichever corner is given.
    if (is_at_end) at += advance;
    int64_t x = layout.is_transposed ? row : at, y = layout.is_transposed ? at : row;
    if (layout.at_right) x -= width - 1;
    if (!layout.at_top) y -= height - 1;
    Compose(bitmap, *symbol, x, y, layout.how, m_budget);
    return is_at_end ? at : at + advance;
  }

  NumberDecoder& m_numbers;
  PixelContexts& m_refinement;
  const Symbols& m_symbols;
  Budget& m_budget;
};

// The lengths of the codes of all symbols, which are coded themselves: in 35 codes for lengths and for repeats.
HuffmanTable ReadIdTable(BitReader& bits, size_t num_symbols) {
  std::vector<HuffmanTable::Line> lines;
  for (int32_t i = 0; i < 35; ++i) lines.push_back({static_cast<uint8_t>(bits.Get(4)), 0, i});
  const HuffmanTable lengths(std::move(lines));
  lines.clear();
  while (lines.size() < num_symbols) {
    const auto code = static_cast<uint32_t>(*lengths.Decode(bits));
    uint8_t length = static_cast<uint8_t>(code);
    uint32_t count = 1;
    // Codes below 32 are lengths as such. 32 repeats the last length 3 to 6 times, so it can't
    // come first; 33 stands for 3 to 10 zeros and 34 for 11 to 138.
    if (code >= 32) {
      QOX_REQUIRE(code > 32 || !lines.empty(), "Bad JBIG2 data");
      length = code == 32 ? lines.back().code_bits : 0;
      count = code == 32 ? bits.Get(2) + 3 : code == 33 ? bits.Get(3) + 3 : bits.Get(7) + 11;
    }
    // A run that goes past the last symbol is cut off, which leaves one line for each symbol, with
    // its index as the value.
    for (; count > 0 && lines.size() < num_symbols; --count)
      lines.push_back({length, 0, static_cast<int32_t>(lines.size())});
  }
  bits.SkipToByte();
  return HuffmanTable(std::move(lines));
}

class DictionaryDecoder {
public:
  DictionaryDecoder(Bytes data, const Shared& shared, Budget& budget)
      : m_data(data),
        m_flags(static_cast<uint32_t>(m_data.Get(2))),
        m_refines(m_flags >> 1 & 1),
        m_budget(budget),
        m_symbols(shared.symbols),
        m_num_known(shared.symbols.size()),
        m_numbers(m_flags & 1) {
    // The places of template pixels follow the flags in the data, and those for refinement come
    // last, so these steps can't change places.
    if (m_numbers.IsHuffman()) {
      ChooseTables(shared);
    } else {
      m_pixels = PixelTemplate(m_flags >> 10 & 3, m_data);
    }
    if (m_refines) m_refinement = RefinementTemplate(m_flags >> 12 & 1, m_data);
    if (m_flags & 0x100) {
      // A dictionary that did not keep its contexts has left empty vectors, as at the end of
      // Decode, and can't be continued.
      QOX_REQUIRE(shared.contexts && !shared.contexts->pixels.empty(), "Bad JBIG2 data");
      m_result.contexts = *shared.contexts;
    }
  }

  SymbolDictionary Decode() {
    const uint64_t num_exported = m_data.Get(4), num_new = m_data.Get(4);
    // Counted against the budget before room is reserved for the symbols.
    m_budget.Spend(num_new * 64);
    m_num_symbols = m_num_known + num_new;
    m_symbols.reserve(m_num_symbols);
    // Ids number the known and the new symbols together. Huffman ids take at least one bit, even
    // for a single symbol, where CountBits gives 0.
    m_numbers.SetIdBits(std::max(CountBits(m_num_symbols), m_numbers.IsHuffman() ? 1 : 0));
    m_numbers.Begin(m_data.Rest());
    for (int64_t height = 0; m_symbols.size() < m_num_symbols;) {
      // A class may be empty, so the number of symbols doesn't limit that of classes, and each one
      // has its own price.
      m_budget.Spend(64);
      height += m_numbers.Get(e_more_class_height);
      QOX_REQUIRE_AS("height >= 0", height >= 0, "Bad JBIG2 data");
      DecodeClass(static_cast<uint64_t>(height));
    }
    Export(num_exported);
    if (!(m_flags & 0x200)) m_result.contexts = {{}, {}};
    return std::move(m_result);
  }

private:
  void ChooseTables(const Shared& shared) {
    TableChooser tables(m_numbers, shared);
    tables.Choose(e_more_class_height, m_flags >> 2 & 3, {4, 5});
    tables.Choose(e_more_symbol_width, m_flags >> 4 & 3, {2, 3});
    // A choice of one bit has its last value at 1, hence `own` is 1 here and not 3.
    tables.Choose(e_row_size, m_flags >> 6 & 1, {1}, 1);
    tables.Choose(e_num_instances, m_flags >> 7 & 1, {1}, 1);
    const std::pair<Kind, int> fixed[] = {{e_exported, 1},    {e_strip, 11},      {e_first_symbol, 6},
                                          {e_next_symbol, 8}, {e_more_width, 15}, {e_more_height, 15},
                                          {e_move_x, 15},     {e_move_y, 15},     {e_refinement_size, 1}};
    for (const auto& [kind, number] : fixed) m_numbers.SetTable(kind, HuffmanTable::Standard(number));
  }

  // Symbols of one height
  void DecodeClass(uint64_t height) {
    // Huffman data without refinement hold a class as one picture, which can be cut up only when
    // all widths are known. Otherwise each symbol follows its width at once.
    const bool is_one_picture = m_numbers.IsHuffman() && !m_refines;
    std::vector<uint64_t> widths;
    int64_t width = 0;
    uint64_t total = 0;
    while (const std::optional<int64_t> more = m_numbers.GetInList(e_more_symbol_width)) {
      // Widths are coded as differences: 10, 2 and -3 give widths of 10, 12 and 9 and a total of
      // 31.
      width += *more;
      // New symbols are either waiting in `widths` or already in m_symbols, so the sum of both
      // sizes counts them in either case.
      QOX_REQUIRE(width >= 0 && width < 1 << 30 && m_symbols.size() + widths.size() < m_num_symbols, "Bad JBIG2 data");
      total += static_cast<uint64_t>(width);
      if (is_one_picture) {
        widths.push_back(static_cast<uint64_t>(width));
      } else {
        m_symbols.push_back(DecodeSymbol(static_cast<uint64_t>(width), height));
      }
    }
    if (is_one_picture) DecodePicture(widths, total, height);
  }

  SharedBitmap DecodeSymbol(uint64_t width, uint64_t height) {
    // Only arithmetic data get here without refinement, so m_pixels is set and the arithmetic
    // decoder exists.
    if (!m_refines) {
      auto symbol = std::make_shared<Bitmap>(m_budget.MakeBitmap(width, height));
      DecodePixels(m_numbers.Arithmetic(), m_result.contexts.pixels, *m_pixels, *symbol);
      return symbol;
    }
    TextDecoder text(m_numbers, m_result.contexts.refinement, m_symbols, m_budget);
    const int64_t num_instances = m_numbers.Get(e_num_instances);
    // A single instance has a shorter form, an id and a move, and takes its size from the class.
    if (num_instances == 1) {
      const SharedBitmap known = text.GetKnown();
      const int64_t x = m_numbers.Get(e_move_x), y = m_numbers.Get(e_move_y);
      return text.Refine(*known, width, height, x, y, m_refinement);
    }
    auto symbol = std::make_shared<Bitmap>(m_budget.MakeBitmap(width, height));
    TextLayout layout;
    layout.num_symbols = static_cast<uint32_t>(std::clamp<int64_t>(num_instances, 0, UINT32_MAX));
    layout.refines = true;
    layout.refinement = m_refinement;
    text.Decode(layout, *symbol);
    return symbol;
  }

  // All symbols of a class side by side, plain when no size is given
  void DecodePicture(const std::vector<uint64_t>& widths, uint64_t total, uint64_t height) {
    const int64_t size = m_numbers.Get(e_row_size);
    Bitmap picture = m_budget.MakeBitmap(total, height);
    if (size != 0) {
      DecodeFax(m_numbers.Bits().GetBytes(static_cast<uint64_t>(size)), picture);
    } else {
      const uint64_t row_size = (total + 7) / 8;
      const Bytes rows = m_numbers.Bits().GetBytes(row_size * height);
      // The first byte goes into the highest bits of a word. With rows of 5 bytes, byte 6 is the
      // second one of row 1 and goes into word 0, shifted by 16. If the total width is 0, there
      // are no bytes and nothing is divided by 0.
      for (size_t i = 0; i < rows.size(); ++i)
        picture.GetRow(static_cast<uint32_t>(i / row_size))[i % row_size / 4] |= uint32_t{rows[i]}
                                                                                 << (24 - i % row_size % 4 * 8);
    }
    uint64_t x = 0;
    for (const uint64_t width : widths) {
      m_symbols.push_back(std::make_shared<Bitmap>(Cut(picture, static_cast<int64_t>(x), 0, width, height, m_budget)));
      x += width;
    }
  }

  // Runs of symbols that stay and go, in turn
  void Export(uint64_t num_exported) {
    // The first run is of symbols that are left out, so to export all of 5 symbols the runs are 0
    // and 5. A run of 0 makes no progress, which is why each run is paid for.
    bool is_exported = false;
    for (size_t at = 0; at < m_symbols.size(); is_exported = !is_exported) {
      m_budget.Spend(64);
      const int64_t count = m_numbers.Get(e_exported);
      QOX_REQUIRE(count >= 0 && static_cast<uint64_t>(count) <= m_symbols.size() - at, "Bad JBIG2 data");
      const auto first = m_symbols.begin() + static_cast<ptrdiff_t>(at);
      if (is_exported) m_result.symbols.insert(m_result.symbols.end(), first, first + count);
      at += static_cast<size_t>(count);
    }
    QOX_REQUIRE(m_result.symbols.size() == num_exported, "Bad JBIG2 data");
  }

  // Members are initialized in the order they are declared in, and the constructor reads through
  // them: m_data has to stay before m_flags, and m_flags before m_refines and m_numbers.
  NumberReader m_data;
  const uint32_t m_flags;
  const bool m_refines;
  Budget& m_budget;
  Symbols m_symbols;  // those of others first
  const size_t m_num_known;
  size_t m_num_symbols = 0;
  NumberDecoder m_numbers;
  std::optional<PixelTemplate> m_pixels;
  RefinementTemplate m_refinement;
  SymbolDictionary m_result;
};

}  // namespace

SymbolDictionary DecodeSymbols(Bytes data, const Shared& shared, Budget& budget) {
  return DictionaryDecoder(data, shared, budget).Decode();
}

Bitmap DecodeText(Bytes bytes, const Shared& shared, uint32_t width, uint32_t height, Budget& budget) {
  NumberReader data(bytes);
  const auto flags = static_cast<uint32_t>(data.Get(2));
  TextLayout layout;
  layout.refines = flags & 2;
  layout.strip_bits = static_cast<int>(flags >> 2 & 3);
  layout.at_top = flags & 0x10;
  layout.at_right = flags & 0x20;
  layout.is_transposed = flags & 0x40;
  layout.how = static_cast<Operator>(flags >> 7 & 3);
  // The shift to the left brings bit 14 to the top, and the one to the right copies it down as the
  // sign: 11111 becomes -1, 10000 becomes -16.
  layout.gap = static_cast<int32_t>(flags << 17) >> 27;  // signed, of 5 bits

  NumberDecoder numbers(flags & 1);
  if (numbers.IsHuffman()) {
    const auto choices = static_cast<uint32_t>(data.Get(2));
    TableChooser tables(numbers, shared);
    tables.Choose(e_first_symbol, choices & 3, {6, 7});
    tables.Choose(e_next_symbol, choices >> 2 & 3, {8, 9, 10});
    tables.Choose(e_strip, choices >> 4 & 3, {11, 12, 13});
    tables.Choose(e_more_width, choices >> 6 & 3, {14, 15});
    tables.Choose(e_more_height, choices >> 8 & 3, {14, 15});
    tables.Choose(e_move_x, choices >> 10 & 3, {14, 15});
    tables.Choose(e_move_y, choices >> 12 & 3, {14, 15});
    tables.Choose(e_refinement_size, choices >> 14 & 1, {1}, 1);
  }
  if (layout.refines) layout.refinement = RefinementTemplate(flags >> 15 & 1, data);
  layout.num_symbols = static_cast<uint32_t>(data.Get(4));
  numbers.SetIdBits(CountBits(shared.symbols.size()));
  numbers.Begin(data.Rest());
  // The table of ids is itself part of the coded data, so it can be read only after Begin. From
  // then on GetId uses it instead of plain bits.
  if (numbers.IsHuffman()) numbers.SetIdTable(ReadIdTable(numbers.Bits(), shared.symbols.size()));

  Bitmap bitmap = budget.MakeBitmap(width, height);
  // Has to come before the symbols, as layout.how combines them with what is already there.
  if (flags & 0x200) Fill(bitmap);
  PixelContexts refinement = MakeRefinementContexts();
  TextDecoder(numbers, refinement, shared.symbols, budget).Decode(layout, bitmap);
  return bitmap;
}

}  // namespace qox::Filters::JBIG2
