/* Layers of a document (optional-content groups), the configurations that say which of them show at first, contexts
 * that hold what shows now, and membership dictionaries, by which content shows when certain layers do.
 *
 * A layer, a configuration and a membership dictionary are objects of their document and never freed; a context is the
 * caller's. Null stands for "none". QOX_PDFDocGetOCGs gives the layers of a document, QOX_PDFDocGetOCGConfig its
 * default configuration.
 */
#ifndef QOX_OCG_H
#define QOX_OCG_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef QOX_Obj QOX_OCG;
typedef QOX_Obj QOX_OCGConfig;
typedef QOX_Obj QOX_OCMD;
typedef struct QOX_OCGContextBody* QOX_OCGContext;

/* Layers */

QOX_Exception QOX_OCGCreate(QOX_PDFDoc doc, QOX_UString name, QOX_OCG* result);
QOX_Exception QOX_OCGCreateFromObj(QOX_Obj object, QOX_OCG* result);
QOX_Exception QOX_OCGCopy(QOX_OCG group, QOX_OCG* result); /* the same one */
QOX_Exception QOX_OCGGetSDFObj(QOX_OCG group, QOX_Obj* result);
/* True when the document lists it among its layers. */
QOX_Exception QOX_OCGIsValid(QOX_OCG group, bool* result);
QOX_Exception QOX_OCGGetName(QOX_OCG group, QOX_UString* result); /* the caller frees it */
QOX_Exception QOX_OCGSetName(QOX_OCG group, QOX_UString name);
/* A name or an array of names, such as "View" or "Design". Null removes it. */
QOX_Exception QOX_OCGGetIntent(QOX_OCG group, QOX_Obj* result);
QOX_Exception QOX_OCGSetIntent(QOX_OCG group, QOX_Obj intent);
QOX_Exception QOX_OCGHasUsage(QOX_OCG group, bool* result);
/* What the layer wants for a use, such as "View", "Print" or "Export": a dictionary or null. */
QOX_Exception QOX_OCGGetUsage(QOX_OCG group, const char* key, QOX_Obj* result);

/* Whether it shows in a context. A context knows the layers that there were when it was made. */
QOX_Exception QOX_OCGGetCurrentState(QOX_OCG group, QOX_OCGContext context, bool* result);
QOX_Exception QOX_OCGSetCurrentState(QOX_OCG group, QOX_OCGContext context, bool on);
/* Whether it shows at first, and whether users can't change that. */
QOX_Exception QOX_OCGGetInitialState(QOX_OCG group, QOX_OCGConfig config, bool* result);
QOX_Exception QOX_OCGSetInitialState(QOX_OCG group, QOX_OCGConfig config, bool on);
QOX_Exception QOX_OCGIsLocked(QOX_OCG group, QOX_OCGConfig config, bool* result);
QOX_Exception QOX_OCGSetLocked(QOX_OCG group, QOX_OCGConfig config, bool locked);

/* Configurations */

/* The default one is the document's from then on. */
QOX_Exception QOX_OCGConfigCreate(QOX_PDFDoc doc, bool default_config, QOX_OCGConfig* result);
QOX_Exception QOX_OCGConfigCreateFromObj(QOX_Obj object, QOX_OCGConfig* result);
QOX_Exception QOX_OCGConfigCopy(QOX_OCGConfig config, QOX_OCGConfig* result); /* the same one */
QOX_Exception QOX_OCGConfigGetSDFObj(QOX_OCGConfig config, QOX_Obj* result);
QOX_Exception QOX_OCGConfigGetName(QOX_OCGConfig config, QOX_UString* result);    /* the caller frees it, */
QOX_Exception QOX_OCGConfigGetCreator(QOX_OCGConfig config, QOX_UString* result); /* and this one */
QOX_Exception QOX_OCGConfigSetName(QOX_OCGConfig config, QOX_UString name);
QOX_Exception QOX_OCGConfigSetCreator(QOX_OCGConfig config, QOX_UString creator);
/* "ON", "OFF" or "Unchanged": how layers start that neither of the next two lists names. The text belongs to the
 * document and is valid until it changes. */
