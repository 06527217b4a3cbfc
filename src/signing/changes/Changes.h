// Whether a document was changed after it was signed, and whether the signature allows it.
#pragma once

#include "signing/field/SignatureLock.h"

namespace qox::PDF {

enum class PermissionsStatus : uint32_t {
  disallowed_changes,
  allowed_changes,
  not_modified,
  disabled,
  no_status,
  unsupported_features
};

struct DisallowedChange {
  enum Type : uint32_t {
    e_form_filled,
    e_digital_signature_signed,
    e_page_template_instantiated,
    e_annotation_created_updated_or_deleted,
    e_other,
    e_unknown
  };

  uint32_t object_number;
  Type type;

  const char* GetTypeAsString() const;
  friend auto operator<=>(const DisallowedChange&, const DisallowedChange&) = default;
};

struct Changes {
  PermissionsStatus status = PermissionsStatus::no_status;
  std::vector<DisallowedChange> disallowed;  // in the order of their objects
  const char* unsupported_feature = nullptr;
};

// Compares the document's file with its first `signed_size` bytes, which the signature covers. What was not saved
// doesn't count. `is_strict` judges as the strict verification level does.
Changes JudgeChanges(const DigitalSignatureField& field, uint64_t signed_size, bool is_strict);

}  // namespace qox::PDF
