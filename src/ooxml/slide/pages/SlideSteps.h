// What a presenter's clicks do to a slide: shapes and paragraphs come and go. The page before the first click is step
// 0.
#pragma once

#include <map>

#include "ooxml/drawing/objects/DrawingObject.h"

namespace qox::Slides {

class SlideSteps {
public:
  explicit SlideSteps(const XML::Node* timing);  // p:timing; null: nobody clicks

  bool IsAtEnd() const { return m_next == m_steps.size(); }
  void Advance();                                      // to the first step, then from each to the next
  void HideUnseen(OOXML::DrawingObject& group) const;  // on the page of this step

private:
  struct Target {  // a shape, or some of its paragraphs
    uint32_t shape = 0;
    std::optional<uint32_t> first = {}, last = {};
    friend auto operator<=>(const Target&, const Target&) = default;
  };
  struct Action {
    Target target;
    bool hides;
  };

  void ReadList(const XML::Node* list);
  void ReadTimeNode(const XML::Node* node);
  void ReadSet(const XML::Node& set);
  void BeginStep();

  std::vector<std::vector<Action>> m_steps;
  std::map<Target, bool> m_is_hidden;
  size_t m_next = 0;
};

}  // namespace qox::Slides
