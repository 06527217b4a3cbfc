#include "com_kavello_pdf_KeyStrokeEventData.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_KeyStrokeEventData_KeyStrokeEventDataCreate, jstring field_name, jstring current, jstring change,
       jint selection_start, jint selection_end) {
  return Call<QOX_KeyStrokeEventDataCreate>(env, field_name, current, change, selection_start, selection_end);
}
NATIVE(void, pdf_KeyStrokeEventData_Destroy, jlong data) { Call<QOX_KeyStrokeEventDataDestroy>(env, data); }