QOX_Exception QOX_OCGConfigGetInitBaseState(QOX_OCGConfig config, const char** result);
QOX_Exception QOX_OCGConfigSetInitBaseState(QOX_OCGConfig config, const char* state);
/* Arrays of layers, or null when there is none. */
QOX_Exception QOX_OCGConfigGetInitOnStates(QOX_OCGConfig config, QOX_Obj* result);
QOX_Exception QOX_OCGConfigSetInitOnStates(QOX_OCGConfig config, QOX_Obj groups);
QOX_Exception QOX_OCGConfigGetInitOffStates(QOX_OCGConfig config, QOX_Obj* result);
QOX_Exception QOX_OCGConfigSetInitOffStates(QOX_OCGConfig config, QOX_Obj groups);
/* The rest can be null, which removes the entry. */
QOX_Exception QOX_OCGConfigGetIntent(QOX_OCGConfig config, QOX_Obj* result);
QOX_Exception QOX_OCGConfigSetIntent(QOX_OCGConfig config, QOX_Obj intent);
QOX_Exception QOX_OCGConfigGetLockedOCGs(QOX_OCGConfig config, QOX_Obj* result);
QOX_Exception QOX_OCGConfigSetLockedOCGs(QOX_OCGConfig config, QOX_Obj groups);
/* The order in which viewers list the layers, with labels and lists within it. */
QOX_Exception QOX_OCGConfigGetOrder(QOX_OCGConfig config, QOX_Obj* result);
QOX_Exception QOX_OCGConfigSetOrder(QOX_OCGConfig config, QOX_Obj order);
/* Arrays of layers of which one shows at a time. */
QOX_Exception QOX_OCGConfigGetRBGroups(QOX_OCGConfig config, QOX_Obj* result);
QOX_Exception QOX_OCGConfigSetRBGroups(QOX_OCGConfig config, QOX_Obj groups);

/* Contexts. Renderers and readers of content take one to know what shows. */

typedef enum QOX_OCGContextEvent { QOX_OCGContextView, QOX_OCGContextPrint, QOX_OCGContextExport } QOX_OCGContextEvent;

/* Begins with the initial states. The caller frees contexts with QOX_OCGContextDestroy, which allows null. */
QOX_Exception QOX_OCGContextCreateFromConfig(QOX_OCGConfig config, QOX_OCGContext* result);
QOX_Exception QOX_OCGContextCopy(QOX_OCGContext context, QOX_OCGContext* result);
QOX_Exception QOX_OCGContextDestroy(QOX_OCGContext context);
QOX_Exception QOX_OCGContextGetState(QOX_OCGContext context, QOX_OCG group, bool* result);
QOX_Exception QOX_OCGContextSetState(QOX_OCGContext context, QOX_OCG group, bool on);
QOX_Exception QOX_OCGContextResetStates(QOX_OCGContext context, bool all_on);
/* Whether content shows that is on no layer. */
QOX_Exception QOX_OCGContextSetNonOCDrawing(QOX_OCGContext context, bool draw);
QOX_Exception QOX_OCGContextGetNonOCDrawing(QOX_OCGContext context, bool* result);
/* What shows of the content on layers. 0: what the states of its layers let show; 1: all; other numbers: nothing. */
QOX_Exception QOX_OCGContextSetOCDrawMode(QOX_OCGContext context, uint32_t mode);
QOX_Exception QOX_OCGContextGetOCMode(QOX_OCGContext context, uint32_t* result);
/* Sets the layers that the document lists for a use to what they want for it; those that say nothing about it are on.
 * Of several lists for one use, the first counts. */
QOX_Exception QOX_OCGContextAdjustState(QOX_OCGContext context, QOX_OCGContextEvent event);

/* Membership dictionaries */

typedef enum QOX_OCMDVisibilityPolicy {
  QOX_OCMDAllOn,
  QOX_OCMDAnyOn, /* the usual one */
  QOX_OCMDAnyOff,
  QOX_OCMDAllOff
} QOX_OCMDVisibilityPolicy;

/* Of one layer or an array of them. */
QOX_Exception QOX_OCMDCreate(QOX_PDFDoc doc, QOX_Obj groups, QOX_OCMDVisibilityPolicy policy, QOX_OCMD* result);
QOX_Exception QOX_OCMDCreateFromObj(QOX_Obj object, QOX_OCMD* result);
QOX_Exception QOX_OCMDCopy(QOX_OCMD membership, QOX_OCMD* result); /* the same one */
QOX_Exception QOX_OCMDGetSDFObj(QOX_OCMD membership, QOX_Obj* result);
QOX_Exception QOX_OCMDIsValid(QOX_OCMD membership, bool* result);
QOX_Exception QOX_OCMDGetOCGs(QOX_OCMD membership, QOX_Obj* result);
/* An expression with And, Or and Not that counts more than the policy; null when there is none. */
QOX_Exception QOX_OCMDGetVisibilityExpression(QOX_OCMD membership, QOX_Obj* result);
QOX_Exception QOX_OCMDGetVisibilityPolicy(QOX_OCMD membership, QOX_OCMDVisibilityPolicy* result);
QOX_Exception QOX_OCMDSetVisibilityPolicy(QOX_OCMD membership, QOX_OCMDVisibilityPolicy policy);
QOX_Exception QOX_OCMDIsCurrentlyVisible(QOX_OCMD membership, QOX_OCGContext context, bool* result);

#ifdef __cplusplus
}
#endif

#endif
