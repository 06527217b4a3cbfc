/*
 * Passes Java's calls about a signature field to the library's C functions. Java keeps the field
 * as a jlong that Create returns and that the methods acting on a field take first; after Destroy
 * the handle must not be used again. Plain calls go through Call, while CallFor also names the
 * Java array type to return. Where the C parameters differ from Java's or the result needs its own
 * conversion, the call is written out with Enter and Check. A few methods take no field, such as
 * those that build CMS data from a digest.
 */
#include "com_kavello_pdf_DigitalSignatureField.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

// Turns the library's vector of ranges into a Java array of ByteRange objects and destroys the
// vector, so the caller must not use it afterwards. Ranges of (0, 100) and (300, 50) give an array
// of two objects with those offsets and sizes, in the same order. A count of 0 gives an empty
// array, not null.
static jobjectArray NewByteRanges(JNIEnv* env, QOX_Vector ranges) {
  // Owns the vector from the first line on, so that it is destroyed on the normal return as well
  // as when NothingToDo or an exception from NewObject leaves the function.
  const std::unique_ptr<std::remove_pointer_t<QOX_Vector>, decltype(&QOX_VectorDestroy)> owner(ranges,
                                                                                               &QOX_VectorDestroy);
  uint32_t count = 0;
  void* data = nullptr;
  QOX_VectorGetSize(ranges, &count);
  QOX_VectorGetData(ranges, &data);
  // The class is needed here for the type of the array; the objects themselves are made by name in
  // the loop.
  const jclass type = env->FindClass("com/kavello/common/ByteRange");
  const jobjectArray result = type ? env->NewObjectArray(static_cast<jsize>(count), type, nullptr) : nullptr;
  // When FindClass or NewObjectArray returns null, JNI has already left a Java exception pending.
  // Throwing gets out at once, before further JNI calls are made that are not allowed in that
  // state.
  if (!result) throw NothingToDo();
  for (uint32_t i = 0; i < count; ++i) {
    const auto& [offset, size] = static_cast<const QOX_ByteRange*>(data)[i];
    // The casts matter because the constructor's signature (JJ)V takes two Java longs, and JNI
    // reads its arguments by that signature, not by their C++ types.
    const jobject range =
        NewObject(env, "com/kavello/common/ByteRange", "(JJ)V", static_cast<jlong>(offset), static_cast<jlong>(size));
    env->SetObjectArrayElement(result, static_cast<jsize>(i), range);
    // The array now keeps the object alive. Without this, a local reference for each range would
    // stay until the native method returns, and a long list could fill the table of local
    // references.
    env->DeleteLocalRef(range);
  }
  return result;
}

