#include "ooxml/word/text/TrackedChanges.h"

#include "io/schema/office/Tokens.h"

namespace qox::OOXML {

namespace w = XML::w;
namespace tok = XML::tok;

bool IsRemoved(const XML::Node* properties) {
  return properties && (properties->Child(w::el::del) || properties->Child(w::el::moveFrom));
}

// New text is underlined, text that is gone is struck through. Moved text has two lines for one.
void ShowChange(Authors& authors, const XML::Node& change, RunProperties& run) {
  constexpr uint32_t kMoved = 0xFF2C6234;
  const XML::Name name = change.GetName();
  const bool is_moved = name == w::el::moveTo || name == w::el::moveFrom;
  const uint32_t color =
      is_moved ? kMoved : authors.GetColor(change.Get(w::RunTrackChange::author).value_or(StringRef()));
  run.color = TextColor{color};
  if (name == w::el::ins || name == w::el::moveTo) {
    run.underline = is_moved ? tok::double_ : tok::single;
    run.underline_color = color;
  } else {
    run.strike = !is_moved;
    run.double_strike = is_moved;
  }
}

}  // namespace qox::OOXML
