#include "lumosa/QOX_FileAttachmentAnnot.h"

#include "annots/notes/FileAttachment.h"
#include "api/annots/Annots.h"
#include "api/frame/SameValues.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::FileAttachment;

static_assert(SameValues({QOX_FileAttachmentUnknown}, {FileAttachment::e_unknown}));

QOX_Exception QOX_FileAttachmentAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString path,
                                            const char* icon, QOX_FileAttachmentAnnot* result) {
  return Guard([&] {
    *result = Lend(FileAttachment::Create(Unwrap<SDF::Document>(doc), Value(position), Text(path), StringRef(icon)));
  });
}
QOX_Exception QOX_FileAttachmentAnnotCreateWithIcon(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString path,
                                                    QOX_FileAttachmentIcon icon, QOX_FileAttachmentAnnot* result) {
  return Guard([&] {
    *result = Lend(FileAttachment::Create(Unwrap<SDF::Document>(doc), Value(position), Text(path),
                                          FileAttachment::NameOf(static_cast<FileAttachment::IconType>(icon))));
  });
}
QOX_Exception QOX_FileAttachmentAnnotCreateDefault(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString path,
                                                   QOX_FileAttachmentAnnot* result) {
  return QOX_FileAttachmentAnnotCreateWithIcon(doc, position, path, QOX_FileAttachmentPushPin, result);
}
QOX_Exception QOX_FileAttachmentAnnotCreateWithFileSpec(QOX_SDFDoc doc, const QOX_Rect* position, QOX_FileSpec file,
                                                        QOX_FileAttachmentIcon icon, QOX_FileAttachmentAnnot* result) {
  return Guard([&] {
    *result = Lend(FileAttachment::Create(Unwrap<SDF::Document>(doc), Value(position), Unwrap<SDF::Obj>(file),
                                          FileAttachment::NameOf(static_cast<FileAttachment::IconType>(icon))));
  });
}
QOX_Exception QOX_FileAttachmentAnnotCreateFromObj(QOX_Obj dictionary, QOX_FileAttachmentAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_FileAttachmentAnnotCreateFromAnnot(QOX_Annot annot, QOX_FileAttachmentAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}

QOX_Exception QOX_FileAttachmentAnnotGetFileSpec(QOX_FileAttachmentAnnot annot, QOX_FileSpec* result) {
  return Guard([&] { *result = Lend(As<FileAttachment>(annot).GetFileSpec()); });
}
QOX_Exception QOX_FileAttachmentAnnotSetFileSpec(QOX_FileAttachmentAnnot annot, QOX_FileSpec file) {
  return Guard([&] { As<FileAttachment>(annot).SetFileSpec(ObjectOf(file)); });
}
QOX_Exception QOX_FileAttachmentAnnotExport(QOX_FileAttachmentAnnot annot, QOX_UString path, bool* result) {
  return Guard([&] { *result = As<FileAttachment>(annot).Export(Text(path)); });
}
QOX_Exception QOX_FileAttachmentAnnotGetIcon(QOX_FileAttachmentAnnot annot, QOX_FileAttachmentIcon* result) {
  return Guard([&] { *result = static_cast<QOX_FileAttachmentIcon>(As<FileAttachment>(annot).GetIcon()); });
}
QOX_Exception QOX_FileAttachmentAnnotSetIcon(QOX_FileAttachmentAnnot annot, QOX_FileAttachmentIcon icon) {
  return Guard([&] { As<FileAttachment>(annot).SetIcon(static_cast<FileAttachment::IconType>(icon)); });
}
QOX_Exception QOX_FileAttachmentAnnotGetIconName(QOX_FileAttachmentAnnot annot, const char** result) {
  return Guard([&] { *result = As<FileAttachment>(annot).GetIconName(); });
}
QOX_Exception QOX_FileAttachmentAnnotSetIconName(QOX_FileAttachmentAnnot annot, const char* name) {
  return Guard([&] { As<FileAttachment>(annot).SetIconName(StringRef(name)); });
}
