// Many programs clip each text closely. Where edited text needs more room than before, its clip has to grow.
#pragma once

#include <algorithm>
#include <optional>

#include "editor/page/write/TextEdits.h"
#include "graphics/vector/Quad.h"

namespace qox::PDF::Editor {

class TextClips {
public:
  void Read(const Element& other) {  // each element but texts, in the order of the content
    const Element::Type type = other.GetType();
    if (type == Element::e_group_begin) {
      m_saved.push_back(m_open.size());
    } else if (type == Element::e_group_end && !m_saved.empty()) {
      m_open.resize(std::min(m_open.size(), m_saved.back()));
      m_saved.pop_back();
    } else if (other.IsClippingPath()) {
      const std::optional<Rect> box = GetClipBox(other);
      m_open.push_back(m_clips.size());
      m_clips.push_back({GetClipKey(other), box.value_or(Rect()), {}, !box});
    } else if (Rect box; type != Element::e_form && IsPaintingElement(other) && other.GetBBox(box)) {
      for (const size_t clip : m_open) m_clips[clip].cuts |= !Contains(m_clips[clip].box, box);
    }
  }

  void AddText(const Rect& room) {  // of an edited text, on the page
    for (const size_t clip : m_open) Extend(m_clips[clip].wanted, room);
  }

  // Clips that cut something else stay.
  std::unordered_map<std::string, Rect> Find() const {
    std::unordered_map<std::string, Rect> found;
    for (const Clip& clip : m_clips)
      if (clip.wanted && !clip.cuts && !Contains(clip.box, *clip.wanted))
        found[clip.key] = Unite(clip.box, *clip.wanted);
    return found;
  }

private:
  struct Clip {
    std::string key;
    Rect box;
    std::optional<Rect> wanted;
    bool cuts;
  };

  static bool Contains(const Rect& a, const Rect& b) {
    constexpr double kOff = 0.5;
    return b.x1 >= a.x1 - kOff && b.y1 >= a.y1 - kOff && b.x2 <= a.x2 + kOff && b.y2 <= a.y2 + kOff;
  }

  std::vector<Clip> m_clips;
  std::vector<size_t> m_open, m_saved;  // clips that hold now, and how many did where the state was saved
};

}  // namespace qox::PDF::Editor
