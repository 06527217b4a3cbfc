/*
 * Finds glyphs whose absence changes nothing on the drawn page, and removes them. TextSearcher
 * reads texts and filled areas in painting order and marks candidates by colour, opacity and
 * boxes; Try then draws the page with and without them, and Judge compares pixels glyph by glyph.
 * The result maps text keys to one byte of kinds for each glyph. Remove hands it to TextJudge,
 * which looks texts up by the same key during RewritePage, so the page must not change between
 * search and rewriting.
 */
#include "tools/sanitize/HiddenText.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <set>

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/glyphs/GlyphBoxes.h"
#include "render/page/RenderPage.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/PagePicture.h"
#include "tools/content/Rewrite.h"
#include "tools/content/TextKey.h"
#include "tools/sanitize/StandInTexts.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

constexpr uint32_t kStroked = 1, kInvisible = 3, kFirstClippingMode = 4;

// Which parts of a page something touches: the boxes of thousands of paths and texts are compared at once.
class Cells {
public:
  Cells() = default;
  Cells(const Rect& box, const Rect& page) {
    const auto index = [](double at, double from, double to) {
      // On a page from 0 to 320, a place at 15 gives 1.5 and so cell 1. Places outside the page
      // end up in cell 0 or 31.
      const double cell = (at - from) / std::max(to - from, 1e-6) * kSide;
      return cell > 0 ? static_cast<int>(std::min(cell, kSide - 1.)) : 0;  // also for a box that is no number
    };
    // x2 is at least x1, or a reversed box would make the shift below exceed 31 bits.
    const int x1 = index(box.x1, page.x1, page.x2), x2 = std::max(x1, index(box.x2, page.x1, page.x2));
    // Sets the bits x1 to x2: for 1 and 3, ~0u >> 29 is 7, and shifted left by 1 it is 14.
    const uint32_t row = (~0u >> (kSide - 1 - (x2 - x1))) << x1;
    for (int y = index(box.y1, page.y1, page.y2); y <= index(box.y2, page.y1, page.y2); ++y)
      m_rows[static_cast<size_t>(y)] = row;
  }
  void Add(const Cells& other) {
    for (size_t y = 0; y < kSide; ++y) m_rows[y] |= other.m_rows[y];
  }
  bool Touches(const Cells& other) const {
    for (size_t y = 0; y < kSide; ++y) {
      if (m_rows[y] & other.m_rows[y]) return true;
    }
    return false;
  }

private:
  static constexpr int kSide = 32;
  std::array<uint32_t, kSide> m_rows{};
};

// Where areas lie: exactly while there are few of them, else by their cells
class Areas {
public:
  void Add(const Rect& box, const Cells& cells) {
    m_cells.Add(cells);
    // One box more than kMost is stored. That size tells Touches that the list may be incomplete
    // and the cells alone decide.
    if (m_boxes.size() <= kMost) m_boxes.push_back(box);
  }
  bool Touches(const Rect& box, const Cells& cells) const {
    // Boxes that meet share a cell, so disjoint cells rule out a touch without comparing the
    // boxes.
    if (!m_cells.Touches(cells)) return false;
    return m_boxes.size() > kMost ||
           std::ranges::any_of(m_boxes, [&](const Rect& area) { return Rect().IntersectRect(area, box); });
  }

private:
  static constexpr size_t kMost = 500;
  Cells m_cells;
  std::vector<Rect> m_boxes;
};

class PixelSet {
public:
  explicit PixelSet(const PagePicture& size)
      : m_width(size.GetWidth()), m_pixels(static_cast<size_t>(m_width) * static_cast<size_t>(size.GetHeight())) {}

  // Boxes are half-open: an empty one is always free, and neighbours that only share an edge don't
  // collide.
  bool IsFree(const PagePicture::Box& box) const {
    for (int y = box.y1; y < box.y2; ++y) {
      if (std::find(At(box.x1, y), At(box.x2, y), true) != At(box.x2, y)) return false;
    }
    return true;
  }
  void Fill(const PagePicture::Box& box) {
    for (int y = box.y1; y < box.y2; ++y)
      std::fill_n(m_pixels.begin() + (At(box.x1, y) - m_pixels.begin()), box.x2 - box.x1, true);
  }

private:
  std::vector<bool>::const_iterator At(int x, int y) const { return m_pixels.begin() + ptrdiff_t{y} * m_width + x; }

  int m_width;
  std::vector<bool> m_pixels;
};

using Color = std::array<double, 3>;

