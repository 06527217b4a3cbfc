/*
 * Follows fields through the text with a stack that belongs to the story, the innermost field
 * last. Take gets each child in turn: marks go to HandleField, and other children go to the
 * innermost field, first for its instruction and then for its result. EndInstruction stands
 * between these two stages and settles what the field shows.
 */
#include "ooxml/word/text/TextFields.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/m.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/word/fields/FieldKinds.h"
#include "ooxml/word/text/FieldEnds.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using XML::Node;

bool IsText(XML::Name name) { return name == w::el::t || name == w::el::delText || name == XML::m::el::t; }

}  // namespace

// Text counts for one, too.
bool IsInstruction(const Node& node) {
  const XML::Name name = node.GetName();
  return name == w::el::instrText || name == w::el::delInstrText || IsText(name);
}

// The field, when it ends here and shows something in place of its result
std::optional<OpenField> TextFields::HandleField(const Node& mark, const RunProperties& run) {
  std::vector<OpenField>& fields = *m_story.fields;
  const auto kind = mark.Get(w::FldChar::fldCharType);
  if (kind == tok::begin) {
    // Without an end the field isn't opened, or the text behind it would be gathered as its
    // instruction.
    if (!HasEnd(m_build, mark)) return {};
    fields.push_back({.form = mark.Child(w::el::ffData),
                      .is_locked = mark.Get(w::FldChar::fldLock).value_or(false),
                      .is_hidden_around = IsHidden(m_story)});
  } else if (!fields.empty() && kind == tok::separate && !fields.back().shows_result) {
    EndInstruction(run);
  } else if (!fields.empty() && kind == tok::end) {
    // A field without a separate mark has its instruction up to here, so its content must be
    // settled before it closes.
    if (!fields.back().shows_result) EndInstruction(run);
    return CloseField(fields);
  }
  return {};
}

void TextFields::EndInstruction(const RunProperties& run) {
  OpenField& field = m_story.fields->back();
  const auto show = [&] { field.content = OOXML::ShowField({m_build, m_story, field, run, m_into, m_paper}); };
  // A failure leaves the field with the result that the file holds. The next stage begins either
  // way.
  if (!Attempt(m_build.info, m_into, "A field stays as it is", show)) field.content = {.keeps_result = true};
  field.shows_result = true;
  const size_t count = m_story.fields->size();
  field.is_in_contents = field.content.is_contents || (count > 1 && (*m_story.fields)[count - 2].is_in_contents);
  // This is a place in the stack counted from 1, with 0 for no link. A field without a link inside
  // the outermost one that has a link gets 1, too, and GetLink then reads fields[0].
  field.linked = !field.content.link.empty() ? count : count > 1 ? (*m_story.fields)[count - 2].linked : 0;
}

const std::string& TextFields::GetLink(const std::string& outer_link) const {
  const std::vector<OpenField>& fields = *m_story.fields;
  return !fields.empty() && fields.back().linked ? fields[fields.back().linked - 1].content.link : outer_link;
}

bool TextFields::Take(const Node& child, const RunProperties& run, std::optional<OpenField>& ended) {
  const XML::Name name = child.GetName();
  if (name == w::el::fldChar) {
    ended = HandleField(child, run);
    return true;
  }
  if (m_story.fields->empty()) return false;
  OpenField& field = m_story.fields->back();
  if (!field.shows_result) {
    // The length before the child's text is added tells where in the instruction the child stands,
    // even if it adds no text.
    field.pieces.push_back({field.instruction.size(), &child});
    if (!IsInstruction(child)) return true;
    field.instruction += child.Text().View();
    field.format = run;
    return true;
  }
  if (IsText(name)) {
    // The result is gathered even when Hides keeps it out of the paragraph.
    field.result += child.Text().View();
    field.format = run;
  }
  return field.Hides();
}

}  // namespace qox::OOXML
