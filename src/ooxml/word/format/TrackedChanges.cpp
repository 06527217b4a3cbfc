/*
 * Decides how insertions, removals and moves show: which elements count as changes, and what
 * colour and lines they give to a run or a list item. Runs and items get their colour from the
 * same function, by author except for moves, so a changed paragraph and its marker agree.
 */
#include "ooxml/word/format/TrackedChanges.h"

#include "io/schema/office/Tokens.h"

namespace qox::OOXML {

namespace w = XML::w;
namespace tok = XML::tok;

bool IsRemoval(XML::Name change) { return change == w::el::del || change == w::el::moveFrom; }

bool IsChange(XML::Name name) { return name == w::el::ins || name == w::el::moveTo || IsRemoval(name); }

// Looks at direct children only: for the end of a paragraph this takes its w:rPr, whereas
// SetItemChange starts one step higher and descends.
bool IsRemoved(const XML::Node* properties) {
  return properties && (properties->Child(w::el::del) || properties->Child(w::el::moveFrom));
}

namespace {

constexpr uint32_t kMoved = 0xFF2C6234;

uint32_t GetColor(Authors& authors, const XML::Node& change) {
  const bool is_moved = change.GetName() == w::el::moveTo || change.GetName() == w::el::moveFrom;
  return is_moved ? kMoved : authors.GetColor(change.Get(w::RunTrackChange::author).value_or(StringRef()));
}

}  // namespace

void SetItemChange(Authors& authors, const XML::Node& change, Layout::ItemChange kind, Layout::ListItem& item) {
  item.change = kind;
  item.change_color = GetColor(authors, change);
}

// The end of the paragraph tells, or the number itself.
void SetItemChange(Authors& authors, const XML::Node* properties, Layout::ListItem& item) {
  using Layout::ItemChange;
  // The first row that is found decides, so an end of paragraph with both w:ins and w:del counts
  // as removed.
  constexpr std::tuple<XML::Name, XML::Name, ItemChange> kChanges[] = {
      {w::el::rPr, w::el::del, ItemChange::removed},
      {w::el::rPr, w::el::moveFrom, ItemChange::removed},
      {w::el::rPr, w::el::ins, ItemChange::added},
      {w::el::rPr, w::el::moveTo, ItemChange::added},
      {w::el::numPr, w::el::ins, ItemChange::added}};
  for (const auto& [group_name, name, kind] : kChanges) {
    const XML::Node* change = Descend(properties, group_name, name);
    if (!change) continue;
    return SetItemChange(authors, *change, kind, item);
  }
}

// New text is underlined, text that is gone is struck through. Moved text has two lines for one.
void ShowChange(Authors& authors, const XML::Node& change, RunProperties& run) {
  const XML::Name name = change.GetName();
  const bool is_moved = name == w::el::moveTo || name == w::el::moveFrom;
  const uint32_t color = GetColor(authors, change);
  run.color = TextColor{color};
  // Whatever isn't an addition is drawn as a removal, so only changes that IsChange accepts belong
  // here.
  if (name == w::el::ins || name == w::el::moveTo) {
    run.underline = is_moved ? tok::double_ : tok::single;
    run.underline_color = color;
  } else {
    // Both are written, so that a strike of the run's own can't add to them: w:del leaves one
    // line, w:moveFrom two.
    run.strike = !is_moved;
    run.double_strike = is_moved;
  }
}

}  // namespace qox::OOXML
