/*
 * Gives C callers handles to timestamping configurations and to the results of testing them. A
 * configuration handle holds a shared pointer, so the setters write to the one configuration that
 * all copies of that handle refer to, whereas a result handle holds a TimestampingResult itself.
 * The path runs from creating a configuration with a URL, through the optional setters, to the
 * test, which also needs verification options and yields the result that the getters read. Value
 * turns a handle into a reference, and Guard returns what the caller receives as the
 * QOX_Exception.
 */
#include "lumosa/QOX_TimestampingConfiguration.h"

#include "api/signing/SignatureFields.h"
#include "api/signing/Timestamps.h"

using namespace qox;
using namespace qox::api;
using PDF::TimestampingConfiguration;
using PDF::TimestampingResult;

namespace {

// Results are reached through a const reference, so the getters cannot change them, while the
// overload taken from api gives a mutable configuration; the handle type decides between the two.
const TimestampingResult& Value(QOX_TimestampingResult result) { return Unwrap<const TimestampingResult>(result); }
using api::Value;

}  // namespace

QOX_Exception QOX_TimestampingConfigurationCreateFromURL(QOX_UString url, QOX_TimestampingConfiguration* result) {
  return Guard([&] {
    auto configuration = std::make_shared<TimestampingConfiguration>();
    // The URL is the one setting filled in here. The others keep their defaults until a setter is
    // called.
    configuration->url = UString(Text(url).View());
    *result = NewObject<QOX_TimestampingConfiguration>(SharedConfiguration(std::move(configuration)));
  });
}
QOX_Exception QOX_TimestampingConfigurationSetTimestampAuthorityServerURL(QOX_TimestampingConfiguration configuration,
                                                                          QOX_UString url) {
  return Guard([&] { Value(configuration).url = UString(Text(url).View()); });
}
QOX_Exception QOX_TimestampingConfigurationSetTimestampAuthorityServerUsername(
    QOX_TimestampingConfiguration configuration, QOX_UString name) {
  return Guard([&] { Value(configuration).user_name = UString(Text(name).View()); });
}
QOX_Exception QOX_TimestampingConfigurationSetTimestampAuthorityServerPassword(
    QOX_TimestampingConfiguration configuration, QOX_UString password) {
  return Guard([&] { Value(configuration).password = UString(Text(password).View()); });
}
QOX_Exception QOX_TimestampingConfigurationSetUseNonce(QOX_TimestampingConfiguration configuration, bool use_nonce) {
  return Guard([&] { Value(configuration).use_nonce = use_nonce; });
}
QOX_Exception QOX_TimestampingConfigurationTestConfiguration(QOX_TimestampingConfiguration configuration,
                                                             QOX_VerificationOptions options,
                                                             QOX_TimestampingResult* result) {
  // The returned exception concerns the call itself, and the outcome of the test is read from the
  // result. If TestConfiguration throws, the assignment is not reached and *result keeps its old
  // value.
  return Guard([&] {
    *result = NewObject<QOX_TimestampingResult>(PDF::TestConfiguration(Value(configuration), Value(options)));
  });
}
// Copies the shared pointer, not the settings: turning use_nonce off through the copy turns it off
// for the original handle too.
QOX_Exception QOX_TimestampingConfigurationCopyCtor(QOX_TimestampingConfiguration configuration,
                                                    QOX_TimestampingConfiguration* copy) {
  return Guard([&] { *copy = CopyObject<SharedConfiguration>(configuration); });
}
// Afterwards target shares the configuration of source. Other handles that shared the former
// configuration of target keep that one.
QOX_Exception QOX_TimestampingConfigurationAssign(QOX_TimestampingConfiguration source,
                                                  QOX_TimestampingConfiguration* target) {
  return Guard([&] { AssignObject<SharedConfiguration>(source, target); });
}
// Gives up one share. The configuration itself lives on while a copied handle still refers to it.
QOX_Exception QOX_TimestampingConfigurationDestroy(QOX_TimestampingConfiguration configuration) {
  return Destroy<SharedConfiguration>(configuration);
}

QOX_Exception QOX_TimestampingResultGetStatus(QOX_TimestampingResult result, bool* value) {
  return Guard([&] { *value = Value(result).GetStatus(); });
}
QOX_Exception QOX_TimestampingResultGetString(QOX_TimestampingResult result, QOX_UString* value) {
  return Guard([&] { *value = NewHandle(Value(result).message); });
}
QOX_Exception QOX_TimestampingResultHasResponseVerificationResult(QOX_TimestampingResult result, bool* value) {
  // A null pointer means that the test produced no verification of a response, so ask this before
  // QOX_TimestampingResultGetResponseVerificationResult.
  return Guard([&] { *value = Value(result).verification != nullptr; });
}
QOX_Exception QOX_TimestampingResultGetResponseVerificationResult(QOX_TimestampingResult result,
                                                                  QOX_EmbeddedTimestampVerificationResult* value) {
  return Guard([&] {
    *value = NewObject<QOX_EmbeddedTimestampVerificationResult>(Value(result).GetResponseVerificationResult());
  });
}
QOX_Exception QOX_TimestampingResultGetData(QOX_TimestampingResult result, QOX_Vector* value) {
  return Guard([&] { *value = NewVector(Value(result).GetData()); });
}
QOX_Exception QOX_TimestampingResultCopyCtor(QOX_TimestampingResult result, QOX_TimestampingResult* copy) {
  // The type argument is the result and not a shared pointer to it, so this makes a second
  // TimestampingResult, unlike the copying of a configuration.
  return Guard([&] { *copy = CopyObject<TimestampingResult>(result); });
}
QOX_Exception QOX_TimestampingResultAssign(QOX_TimestampingResult source, QOX_TimestampingResult* target) {
  return Guard([&] { AssignObject<TimestampingResult>(source, target); });
}
QOX_Exception QOX_TimestampingResultDestroy(QOX_TimestampingResult result) {
  return Destroy<TimestampingResult>(result);
}
