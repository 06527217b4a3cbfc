/* Annotations: notes, marks, drawings, stamps, links and the places of form fields on pages.
 *
 * An annotation is a dictionary of its document, and so are the handles of its kinds: each may be given where another
 * one is expected. None is ever freed. A new annotation is on no page until QOX_PageAnnotInsert puts it there.
 */
#ifndef QOX_ANNOT_H
#define QOX_ANNOT_H

#include "lumosa/QOX_ColorPt.h"
#include "lumosa/QOX_Date.h"
#include "lumosa/QOX_Rect.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef QOX_Annot QOX_MarkupAnnot;
typedef QOX_Annot QOX_TextAnnot;
typedef QOX_Annot QOX_LinkAnnot;
typedef QOX_Annot QOX_FreeTextAnnot;
typedef QOX_Annot QOX_LineAnnot;
typedef QOX_Annot QOX_SquareAnnot;
typedef QOX_Annot QOX_CircleAnnot;
typedef QOX_Annot QOX_PolyLineAnnot;
typedef QOX_Annot QOX_PolygonAnnot;
typedef QOX_Annot QOX_TextMarkupAnnot;
typedef QOX_Annot QOX_HighlightAnnot;
typedef QOX_Annot QOX_UnderlineAnnot;
typedef QOX_Annot QOX_SquigglyAnnot;
typedef QOX_Annot QOX_StrikeOutAnnot;
typedef QOX_Annot QOX_RubberStampAnnot;
typedef QOX_Annot QOX_CaretAnnot;
typedef QOX_Annot QOX_InkAnnot;
typedef QOX_Annot QOX_PopupAnnot;
typedef QOX_Annot QOX_FileAttachmentAnnot;
typedef QOX_Annot QOX_SoundAnnot;
typedef QOX_Annot QOX_MovieAnnot;
typedef QOX_Annot QOX_ScreenAnnot;
typedef QOX_Annot QOX_WatermarkAnnot;
typedef QOX_Annot QOX_RedactionAnnot;

typedef QOX_Annot QOX_WidgetAnnot;
typedef QOX_WidgetAnnot QOX_TextWidget;
typedef QOX_WidgetAnnot QOX_CheckBoxWidget;
typedef QOX_WidgetAnnot QOX_RadioButtonWidget;
typedef QOX_WidgetAnnot QOX_PushButtonWidget;
typedef QOX_WidgetAnnot QOX_ComboBoxWidget;
typedef QOX_WidgetAnnot QOX_ListBoxWidget;
typedef QOX_WidgetAnnot QOX_SignatureWidget;

/* Four corners, in the space of the page. */
typedef struct {
  double p1x, p1y, p2x, p2y, p3x, p3y, p4x, p4y;
} QOX_QuadPoint;

typedef enum QOX_AnnotType {
  QOX_AnnotTypeText,
  QOX_AnnotTypeLink,
  QOX_AnnotTypeFreeText,
  QOX_AnnotTypeLine,
  QOX_AnnotTypeSquare,
  QOX_AnnotTypeCircle,
  QOX_AnnotTypePolygon,
  QOX_AnnotTypePolyLine,
  QOX_AnnotTypeHighlight,
  QOX_AnnotTypeUnderline,
  QOX_AnnotTypeSquiggly,
  QOX_AnnotTypeStrikeOut,
  QOX_AnnotTypeStamp,
  QOX_AnnotTypeCaret,
  QOX_AnnotTypeInk,
  QOX_AnnotTypePopup,
  QOX_AnnotTypeFileAttachment,
  QOX_AnnotTypeSound,
  QOX_AnnotTypeMovie,
  QOX_AnnotTypeWidget,
  QOX_AnnotTypeScreen,
  QOX_AnnotTypePrinterMark,
  QOX_AnnotTypeTrapNet,
  QOX_AnnotTypeWatermark,
  QOX_AnnotType3D,
  QOX_AnnotTypeRedact,
  QOX_AnnotTypeProjection,
  QOX_AnnotTypeRichMedia,
  QOX_AnnotTypeUnknown
} QOX_AnnotType;

