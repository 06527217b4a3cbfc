/* Files that hang on a page, as an icon. */
#ifndef QOX_FILEATTACHMENTANNOT_H
#define QOX_FILEATTACHMENTANNOT_H

#include "lumosa/QOX_FileSpec.h"
#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_FileAttachmentIcon {
  QOX_FileAttachmentGraph,
  QOX_FileAttachmentPushPin,
  QOX_FileAttachmentPaperclip,
  QOX_FileAttachmentTag,
  QOX_FileAttachmentUnknown
} QOX_FileAttachmentIcon;

/* The document gets a copy of the file, and the annotation the path as its text. */
QOX_Exception QOX_FileAttachmentAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString path,
                                            const char* icon, QOX_FileAttachmentAnnot* result);
QOX_Exception QOX_FileAttachmentAnnotCreateWithIcon(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString path,
                                                    QOX_FileAttachmentIcon icon, QOX_FileAttachmentAnnot* result);
QOX_Exception QOX_FileAttachmentAnnotCreateDefault(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString path,
                                                   QOX_FileAttachmentAnnot* result);
QOX_Exception QOX_FileAttachmentAnnotCreateWithFileSpec(QOX_SDFDoc doc, const QOX_Rect* position, QOX_FileSpec file,
                                                        QOX_FileAttachmentIcon icon, QOX_FileAttachmentAnnot* result);
QOX_Exception QOX_FileAttachmentAnnotCreateFromObj(QOX_Obj dictionary, QOX_FileAttachmentAnnot* result);
QOX_Exception QOX_FileAttachmentAnnotCreateFromAnnot(QOX_Annot annot, QOX_FileAttachmentAnnot* result);

QOX_Exception QOX_FileAttachmentAnnotGetFileSpec(QOX_FileAttachmentAnnot annot, QOX_FileSpec* result);
QOX_Exception QOX_FileAttachmentAnnotSetFileSpec(QOX_FileAttachmentAnnot annot, QOX_FileSpec file);
/* Writes the file to a path; an empty one is the file's own name. False when there is none, or it can't be written. */
QOX_Exception QOX_FileAttachmentAnnotExport(QOX_FileAttachmentAnnot annot, QOX_UString path, bool* result);
QOX_Exception QOX_FileAttachmentAnnotGetIcon(QOX_FileAttachmentAnnot annot, QOX_FileAttachmentIcon* result);
QOX_Exception QOX_FileAttachmentAnnotSetIcon(QOX_FileAttachmentAnnot annot, QOX_FileAttachmentIcon icon);
QOX_Exception QOX_FileAttachmentAnnotGetIconName(QOX_FileAttachmentAnnot annot, const char** result);
QOX_Exception QOX_FileAttachmentAnnotSetIconName(QOX_FileAttachmentAnnot annot, const char* name);

#ifdef __cplusplus
}
#endif

#endif
