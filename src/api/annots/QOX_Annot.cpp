/*
 * Lets C callers create, inspect and change annotations of every kind. A handle is the
 * annotation's dictionary itself, and As wraps it in a PDF::Annot for the length of one call, so
 * no state is kept between calls and handles to one dictionary see each other's changes. Bodies
 * run inside Guard, which supplies the returned QOX_Exception. Rectangles, dates and colours are
 * written into the caller's structures, while texts come back as new handles.
 */
#include "lumosa/QOX_Annot.h"

#include "api/annots/Annots.h"
#include "api/annots/RefreshRecord.h"
#include "api/frame/SameValues.h"
#include "forms/pages/Flatten.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/doc/Action.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::Annot;

// Types cross the interface by static_cast in both directions, so the two enumerations must have
// equal numbers. The lists are compared pair by pair, so a new kind belongs at the same place in
// both. A mismatch stops the build, where otherwise a caller asking for one kind would get
// another.
static_assert(SameValues({QOX_AnnotTypeText,        QOX_AnnotTypeLink,           QOX_AnnotTypeFreeText,
                          QOX_AnnotTypeLine,        QOX_AnnotTypeSquare,         QOX_AnnotTypeCircle,
                          QOX_AnnotTypePolygon,     QOX_AnnotTypePolyLine,       QOX_AnnotTypeHighlight,
                          QOX_AnnotTypeUnderline,   QOX_AnnotTypeSquiggly,       QOX_AnnotTypeStrikeOut,
                          QOX_AnnotTypeStamp,       QOX_AnnotTypeCaret,          QOX_AnnotTypeInk,
                          QOX_AnnotTypePopup,       QOX_AnnotTypeFileAttachment, QOX_AnnotTypeSound,
                          QOX_AnnotTypeMovie,       QOX_AnnotTypeWidget,         QOX_AnnotTypeScreen,
                          QOX_AnnotTypePrinterMark, QOX_AnnotTypeTrapNet,        QOX_AnnotTypeWatermark,
                          QOX_AnnotType3D,          QOX_AnnotTypeRedact,         QOX_AnnotTypeProjection,
                          QOX_AnnotTypeRichMedia,   QOX_AnnotTypeUnknown},
                         {Annot::e_text,
                          Annot::e_link,
                          Annot::e_free_text,
                          Annot::e_line,
                          Annot::e_square,
                          Annot::e_circle,
                          Annot::e_polygon,
                          Annot::e_polyline,
                          Annot::e_highlight,
                          Annot::e_underline,
                          Annot::e_squiggly,
                          Annot::e_strike_out,
                          Annot::e_stamp,
                          Annot::e_caret,
                          Annot::e_ink,
                          Annot::e_popup,
                          Annot::e_file_attachment,
                          Annot::e_sound,
                          Annot::e_movie,
                          Annot::e_widget,
                          Annot::e_screen,
                          Annot::e_printer_mark,
                          Annot::e_trap_net,
                          Annot::e_watermark,
                          Annot::e_3d,
                          Annot::e_redact,
                          Annot::e_projection,
                          Annot::e_rich_media,
                          Annot::e_unknown}));
// Flags and appearance states are cast in the same way further down; one value of each is compared
// here.
static_assert(SameValues({QOX_AnnotLockedContents}, {Annot::e_locked_contents}));
static_assert(SameValues({QOX_AnnotDown}, {Annot::e_down}));

