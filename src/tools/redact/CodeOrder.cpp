/*
 * Gives the letters of a font new codes in the order of their characters, and changes page text
 * and font program alike. SortCodes first collects an order for each suitable font, then strikes
 * out those that annotations use, lets a Recoder rewrite the pages, and at last rebuilds the font
 * programs. One map of old codes to new ones serves both text and fonts, so it has to be final
 * before the first page is rewritten; otherwise text would show the wrong glyphs.
 */
#include "tools/redact/CodeOrder.h"

#include <algorithm>
#include <array>

#include "base/core/Exception.h"
#include "graphics/font/CFFFontBuilder.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/ContentWalk.h"
#include "tools/content/Originals.h"
#include "tools/content/Rewrite.h"

namespace qox::PDF {
namespace {

using SDF::Indirect;
using SDF::N;
using Codes = std::map<uint32_t, uint32_t>;

// Empty when the font has no characters for the code. One code may stand for several, as a
// ligature does.
std::u16string GetCharacters(const Font& font, uint32_t code) {
  std::array<char16_t, 10> units;
  int32_t count = 0;
  return font.MapToUnicode(code, units, count) ? std::u16string(units.data(), static_cast<size_t>(count)) : u"";
}

// Whether codes can be dealt out anew. A composite font qualifies only with Identity-H, where each
// code is two bytes and is itself the number of the glyph's CID.
bool HasFreeCodes(const Font& font) {
  if (font.GetType() == Font::e_Type3 || !font.IsHorizontalMode()) return false;
  return font.GetType() != Font::e_Type0 || SDF::HasName(font.GetSDFObj(), N::Encoding, "Identity-H");
}

// Codes in a row that aren't those of their characters. Glyph numbers of whole fonts leave gaps.
bool FollowsUse(const Font& font, uint32_t last_code) {
  uint32_t first = 0, known = 0, equal = 0;
  for (uint32_t code = 0; code <= last_code; ++code) {
    const std::u16string characters = GetCharacters(font, code);
    if (characters.empty()) continue;
    if (known++ == 0) first = code;
    if (characters[0] == code) ++equal;
  }
  // At least nine tenths of the codes from the first known one must have characters, and fewer
  // than half of these may equal their code. Codes 1 to 20 pass with 18 known, as 180 >= 180, but
  // not with 17. A font with A, B and C at 65 to 67 fails, since all three are equal.
  return known > 0 && 10 * known >= 9 * (last_code + 1 - first) && 2 * equal < known;
}

// The new codes by the old ones, or nothing when they can stay. Word spacing is for the code of a space.
Codes FindOrder(const Font& font, const Fnt::UsedCodes& used) {
  const bool is_composite = font.GetType() == Font::e_Type0;
  // Simple fonts have the codes 1 to 255, less the one of the space: 254 letters at most.
  const size_t most = is_composite ? 0xFFFF : 0xFF - 1;
  if (used.empty() || used.size() > most || !HasFreeCodes(font) || !FollowsUse(font, used.rbegin()->first)) return {};
  std::vector<std::pair<std::u16string, uint32_t>> letters;
  Codes order;
  for (const auto& [code, length] : used) {
    std::u16string characters = GetCharacters(font, code);
    if (code == 0 || (code == ' ' && characters == u" "))
      order[code] = code;
    else
      letters.emplace_back(std::move(characters), code);
  }
  // Pairs sort by characters first and by old code second, so codes with equal characters have a
  // fixed order, too. Letters T, h, e at 1, 2, 3 sort as T, e, h, which gives 1 to 1, 2 to 3 and 3
  // to 2.
  std::ranges::sort(letters);
  uint32_t next = 0;
  for (const auto& [characters, code] : letters) {
    // In a simple font the 32nd letter gets 33, or word spacing would widen it.
    if (++next == ' ' && !is_composite) ++next;
    order[code] = next;
  }
  const bool is_same = std::ranges::all_of(order, [](const auto& codes) { return codes.first == codes.second; });
  return is_same ? Codes() : order;
}

// Changes codes in text and nothing else. It only refers to the orders, which must outlive it.
class Recoder final : public ContentJudge {
public:
  explicit Recoder(const std::map<Indirect*, Codes>& orders) : m_orders(orders) {}

  bool IsTouched(const Element& element) override { return element.GetType() == Element::e_form; }
  Fate Decide(Element&, ElementWriter&) override { return Fate::keep; }  // what it holds is looked at

  bool Recode(const Element& text, std::string& codes) override {
    const auto order = m_orders.find(AsIndirect(text.GetGState().GetFontObj()));
    if (order == m_orders.end()) return false;
    for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
      const auto known = order->second.find(c->char_code);
      const uint32_t code = known != order->second.end() ? known->second : 0;  // nothing shows it
      // Codes keep their length, with the high byte first, so that the text still splits into
      // characters at the same places.
      if (c->bytes > 1) codes += static_cast<char>(code >> 8);
      codes += static_cast<char>(code);
    }
    return true;
  }

private:
  const std::map<Indirect*, Codes>& m_orders;
};

}  // namespace

std::set<Indirect*> SortCodes(PDFDoc& doc, const std::set<Indirect*>& fonts, const Usage& usage) {
  std::map<Indirect*, Codes> orders;
  for (Indirect* const font : fonts) {
    const auto used = usage.codes.find(font);
    if (used == usage.codes.end()) continue;
    if (Codes order = FindOrder(Font(font), used->second); !order.empty()) orders.emplace(font, std::move(order));
  }
  if (orders.empty()) return {};

  ContentWalk notes([&](const Element& element) {  // the appearances of annotations aren't rewritten
    // Erased before any page is rewritten: with a renumbered font, the old codes in an appearance
    // would show other letters.
    if (element.GetType() == Element::e_text) orders.erase(AsIndirect(element.GetGState().GetFontObj()));
  });
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    if (page.Current().IsValid()) notes.AddAnnotations(page.Current());
  }

  Originals originals(doc);
  Recoder recoder(orders);
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    if (!page.Current().IsValid()) continue;
    bool has_some = false;
    // A first pass only looks, so pages without such text are left alone.
    ContentWalk walk([&](const Element& element) {
      has_some |= element.GetType() == Element::e_text && orders.contains(AsIndirect(element.GetGState().GetFontObj()));
    });
    try {
      walk.AddPage(page.Current());
      if (!has_some) continue;
      originals.Add(page.Current());
      RewritePage(page.Current(), recoder);
    } catch (const Common::Exception&) {  // a page that can't be read shows nothing
    }
  }
  originals.Free();

  std::set<Indirect*> sorted;
  for (const auto& [font, order] : orders) {
    Fnt::UsedCodes used;
    Codes old_codes;
    // Neither `at` can fail: orders exist only for fonts with recorded usage, and each used code
    // got an entry in FindOrder.
    for (const auto& [code, length] : usage.codes.at(font)) {
      used.emplace(order.at(code), length);
      // The same map backwards, from new to old, for finding each glyph in the old program.
      old_codes.emplace(order.at(code), code);
    }
    Fnt::CFFFontBuilder builder;
    Fnt::CreateCIDFontProgram(doc.GetDocument(), *font, used, builder, {.renews_tag = true, .old_codes = &old_codes});
    doc.GetDocument().resources.Clear();  // other fonts may have parts of the old one
    sorted.insert(font);
  }
  return sorted;
}

}  // namespace qox::PDF
