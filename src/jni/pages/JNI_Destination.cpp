#include "com_kavello_pdf_Destination.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_Destination_CreateXYZ, jlong page, jdouble left, jdouble top, jdouble zoom) {
  return Call<QOX_DestinationCreateXYZ>(env, page, left, top, zoom);
}
NATIVE(jlong, pdf_Destination_CreateFit, jlong page) { return Call<QOX_DestinationCreateFit>(env, page); }
NATIVE(jlong, pdf_Destination_CreateFitH, jlong page, jdouble top) {
  return Call<QOX_DestinationCreateFitH>(env, page, top);
}
NATIVE(jlong, pdf_Destination_CreateFitV, jlong page, jdouble left) {
  return Call<QOX_DestinationCreateFitV>(env, page, left);
}
NATIVE(jlong, pdf_Destination_CreateFitR, jlong page, jdouble left, jdouble bottom, jdouble right, jdouble top) {
  return Call<QOX_DestinationCreateFitR>(env, page, left, bottom, right, top);
}
NATIVE(jlong, pdf_Destination_CreateFitB, jlong page) { return Call<QOX_DestinationCreateFitB>(env, page); }
NATIVE(jlong, pdf_Destination_CreateFitBH, jlong page, jdouble top) {
  return Call<QOX_DestinationCreateFitBH>(env, page, top);
}
NATIVE(jlong, pdf_Destination_CreateFitBV, jlong page, jdouble left) {
  return Call<QOX_DestinationCreateFitBV>(env, page, left);
}
NATIVE(jlong, pdf_Destination_Create, jlong object) { return Call<QOX_DestinationCreate>(env, object); }
NATIVE(jboolean, pdf_Destination_IsValid, jlong destination) { return Call<QOX_DestinationIsValid>(env, destination); }
NATIVE(jint, pdf_Destination_GetFitType, jlong destination) {
  return Call<QOX_DestinationGetFitType>(env, destination);
}
NATIVE(jlong, pdf_Destination_GetPage, jlong destination) { return Call<QOX_DestinationGetPage>(env, destination); }
NATIVE(void, pdf_Destination_SetPage, jlong destination, jlong page) {
  Call<QOX_DestinationSetPage>(env, destination, page);
}
NATIVE(jlong, pdf_Destination_GetExplicitDestObj, jlong destination) {
  return Call<QOX_DestinationGetExplicitDestObj>(env, destination);
}