typedef enum QOX_AnnotFlag {
  QOX_AnnotInvisible, /* when a viewer doesn't know the kind */
  QOX_AnnotHidden,
  QOX_AnnotPrint,
  QOX_AnnotNoZoom,
  QOX_AnnotNoRotate,
  QOX_AnnotNoView,
  QOX_AnnotReadOnly,
  QOX_AnnotLocked,
  QOX_AnnotToggleNoView,
  QOX_AnnotLockedContents
} QOX_AnnotFlag;

/* What lines have at their ends. */
typedef enum QOX_LineEndingStyle {
  QOX_LineEndingSquare,
  QOX_LineEndingCircle,
  QOX_LineEndingDiamond,
  QOX_LineEndingOpenArrow,
  QOX_LineEndingClosedArrow,
  QOX_LineEndingButt,
  QOX_LineEndingReversedOpenArrow,
  QOX_LineEndingReversedClosedArrow,
  QOX_LineEndingSlash,
  QOX_LineEndingNone,
  QOX_LineEndingUnknown
} QOX_LineEndingStyle;

typedef enum QOX_AnnotState { QOX_AnnotNormal, QOX_AnnotRollover, QOX_AnnotDown } QOX_AnnotState;

/* A new annotation prints, and has the current time and a name of its own. */
QOX_Exception QOX_AnnotCreate(QOX_SDFDoc doc, QOX_AnnotType type, const QOX_Rect* position, QOX_Annot* result);
QOX_Exception QOX_AnnotCreateFromObj(QOX_Obj dictionary, QOX_Annot* result);
QOX_Exception QOX_AnnotCopy(QOX_Annot annot, QOX_Annot* result);                /* the same one */
QOX_Exception QOX_AnnotCompare(QOX_Annot annot, QOX_Annot other, bool* result); /* true for the same one */
QOX_Exception QOX_AnnotIsValid(QOX_Annot annot, bool* result);
QOX_Exception QOX_AnnotGetSDFObj(QOX_Annot annot, QOX_Obj* result);
QOX_Exception QOX_AnnotGetType(QOX_Annot annot, QOX_AnnotType* result);
/* Whether it is something that people write, draw or stamp on a page. */
QOX_Exception QOX_AnnotIsMarkup(QOX_Annot annot, bool* result);

/* The corners are in order; -1 -1 -1 -1 when it has no rectangle. */
QOX_Exception QOX_AnnotGetRect(QOX_Annot annot, QOX_Rect* result);
/* The part of the page that it fills, also when it has no appearance yet. */
QOX_Exception QOX_AnnotGetVisibleContentBox(QOX_Annot annot, QOX_Rect* result);
QOX_Exception QOX_AnnotSetRect(QOX_Annot annot, const QOX_Rect* rect);

QOX_Exception QOX_AnnotGetContents(QOX_Annot annot, QOX_UString* result);
QOX_Exception QOX_AnnotSetContents(QOX_Annot annot, QOX_UString text);
/* The action for an event: 0 is the activation, others are those of /AA. Null when there is none. */
QOX_Exception QOX_AnnotGetTriggerAction(QOX_Annot annot, uint32_t event, QOX_Obj* result);
QOX_Exception QOX_AnnotGetPage(QOX_Annot annot, QOX_Page* result);
QOX_Exception QOX_AnnotSetPage(QOX_Annot annot, QOX_Page page); /* doesn't put it there */
QOX_Exception QOX_AnnotGetUniqueID(QOX_Annot annot, QOX_Obj* result);
/* With a size below 1, the text ends at its first zero. */
QOX_Exception QOX_AnnotSetUniqueID(QOX_Annot annot, const char* id, int32_t size);
QOX_Exception QOX_AnnotGetDate(QOX_Annot annot, QOX_Date* result); /* of the last change */
QOX_Exception QOX_AnnotSetDate(QOX_Annot annot, const QOX_Date* date);
QOX_Exception QOX_AnnotGetFlag(QOX_Annot annot, QOX_AnnotFlag flag, bool* result);
QOX_Exception QOX_AnnotSetFlag(QOX_Annot annot, QOX_AnnotFlag flag, bool value);
QOX_Exception QOX_AnnotGetStructParent(QOX_Annot annot, int32_t* result);
QOX_Exception QOX_AnnotSetStructParent(QOX_Annot annot, int32_t key);
QOX_Exception QOX_AnnotGetOptionalContent(QOX_Annot annot, QOX_Obj* result);
QOX_Exception QOX_AnnotSetOptionalContent(QOX_Annot annot, QOX_Obj content);

