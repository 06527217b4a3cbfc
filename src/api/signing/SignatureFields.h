// From the handles of signature fields and of what is trusted to the values behind them.
#pragma once

#include "api/frame/NewObjects.h"
#include "signing/field/DigitalSignatureField.h"
#include "signing/trust/VerificationOptions.h"

namespace qox::api {

inline PDF::DigitalSignatureField Value(const QOX_DigitalSignatureField* field) {
  return PDF::DigitalSignatureField::Wrap(
      &Unwrap<SDF::Obj>(Unwrap<const QOX_DigitalSignatureField>(field).mp_field_dict));
}

inline PDF::VerificationOptions& Value(QOX_VerificationOptions options) {
  return Unwrap<PDF::VerificationOptions>(options);
}

}  // namespace qox::api
