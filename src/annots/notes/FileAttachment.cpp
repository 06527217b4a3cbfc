/*
 * Ties a file specification to an annotation on a page. Both ways to create one end in the same
 * steps, which set the icon, the file and its path as the text. Export reads the file back through
 * /FS, while /Name decides which picture RefreshFileAttachment draws.
 */
#include "annots/notes/FileAttachment.h"

#include "annots/notes/Icons.h"
#include "base/text/EnumNames.h"
#include "pdf/doc/FileSpec.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

FileAttachment FileAttachment::Create(SDF::Document& doc, const Rect& rect, Obj& file, StringRef icon) {
  const UString path = FileSpec::GetFilePath(&file);
  FileAttachment attachment(Annot::Create(doc, e_file_attachment, rect));
  attachment.SetIconName(icon);
  attachment.SetFileSpec(&file);
  attachment.SetContents(path);
  return attachment;
}
FileAttachment FileAttachment::Create(SDF::Document& doc, const Rect& rect, const UString& path, StringRef icon) {
  return Create(doc, rect, *FileSpec::Create(doc, path, true), icon);
}

Obj* FileAttachment::GetFileSpec() const { return Dict().FindObj(N::FS); }
void FileAttachment::SetFileSpec(Obj* file) {
  Obj& dict = Dict();
  // A freed object is passed over like null, so the former /FS stays in place.
  if (file && !file->IsFree()) dict.PutCopy(N::FS, *file);
}
bool FileAttachment::Export(const UString& path) const {
  const Obj* const file = GetFileSpec();
  return file && !file->IsFree() && FileSpec::Export(file, path);
}

// Without /Name this is the push pin, though GetIconName gives an empty string then. A name
// written as a string is understood too.
FileAttachment::IconType FileAttachment::GetIcon() const {
  const Obj* const name = Dict().FindObj(N::Name);
  if (!name) return e_push_pin;
  return IconType(kFileAttachmentIcons.GetType(name->IsName() ? StringRef(name->GetName()) : name->GetUTF8String()));
}
const char* FileAttachment::GetIconName() const {
  const Obj* const name = Dict().FindObj(N::Name);
  return name ? name->GetName() : "";
}
void FileAttachment::SetIconName(StringRef name) { Dict().PutName(N::Name, name); }
const char* FileAttachment::NameOf(IconType icon) { return kFileAttachmentIcons.GetName(static_cast<int32_t>(icon)); }

void RefreshFileAttachment(Annot annot, const RefreshOptions& options) {
  // The type is the index, so the enumerators and the table must keep the same order. There is an
  // entry for e_unknown as well.
  DrawIcon(annot, kAttachmentIcons[FileAttachment(annot).GetIcon()], annot.GetRect(), options);
}

}  // namespace qox::PDF
