// Reads what earlier edits have found out about text: see FrameMarks.h. The first line of each text that belongs to
// another frame or paragraph has a mark.
#pragma once

#include <algorithm>

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

class MarkReader {
public:
  explicit MarkReader(const Page& page);

  void Read(const Element& element);  // each one, in the order of the content
  void AddText(int32_t position);
  // What was said of the text at the position; null for text without marks
  struct Mark {
    int32_t position;
    uint32_t frame = 0;      // its number; 0: none
    uint32_t paragraph = 0;  // from 1; 0: none
    std::shared_ptr<const SDF::ObjHolder> frame_mark{};
    const SDF::Obj* style = nullptr;
    std::string name{};

    bool IsNothing() const noexcept { return frame == 0 && paragraph == 0; }
  };
  const Mark* Find(const TextLine& line) const;
  bool HasAny() const noexcept { return !m_marks.empty(); }
  // Of letters, by their positions
  bool IsBehindTab(int32_t position) const { return std::ranges::binary_search(m_behind_tabs, position); }
  bool IsLineHyphen(int32_t position) const { return std::ranges::binary_search(m_hyphens, position); }

private:
  const SDF::Obj* m_styles;
  Mark m_now{};
  uint32_t m_last_paragraph = 0;
  bool m_is_broken = false;  // the next text begins another paragraph
  std::map<std::string, uint32_t> m_paragraphs;
  std::vector<Mark> m_marks;
  std::vector<int32_t> m_behind_tabs, m_hyphens;
  int32_t m_text = Letter::kNowhere;  // the last one
  bool m_has_tab = false;             // in front of the next text
};

}  // namespace qox::PDF::Editor
