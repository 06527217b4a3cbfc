// The text of a shape, which lies in its text box or in the outline of its slide.
//
//   formats of text   of paragraphs, then of runs: 32 bits number of letters, of paragraphs 16 bits level, the format
//                     (SlideFormats.h); until all letters and one more have theirs
//   fields            records that name the letter that they stand in the place of
//   links             an action and a range of letters each
#pragma once

#include "legacy/slides/text/OldTextStyles.h"
#include "legacy/slides/text/SlideFooters.h"

namespace qox::Legacy {

// What the text of a page depends on besides its own records
struct SlideTextSource {
  const OldSlide& slide;
  const OldTextStyles& styles;
  const SlideFooters& footers;
};

// The paragraphs of a client_textbox, into a:txBody or p:txBody, and a:lstStyle unless the text is of the type that
// readers expect in this place.
void WriteSlideText(XML::Tree& tree, const XML::Node& body, const OfficeRecord& text_box, SlideTextType expected,
                    const SlideTextSource& source);

}  // namespace qox::Legacy
