// Labels of pages for Java: a record lives only while a call needs it.
#include "api/navigation/PageLabels.h"
#include "com_kavello_pdf_PageLabel.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

static const QOX_PageLabel& Of(jlong label) { return *reinterpret_cast<const QOX_PageLabel*>(label); }

NATIVE(jlong, pdf_PageLabel_Create, jlong doc, jint style, jstring prefix, jint start_at) {
  return Call<QOX_PageLabelCreate>(env, doc, style, prefix, start_at);
}
NATIVE(jlong, pdf_PageLabel_PageLabelCreate, jlong dictionary, jint first_page, jint last_page) {
  return reinterpret_cast<jlong>(new QOX_PageLabel{reinterpret_cast<QOX_Obj>(dictionary), first_page, last_page});
}
NATIVE(void, pdf_PageLabel_Destroy, jlong label) { delete reinterpret_cast<QOX_PageLabel*>(label); }
NATIVE(jboolean, pdf_PageLabel_Equals, jlong label, jlong other) {
  return Call<QOX_PageLabelCompare>(env, label, other);
}
NATIVE(jint, pdf_PageLabel_HashCode, jlong label) {
  return Enter(env, [&] {
    const qox::UString prefix = api::Label(&Of(label)).GetPrefix();
    const auto style = static_cast<uint32_t>(api::Label(&Of(label)).GetStyle());
    const auto length = static_cast<uint32_t>(prefix.GetLength());
    return static_cast<jint>((style << 24) + (length ? (length << 27) + (uint32_t{prefix.GetBuffer()[0]} << 8) : 0));
  });
}
NATIVE(jboolean, pdf_PageLabel_IsValid, jlong label) { return Call<QOX_PageLabelIsValid>(env, label); }
NATIVE(jstring, pdf_PageLabel_GetLabelTitle, jlong label, jint page_number) {
  return Call<QOX_PageLabelGetLabelTitle>(env, label, page_number);
}
NATIVE(void, pdf_PageLabel_SetStyle, jlong label, jint style) { Call<QOX_PageLabelSetStyle>(env, label, style); }
NATIVE(jint, pdf_PageLabel_GetStyle, jlong label) { return Call<QOX_PageLabelGetStyle>(env, label); }
NATIVE(jstring, pdf_PageLabel_GetPrefix, jlong label) { return Call<QOX_PageLabelGetPrefix>(env, label); }
NATIVE(void, pdf_PageLabel_SetPrefix, jlong label, jstring prefix) { Call<QOX_PageLabelSetPrefix>(env, label, prefix); }
NATIVE(jint, pdf_PageLabel_GetStart, jlong label) { return Call<QOX_PageLabelGetStart>(env, label); }
NATIVE(void, pdf_PageLabel_SetStart, jlong label, jint start_at) { Call<QOX_PageLabelSetStart>(env, label, start_at); }
NATIVE(jint, pdf_PageLabel_GetFirstPageNum, jlong label) { return Of(label).first_page; }
NATIVE(jint, pdf_PageLabel_GetLastPageNum, jlong label) { return Call<QOX_PageLabelGetLastPageNum>(env, label); }
NATIVE(jint, pdf_PageLabel_GetRecordedLastPage, jlong label) { return Of(label).last_page; }
NATIVE(jlong, pdf_PageLabel_GetSDFObj, jlong label) { return reinterpret_cast<jlong>(Of(label).dictionary); }