// boxes, has_ink and kinds run in parallel, with one entry for each glyph.
struct Text {
  std::string key;
  std::vector<Rect> boxes;     // of its glyphs
  std::vector<bool> has_ink;   // blanks have none
  std::vector<uint8_t> kinds;  // how each glyph may be hidden, in the end how it is
  Rect box;
  Color color{};
  bool is_plain = false;  // has a colour
  bool is_invisible = false;
};

struct Item {  // a text, or an area that is filled
  std::unique_ptr<Text> text;
  Rect box;
  Cells cells;
  Color color{};
  bool is_plain = false;
};

bool IsInside(const Rect& box, const Rect& other) {
  return box.x1 >= other.x1 && box.y1 >= other.y1 && box.x2 <= other.x2 && box.y2 <= other.y2;
}

std::optional<Color> GetColor(const GState& state, bool fill) {
  const ColorSpace& space = fill ? state.GetFillColorSpace() : state.GetStrokeColorSpace();
  // A pattern has no single colour to compare, so what is painted with one takes no part in the
  // colour test.
  if (!space || space.GetType() == ColorSpace::e_pattern) return std::nullopt;
  ColorPt rgb;
  space.Convert2RGB(fill ? state.GetFillColor() : state.GetStrokeColor(), rgb);
  return Color{rgb[0], rgb[1], rgb[2]};
}

class TextSearcher {
public:
  TextSearcher(const Page& page, RenderPage& renderer) : m_page(page), m_renderer(renderer), m_crop(page.GetCropBox()) {
    m_crop.Normalize();
    Obj* const config = PDFDoc(RefPtr<SDF::Document>(page.GetSDFObj()->GetDoc())).GetOCGConfig();
    if (config) m_layers = std::make_unique<OCG::Context>(OCG::Config(config));
  }

  HiddenGlyphs Run() {
    {
      const IPDFElementReader::Scope content = m_reader.ScopedBegin(m_page, m_layers.get());
      Read();
    }
    // Both steps need m_items complete and in painting order: colours look at what came before a
    // text, covers at what came after it.
    FindSameColors();
    FindCovers();
    std::vector<Text*> seen, unseen;
    for (const Item& item : m_items) {
      if (!item.text || !MayBeHidden(*item.text)) continue;
      // Glyphs of a text outside the crop box were marked as covered by AddText, so their kinds
      // are final here.
      if (Rect().IntersectRect(item.box, m_crop)) {
        (item.text->is_invisible ? unseen : seen).push_back(item.text.get());
      } else {  // nobody needs a picture to see that
        m_hidden[item.text->key] = item.text->kinds;
      }
    }
    // Invisible texts are tried apart, in pictures that show them: mode 3 paints nothing, so
    // leaving them out would otherwise change no pixel. The second run also starts without the
    // texts that the first one put into m_gone.
    Try(std::move(seen), false);
    Try(std::move(unseen), true);
    return std::move(m_hidden);
  }

private:
  void Read() {
    for (bool has_more = true; has_more;) {
      try {
        const Element* const element = m_reader.Next();
        // An exception leaves has_more true, so reading goes on behind a damaged element.
        has_more = element;
        if (!element || !element->IsOCVisible()) continue;
        if (element->GetType() == Element::e_text) AddText(*element);
        if (element->GetType() == Element::e_path && element->IsFilled()) AddArea(*element);
        if (element->GetType() != Element::e_form) continue;
        // The nested Read adds the items of a form at the point where the form is painted, which
        // keeps m_items in painting order.
        const IPDFElementReader::Scope form = m_reader.ScopedFormBegin();
        Read();
      } catch (const Common::Exception&) {  // what is damaged shows nothing
      }
    }
  }

  void AddText(const Element& element) {
    const GState& state = element.GetGState();
    const uint32_t mode = state.GetTextRenderMode();
    // Text that also clips shapes what is painted after it, so it never becomes a candidate.
    if (mode >= kFirstClippingMode) return;
    auto text = std::make_unique<Text>();
    std::vector<PlacedGlyph> glyphs;
    PlaceGlyphs(element, glyphs);
    if (glyphs.empty()) return;
    text->box = BoxOf(glyphs.front().quad);
    const double opacity = mode == kStroked ? state.GetStrokeOpacity() : state.GetFillOpacity();
    for (const PlacedGlyph& glyph : glyphs) {
      const Rect box = BoxOf(glyph.quad);
      // One glyph without a finite place discards the whole text, which is then never marked.
      if (!std::isfinite(box.x1 + box.y1 + box.x2 + box.y2)) return;
      text->boxes.push_back(box);
      text->has_ink.push_back(state.GetFont().GetType() == Font::e_Type3 || state.GetFont().IsVisible(glyph.code));
      // Only a suspicion so far. A glyph can have both kinds: with zero opacity and a part outside
      // the crop box it gets 1 | 2 = 3.
      text->kinds.push_back((opacity == 0 ? e_hidden : 0) | (IsInside(box, m_crop) ? 0 : e_covered));
      text->box = {std::min(text->box.x1, box.x1), std::min(text->box.y1, box.y1), std::max(text->box.x2, box.x2),
                   std::max(text->box.y2, box.y2)};
    }
    text->key = GetTextKey(element);
    text->is_invisible = mode == kInvisible;
    Item item{.text = nullptr, .box = text->box, .cells = Cells(text->box, m_crop)};
    item.text = std::move(text);
    if (const auto color = GetColor(state, mode != kStroked); color && mode != kInvisible) {
      item.color = *color;
      item.is_plain = true;
    }
    m_items.push_back(std::move(item));
  }

