/*
 * Gets a page ready to be read and gives its text out. Begin takes the memory of the last text,
 * settles the box, the layers and the zones, and calls ReadPageText; the getters then read the
 * store that this leaves in m_text. The store keeps units as they are seen, so what goes out as a
 * string passes through ToLogicalOrder at the end. A page that isn't valid, or a clip beside it,
 * leaves a text with no lines.
 */
#include "text/page/TextExtractor.h"

#include <algorithm>
#include <optional>

#include "base/text/BIDIwrap.h"
#include "pdf/ocg/Config.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/RectArray.h"
#include "text/page/ReadPageText.h"

namespace qox::PDF::Text {
namespace {

// What the document's own configuration shows. A damaged one hides nothing.
std::optional<OCG::Context> MakeLayers(const Page& page) {
  std::optional<OCG::Context> layers;
  try {
    const SDF::Obj* root = page.GetSDFObj()->RequireDoc().GetRoot();
    const SDF::Obj* properties = SDF::FindDict(root, SDF::N::OCProperties);
    if (SDF::Obj* config = SDF::FindDict(properties, SDF::N::D)) layers.emplace(OCG::Config(config));
  } catch (const Common::Exception&) {
    layers.reset();
  }
  return layers;
}

// False when the clip lies beside the page.
bool FindBox(const Page& page, const Rect* clip, Rect& box) {
  Rect media = page.GetMediaBox();
  media.Normalize();
  box = page.GetCropBox();
  box.Normalize();
  // If the two don't overlap, a crop box without width or height gives way to the media box, and
  // others stay as they are.
  if (Rect both; both.IntersectRect(box, media)) {
    box = both;
  } else if (box.x1 == box.x2 || box.y1 == box.y2) {
    box = media;
  }
  if (!clip) return true;
  Rect part = *clip;
  part.Normalize();
  // The copy is needed, as box is also where the result goes.
  return box.IntersectRect(Rect(box), part);
}

// The second half of a broken word moves up, and the line ends behind it. Of several blanks one stays.
std::u16string Dehyphenate(const std::u16string& text) {
  // From "exam-\nple next" comes "example\nnext": the hyphen is dropped, its line feed only sets
  // `joins`, and the blank behind the joined word turns into the line feed.
  std::u16string result;
  result.reserve(text.size());
  bool joins = false;
  for (size_t i = 0; i < text.size(); ++i) {
    const char16_t unit = text[i];
    if (unit > '-' && unit < 0x7F) {  // most of all text
      result.push_back(unit);
      continue;
    }
    const bool is_last = i + 1 == text.size();
    if (unit == '\n') {
      size_t end = i;
      while (end && IsBlank(text[end - 1])) --end;
      // Nothing but blanks since the text began, so there is no line to end.
      if (end == 0) continue;
      if (end > 1 && IsHyphen(text[end - 1]) && !IsBlank(text[end - 2]) && !IsHyphen(text[end - 2])) {
        joins = true;
      } else {
        result.push_back(unit);
      }
    } else if (IsBlank(unit)) {
      if (joins && i && !IsBlank(text[i - 1])) {
        result.push_back('\n');
        joins = false;
      } else if (is_last || !IsBlank(text[i + 1])) {
        result.push_back(unit);
      }
    } else if (!(IsHyphen(unit) && !is_last && text[i + 1] == '\n' && i && !IsBlank(text[i - 1]))) {
      result.push_back(unit);
    }
  }
  return result;
}

std::vector<Rect> GetAreas(const SDF::Obj& annot, bool& is_markup) {
  std::vector<Rect> areas;
  const SDF::Obj* quads = SDF::FindArray(&annot, SDF::N::QuadPoints);
  is_markup = quads != nullptr;
  if (!quads) {
    Rect box = SDF::RectArray(SDF::FindArray(&annot, SDF::N::Rect));
    box.Normalize();
    return {box};
  }
  // Eight numbers make a quad, and a rest of fewer is dropped: 20 numbers give two areas.
  for (size_t i = 0; i + 8 <= quads->Size(); i += 8) {
    Quad quad;
    for (size_t k = 0; k < 4; ++k)
      quad[k] = {quads->GetAt(i + 2 * k)->GetNumber(), quads->GetAt(i + 2 * k + 1)->GetNumber()};
    areas.push_back(BoxOf(quad));
  }
  return areas;
}

}  // namespace

void TextExtractor::SetLayers(OCG::Context* layers) noexcept {
  m_layers = layers;
  // Kept apart from the pointer, as null is a choice too and must not bring the document's
  // configuration back.
  m_has_own_layers = true;
}

void TextExtractor::Begin(const Page& page, const Rect* clip, uint32_t options, const std::atomic<bool>* cancel) {
  // Before m_text is replaced, for this takes the old text apart.
  PageText memory = TakeMemory();
  m_text = std::make_shared<PageText>();
  // A count of 0 lines, which stands if the way ends early below or the read throws.
  m_text->lines.assign(1, 0);
  m_page = page.IsValid() ? page : Page();
  GlyphIntake::Settings settings{.options = options, .right_to_left = right_to_left, .cancel = cancel};
  if (!m_page.GetSDFObj() || !FindBox(page, clip, settings.box)) return;
  // Declared out here, since settings may point to it until the page is read.
  std::optional<OCG::Context> layers;
  if (!m_has_own_layers) layers = MakeLayers(page);
  settings.layers = m_has_own_layers ? m_layers : layers ? &*layers : nullptr;
  if (zones.empty()) {
    *m_text = ReadPageText(page, settings, std::move(memory));
    return;
  }
  const PageZones recognized = ReadZones(zones, page);
  CellFinder cells(recognized.tables);
  settings.cells = &cells;
  *m_text = ReadPageText(page, settings, std::move(memory), &recognized);
}

// That of the page before, which is large, unless somebody still reads it.
PageText TextExtractor::TakeMemory() {
  if (m_text.use_count() > 1) return {};
  std::atomic_thread_fence(std::memory_order_acquire);  // others may have read it until now
  // m_text stays behind as a hollow object until Begin replaces it.
  PageText text = std::move(*m_text);
  text.Clear();
  return text;
}

// Lines that were read from right to left stand in the store as they were read.
UString TextExtractor::ToLogicalOrder(std::u16string text) const {
  // Text that runs from left to right alone is the same in both orders and skips the conversion.
  if (text.empty() || (!right_to_left && ICU::IsLeftToRightOnly(text))) return UString(std::move(text));
  const std::vector<char16_t> result = ICU::VisualToLogical({text.begin(), text.end()}, right_to_left, right_to_left);
  return UString(std::u16string(result.begin(), result.end()));
}

UString TextExtractor::GetAsText(bool dehyphenate) const {
  return ToLogicalOrder(dehyphenate ? Dehyphenate(m_text->units) : m_text->units);
}

UString TextExtractor::GetTextUnderAnnot(const SDF::Obj& annot) const {
  bool is_markup;
  const std::vector<Rect> areas = GetAreas(annot, is_markup);
  std::u16string result;
  bool is_in_word = false, is_in_line = false;
  for (size_t i = 0; i < m_text->units.size(); ++i) {
    if (m_text->positions[i] < 0) {  // the end of a word or a line
      const bool ends_line = m_text->units[i] == '\n';
      // A separator goes out only if its word, or its line for a line feed, has given a unit. What
      // lies outside the areas thus leaves no blanks or empty lines.
      if (ends_line ? is_in_line : is_in_word) result.push_back(m_text->units[i]);
      is_in_word = false;
      if (ends_line) is_in_line = false;
      continue;
    }
    const Rect box = BoxOf(m_text->quads[i]);
    const auto has = [&](const Rect& area) {
      // A highlight may graze the glyphs beside it, so the middle of a glyph decides. For other
      // annotations an overlap is enough, though edges that merely touch are none.
      if (is_markup) return area.Contains((box.x1 + box.x2) / 2, (box.y1 + box.y2) / 2);
      return box.x1 < area.x2 && area.x1 < box.x2 && box.y1 < area.y2 && area.y1 < box.y2;
    };
    if (std::none_of(areas.begin(), areas.end(), has)) continue;
    result.push_back(m_text->units[i]);
    is_in_word = is_in_line = true;
  }
  return ToLogicalOrder(std::move(result));
}

}  // namespace qox::PDF::Text