/* The number of components tells the colour space: 1 is gray, 3 RGB, 4 CMYK; 0 is no colour. */
QOX_Exception QOX_AnnotGetColor(QOX_Annot annot, QOX_ColorPt* result);
QOX_Exception QOX_AnnotGetColorAsRGB(QOX_Annot annot, QOX_ColorPt* result);
QOX_Exception QOX_AnnotGetColorAsCMYK(QOX_Annot annot, QOX_ColorPt* result);
QOX_Exception QOX_AnnotGetColorAsGray(QOX_Annot annot, QOX_ColorPt* result);
QOX_Exception QOX_AnnotGetColorCompNum(QOX_Annot annot, int32_t* result);
QOX_Exception QOX_AnnotSetColor(QOX_Annot annot, const QOX_ColorPt* color, uint32_t component_count);
QOX_Exception QOX_AnnotSetColorDefault(QOX_Annot annot, const QOX_ColorPt* rgb);

/* In degrees; what isn't turned by quarters reads as 0. */
QOX_Exception QOX_AnnotGetRotation(QOX_Annot annot, int32_t* result);
QOX_Exception QOX_AnnotSetRotation(QOX_Annot annot, int32_t degrees);

/* The appearances: forms. A state of the mouse may have many of them, by name, as "Yes" and "Off" of a check box; the
 * names may be null. Without a name, the result is the one that shows. */
QOX_Exception QOX_AnnotGetAppearance(QOX_Annot annot, QOX_AnnotState state, const char* name, QOX_Obj* result);
QOX_Exception QOX_AnnotSetAppearance(QOX_Annot annot, QOX_Obj form, QOX_AnnotState state, const char* name);
QOX_Exception QOX_AnnotRemoveAppearance(QOX_Annot annot, QOX_AnnotState state, const char* name);
/* The text belongs to the document. Null when there is none. */
QOX_Exception QOX_AnnotGetActiveAppearanceState(QOX_Annot annot, const char** result);
QOX_Exception QOX_AnnotSetActiveAppearanceState(QOX_Annot annot, const char* name);

/* Draws the appearance anew, as the annotation is now. The options are "ActiveOnly" (of a button, only the state that
 * shows), "RefreshExisting" (false: an appearance that is there stays), "BackgroundOnly", "UseRoundedCorners" and
 * "UseNonStandardRotation" (true: angles other than quarters count, too). */
QOX_Exception QOX_AnnotRefreshAppearance(QOX_Annot annot);
QOX_Exception QOX_AnnotRefreshAppearanceRefreshOptions(QOX_Annot annot, const QOX_OptionBase* options);
/* Moves the annotation with all its points; its appearance stays until it is drawn anew. */
QOX_Exception QOX_AnnotResize(QOX_Annot annot, const QOX_Rect* rect);

/* Makes the appearance a part of the page's content, and removes the annotation. */
QOX_Exception QOX_AnnotFlatten(QOX_Annot annot, QOX_Page page);

/* Texts that a program keeps with the annotation, by name. Other viewers don't see them. */
QOX_Exception QOX_AnnotGetCustomData(QOX_Annot annot, QOX_UString key, QOX_UString* result);
QOX_Exception QOX_AnnotSetCustomData(QOX_Annot annot, QOX_UString key, QOX_UString value);
QOX_Exception QOX_AnnotDeleteCustomData(QOX_Annot annot, QOX_UString key);

#ifdef __cplusplus
}
#endif

#endif