  void AddArea(const Element& path) {
    Rect box;
    if (!path.GetBBox(box) || !std::isfinite(box.x1 + box.y1 + box.x2 + box.y2)) return;
    const auto color = GetColor(path.GetGState(), true);
    m_items.push_back({nullptr, box, Cells(box, m_crop), color.value_or(Color()), color.has_value()});
  }

  static void Mark(Text& text, HiddenKind kind) {
    for (uint8_t& kinds : text.kinds) kinds |= kind;
  }

  // The page itself is white.
  void FindSameColors() {
    std::map<Color, Areas> areas;
    // Comes before all items, so white text is a candidate even where it lies on a dark area;
    // there the pictures clear it.
    areas[Color{1, 1, 1}].Add(m_crop, Cells(m_crop, m_crop));
    for (const Item& item : m_items) {
      if (!item.is_plain) continue;
      if (!item.text) {
        areas[item.color].Add(item.box, item.cells);
        continue;
      }
      // Only areas painted before this text are in the map yet. Colours must be exactly equal, so
      // a near shade makes no candidate.
      const auto area = areas.find(item.color);
      if (area != areas.end() && area->second.Touches(item.box, item.cells)) Mark(*item.text, e_hidden);
    }
  }

  void FindCovers() {
    Areas covers;
    // Going back from the last item, covers holds just the areas painted after the text at hand.
    // Their opacity doesn't matter here, as the pictures decide.
    for (size_t i = m_items.size(); i-- > 0;) {
      if (!m_items[i].text) {
        covers.Add(m_items[i].box, m_items[i].cells);
      } else if (covers.Touches(m_items[i].box, m_items[i].cells)) {
        Mark(*m_items[i].text, e_covered);
      }
    }
  }

  static bool MayBeHidden(const Text& text) {
    for (size_t i = 0; i < text.kinds.size(); ++i) {
      if (text.kinds[i] && text.has_ink[i]) return true;
    }
    return false;
  }

  // Texts that touch each other could each be taken for the other one, so they take turns.
  void Try(std::vector<Text*> texts, bool shows_invisible) {
    // Limits a run to 17 pictures: the whole page once, and one more for each turn.
    constexpr int kMostTurns = 16;  // in the last one, all that are left
    if (texts.empty()) return;
    const PagePicture whole(m_page, m_layers.get(), m_renderer, {m_gone, shows_invisible});
    for (int turn = 1; !texts.empty(); ++turn) {
      PixelSet taken(whole);
      std::vector<Text*> tried, others;
      // m_gone grows between turns while the whole picture stays the same. Of two identical texts
      // in one place, the first can go unnoticed; when the second is tried, both are missing from
      // the rest, the pixels differ, and it stays.
      std::set<std::string> left_out = m_gone;
      // A text joins this turn if its box is still free. With three in a row of which only
      // neighbours overlap, the outer two are tried together and the middle one in the next turn.
      for (Text* const text : texts) {
        const PagePicture::Box box = whole.ToPixels(text->box);
        if (turn < kMostTurns && !taken.IsFree(box)) {
          others.push_back(text);
          continue;
        }
        taken.Fill(box);
        tried.push_back(text);
        left_out.insert(text->key);
      }
      const PagePicture rest(m_page, m_layers.get(), m_renderer, {left_out, shows_invisible});
      for (Text* const text : tried) Judge(*text, whole, rest);
      texts = std::move(others);
    }
  }

