#include "editor/recognition/FrameItems.h"

#include <algorithm>
#include <set>

#include "editor/recognition/Stories.h"
#include "editor/story/marks/FrameMarks.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::Editor {
namespace {

using Texts = std::vector<const PageItem*>;

// All text, in the order of the content, as the looks are, wherever items have gone since. Empty for a damaged page.
Texts ListTexts(const Story& story, const PageItems& items) {
  Texts texts;
  for (const PageItem* const item : items.order)
    if (item->kind == ItemKind::text && item->number != PageItem::kNone) texts.push_back(item);
  if (texts.size() != story.looks.size()) return {};
  std::ranges::sort(texts, {}, &PageItem::id);
  return texts;
}

Texts FindItems(const Story& story, const Frame& frame, const Texts& texts) {
  std::set<size_t> chosen;
  for (uint32_t i = story.paragraphs[frame.begin].begin; i < story.paragraphs[frame.end - 1].end; ++i)
    for (const Letter& letter : story.lines[i].letters) {
      const auto next = std::ranges::upper_bound(story.looks, letter.position, {}, &Look::position);
      if (!letter.IsBlank() && next != story.looks.begin())
        chosen.insert(static_cast<size_t>(next - story.looks.begin()) - 1);
    }
  Texts items;
  if (!texts.empty())
    for (const size_t i : chosen) items.push_back(texts[i]);
  return items;
}

}  // namespace

Story& GetStoryWithIds(EditSession& session, uint32_t page) {
  PageItems& items = session.Items(page);
  Story* story = session.FindStory(page);
  if (!story) {
    const Page found = PDFDoc(RefPtr<SDF::Document>(&session.GetDocument())).GetPage(page);
    story = &GetStory(session, page, *ReadShownText(found));
  }
  for (Frame& frame : story->frames)
    if (frame.item == 0) frame.item = items.TakeId();
  return *story;
}

const Frame* FindFrame(const Story& story, uint32_t item) {
  const auto frame = std::ranges::find(story.frames, item, &Frame::item);
  return item == 0 || frame == story.frames.end() ? nullptr : &*frame;
}

std::vector<uint32_t> GetTextItems(const Story& story, const Frame& frame, const PageItems& items) {
  std::vector<uint32_t> ids;
  for (const PageItem* const item : FindItems(story, frame, ListTexts(story, items))) ids.push_back(item->id);
  return ids;
}

std::vector<std::optional<Quad>> ListFrameQuads(const Story& story, const PageItems& items) {
  std::vector<std::optional<Quad>> quads;
  for (const Frame& frame : story.frames) quads.emplace_back(GetFrameQuad(story, frame));
  const auto is_seen = [](const PageItem* item) { return !item->is_removed && !item->is_hidden && !item->is_ignored; };
  const Texts texts = ListTexts(story, items);
  if (!items.is_changed && std::ranges::all_of(texts, is_seen)) return quads;
  for (size_t i = 0; i < quads.size(); ++i) {
    const Texts shown = FindItems(story, story.frames[i], texts);
    const auto first = std::ranges::find_if(shown, is_seen);  // all of them move together
    if (first == shown.end() && !shown.empty()) quads[i].reset();
    if (first == shown.end()) continue;
    const Matrix2D move = (*first)->GetOuterMove() * (*first)->move;
    for (Point& corner : *quads[i]) move.Mult(&corner.x, &corner.y);
  }
  return quads;
}

}  // namespace qox::PDF::Editor
