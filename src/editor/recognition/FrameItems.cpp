/*
 * Connects the frames of a story with the items of its page. GetStoryWithIds gives frames their
 * identifiers, by which FindFrame finds them again. The other two functions go through the letters
 * of a frame to learn which items show them, and from these where the frame is now.
 */
#include "editor/recognition/FrameItems.h"

#include <algorithm>
#include <set>

#include "editor/recognition/Stories.h"
#include "editor/story/TextItems.h"
#include "editor/story/marks/FrameMarks.h"

namespace qox::PDF::Editor {
namespace {

template <class Visit>
void ForEachLetter(const Story& story, const Frame& frame, Visit visit) {
  // Lines of neighbouring paragraphs follow each other, so one run of lines covers the frame. It
  // needs at least one paragraph.
  for (uint32_t i = story.paragraphs[frame.begin].begin; i < story.paragraphs[frame.end - 1].end; ++i)
    std::ranges::for_each(story.lines[i].letters, visit);
}

}  // namespace

Story& GetStoryWithIds(EditSession& session, uint32_t page) {
  PageItems& items = session.Items(page);
  Story& story = GetStory(session, page);
  // A frame keeps the identifier it has, so further calls change nothing.
  for (Frame& frame : story.frames)
    if (frame.item == 0) frame.item = items.TakeId();
  return story;
}

const Frame* FindFrame(const Story& story, uint32_t item) {
  const auto frame = std::ranges::find(story.frames, item, &Frame::item);
  // Zero stands for a frame without an identifier, so it must not match one.
  return item == 0 || frame == story.frames.end() ? nullptr : &*frame;
}

std::vector<uint32_t> GetTextItems(const Story& story, const Frame& frame, const PageItems& items) {
  const TextItems texts(story, &items);
  // Letters share items; the set keeps each identifier once and in rising order.
  std::set<uint32_t> ids;
  ForEachLetter(story, frame, [&](const Letter& letter) {
    if (const PageItem* const item = texts.Find(letter)) ids.insert(item->id);
    for (const uint32_t cover : story.cover_sets[letter.covers])
      for (const PageItem* const path : story.covers[cover].paths) ids.insert(path->id);
  });
  return {ids.begin(), ids.end()};
}

std::vector<std::optional<Quad>> ListFrameQuads(const Story& story, const PageItems& items) {
  std::vector<std::optional<Quad>> quads;
  for (const Frame& frame : story.frames) quads.emplace_back(GetFrameQuad(story, frame));
  const auto is_seen = [](const PageItem* item) { return !item->is_removed && !item->is_hidden && !item->is_ignored; };
  const TextItems texts(story, &items);
  // When nothing has changed and all text is seen, the places from the story hold.
  if (!items.is_changed && std::ranges::all_of(texts.GetAll(), is_seen)) return quads;
  for (size_t i = 0; i < quads.size(); ++i) {
    bool has_items = false;
    const PageItem* seen = nullptr;  // all of them move together
    ForEachLetter(story, story.frames[i], [&](const Letter& letter) {
      const PageItem* const item = seen ? nullptr : texts.Find(letter);
      has_items |= item != nullptr;
      if (item && is_seen(item)) seen = item;
    });
    // One seen item is enough to move the corners. A frame whose items are all out of sight loses
    // its quad, while one without items, such as an empty frame, keeps it.
    if (seen)
      for (Point& corner : *quads[i]) GetWholeMove(*seen).Mult(&corner.x, &corner.y);
    else if (has_items)
      quads[i].reset();
  }
  return quads;
}

}  // namespace qox::PDF::Editor
