#include "com_kavello_pdf_ActionParameter.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_ActionParameter_ActionParameterCreate__J, jlong action) {
  return Call<QOX_ActionParameterCreate>(env, action);
}
NATIVE(jlong, pdf_ActionParameter_ActionParameterCreateWithField, jlong action, jlong field) {
  return Call<QOX_ActionParameterCreateWithField>(env, action, field);
}
NATIVE(jlong, pdf_ActionParameter_ActionParameterCreateWithAnnot, jlong action, jlong annot) {
  return Call<QOX_ActionParameterCreateWithAnnot>(env, action, annot);
}
NATIVE(jlong, pdf_ActionParameter_ActionParameterCreateWithPage, jlong action, jlong page) {
  return Call<QOX_ActionParameterCreateWithPage>(env, action, page);
}
NATIVE(void, pdf_ActionParameter_Destroy, jlong parameter) { Call<QOX_ActionParameterDestroy>(env, parameter); }
