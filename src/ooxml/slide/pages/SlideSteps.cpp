/*
 * Works out which shapes and paragraphs are visible after each click. The constructor walks the
 * tree of time nodes and sorts what shows or hides something into steps, then derives the state
 * before the first of them. From there, Advance applies one step at a time to m_is_hidden, and
 * HideUnseen takes what is hidden out of the shapes.
 */
#include "ooxml/slide/pages/SlideSteps.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/p.h"

namespace qox::Slides {

namespace {

namespace p = XML::p;
using XML::Node;

constexpr size_t kMostSteps = 1000;  // the last one shows what all that follow do

bool IsClick(const Node* node) { return node && node->Get(p::TLCommonTimeNodeData::nodeType) == XML::tok::clickEffect; }

bool IsAboutVisibility(const Node& behavior) {
  const Node* names = behavior.Child(p::el::attrNameLst);
  for (const Node* name = names ? names->First() : nullptr; name; name = name->Next())
    if (name->Text() == "style.visibility") return true;
  return false;
}

}  // namespace

// Step 0 is there from the start, for what happens without a click.
SlideSteps::SlideSteps(const Node* timing) : m_steps(1) {
  ReadList(Descend(timing, p::el::tnLst));
  for (const auto& step : m_steps)  // what comes isn't there before
    for (const Action& action : step) m_is_hidden.try_emplace(action.target, !action.hides);
}

void SlideSteps::ReadList(const Node* list) {
  for (const Node* child = list ? list->First() : nullptr; child; child = child->Next()) {
    const XML::Name name = child->GetName();
    // These three hold other nodes in their cTn; a set is an action itself.
    if (name == p::el::par || name == p::el::excl || name == p::el::seq) ReadTimeNode(child->Child(p::el::cTn));
    if (name == p::el::set) ReadSet(*child);
  }
}

void SlideSteps::ReadTimeNode(const Node* node) {
  if (IsClick(node)) BeginStep();
  ReadList(Descend(node, p::el::childTnLst));
}

// Clicks that change nothing have no page of their own, but for the first one.
void SlideSteps::BeginStep() {
  // The first click begins step 1 even if step 0 is empty. After that, a click that finds the last
  // step empty goes on filling it.
  const bool is_needed = m_steps.size() == 1 || !m_steps.back().empty();
  if (is_needed && m_steps.size() < kMostSteps) m_steps.emplace_back();
}

void SlideSteps::ReadSet(const Node& set) {
  const Node* behavior = set.Child(p::el::cBhvr);
  if (!behavior) return;
  // Comes before the checks below, so a click counts even if its set is about something else.
  if (IsClick(behavior->Child(p::el::cTn))) BeginStep();
  const Node* place = Descend(behavior, p::el::tgtEl, p::el::spTgt);
  const Node* value = Descend(&set, p::el::to, p::el::strVal);
  Target target;
  if (!place || !value || !IsAboutVisibility(*behavior) ||
      !place->Get(p::TLShapeTargetElement::spid).value_or(StringRef()).ParseUInt32(&target.shape))
    return;
  // Without a range of paragraphs, the target is the whole shape.
  if (const Node* range = Descend(place, p::el::txEl, p::el::pRg)) {
    target.first = range->Get(p::IndexRange::st);
    target.last = range->Get(p::IndexRange::end);
  }
  const StringRef state = value->Get(p::TLAnimVariantStringVal::val).value_or(StringRef());
  if (state == "visible" || state == "hidden") m_steps.back().push_back({target, state == "hidden"});
}

void SlideSteps::Advance() {
  // Must not be called at the end. Of several actions on one target in a step, the last one
  // stands.
  for (const Action& action : m_steps[m_next++]) m_is_hidden[action.target] = action.hides;
}

void SlideSteps::HideUnseen(OOXML::DrawingObject& group) const {
  std::erase_if(group.members, [this](OOXML::DrawingObject& member) {
    // Targets are ordered by shape, and one without a range comes before those with one. For shape
    // 5 the search starts at the whole shape, goes on to its paragraphs and stops at shape 6.
    for (auto at = m_is_hidden.lower_bound({member.about.id}); at != m_is_hidden.end(); ++at) {
      const auto& [target, is_hidden] = *at;
      if (target.shape != member.about.id) break;
      if (!is_hidden) continue;
      // A hidden shape goes away with all its members; hidden paragraphs are noted on the shape,
      // which stays. An open end reaches to the last paragraph.
      if (!target.first && !target.last) return true;
      member.unseen_text.push_back({target.first.value_or(0), target.last.value_or(UINT32_MAX)});
    }
    HideUnseen(member);
    return false;
  });
}

}  // namespace qox::Slides
