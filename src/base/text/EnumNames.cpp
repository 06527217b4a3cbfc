/*
 * Maps PDF names to small numbers and back through one table for each enumeration. A name's
 * position in its table is its value, and the last entry stands for everything unknown. GetType
 * searches the table from the front, while GetName indexes it directly. The mappers hold only a
 * view of the tables, which live as long as the program.
 */
#include "base/text/EnumNames.h"

namespace qox {
namespace {

// The order fixes the values: "GoTo" is 0 and "Unknown" 20. A name put in between would shift all
// values behind it, and "Unknown" must stay last.
constexpr const char* kActionTypeNames[] = {
    "GoTo",        "GoToR",     "GoToE", "Launch",     "Thread",           "URI",        "Sound",
    "Movie",       "Hide",      "Named", "SubmitForm", "ResetForm",        "ImportData", "JavaScript",
    "SetOCGState", "Rendition", "Trans", "GoTo3DView", "RichMediaExecute", "GoToDp",     "Unknown"};
constexpr const char* kAnnotationTypeNames[] = {"Text",     "Link",           "FreeText",  "Line",      "Square",
                                                "Circle",   "Polygon",        "PolyLine",  "Highlight", "Underline",
                                                "Squiggly", "StrikeOut",      "Stamp",     "Caret",     "Ink",
                                                "Popup",    "FileAttachment", "Sound",     "Movie",     "Widget",
                                                "Screen",   "PrinterMark",    "TrapNet",   "Watermark", "3D",
                                                "Redact",   "Projection",     "RichMedia", "Unknown"};
constexpr const char* kFileAttachmentIconNames[] = {"Graph", "PushPin", "Paperclip", "Tag", "Unknown"};
// "None" is a style of its own with the value 9; a name that isn't in the table gives 10.
constexpr const char* kLineEndingStyleNames[] = {"Square",      "Circle", "Diamond",    "OpenArrow",
                                                 "ClosedArrow", "Butt",   "ROpenArrow", "RClosedArrow",
                                                 "Slash",       "None",   "Unknown"};
constexpr const char* kRubberStampIconNames[] = {
    "Approved",         "Experimental", "NotApproved", "AsIs",         "Expired",    "NotForPublicRelease",
    "Confidential",     "Final",        "Sold",        "Departmental", "ForComment", "TopSecret",
    "ForPublicRelease", "Draft",        "Unknown"};
constexpr const char* kTextNoteIconNames[] = {"Comment", "Key",  "Help",  "NewParagraph", "Paragraph",
                                              "Insert",  "Note", "Check", "Unknown"};

}  // namespace

// constinit makes the mappers ready before any dynamic initialization, so static objects in other
// files can use them.
constinit const SimpleEnumMapper kActionTypes(kActionTypeNames);
constinit const SimpleEnumMapper kAnnotationTypes(kAnnotationTypeNames);
constinit const SimpleEnumMapper kFileAttachmentIcons(kFileAttachmentIconNames);
constinit const SimpleEnumMapper kLineEndingStyles(kLineEndingStyleNames);
constinit const SimpleEnumMapper kRubberStampIcons(kRubberStampIconNames);
constinit const SimpleEnumMapper kTextNoteIcons(kTextNoteIconNames);

// The search stops short of the last entry, so a name that isn't found ends at its index: among
// the attachment icons, anything but the first four names gives 4.
int32_t SimpleEnumMapper::GetType(StringRef name) const noexcept {
  int32_t value = 0;
  const auto catch_all = static_cast<int32_t>(m_names.size()) - 1;
  while (value < catch_all && name != m_names[value]) ++value;
  return value;
}

// Any number may be passed; one outside the table, negative ones included, gives "Unknown" and
// reads nothing.
const char* SimpleEnumMapper::GetName(int32_t value) const noexcept {
  return value >= 0 && static_cast<size_t>(value) < m_names.size() ? m_names[value] : "Unknown";
}

}  // namespace qox
