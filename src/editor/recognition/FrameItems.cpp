#include "editor/recognition/FrameItems.h"

#include <algorithm>
#include <set>

#include "editor/recognition/Stories.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::Editor {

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
  std::vector<uint32_t> ids;  // of all text, in the order of the content, as the looks are
  for (const PageItem* const item : items.order)
    if (item->kind == ItemKind::text && item->number != PageItem::kNone) ids.push_back(item->id);
  if (ids.size() != story.looks.size()) return {};  // the page is damaged
  std::set<uint32_t> chosen;
  for (uint32_t i = story.paragraphs[frame.begin].begin; i < story.paragraphs[frame.end - 1].end; ++i)
    for (const Letter& letter : story.lines[i].letters) {
      const auto next = std::ranges::upper_bound(story.looks, letter.position, {}, &Look::position);
      if (!letter.IsBlank() && next != story.looks.begin())
        chosen.insert(ids[static_cast<size_t>(next - story.looks.begin()) - 1]);
    }
  return {chosen.begin(), chosen.end()};
}

}  // namespace qox::PDF::Editor