  void Judge(Text& text, const PagePicture& whole, const PagePicture& rest) {
    bool is_gone = true, has_hidden = false;
    // Blanks in front of the first letter count as visible.
    uint8_t before = e_visible;  // a blank goes with the letter in front of it
    for (size_t i = 0; i < text.kinds.size(); ++i) {
      if (!text.has_ink[i]) {
        text.kinds[i] = before;
        continue;
      }
      const PagePicture::Box box = whole.ToPixels(text.boxes[i]);
      // An empty pixel box leaves nothing to compare, so the kinds found by boxes and colours
      // stand.
      const bool lies_beyond = box.x1 >= box.x2 || box.y1 >= box.y2;
      // Pictures can only clear a suspicion, never raise one: a glyph with kinds 0 stays visible
      // even if its pixels are the same.
      if (!lies_beyond && !(rest.LacksText(text.key) && whole.IsSame(rest, box))) text.kinds[i] = e_visible;
      before = text.kinds[i];
      is_gone &= before != e_visible;
      has_hidden |= before != e_visible;
    }
    // Only a text with all its inked glyphs hidden joins m_gone. One that is hidden in part is
    // still drawn in later pictures.
    if (is_gone) {
      m_gone.insert(text.key);  // what it hid in turn must stay now
    } else if (has_hidden) {
      KeepOneOfTwo(text, whole);
    }
    if (has_hidden) m_hidden[text.key] = text.kinds;
  }

  // Two texts of which parts are hidden were drawn as a whole when the other one was tried: these parts may hide each
  // other.
  void KeepOneOfTwo(Text& text, const PagePicture& whole) {
    // Made once and kept for both runs of Try, so hidden parts of seen and unseen texts are
    // compared with each other, too.
    if (!m_partly) m_partly.emplace(whole);
    std::vector<PagePicture::Box> parts;
    for (size_t i = 0; i < text.kinds.size(); ++i) {
      if (!text.kinds[i] || !text.has_ink[i]) continue;
      // Parts are checked against earlier texts here and filled in only after the loop, so
      // overlapping glyphs of the same text don't count against each other.
      parts.push_back(whole.ToPixels(text.boxes[i]));
      if (!m_partly->IsFree(parts.back())) text.kinds[i] = e_visible;
    }
    for (const PagePicture::Box& part : parts) m_partly->Fill(part);
  }

  Page m_page;
  RenderPage& m_renderer;
  Rect m_crop;
  std::unique_ptr<OCG::Context> m_layers;
  ElementReaderImpl m_reader;
  std::vector<Item> m_items;
  std::set<std::string> m_gone;
  std::optional<PixelSet> m_partly;  // the places of hidden parts
  HiddenGlyphs m_hidden;
};

class TextJudge final : public ContentJudge {
public:
  // m_stand_ins asks Goes, which reads m_hidden and m_kinds; these are declared first and so are
  // set when it is built. The map is held by reference and must outlive the judge.
  TextJudge(const Page& page, const HiddenGlyphs& hidden, uint8_t kinds)
      : m_hidden(hidden), m_kinds(kinds), m_stand_ins(page, [this](const Element& element) { return Goes(element); }) {}

  bool IsTouched(const Element& element) override {
    return element.GetType() == Element::e_form || m_stand_ins.Has(element) || Goes(element);
  }

  // at() throws for a text without an entry, so this suits only texts that were found.
  std::vector<bool> ChooseGlyphs(const Element& text) override {
    std::vector<bool> are_kept;
    // A glyph stays when it shares no kind with the mask: kinds {0, 2, 1} and mask 2 give true,
    // false, true.
    for (const uint8_t kinds : m_hidden.at(GetTextKey(text))) are_kept.push_back(!(kinds & m_kinds));
    return are_kept;
  }

  Fate Decide(Element& element, ElementWriter& out) override {
    return m_stand_ins.Has(element) ? m_stand_ins.LeaveOut(element, out) : Fate::keep;
  }

private:
  bool Goes(const Element& element) const {  // at least a part of it
    const auto text = element.GetType() == Element::e_text ? m_hidden.find(GetTextKey(element)) : m_hidden.end();
    return text != m_hidden.end() &&
           std::ranges::any_of(text->second, [this](uint8_t kinds) { return kinds & m_kinds; });
  }

  const HiddenGlyphs& m_hidden;
  uint8_t m_kinds;
  StandInTexts m_stand_ins;
};

}  // namespace

HiddenText::HiddenText() : m_renderer(std::make_unique<RenderPage>()) {
  m_renderer->Options().path_hinting = false;  // it would fit paths to what is left out
}
HiddenText::~HiddenText() = default;

HiddenGlyphs HiddenText::Find(const Page& page) { return TextSearcher(page, *m_renderer).Run(); }

void HiddenText::Remove(Page page, uint8_t kinds, Originals& originals) {
  const HiddenGlyphs hidden = Find(page);
  if (hidden.empty()) return;
  // Must come before RewritePage changes the content.
  originals.Add(page);
  TextJudge judge(page, hidden, kinds);
  RewritePage(page, judge);
}

}  // namespace qox::PDF
