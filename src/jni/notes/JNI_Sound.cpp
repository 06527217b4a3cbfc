#include "com_kavello_pdf_annots_Sound.h"
#include "jni/streams/Input.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_Sound_Create, jlong doc, jlong position) {
  return Call<QOX_SoundAnnotCreate>(env, doc, position);
}
NATIVE(jlong, pdf_annots_Sound_CreateWithData, jlong doc, jlong position, jlong samples, jint bits_per_sample,
       jint samples_per_second, jint channels) {
  return Enter(env, [&] {
    return Call<QOX_SoundAnnotCreateWithData>(env, doc, position, NewInput(samples), bits_per_sample,
                                              samples_per_second, channels);
  });
}
NATIVE(jlong, pdf_annots_Sound_GetSoundStream, jlong annot) { return Call<QOX_SoundAnnotGetSoundStream>(env, annot); }
NATIVE(void, pdf_annots_Sound_SetSoundStream, jlong annot, jlong stream) {
  Call<QOX_SoundAnnotSetSoundStream>(env, annot, stream);
}
NATIVE(jint, pdf_annots_Sound_GetIcon, jlong annot) { return Call<QOX_SoundAnnotGetIcon>(env, annot); }
NATIVE(void, pdf_annots_Sound_SetIcon__JI, jlong annot, jint icon) { Call<QOX_SoundAnnotSetIcon>(env, annot, icon); }
NATIVE(jstring, pdf_annots_Sound_GetIconName, jlong annot) { return Call<QOX_SoundAnnotGetIconName>(env, annot); }
NATIVE(void, pdf_annots_Sound_SetIcon__JLjava_lang_String_2, jlong annot, jstring name) {
  Call<QOX_SoundAnnotSetIconName>(env, annot, name);
}
