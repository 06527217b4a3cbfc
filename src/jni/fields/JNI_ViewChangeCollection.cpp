#include "com_kavello_pdf_ViewChangeCollection.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_ViewChangeCollection_ViewChangeCollectionCreate) { return Call<QOX_ViewChangeCollectionCreate>(env); }
NATIVE(void, pdf_ViewChangeCollection_Destroy, jlong changes) { Call<QOX_ViewChangeCollectionDestroy>(env, changes); }
