// Many programs clip each text closely. Where edited text needs more room than before, its clip has to grow.
#pragma once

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
      Close(m_saved.back());
      m_saved.pop_back();
    } else if (other.IsClippingPath()) {
      const std::optional<Rect> box = GetClipBox(other);
      m_open.push_back({box.value_or(Rect()), box ? GetClipKey(other) : std::string()});
    } else if (Rect box; !m_open.empty() && type != Element::e_form && IsPaintingElement(other) && other.GetBBox(box)) {
      Extend(m_open.back().drawn, box);
    }
  }

  void AddText(const Rect& room) {  // of an edited text, on the page
    if (!m_open.empty()) Extend(m_open.back().wanted, room);
  }

  // Clips that cut something else stay.
  std::unordered_map<std::string, Rect> Find() {
    Close(0);
    std::unordered_map<std::string, Rect> found;
    for (const auto& [key, clip] : m_closed)
      if (clip.wanted && !Contains(clip.box, *clip.wanted) && (!clip.drawn || Contains(clip.box, *clip.drawn)))
        found[key] = Unite(clip.box, *clip.wanted);
    return found;
  }

private:
  struct Clip {
    Rect box;
    std::string key{};                      // empty: it can't grow
    std::optional<Rect> wanted{}, drawn{};  // by edited texts, and by all that is no text

    void Add(const Clip& other) {
      if (other.wanted) Extend(wanted, *other.wanted);
      if (other.drawn) Extend(drawn, *other.drawn);
    }
  };

  static bool Contains(const Rect& a, const Rect& b) {
    constexpr double kOff = 0.5;
    return b.x1 >= a.x1 - kOff && b.y1 >= a.y1 - kOff && b.x2 <= a.x2 + kOff && b.y2 <= a.y2 + kOff;
  }

  // All but so many. What a clip holds is in those around it, too.
  void Close(size_t count) {
    for (; m_open.size() > count; m_open.pop_back()) {
      const Clip& clip = m_open.back();
      if (m_open.size() > 1) m_open[m_open.size() - 2].Add(clip);
      if (!clip.key.empty()) m_closed.try_emplace(clip.key, Clip{clip.box}).first->second.Add(clip);
    }
  }

  std::vector<Clip> m_open;                        // that hold now
  std::vector<size_t> m_saved;                     // how many did where the state was saved
  std::unordered_map<std::string, Clip> m_closed;  // by their keys: content may set the same one many times
};

}  // namespace qox::PDF::Editor
