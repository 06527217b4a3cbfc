/*
 * Lets Java walk a structure tree by the index of a kid, look an element up by its ID, and reach
 * the role map and the class map. The ID may be a Java string or a byte array, and both overloads
 * end in the same C function. Their mangled endings tell JNI which is which.
 */
#include "com_kavello_pdf_struct_STree.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_struct_STree_IsValid, jlong tree) { return Call<QOX_STreeIsValid>(env, tree); }
NATIVE(jint, pdf_struct_STree_GetNumKids, jlong tree) { return Call<QOX_STreeGetNumKids>(env, tree); }
NATIVE(jlong, pdf_struct_STree_GetKid, jlong tree, jint index) { return Call<QOX_STreeGetKid>(env, tree, index); }
NATIVE(jlong, pdf_struct_STree_GetElement__JLjava_lang_String_2, jlong tree, jstring id) {
  return Enter(env, [&] {
    // The C function takes bytes and a length, so the string becomes UTF-8 first and stays in this
    // local while the pointer to it is in use. The length counts bytes and not characters: an ID
    // of the single letter é passes 2.
    const std::string bytes = ReadUtf8(env, id);
    Output<QOX_SElement*> element;
    Check([&] {
      return QOX_STreeGetElement(reinterpret_cast<QOX_STree>(tree), reinterpret_cast<const uint8_t*>(bytes.data()),
                                 static_cast<uint32_t>(bytes.size()), element.Get());
    });
    return ToJava(env, element);
  });
}
NATIVE(jlong, pdf_struct_STree_GetElement__J_3B, jlong tree, jbyteArray id) {
  return Call<QOX_STreeGetElement>(env, tree, id);
}
NATIVE(jlong, pdf_struct_STree_GetRoleMap, jlong tree) { return Call<QOX_STreeGetRoleMap>(env, tree); }
NATIVE(jlong, pdf_struct_STree_GetClassMap, jlong tree) { return Call<QOX_STreeGetClassMap>(env, tree); }