// The type is cast without a range check at this point. No page is passed in, so tying the
// annotation to one is a separate step for the caller.
QOX_Exception QOX_AnnotCreate(QOX_SDFDoc doc, QOX_AnnotType type, const QOX_Rect* position, QOX_Annot* result) {
  return Guard([&] {
    *result = Lend(Annot::Create(Unwrap<SDF::Document>(doc), static_cast<Annot::Type>(type), Value(position)));
  });
}
// The handle is passed on as it is: no copy is made, the kind is not checked, and null stays null.
// QOX_AnnotIsValid is the call that tells whether the result can be used.
QOX_Exception QOX_AnnotCreateFromObj(QOX_Obj dictionary, QOX_Annot* result) {
  return Guard([&] { *result = dictionary; });
}
// Copies the handle and not the dictionary, so both name the same annotation and a change through
// one shows through the other.
QOX_Exception QOX_AnnotCopy(QOX_Annot annot, QOX_Annot* result) { return QOX_AnnotCreateFromObj(annot, result); }
QOX_Exception QOX_AnnotGetSDFObj(QOX_Annot annot, QOX_Obj* result) { return QOX_AnnotCreateFromObj(annot, result); }
QOX_Exception QOX_AnnotCompare(QOX_Annot annot, QOX_Annot other, bool* result) {
  // The first handle is unwrapped into a reference and so has to name an object. The second goes
  // on as a pointer, which may be null.
  return Guard([&] { *result = Unwrap<SDF::Obj>(annot).IsEqual(ObjectOf(other)); });
}
QOX_Exception QOX_AnnotIsValid(QOX_Annot annot, bool* result) {
  return Guard([&] { *result = As(annot).IsValid(); });
}
QOX_Exception QOX_AnnotGetType(QOX_Annot annot, QOX_AnnotType* result) {
  return Guard([&] { *result = static_cast<QOX_AnnotType>(As(annot).GetType()); });
}
QOX_Exception QOX_AnnotIsMarkup(QOX_Annot annot, bool* result) {
  return Guard([&] { *result = As(annot).IsMarkup(); });
}

QOX_Exception QOX_AnnotGetRect(QOX_Annot annot, QOX_Rect* result) {
  // Value gives access to the caller's structure as the internal type, so the assignment fills the
  // caller's memory directly. The date and colour getters work in the same way.
  return Guard([&] { Value(result) = As(annot).GetRect(); });
}
QOX_Exception QOX_AnnotGetVisibleContentBox(QOX_Annot annot, QOX_Rect* result) {
  return Guard([&] { Value(result) = PDF::GetVisibleContentBox(As(annot)); });
}
QOX_Exception QOX_AnnotSetRect(QOX_Annot annot, const QOX_Rect* rect) {
  return Guard([&] { As(annot).SetRect(Value(rect)); });
}