// The result is the pointer that Destroy later deletes as a QOX_DigitalSignatureField, so the
// methods below must be given this handle and not the one passed in here.
NATIVE(jlong, pdf_DigitalSignatureField_Create, jlong field) {
  return Call<QOX_DigitalSignatureFieldCreateFromField>(env, field);
}
NATIVE(jlong, pdf_DigitalSignatureField_GetSDFObj, jlong field) {
  return Call<QOX_DigitalSignatureFieldGetSDFObj>(env, field);
}
NATIVE(jboolean, pdf_DigitalSignatureField_HasCryptographicSignature, jlong field) {
  return Call<QOX_DigitalSignatureFieldHasCryptographicSignature>(env, field);
}
NATIVE(jboolean, pdf_DigitalSignatureField_HasVisibleAppearance, jlong field) {
  return Call<QOX_DigitalSignatureFieldHasVisibleAppearance>(env, field);
}
NATIVE(jint, pdf_DigitalSignatureField_GetSubFilter, jlong field) {
  return Call<QOX_DigitalSignatureFieldGetSubFilter>(env, field);
}
NATIVE(jstring, pdf_DigitalSignatureField_GetSignatureName, jlong field) {
  return Call<QOX_DigitalSignatureFieldGetSignatureName>(env, field);
}
NATIVE(jstring, pdf_DigitalSignatureField_GetLocation, jlong field) {
  return Call<QOX_DigitalSignatureFieldGetLocation>(env, field);
}
NATIVE(jstring, pdf_DigitalSignatureField_GetReason, jlong field) {
  return Call<QOX_DigitalSignatureFieldGetReason>(env, field);
}
NATIVE(jstring, pdf_DigitalSignatureField_GetContactInfo, jlong field) {
  return Call<QOX_DigitalSignatureFieldGetContactInfo>(env, field);
}
NATIVE(jlong, pdf_DigitalSignatureField_GetSigningTime, jlong field) {
  return Call<QOX_DigitalSignatureFieldGetSigningTime>(env, field);
}
NATIVE(jint, pdf_DigitalSignatureField_GetCertCount, jlong field) {
  return Call<QOX_DigitalSignatureFieldGetCertCount>(env, field);
}
// The certificate comes back as bytes in a Java array, not as a handle, so Java has nothing to
// destroy afterwards.
NATIVE(jbyteArray, pdf_DigitalSignatureField_GetCert, jlong field, jint index) {
  return CallFor<jbyteArray, QOX_DigitalSignatureFieldGetCert>(env, field, index);
}
NATIVE(jboolean, pdf_DigitalSignatureField_IsCertification, jlong field) {
  return Call<QOX_DigitalSignatureFieldIsCertification>(env, field);
}
NATIVE(void, pdf_DigitalSignatureField_SetContactInfo, jlong field, jstring text) {
  Call<QOX_DigitalSignatureFieldSetContactInfo>(env, field, text);
}
NATIVE(void, pdf_DigitalSignatureField_SetLocation, jlong field, jstring text) {
  Call<QOX_DigitalSignatureFieldSetLocation>(env, field, text);
}
NATIVE(void, pdf_DigitalSignatureField_SetReason, jlong field, jstring text) {
  Call<QOX_DigitalSignatureFieldSetReason>(env, field, text);
}
// Permissions travel as a bare int here and in the getter, so Java's constants must have the same
// numbers as the library's enumeration.
NATIVE(void, pdf_DigitalSignatureField_SetDocumentPermissions, jlong field, jint permissions) {
  Call<QOX_DigitalSignatureFieldSetDocumentPermissions>(env, field, permissions);
}
NATIVE(jint, pdf_DigitalSignatureField_GetDocumentPermissions, jlong field) {
  return Call<QOX_DigitalSignatureFieldGetDocumentPermissions>(env, field);
}
NATIVE(void, pdf_DigitalSignatureField_SetFieldPermissions__JI_3Ljava_lang_String_2, jlong field, jint action,
       jobjectArray names) {
  Call<QOX_DigitalSignatureFieldSetFieldPermissions>(env, field, action, names);
}
// The overload without names. It calls the C function directly, because that one wants a pointer
// and a count for which Java has sent nothing: null and 0 fill their places.
NATIVE(void, pdf_DigitalSignatureField_SetFieldPermissions__JI, jlong field, jint action) {
  Enter(env, [&] {
    Check([&] {
      // The casts do by hand what the overload above leaves to Call. The action is not translated,
      // so Java's number must equal that of the C enumeration.
      return QOX_DigitalSignatureFieldSetFieldPermissions(reinterpret_cast<QOX_DigitalSignatureField*>(field),
                                                          static_cast<QOX_SignatureFieldPermissions>(action), nullptr,
                                                          0);
    });
  });
}
// CallFor has to be told the array type, since a vector from the library can become different Java
// arrays: objects here, longs for certificate paths.
NATIVE(jobjectArray, pdf_DigitalSignatureField_GetLockedFields, jlong field) {
  return CallFor<jobjectArray, QOX_DigitalSignatureFieldGetLockedFields>(env, field);
}
NATIVE(jboolean, pdf_DigitalSignatureField_IsLockedByDigitalSignature, jlong field) {
  return Call<QOX_DigitalSignatureFieldIsLockedByDigitalSignature>(env, field);
}
// Here the key file is a path. The overload below takes the content of the file as a byte array
// and goes to a different C function, the one for buffers.
NATIVE(void, pdf_DigitalSignatureField_SignOnNextSave__JLjava_lang_String_2Ljava_lang_String_2, jlong field,
       jstring key_file, jstring password) {
  Call<QOX_DigitalSignatureFieldSignOnNextSave>(env, field, key_file, password);
}
NATIVE(void, pdf_DigitalSignatureField_SignOnNextSave__J_3BLjava_lang_String_2, jlong field, jbyteArray key_file,
       jstring password) {
  Call<QOX_DigitalSignatureFieldSignOnNextSaveFromBuffer>(env, field, key_file, password);
}
// The handler comes as a jlong, the type of number that AddSignatureHandler returns for a Java
// object, and not as the object itself.
NATIVE(void, pdf_DigitalSignatureField_SignOnNextSaveWithCustomHandler, jlong field, jlong handler) {
  Call<QOX_DigitalSignatureFieldSignOnNextSaveWithCustomHandler>(env, field, handler);
}
NATIVE(void, pdf_DigitalSignatureField_CertifyOnNextSave__JLjava_lang_String_2Ljava_lang_String_2, jlong field,
       jstring key_file, jstring password) {
  Call<QOX_DigitalSignatureFieldCertifyOnNextSave>(env, field, key_file, password);
}
// The suffix J_3B tells this overload, with the key as byte[], from the one above that takes a
// String; both end in the password.
NATIVE(void, pdf_DigitalSignatureField_CertifyOnNextSave__J_3BLjava_lang_String_2, jlong field, jbyteArray key_file,
       jstring password) {
  Call<QOX_DigitalSignatureFieldCertifyOnNextSaveFromBuffer>(env, field, key_file, password);
}
NATIVE(void, pdf_DigitalSignatureField_CertifyOnNextSaveWithCustomHandler, jlong field, jlong handler) {
  Call<QOX_DigitalSignatureFieldCertifyOnNextSaveWithCustomHandler>(env, field, handler);
}
NATIVE(void, pdf_DigitalSignatureField_UseSubFilter, jlong field, jint encoding, jboolean make_mandatory) {
  Call<QOX_DigitalSignatureFieldUseSubFilter>(env, field, encoding, make_mandatory);
}
NATIVE(void, pdf_DigitalSignatureField_SetPreferredDigestAlgorithm, jlong field, jint digest, jboolean make_mandatory) {
  Call<QOX_DigitalSignatureFieldSetPreferredDigestAlgorithm>(env, field, digest, make_mandatory);
}
NATIVE(void, pdf_DigitalSignatureField_ClearSignature, jlong field) {
  Call<QOX_DigitalSignatureFieldClearSignature>(env, field);
}
NATIVE(jlong, pdf_DigitalSignatureField_Verify, jlong field, jlong options) {
  return Call<QOX_DigitalSignatureFieldVerify>(env, field, options);
}
NATIVE(jboolean, pdf_DigitalSignatureField_EnableLTVOfflineVerification, jlong field, jlong verification) {
  return Call<QOX_DigitalSignatureFieldEnableLTVOfflineVerification>(env, field, verification);
}
NATIVE(jlong, pdf_DigitalSignatureField_GetSignerCertFromCMS, jlong field) {
  return Call<QOX_DigitalSignatureFieldGetSignerCertFromCMS>(env, field);
}
// The length of the outer vector, whose inner vectors GetCertPathsFromCMS fetches one by one: Java
// asks for this number first and then passes a path number for each.
NATIVE(jint, pdf_DigitalSignatureField_GetCertPathsFromCMSGetSize, jlong field) {
  return Call<QOX_DigitalSignatureFieldGetCertPathsFromCMS_GetOutterVecSize>(env, field);
}
// Returns one path of certificates as an array of longs. The call is written out because the C
// function takes its out pointer between the field and the path number, and because its vector has
// to become a jlongArray.
NATIVE(jlongArray, pdf_DigitalSignatureField_GetCertPathsFromCMS, jlong field, jint path) {
  return Enter(env, [&] {
    QOX_Vector certificates = nullptr;
    // Check must come before the conversion, as certificates stays null until the C function has
    // filled it. The path number turns unsigned on the way: -1 would arrive as 4294967295.
    Check([&] {
      return QOX_DigitalSignatureFieldGetCertPathsFromCMS(reinterpret_cast<const QOX_DigitalSignatureField*>(field),
                                                          &certificates, static_cast<uint32_t>(path));
    });
    return ToJavaAs<jlongArray>(env, certificates);
  });
}
// The vector of ranges passes to NewByteRanges, which destroys it; nothing may touch it here after
// that call.
NATIVE(jobjectArray, pdf_DigitalSignatureField_GetByteRanges, jlong field) {
  return Enter(env, [&] {
    QOX_Vector ranges = nullptr;
    Check([&] {
      return QOX_DigitalSignatureFieldGetByteRanges(reinterpret_cast<const QOX_DigitalSignatureField*>(field), &ranges);
    });
    return NewByteRanges(env, ranges);
  });
}
// The configuration comes before the options. Both are plain jlongs, so the compiler would not
// notice if they were swapped.
NATIVE(void, pdf_DigitalSignatureField_TimestampOnNextSave, jlong field, jlong configuration, jlong options) {
  Call<QOX_DigitalSignatureFieldTimestampOnNextSave>(env, field, configuration, options);
}
NATIVE(jlong, pdf_DigitalSignatureField_GenerateContentsWithEmbeddedTimestamp, jlong field, jlong configuration,
       jlong options) {
  return Call<QOX_DigitalSignatureFieldGenerateContentsWithEmbeddedTimestamp>(env, field, configuration, options);
}
// A PDF signature covers the bytes around a gap that holds the signature itself, so the dictionary
// and its size must be settled before a digest of the document is taken.
NATIVE(void, pdf_DigitalSignatureField_CreateSigDictForCustomSigning, jlong field, jstring filter_name, jint encoding,
       jint size) {
  Call<QOX_DigitalSignatureFieldCreateSigDictForCustomSigning>(env, field, filter_name, encoding, size);
}
NATIVE(void, pdf_DigitalSignatureField_CreateSigDictForCustomCertification, jlong field, jstring filter_name,
       jint encoding, jint size) {
  Call<QOX_DigitalSignatureFieldCreateSigDictForCustomCertification>(env, field, filter_name, encoding, size);
}
NATIVE(void, pdf_DigitalSignatureField_SetSigDictTimeOfSigning, jlong field, jlong date) {
  Call<QOX_DigitalSignatureFieldSetSigDictTimeOfSigning>(env, field, date);
}
// The type is an int, the number of a digest algorithm in the library's enumeration, whereas
// GenerateCMSSignature below takes its algorithms as longs.
NATIVE(jbyteArray, pdf_DigitalSignatureField_CalculateDigest, jlong field, jint type) {
  return CallFor<jbyteArray, QOX_DigitalSignatureFieldCalculateDigest>(env, field, type);
}
// Takes no field: the result depends on the two arrays, and the caller brings the digest, for
// example from CalculateDigest.
NATIVE(jbyteArray, pdf_DigitalSignatureField_GenerateCMSSignedAttributes, jbyteArray digest, jbyteArray more) {
  return CallFor<jbyteArray, QOX_DigitalSignatureFieldGenerateCMSSignedAttributes>(env, digest, more);
}
NATIVE(jbyteArray, pdf_DigitalSignatureField_GenerateESSSigningCertPAdESAttribute, jlong signer, jint type) {
  return CallFor<jbyteArray, QOX_DigitalSignatureFieldGenerateESSSigningCertPAdESAttribute>(env, signer, type);
}
// The signer and the algorithms are jlongs and the chain is an array of them. With so many
// arguments of one type, their order must be kept the same in Java, here and in the C function.
NATIVE(jbyteArray, pdf_DigitalSignatureField_GenerateCMSSignature, jlong signer, jlongArray chain,
       jlong digest_algorithm, jlong signature_algorithm, jbyteArray signature, jbyteArray signed_attributes) {
  return CallFor<jbyteArray, QOX_DigitalSignatureFieldGenerateCMSSignature>(
      env, signer, chain, digest_algorithm, signature_algorithm, signature, signed_attributes);
}
// The same list of arguments as GenerateCMSSignature with the options added at the end, for a C
// function of its own.
NATIVE(jbyteArray, pdf_DigitalSignatureField_GenerateCMSSignatureWithAlgoId, jlong signer, jlongArray chain,
       jlong digest_algorithm, jlong signature_algorithm, jbyteArray signature, jbyteArray signed_attributes,
       jlong options) {
  return CallFor<jbyteArray, QOX_DigitalSignatureFieldGenerateCMSSignatureWithAlgoId>(
      env, signer, chain, digest_algorithm, signature_algorithm, signature, signed_attributes, options);
}
// Signs a digest that the caller already has, so no field is needed. This one reads the key from a
// path; SignDigestBuffer takes the key file's bytes and is otherwise the same.
NATIVE(jbyteArray, pdf_DigitalSignatureField_SignDigestPath, jbyteArray digest, jstring key_file, jstring password,
       jboolean pades_mode, jint type) {
  return CallFor<jbyteArray, QOX_DigitalSignatureFieldSignDigestPath>(env, digest, key_file, password, pades_mode,
                                                                      type);
}
NATIVE(jbyteArray, pdf_DigitalSignatureField_SignDigestBuffer, jbyteArray digest, jbyteArray key_file, jstring password,
       jboolean pades_mode, jint type) {
  return CallFor<jbyteArray, QOX_DigitalSignatureFieldSignDigestBuffer>(env, digest, key_file, password, pades_mode,
                                                                        type);
}
// No field is passed, so the log file is not a setting of a single field.
NATIVE(jboolean, pdf_DigitalSignatureField_SetDigSigLogFilename, jstring path) {
  return Call<QOX_DigitalSignatureFieldSetDigSigLogFilename>(env, path);
}
// Deletes the record directly, without a C function. A handle of 0 does nothing, but the same
// handle must not come here twice.
NATIVE(void, pdf_DigitalSignatureField_Destroy, jlong field) {
  delete reinterpret_cast<QOX_DigitalSignatureField*>(field);
}
