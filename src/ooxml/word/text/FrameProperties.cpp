#include "ooxml/word/text/FrameProperties.h"

#include <ranges>

#include "io/schema/office/Tokens.h"
#include "ooxml/word/text/ParagraphFormats.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
namespace w = XML::w;
using XML::Node;

template <class Attribute, class Value>
bool Take(const Node& frame, Attribute attribute, std::optional<Value>& into) {
  const auto value = frame.Get(attribute);
  if (value) into = *value;
  return value.has_value();
}

// A place ends the alignment below it. Where nobody names what the place counts from, it is what Word takes for
// granted.
void Add(const Node& frame, FrameProperties& into) {
  using Frame = w::FramePr;
  Take(frame, Frame::w, into.width);
  Take(frame, Frame::h, into.height);
  Take(frame, Frame::hSpace, into.beside);
  Take(frame, Frame::vSpace, into.around);
  Take(frame, Frame::wrap, into.wrap);
  Take(frame, Frame::hRule, into.height_rule);
  Take(frame, Frame::dropCap, into.letter);
  if (Take(frame, Frame::x, into.x)) into.x_alignment.reset();
  if (Take(frame, Frame::y, into.y)) into.y_alignment.reset();
  Take(frame, Frame::xAlign, into.x_alignment);
  Take(frame, Frame::yAlign, into.y_alignment);
  if (!Take(frame, Frame::hAnchor, into.x_anchor) && !into.x_anchor) into.x_anchor = tok::page;
  const bool has_height = frame.Get(Frame::y) || frame.Get(Frame::yAlign);
  if (!Take(frame, Frame::vAnchor, into.y_anchor) && !into.y_anchor)
    into.y_anchor = has_height ? tok::margin : tok::text;
}

}  // namespace

bool FrameProperties::IsPositioned() const { return y_alignment != tok::inline_; }

// What is left out counts as its default, but for width and alignment.
bool FrameProperties::IsSame(const FrameProperties& other) const {
  const auto key = [](const FrameProperties& frame) {
    return std::tuple(frame.x.value_or(0), frame.y.value_or(0), frame.width, frame.height.value_or(0),
                      frame.beside.value_or(0), frame.around.value_or(0), frame.x_alignment, frame.y_alignment,
                      frame.x_anchor, frame.y_anchor, frame.wrap.value_or(tok::around),
                      frame.height_rule.value_or(tok::auto_));
  };
  return key(*this) == key(other);
}

// A style that states something of paragraphs, but no frame, ends that of the one below it.
FrameProperties ReadFrame(const StyleSheet& styles, const Node& frame) {
  std::vector<const Node*> stated{&frame};
  for (const WordStyle* style = &FindStyle(styles, frame.Parent()); style; style = style->base) {
    const Node* properties = Descend(style->node, w::el::pPr);
    if (!properties) continue;
    const Node* below = properties->Child(w::el::framePr);
    if (!below) break;
    stated.push_back(below);
  }
  FrameProperties result;
  for (const Node* one : stated | std::views::reverse) Add(*one, result);
  return result;
}

}  // namespace qox::OOXML
