/*
 * Lets Java create file attachment annotations, change their file and icon, and export the
 * attached file. Create and Export are overloaded in Java, so their native names end in the
 * argument types. The icon can be reached in two ways, as an int or as a name.
 */
#include "com_kavello_pdf_annots_FileAttachment.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// In the suffix, J is a long and Ljava_lang_String_2 is a String, where _2 is how JNI writes the
// semicolon that ends a class name.
NATIVE(jlong, pdf_annots_FileAttachment_Create__JJLjava_lang_String_2Ljava_lang_String_2, jlong doc, jlong position,
       jstring path, jstring icon) {
  return Call<QOX_FileAttachmentAnnotCreate>(env, doc, position, path, icon);
}
// Without an icon name this goes to the library's default form instead of passing a null icon.
NATIVE(jlong, pdf_annots_FileAttachment_Create__JJLjava_lang_String_2, jlong doc, jlong position, jstring path) {
  return Call<QOX_FileAttachmentAnnotCreateDefault>(env, doc, position, path);
}
NATIVE(jlong, pdf_annots_FileAttachment_GetFileSpec, jlong annot) {
  return Call<QOX_FileAttachmentAnnotGetFileSpec>(env, annot);
}
NATIVE(void, pdf_annots_FileAttachment_SetFileSpec, jlong annot, jlong file) {
  Call<QOX_FileAttachmentAnnotSetFileSpec>(env, annot, file);
}
NATIVE(void, pdf_annots_FileAttachment_Export__JLjava_lang_String_2, jlong annot, jstring path) {
  Call<QOX_FileAttachmentAnnotExport>(env, annot, path);
}
NATIVE(void, pdf_annots_FileAttachment_Export__J, jlong annot) {
  // This overload has no jstring to convert, so it passes the address of a local string as a
  // jlong, the form in which handles cross. The string must be a named local, because it has to
  // live until Call returns.
  const std::u16string no_path;
  Call<QOX_FileAttachmentAnnotExport>(env, annot, reinterpret_cast<jlong>(&no_path));
}
NATIVE(jint, pdf_annots_FileAttachment_GetIcon, jlong annot) {
  return Call<QOX_FileAttachmentAnnotGetIcon>(env, annot);
}
NATIVE(void, pdf_annots_FileAttachment_SetIcon, jlong annot, jint icon) {
  Call<QOX_FileAttachmentAnnotSetIcon>(env, annot, icon);
}
NATIVE(jstring, pdf_annots_FileAttachment_GetIconName, jlong annot) {
  return Call<QOX_FileAttachmentAnnotGetIconName>(env, annot);
}
NATIVE(void, pdf_annots_FileAttachment_SetIconName, jlong annot, jstring name) {
  Call<QOX_FileAttachmentAnnotSetIconName>(env, annot, name);
}
