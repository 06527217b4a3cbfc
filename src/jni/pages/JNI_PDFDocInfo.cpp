#include "com_kavello_pdf_PDFDocInfo.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jstring, pdf_PDFDocInfo_GetTitle, jlong info) { return Call<QOX_PDFDocInfoGetTitle>(env, info); }
NATIVE(jstring, pdf_PDFDocInfo_GetAuthor, jlong info) { return Call<QOX_PDFDocInfoGetAuthor>(env, info); }
NATIVE(jstring, pdf_PDFDocInfo_GetSubject, jlong info) { return Call<QOX_PDFDocInfoGetSubject>(env, info); }
NATIVE(jstring, pdf_PDFDocInfo_GetKeywords, jlong info) { return Call<QOX_PDFDocInfoGetKeywords>(env, info); }
NATIVE(jstring, pdf_PDFDocInfo_GetCreator, jlong info) { return Call<QOX_PDFDocInfoGetCreator>(env, info); }
NATIVE(jstring, pdf_PDFDocInfo_GetProducer, jlong info) { return Call<QOX_PDFDocInfoGetProducer>(env, info); }
NATIVE(jlong, pdf_PDFDocInfo_GetTitleObj, jlong info) { return Call<QOX_PDFDocInfoGetTitleObj>(env, info); }
NATIVE(jlong, pdf_PDFDocInfo_GetAuthorObj, jlong info) { return Call<QOX_PDFDocInfoGetAuthorObj>(env, info); }
NATIVE(jlong, pdf_PDFDocInfo_GetSubjectObj, jlong info) { return Call<QOX_PDFDocInfoGetSubjectObj>(env, info); }
NATIVE(jlong, pdf_PDFDocInfo_GetKeywordsObj, jlong info) { return Call<QOX_PDFDocInfoGetKeywordsObj>(env, info); }
NATIVE(jlong, pdf_PDFDocInfo_GetCreatorObj, jlong info) { return Call<QOX_PDFDocInfoGetCreatorObj>(env, info); }
NATIVE(jlong, pdf_PDFDocInfo_GetProducerObj, jlong info) { return Call<QOX_PDFDocInfoGetProducerObj>(env, info); }
NATIVE(void, pdf_PDFDocInfo_SetTitle, jlong info, jstring text) { Call<QOX_PDFDocInfoSetTitle>(env, info, text); }
NATIVE(void, pdf_PDFDocInfo_SetAuthor, jlong info, jstring text) { Call<QOX_PDFDocInfoSetAuthor>(env, info, text); }
NATIVE(void, pdf_PDFDocInfo_SetSubject, jlong info, jstring text) { Call<QOX_PDFDocInfoSetSubject>(env, info, text); }
NATIVE(void, pdf_PDFDocInfo_SetKeywords, jlong info, jstring text) { Call<QOX_PDFDocInfoSetKeywords>(env, info, text); }
NATIVE(void, pdf_PDFDocInfo_SetCreator, jlong info, jstring text) { Call<QOX_PDFDocInfoSetCreator>(env, info, text); }
NATIVE(void, pdf_PDFDocInfo_SetProducer, jlong info, jstring text) { Call<QOX_PDFDocInfoSetProducer>(env, info, text); }
NATIVE(jlong, pdf_PDFDocInfo_GetCreationDate, jlong info) { return Call<QOX_PDFDocInfoGetCreationDate>(env, info); }
NATIVE(void, pdf_PDFDocInfo_SetCreationDate, jlong info, jlong date) {
  Call<QOX_PDFDocInfoSetCreationDate>(env, info, date);
}
NATIVE(jlong, pdf_PDFDocInfo_GetModDate, jlong info) { return Call<QOX_PDFDocInfoGetModDate>(env, info); }
NATIVE(void, pdf_PDFDocInfo_SetModDate, jlong info, jlong date) { Call<QOX_PDFDocInfoSetModDate>(env, info, date); }