QOX_Exception QOX_AnnotGetContents(QOX_Annot annot, QOX_UString* result) {
  // WithTexts calls RequireTexts on the dictionary before anything is read. The setter below uses
  // plain As, so writing contents does not go through that check.
  return Guard([&] { *result = NewHandle(WithTexts(annot).GetContents()); });
}
QOX_Exception QOX_AnnotSetContents(QOX_Annot annot, QOX_UString text) {
  return Guard([&] { As(annot).SetContents(Text(text)); });
}
QOX_Exception QOX_AnnotGetTriggerAction(QOX_Annot annot, uint32_t event, QOX_Obj* result) {
  return Guard([&] {
    // The lookup below takes the bare dictionary instead of a PDF::Annot, so validity is settled
    // here first; without this a null handle would be passed straight to it.
    QOX_REQUIRE(As(annot).IsValid(), "Operation on invalid object");
    *result = Lend(PDF::GetTriggerAction(ObjectOf(annot), event));
  });
}
QOX_Exception QOX_AnnotGetPage(QOX_Annot annot, QOX_Page* result) {
  return Guard([&] { *result = Lend(As(annot).GetPage().GetSDFObj()); });
}
QOX_Exception QOX_AnnotSetPage(QOX_Annot annot, QOX_Page page) {
  // ObjectOf passes the page as a pointer, so a null page gets as far as SetPage and is not
  // stopped here.
  return Guard([&] { As(annot).SetPage(ObjectOf(page)); });
}
QOX_Exception QOX_AnnotGetUniqueID(QOX_Annot annot, QOX_Obj* result) {
  return Guard([&] { *result = Lend(As(annot).GetUniqueID()); });
}
QOX_Exception QOX_AnnotSetUniqueID(QOX_Annot annot, const char* id, int32_t size) {
  // With a non-null id and a positive size, exactly that many bytes are taken, so an id may hold
  // zero bytes. Otherwise it is read as a C string. For the four bytes a, b, zero, c, size 4 keeps
  // all four, while size 0 gives just ab.
  return Guard([&] { As(annot).SetUniqueID(id && size > 0 ? Bytes(id, size) : StringRef(id)); });
}
QOX_Exception QOX_AnnotGetDate(QOX_Annot annot, QOX_Date* result) {
  return Guard([&] { Value(result) = As(annot).GetDate(); });
}
QOX_Exception QOX_AnnotSetDate(QOX_Annot annot, const QOX_Date* date) {
  return Guard([&] { As(annot).SetDate(Value(date)); });
}
QOX_Exception QOX_AnnotGetFlag(QOX_Annot annot, QOX_AnnotFlag flag, bool* result) {
  return Guard([&] { *result = As(annot).GetFlag(static_cast<Annot::Flag>(flag)); });
}
QOX_Exception QOX_AnnotSetFlag(QOX_Annot annot, QOX_AnnotFlag flag, bool value) {
  return Guard([&] { As(annot).SetFlag(static_cast<Annot::Flag>(flag), value); });
}
QOX_Exception QOX_AnnotGetStructParent(QOX_Annot annot, int32_t* result) {
  return Guard([&] { *result = As(annot).GetStructParent(); });
}
QOX_Exception QOX_AnnotSetStructParent(QOX_Annot annot, int32_t key) {
  return Guard([&] { As(annot).SetStructParent(key); });
}
QOX_Exception QOX_AnnotGetOptionalContent(QOX_Annot annot, QOX_Obj* result) {
  return Guard([&] { *result = Lend(As(annot).GetOptionalContent()); });
}
QOX_Exception QOX_AnnotSetOptionalContent(QOX_Annot annot, QOX_Obj content) {
  return Guard([&] { As(annot).SetOptionalContent(ObjectOf(content)); });
}

QOX_Exception QOX_AnnotGetColor(QOX_Annot annot, QOX_ColorPt* result) {
  // Only the colour point is returned, not how many of its components are in use;
  // QOX_AnnotGetColorCompNum gives that number. The three calls below ask for a fixed colour space
  // instead.
  return Guard([&] { Value(result) = As(annot).GetColor(); });
}
QOX_Exception QOX_AnnotGetColorAsRGB(QOX_Annot annot, QOX_ColorPt* result) {
  return Guard([&] { Value(result) = As(annot).GetColorAsRGB(); });
}
QOX_Exception QOX_AnnotGetColorAsCMYK(QOX_Annot annot, QOX_ColorPt* result) {
  return Guard([&] { Value(result) = As(annot).GetColorAsCMYK(); });
}
QOX_Exception QOX_AnnotGetColorAsGray(QOX_Annot annot, QOX_ColorPt* result) {
  return Guard([&] { Value(result) = As(annot).GetColorAsGray(); });
}
QOX_Exception QOX_AnnotGetColorCompNum(QOX_Annot annot, int32_t* result) {
  return Guard([&] { *result = As(annot).GetColorCompNum(); });
}
QOX_Exception QOX_AnnotSetColor(QOX_Annot annot, const QOX_ColorPt* color, uint32_t component_count) {
  // The count tells how many components of the point to use, and it becomes a signed int on the
  // way.
  return Guard([&] { As(annot).SetColor(Value(color), static_cast<int>(component_count)); });
}
QOX_Exception QOX_AnnotSetColorDefault(QOX_Annot annot, const QOX_ColorPt* rgb) {
  // Three components make the point an RGB colour; for gray or CMYK call QOX_AnnotSetColor with 1
  // or 4.
  return QOX_AnnotSetColor(annot, rgb, 3);
}

