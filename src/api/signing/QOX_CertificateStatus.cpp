/*
 * Refuses each request for a status text with a null handle error, while destroying a status does
 * nothing and succeeds.
 */
#include "lumosa/QOX_CertificateStatus.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"

using namespace qox::api;

QOX_Exception QOX_CertificateStatusToString(QOX_CertificateStatus, QOX_UString*) {
  return Guard([] { QOX_REQUIRE_AS("handle", false, kNullHandle); });
}
QOX_Exception QOX_CertificateStatusDestroy(QOX_CertificateStatus) { return nullptr; }
