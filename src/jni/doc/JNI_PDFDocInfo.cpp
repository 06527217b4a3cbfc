// What documents tell about themselves, for Java.
#include "com_kavello_pdf_PDFDocInfo.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jstring, pdf_PDFDocInfo_GetTitle, jlong info) { return Call<QOX_PDFDocInfoGetTitle>(env, info); }
NATIVE(void, pdf_PDFDocInfo_SetTitle, jlong info, jstring text) { Call<QOX_PDFDocInfoSetTitle>(env, info, text); }
NATIVE(jstring, pdf_PDFDocInfo_GetAuthor, jlong info) { return Call<QOX_PDFDocInfoGetAuthor>(env, info); }
NATIVE(void, pdf_PDFDocInfo_SetAuthor, jlong info, jstring text) { Call<QOX_PDFDocInfoSetAuthor>(env, info, text); }
NATIVE(jstring, pdf_PDFDocInfo_GetSubject, jlong info) { return Call<QOX_PDFDocInfoGetSubject>(env, info); }
NATIVE(void, pdf_PDFDocInfo_SetSubject, jlong info, jstring text) { Call<QOX_PDFDocInfoSetSubject>(env, info, text); }
NATIVE(jstring, pdf_PDFDocInfo_GetKeywords, jlong info) { return Call<QOX_PDFDocInfoGetKeywords>(env, info); }
NATIVE(void, pdf_PDFDocInfo_SetKeywords, jlong info, jstring text) { Call<QOX_PDFDocInfoSetKeywords>(env, info, text); }
NATIVE(jstring, pdf_PDFDocInfo_GetCreator, jlong info) { return Call<QOX_PDFDocInfoGetCreator>(env, info); }
NATIVE(void, pdf_PDFDocInfo_SetCreator, jlong info, jstring text) { Call<QOX_PDFDocInfoSetCreator>(env, info, text); }
NATIVE(jstring, pdf_PDFDocInfo_GetProducer, jlong info) { return Call<QOX_PDFDocInfoGetProducer>(env, info); }
NATIVE(void, pdf_PDFDocInfo_SetProducer, jlong info, jstring text) { Call<QOX_PDFDocInfoSetProducer>(env, info, text); }
