// The library as a whole, for Java.
#include "api/frame/Lumosa.h"

#include "com_kavello_pdf_Lumosa.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// The text goes through OptionalText and not as a bare jstring, as the passwords in PDFACompliance
// do.
NATIVE(void, pdf_Lumosa_initialize, jstring text) { Call<QOX_LumosaInitialize>(env, OptionalText{text}); }
// Objects of Java outlive any stop, so there is none.
NATIVE(void, pdf_Lumosa_terminate) {
  // Calls the C++ class directly and not a C function, so there is nothing for Call to wrap; Enter
  // still stands around it like around the other native work.
  Enter(env, [] { qox::Lumosa::Terminate(1); });
}
NATIVE(jdouble, pdf_Lumosa_getVersion) { return Call<QOX_LumosaGetVersion>(env); }
NATIVE(jstring, pdf_Lumosa_getVersionString) { return Call<QOX_LumosaGetVersionString>(env); }
NATIVE(void, pdf_Lumosa_enableJavaScript, jboolean enable) { Call<QOX_LumosaEnableJavaScript>(env, enable); }
NATIVE(jboolean, pdf_Lumosa_isJavaScriptEnabled) { return Call<QOX_LumosaIsJavaScriptEnabled>(env); }

// Reports success as a jboolean, unlike the other path setters here, which return nothing.
NATIVE(jboolean, pdf_Lumosa_setResourcesPath, jstring path) { return Call<QOX_LumosaSetResourcesPath>(env, path); }
NATIVE(jstring, pdf_Lumosa_getResourcesPath) { return Call<QOX_LumosaGetResourcesPath>(env); }
NATIVE(void, pdf_Lumosa_addResourceSearchPath, jstring path) { Call<QOX_LumosaAddResourceSearchPath>(env, path); }
NATIVE(void, pdf_Lumosa_setTempPath, jstring path) { Call<QOX_LumosaSetTempPath>(env, path); }
NATIVE(void, pdf_Lumosa_setPersistentCachePath, jstring path) { Call<QOX_LumosaSetPersistentCachePath>(env, path); }

NATIVE(void, pdf_Lumosa_setColorManagement, jint mode) { Call<QOX_LumosaSetColorManagement>(env, mode); }
NATIVE(void, pdf_Lumosa_setDefaultDeviceCMYKProfile, jstring path) {
  Call<QOX_LumosaSetDefaultDeviceCMYKProfile>(env, path);
}
NATIVE(void, pdf_Lumosa_setDefaultDeviceRGBProfile, jstring path) {
  Call<QOX_LumosaSetDefaultDeviceRGBProfile>(env, path);
}
// Replaces a font chosen by name. The result of the C function goes back to Java, so the caller
// has to look at it, unlike with the overload for an ordering below. The two Java methods share a
// name, hence the coded parameter types at the end.
NATIVE(jboolean, pdf_Lumosa_addFontSubst__Ljava_lang_String_2Ljava_lang_String_2, jstring font, jstring file) {
  return Call<QOX_LumosaAddFontSubstFromName>(env, font, file);
}
// Where the C function says false, this one fails: its callers don't look at the result.
NATIVE(jboolean, pdf_Lumosa_addFontSubst__ILjava_lang_String_2, jint ordering, jstring file) {
  return Enter(env, [&] {
    // CallAs with AsItIs hands over the C function's own result, which is needed for the test on
    // the next line. It stands inside Enter so that the failure raised there is also handled by
    // Enter.
    const jboolean added = CallAs<AsItIs, QOX_LumosaAddFontSubst>(env, QOX_LumosaAddFontSubst, ordering, file);
    // With a result of 0 the function ends here and Java sees an error; the return below is
    // reached only with a value other than 0, so this method doesn't return false.
    QOX_REQUIRE(added, "The font file can't be opened");
    return added;
  });
}
NATIVE(jstring, pdf_Lumosa_getSystemFontList) { return Call<QOX_LumosaGetSystemFontList>(env); }

NATIVE(void, pdf_Lumosa_setDefaultDiskCachingEnabled, jboolean enable) {
  Call<QOX_LumosaSetDefaultDiskCachingEnabled>(env, enable);
}
// Size and place of the cache are set together, so changing one means passing the other again.
NATIVE(void, pdf_Lumosa_setViewerCache, jint max_size, jboolean on_disk) {
  Call<QOX_LumosaSetViewerCache>(env, max_size, on_disk);
}
NATIVE(void, pdf_Lumosa_setDefaultFlateCompressionLevel, jint level) {
  Call<QOX_LumosaSetDefaultFlateCompressionLevel>(env, level);
}
NATIVE(void, pdf_Lumosa_addKavelloCustomHandler, jint custom_id) {
  Call<QOX_LumosaAddKavelloCustomHandler>(env, custom_id);
}
NATIVE(void, pdf_Lumosa_setLogLevel, jint level) { Call<QOX_LumosaSetLogLevel>(env, level); }