QOX_Exception QOX_AnnotGetRotation(QOX_Annot annot, int32_t* result) {
  return Guard([&] { *result = As(annot).GetRotation(); });
}
QOX_Exception QOX_AnnotSetRotation(QOX_Annot annot, int32_t degrees) {
  return Guard([&] { As(annot).SetRotation(degrees); });
}

QOX_Exception QOX_AnnotGetAppearance(QOX_Annot annot, QOX_AnnotState state, const char* name, QOX_Obj* result) {
  // The state is cast by number and the name is handed on untouched, null included. The same holds
  // for setting and removing.
  return Guard([&] { *result = Lend(As(annot).GetAppearance(static_cast<Annot::State>(state), name)); });
}
QOX_Exception QOX_AnnotSetAppearance(QOX_Annot annot, QOX_Obj form, QOX_AnnotState state, const char* name) {
  // The form is unwrapped into a reference, so passing null is not a way to clear an appearance.
  // QOX_AnnotRemoveAppearance is there for that.
  return Guard([&] { As(annot).SetAppearance(Unwrap<SDF::Obj>(form), static_cast<Annot::State>(state), name); });
}
QOX_Exception QOX_AnnotRemoveAppearance(QOX_Annot annot, QOX_AnnotState state, const char* name) {
  return Guard([&] { As(annot).RemoveAppearance(static_cast<Annot::State>(state), name); });
}
QOX_Exception QOX_AnnotGetActiveAppearanceState(QOX_Annot annot, const char** result) {
  // The name comes back as a bare pointer with no handle to destroy. A caller who needs it beyond
  // later changes to the annotation should copy it.
  return Guard([&] { *result = As(annot).GetActiveAppearanceState(); });
}
QOX_Exception QOX_AnnotSetActiveAppearanceState(QOX_Annot annot, const char* name) {
  return Guard([&] { As(annot).SetActiveAppearanceState(name); });
}

QOX_Exception QOX_AnnotRefreshAppearance(QOX_Annot annot) {
  return Guard([&] { PDF::RefreshAppearance(As(annot)); });
}
QOX_Exception QOX_AnnotRefreshAppearanceRefreshOptions(QOX_Annot annot, const QOX_OptionBase* options) {
  // The record is read before the refresh starts, so if reading it throws the appearance is left
  // as it was.
  return Guard([&] { PDF::RefreshAppearance(As(annot), ReadRefreshOptions(options)); });
}
QOX_Exception QOX_AnnotResize(QOX_Annot annot, const QOX_Rect* rect) {
  return Guard([&] { PDF::Resize(As(annot), Value(rect)); });
}

QOX_Exception QOX_AnnotFlatten(QOX_Annot annot, QOX_Page page) {
  // The page comes from the caller and is not looked up from the annotation. It must not be null,
  // because it is unwrapped into a reference whose address then makes the PDF::Page.
  return Guard([&] { PDF::Flatten(As(annot), PDF::Page(&Unwrap<SDF::Obj>(page))); });
}

QOX_Exception QOX_AnnotGetCustomData(QOX_Annot annot, QOX_UString key, QOX_UString* result) {
  // Custom values are texts too, so reading them passes the same RequireTexts check as the
  // contents; setting and deleting do not.
  return Guard([&] { *result = NewHandle(WithTexts(annot).GetCustomData(Text(key))); });
}
QOX_Exception QOX_AnnotSetCustomData(QOX_Annot annot, QOX_UString key, QOX_UString value) {
  return Guard([&] { As(annot).SetCustomData(Text(key), Text(value)); });
}
QOX_Exception QOX_AnnotDeleteCustomData(QOX_Annot annot, QOX_UString key) {
  return Guard([&] { As(annot).DeleteCustomData(Text(key)); });
}
