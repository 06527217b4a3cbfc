/*
 * Checks or converts a document for PDF/A by way of a compliance handle. The four
 * PDFAComplianceCreate overloads return it as a jlong, and the calls for errors, referenced
 * objects and saving take it back until Destroy ends it. GetErrorCount bounds the index for
 * GetError, whose code then selects the objects in GetRefObjCount and GetRefObj and the text in
 * GetPDFAErrorMessage.
 */
#include "com_kavello_pdf_pdfa_PDFACompliance.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// The tail after the double underscore is JNI's coding of the Java parameter types and tells
// overloads apart: Z is boolean, Ljava_lang_String_2 is String, _3B is byte[] and J is long. If a
// parameter type changes in Java, the name here has to change too, or the method isn't found at
// run time.
NATIVE(jlong, pdf_pdfa_PDFACompliance_PDFAComplianceCreate__ZLjava_lang_String_2J, jboolean convert, jstring path,
       jlong options) {
  return Call<QOX_PDFAComplianceCreateFromFileWithOptions>(env, convert, path, options);
}
NATIVE(jlong, pdf_pdfa_PDFACompliance_PDFAComplianceCreate__Z_3BJ, jboolean convert, jbyteArray file, jlong options) {
  return Call<QOX_PDFAComplianceCreateFromBufferWithOptions>(env, convert, file, options);
}
NATIVE(jlong, pdf_pdfa_PDFACompliance_PDFAComplianceCreate__ZLjava_lang_String_2Ljava_lang_String_2IIZ,
       jboolean convert, jstring path, jstring password, jint conformance, jint max_ref_objs, jboolean first_stop) {
  // The two zeros fill C parameters for which Java passes nothing. Their types are spelled out
  // because a bare 0 would reach the template as an int. The password goes through OptionalText
  // and the path doesn't, so the two follow different rules of conversion.
  return Call<QOX_PDFAComplianceCreateFromFile>(env, convert, path, OptionalText{password}, conformance, jlong{0},
                                                jint{0}, max_ref_objs, first_stop);
}
NATIVE(jlong, pdf_pdfa_PDFACompliance_PDFAComplianceCreate__Z_3BLjava_lang_String_2IIZ, jboolean convert,
       jbyteArray file, jstring password, jint conformance, jint max_ref_objs, jboolean first_stop) {
  return Call<QOX_PDFAComplianceCreateFromBuffer>(env, convert, file, OptionalText{password}, conformance, jlong{0},
                                                  jint{0}, max_ref_objs, first_stop);
}
NATIVE(void, pdf_pdfa_PDFACompliance_Destroy, jlong compliance) { Call<QOX_PDFAComplianceDestroy>(env, compliance); }

NATIVE(jint, pdf_pdfa_PDFACompliance_GetErrorCount, jlong compliance) {
  return Call<QOX_PDFAComplianceGetErrorCount>(env, compliance);
}
NATIVE(jint, pdf_pdfa_PDFACompliance_GetError, jlong compliance, jint index) {
  return Call<QOX_PDFAComplianceGetError>(env, compliance, index);
}
NATIVE(jint, pdf_pdfa_PDFACompliance_GetRefObjCount, jlong compliance, jint code) {
  return Call<QOX_PDFAComplianceGetRefObjCount>(env, compliance, code);
}
NATIVE(jint, pdf_pdfa_PDFACompliance_GetRefObj, jlong compliance, jint code, jint index) {
  return Call<QOX_PDFAComplianceGetRefObj>(env, compliance, code, index);
}
NATIVE(jstring, pdf_pdfa_PDFACompliance_GetPDFAErrorMessage, jint code) {
  return Call<QOX_PDFAComplianceGetPDFAErrorMessage>(env, code);
}
NATIVE(void, pdf_pdfa_PDFACompliance_Save__JLjava_lang_String_2Z, jlong compliance, jstring path, jboolean linearize) {
  Call<QOX_PDFAComplianceSaveAsFromFileName>(env, compliance, path, linearize);
}
NATIVE(jbyteArray, pdf_pdfa_PDFACompliance_Save__JZ, jlong compliance, jboolean linearize) {
  // Here the C function has two outputs, a pointer and a size, so Enter and Check are used
  // directly instead of Call. NewArray puts the bytes into a Java array; the native buffer isn't
  // freed here.
  return Enter(env, [&] {
    const uint8_t* data = nullptr;
    uint64_t size = 0;
    Check([&] {
      return QOX_PDFAComplianceSaveAsFromBuffer(reinterpret_cast<QOX_PDFACompliance>(compliance), &data, &size,
                                                linearize);
    });
    return NewArray(env, std::span(data, size));
  });
}
// Takes a document handle, not a compliance handle. Both are jlong, so a mix-up would compile.
NATIVE(jint, pdf_pdfa_PDFACompliance_GetDeclaredConformance, jlong doc) {
  return Call<QOX_PDFAComplianceGetDeclaredConformance>(env, doc);
}
