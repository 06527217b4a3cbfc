// The kinds of annotations that the library draws.
#include <array>

#include "annots/marks/Ink.h"
#include "annots/marks/Link.h"
#include "annots/marks/Redaction.h"
#include "annots/marks/TextMarkup.h"
#include "annots/notes/FileAttachment.h"
#include "annots/notes/RubberStamp.h"
#include "annots/notes/Sound.h"
#include "annots/notes/TextNote.h"
#include "annots/shapes/Line.h"
#include "annots/shapes/PolyLine.h"
#include "annots/shapes/Shapes.h"
#include "annots/text/FreeText.h"
#include "forms/widgets/WidgetAppearance.h"
#include "pdf/annot/AnnotKinds.h"

namespace qox::PDF {

// Looks the type up in a table that is built at compile time, so the returned reference stays
// valid as long as the program runs. A type that has no line in the table, such as e_unknown
// itself, gets an entry with nothing but default members.
const AnnotKind& GetAnnotKind(Annot::Type type) {
  static constexpr auto kKinds = [] {
    // One slot more than the value of e_unknown, so that this last index is inside the array. The
    // std::min below sends larger values to it, too.
    std::array<AnnotKind, Annot::e_unknown + 1> kinds{};
    kinds[Annot::e_text] = {RefreshTextNote};
    kinds[Annot::e_link] = {RefreshLink, ResizeLink};
    kinds[Annot::e_free_text] = {RefreshFreeText, ResizeFreeText};
    kinds[Annot::e_line] = {RefreshLine, ResizeLine};
    kinds[Annot::e_square] = {RefreshSquare, ResizeMarkup};
    kinds[Annot::e_circle] = {RefreshCircle, ResizeMarkup};
    kinds[Annot::e_polygon] = {RefreshPolygon, ResizePolyLine};
    kinds[Annot::e_polyline] = {RefreshPolyLine, ResizePolyLine};
    kinds[Annot::e_highlight] = {RefreshHighlight, ResizeTextMarkup};
    kinds[Annot::e_underline] = {RefreshUnderline, ResizeTextMarkup};
    kinds[Annot::e_squiggly] = {RefreshSquiggly, ResizeTextMarkup};
    kinds[Annot::e_strike_out] = {RefreshStrikeOut, ResizeTextMarkup};
    // Gives no function for resizing and sets the third member, as the entry of e_widget does.
    // Callers have to expect the null pointer.
    kinds[Annot::e_stamp] = {RefreshRubberStamp, nullptr, true};
    kinds[Annot::e_caret] = {RefreshCaret, ResizeMarkup};
    kinds[Annot::e_ink] = {RefreshInk, ResizeInk};
    kinds[Annot::e_file_attachment] = {RefreshFileAttachment};
    kinds[Annot::e_sound] = {RefreshSound};
    kinds[Annot::e_widget] = {RefreshWidget, nullptr, true};
    kinds[Annot::e_redact] = {RefreshRedaction, ResizeRedaction};
    return kinds;
  }();
  return kKinds[std::min(type, Annot::e_unknown)];
}

}  // namespace qox::PDF
