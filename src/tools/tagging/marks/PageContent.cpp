/*
 * Walks through what a page draws and notes for each element which zone owns it, found by its box.
 * Map starts the reader, and ReadContent adds an item per element through Classify; for a form,
 * ClassifyForm calls ReadContent again. A zone that was found goes through Give or GiveText to
 * GiveMark, where neighbours share a mark as long as m_mark is set. m_clips and m_scopes follow
 * the nesting, and FollowText compares texts with the words of their span. SeparateSpans and
 * PlaceLooseImages come last, since they need what the whole page has gathered.
 */
#include "tools/tagging/marks/PageContent.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "base/text/PresentationForms.h"
#include "pdf/annot/Annot.h"
#include "pdf/glyphs/GlyphBoxes.h"
#include "sdf/objects/Lookup.h"
#include "tools/tagging/marks/SpaceFont.h"

namespace qox::PDF::structure_zones {
namespace {

using SDF::N;

// Forms that draw forms can make a small file show endlessly much.
constexpr size_t kMostElements = 1000000;

// Zero doesn't count, while characters without width, such as 0x200B, and marks of direction, such
// as 0x200E, do.
bool IsBlank(char16_t unit) {
  return (unit > 0 && unit <= 0x20) || unit == 0xA0 || (unit >= 0x2000 && unit <= 0x200F) ||
         (unit >= 0x2028 && unit <= 0x202F) || (unit >= 0x206A && unit <= 0x206F);
}

// Both sides of the comparison in FollowText pass through here, so they are in the same form when
// they are matched.
std::u16string GetLetters(const UString& text) { return Uni::DecomposeString(text.View()).Body(); }

bool IsOfStructure(const Element& mark) {
  const SDF::Obj* const tag = mark.GetMCTag();
  return (tag && tag->IsName("Artifact")) || SDF::FindNumber(mark.GetMCPropertyDict(), N::MCID);
}

}  // namespace

ContentMapper::ContentMapper(StructureZone& zones, const std::vector<SDF::Obj*>& links)
    : m_zones(zones), m_links(links), m_free_images(m_zones.GetImages()) {
  for (SDF::Obj* const link : links) m_link_boxes.push_back(Annot(link).GetRect());
  m_link_bands = std::make_unique<BandIndex>(m_link_boxes);
}

// The clips start anew here, but the count, the texts and the loose images don't, so a mapper is
// for one page.
std::unique_ptr<Content> ContentMapper::Map(const Page& page) {
  m_clips.assign(1, page.GetCropBox());
  m_clips[0].Normalize();
  const IPDFElementReader::Scope scope = m_reader.ScopedBegin(page);
  std::unique_ptr<Content> content = ReadContent();
  SeparateSpans();
  PlaceLooseImages();
  return content;
}

std::unique_ptr<Content> ContentMapper::ReadContent() {
  auto content = std::make_unique<Content>();
  const size_t outer_clips = m_clips.size();
  std::vector<Scope> outer_scopes;
  // The scopes around a form are put away, so that an end inside it can't close what was begun
  // outside.
  outer_scopes.swap(m_scopes);
  for (bool has_more = true; has_more;) {
    const Element* element = nullptr;
    try {
      element = m_reader.Next();
      has_more = element;
    } catch (const Common::Exception&) {  // a damaged element, which isn't drawn
    }
    if (!element) continue;
    QOX_REQUIRE(++m_count <= kMostElements, "The page shows too much");
    // This end has no begin in the same content and would take a clip of the outer one. It still
    // gets an item, or the places of later elements would shift.
    if (element->GetType() == Element::e_group_end && m_clips.size() == outer_clips) {
      content->items.emplace_back();
      continue;
    }
    Classify(*element, *content);
  }
  for (; !m_scopes.empty(); m_scopes.pop_back())
    if (!m_scopes.back().is_dropped) content->open.push_back(m_scopes.back().type);
  outer_scopes.swap(m_scopes);
  // Removes the clips of groups that were left open.
  m_clips.resize(outer_clips);
  return content;
}

void ContentMapper::Classify(const Element& element, Content& content) {
  // Added before anything is decided, so that silent elements count as places, too. A deque keeps
  // the item where it is while others are added, which m_loose_images and SpanText::last rely on.
  Content::Item& item = content.items.emplace_back();
  Rect box;
  switch (element.GetType()) {
    case Element::e_path:
      return ClassifyPath(element, item);
    case Element::e_text:
      return ClassifyText(element, item);
    case Element::e_image:
    case Element::e_inline_image:
      return ClassifyImage(element, item);
    case Element::e_shading:
      return Give(item, GetVisibleBox(element, box) ? m_zones.Find(false, box) : nullptr, box);
    case Element::e_form:
      return ClassifyForm(element, item);
    case Element::e_group_begin:
      m_clips.push_back(Rect(m_clips.back()));
      break;
    case Element::e_group_end:
      m_clips.pop_back();
      break;
    case Element::e_text_begin:
    case Element::e_marked_content_begin:
      return OpenScope(element, content.items.size() - 1, item);
    case Element::e_text_end:
      return CloseScope(Element::e_text_begin, item);
    case Element::e_marked_content_end:
      return CloseScope(Element::e_marked_content_begin, item);
    case Element::e_null:
    case Element::e_text_new_line:
    case Element::e_marked_content_point:
      break;
  }
}

// False means that nothing can be seen: there is no box, or it lies outside the current clip.
bool ContentMapper::GetVisibleBox(const Element& element, Rect& box) const {
  Rect whole;
  if (!element.GetBBox(whole)) return false;
  whole.Normalize();
  return box.IntersectRect(whole, m_clips.back());
}

void ContentMapper::ClassifyPath(const Element& path, Content::Item& item) {
  Rect box;
  const bool is_visible = GetVisibleBox(path, box);
  if (path.IsFilled() || path.IsStroked()) Give(item, is_visible ? m_zones.Find(false, box) : nullptr, box);
  // The bounding box stands for the path, whatever its shape, until the end of the group brings
  // the outer clip back.
  if (path.IsClippingPath()) m_clips.back() = box;
}

void ContentMapper::ClassifyText(const Element& text, Content::Item& item) {
  if (text.GetTextData().empty()) return;
  if (IsSpaceFont(text.GetGState().GetFontObj())) {
    item.is_dropped = true;
    return;
  }
  const std::u16string letters = text.GetTextString().Body();
  // A text without known letters isn't blank, so it is still placed by its ink.
  const bool is_blank = !letters.empty() && std::ranges::all_of(letters, IsBlank);
  item.ends_blank = !letters.empty() && IsBlank(letters.back());
  Rect box;
  if (const std::optional<Rect> ink = is_blank ? std::nullopt : GetInkBox(text))
    box = *ink;
  else if (!text.GetBBox(box))
    return Give(item, nullptr, {});
  box.Normalize();
  StructureZone* zone = m_zones.Find(true, box);
  // Blank text stays with a zone just if the element before it belonged there, too. Elsewhere it
  // becomes an artifact instead of a mark that holds nothing but space.
  if (is_blank && zone != m_zone) zone = nullptr;
  if (zone && !IsArtifact(*zone) && !zone->annot && !is_blank)
    GiveText(item, *zone, text, box);
  else
    Give(item, zone, box);
  if (zone && zone->type == ZoneType::span) FollowText(*zone, text, item);
}

void ContentMapper::ClassifyImage(const Element& image, Content::Item& item) {
  Rect box;
  if (!GetVisibleBox(image, box)) return Give(item, nullptr, {});
  StructureZone* const zone = m_zones.Find(false, box);
  Give(item, zone, box);
  // A zone that has its image is not offered to the loose ones, which wait until the whole page is
  // read.
  if (zone)
    std::erase(m_free_images, zone);
  else
    m_loose_images.push_back({box, &item});
}

void ContentMapper::ClassifyForm(const Element& form, Content::Item& item) {
  item.kind = Content::form;
  // The clip serves as the box if the form has none.
  Rect box = m_clips.back();
  if (Rect whole; form.GetBBox(whole)) GetVisibleBox(form, box);
  // Marks can't reach across the edge of a form, so none is continued into it or, further below,
  // out of it.
  m_mark = nullptr;
  m_clips.push_back(box);
  try {
    const IPDFElementReader::Scope scope = m_reader.ScopedFormBegin();
    item.inner = ReadContent();
  } catch (const Common::Exception&) {
    // Too many elements must stop the whole page, not just this form; the count is already past
    // the limit when that is thrown.
    if (m_count > kMostElements) throw;
    Give(item, m_zones.Find(false, box), box);  // damaged, so it can't be marked inside
  }
  m_clips.pop_back();
  m_mark = nullptr;
}

// A begin that is dropped leaves m_mark alone, so marks of an earlier structure don't split what
// belongs together. One that stays ends the sharing.
void ContentMapper::OpenScope(const Element& element, size_t index, Content::Item& item) {
  const Element::Type type = element.GetType();
  item.is_dropped = type == Element::e_marked_content_begin && IsOfStructure(element);
  m_scopes.push_back({type, index, item.is_dropped});
  if (item.is_dropped) return;
  item.kind = Content::begin;
  m_mark = nullptr;
}

void ContentMapper::CloseScope(Element::Type type, Content::Item& item) {
  // Searches by type from the innermost outwards, as text objects and marks may overlap: in BT BDC
  // ET EMC, the ET passes over the open mark. An end that finds no begin is dropped.
  const auto found = std::find_if(m_scopes.rbegin(), m_scopes.rend(), [&](const Scope& s) { return s.type == type; });
  item.is_dropped = found == m_scopes.rend() || found->is_dropped;
  if (!item.is_dropped) {
    item.kind = Content::end;
    item.partner = found->index;
    m_mark = nullptr;
  }
  if (found != m_scopes.rend()) m_scopes.erase(std::next(found).base());
}

// A header, a footer or no zone owns the item directly and ends the sharing: text, a footer and
// text of the first zone again make two marks for that zone.
void ContentMapper::Give(Content::Item& item, StructureZone* zone, const Rect& box) {
  item.kind = Content::shown;
  m_zone = zone;
  if (!zone || IsArtifact(*zone)) {
    m_mark = nullptr;
    item.owner = zone;
    return;
  }
  GiveMark(item, *zone, zone->annot ? zone->annot : FindLink(box));
}

void ContentMapper::GiveMark(Content::Item& item, StructureZone& zone, SDF::Obj* link) {
  if (!m_mark || m_mark->parent != &zone || m_mark->annot != link) {
    m_mark = &zone.Add(ZoneType::mark);
    m_mark->annot = link;
  }
  item.owner = m_mark;
}

// A link may cover some words of a line that is one text.
void ContentMapper::GiveText(Content::Item& item, StructureZone& zone, const Element& text, const Rect& box) {
  // The middle height finds candidates, and the shared area sorts out those beside the text. If
  // none is left, no glyphs are placed and the text stays whole.
  std::vector<uint32_t> links;
  for (const uint32_t i : m_link_bands->GetAt((box.y1 + box.y2) / 2))
    if (GetSharedArea(m_link_boxes[i], box) > 0) links.push_back(i);
  std::vector<PlacedGlyph> glyphs;
  if (!links.empty()) PlaceGlyphs(text, glyphs);
  std::vector<std::pair<SDF::Obj*, size_t>> runs;  // and how many glyphs each has
  for (const PlacedGlyph& glyph : glyphs) {
    const Rect cell = BoxOf(glyph.cell);
    // The centre of a glyph decides, so one that sticks out of the link a little still belongs to
    // it.
    const auto found = std::ranges::find_if(links, [&](uint32_t link) {
      return m_link_boxes[link].Contains((cell.x1 + cell.x2) / 2, (cell.y1 + cell.y2) / 2);
    });
    SDF::Obj* const link = found == links.end() ? nullptr : m_links[*found];
    if (runs.empty() || runs.back().first != link) runs.emplace_back(link, 0);
    ++runs.back().second;
  }
  m_zone = &zone;
  item.kind = Content::shown;
  // A single run may join the mark before it. With a link on "here", the text "see here, please"
  // has runs of 4, 4 and 8 glyphs and gets three parts, each with a new mark.
  if (runs.size() < 2) return GiveMark(item, zone, runs.empty() ? nullptr : runs[0].first);
  for (const auto& [link, num_glyphs] : runs) {
    StructureZone& mark = zone.Add(ZoneType::mark);
    mark.annot = link;
    item.parts.push_back({&mark, num_glyphs});
  }
  m_mark = nullptr;
}

// Unlike in GiveText, the link has to contain the whole box, since what comes here isn't split.
SDF::Obj* ContentMapper::FindLink(const Rect& box) const {
  for (const uint32_t i : m_link_bands->GetAt((box.y1 + box.y2) / 2))
    if (m_link_boxes[i].ContainsRect(box)) return m_links[i];
  return nullptr;
}

// The recognizer may have found words where the content has only letters at a distance.
void ContentMapper::FollowText(StructureZone& span, const Element& text, Content::Item& item) {
  constexpr size_t kEnough = 4;  // letters that are the same by no accident
  const auto [known, is_new] = m_texts.try_emplace(&span);
  SpanText& found = known->second;
  if (is_new) found.letters = GetLetters(span.text);
  // Replaced even if the text matches nothing, so that a space goes behind what was drawn last.
  Content::Item* const last = std::exchange(found.last, &item);
  const std::u16string letters = GetLetters(text.GetTextString());
  if (letters.empty()) return;
  size_t best = 0, place = 0;
  // Tries the places of the first letter from the cursor on. The longest match wins, the nearest
  // among equals, and a complete one ends the search.
  for (size_t at = found.letters.find(letters[0], found.cursor); at != std::u16string::npos && best < kEnough;
       at = found.letters.find(letters[0], at + 1)) {
    const auto differs = std::mismatch(letters.begin(), letters.end(), found.letters.begin() + static_cast<long>(at),
                                       found.letters.end());
    const auto same = static_cast<size_t>(differs.first - letters.begin());
    if (same > best) best = same, place = at;
    if (same == letters.size()) break;
  }
  if (best == 0) return;
  // In "one two three", "one" moves the cursor to 3 and "two" is found at 4. The blank between
  // them was skipped, so "one" needs a space. "thr" then ends at 11, where "ee" follows with
  // nothing skipped.
  const std::u16string_view skipped = std::u16string_view(found.letters).substr(found.cursor, place - found.cursor);
  if (last && !last->ends_blank && std::ranges::any_of(skipped, IsBlank)) last->needs_space = true;
  found.cursor = place + best;
}

void ContentMapper::SeparateSpans() {
  // Parts the last word of a span from the next span; the last span of its parent has none to be
  // parted from.
  for (const auto& [span, text] : m_texts)
    if (text.last && !text.last->ends_blank && span != span->parent->kids.back().get()) text.last->needs_space = true;
}

// Recognizers are less exact about pictures: each that is left gets the zone that fits best.
void ContentMapper::PlaceLooseImages() {
  for (const LooseImage& image : m_loose_images) {
    StructureZone* best = nullptr;
    double best_score = 0;
    for (StructureZone* const zone : m_free_images) {
      const double shared = GetSharedArea(zone->rect, image.box);
      // The shares of both areas add up to 2 for a perfect fit; an image that fills half of a zone
      // and lies within it gets 1.5. A shared area above zero also means that neither divisor is
      // zero.
      const double score = shared > 0 ? shared / GetArea(image.box) + shared / GetArea(zone->rect) : 0;
      if (score > best_score) best = zone, best_score = score;
    }
    if (!best) continue;
    std::erase(m_free_images, best);
    image.item->owner = &best->Add(ZoneType::mark);
  }
}

}  // namespace qox::PDF::structure_zones
