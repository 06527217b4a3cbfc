// Judges what was changed in a document since it was signed: which changes the signature allows.
#pragma once

#include <optional>

#include "signing/changes/Changes.h"
#include "signing/changes/NewNames.h"
#include "signing/changes/RevisionSearch.h"

namespace qox::PDF {

// What a signature allows: its level and the fields that it locks, as it was signed.
struct ChangeRules {
  struct Refusal {
    DisallowedChange::Type type;
    const char* check;  // the one that failed, for the log
  };
  using Verdict = std::optional<Refusal>;  // nothing when the change is allowed

  DocumentPermissions level;
  std::vector<UString> locked_fields;  // sorted
  bool is_strict;
  SDF::Document& current;
  SDF::Document& signed_revision;
  NewNames& new_names;

  Verdict Judge(const ChangeRecord& change) const;

private:
  Verdict JudgeAnnotation(const ChangeRecord& change) const;
  Verdict JudgeList(const ChangeRecord& change) const;
  Verdict JudgeField(const ChangeRecord& change) const;
  Verdict JudgeFreeField(const ChangeRecord& change, const Field& signed_field) const;
  bool IsAllowedInForm(const ChangeRecord& change) const;
  bool IsAllowedInCatalog(const ChangeRecord& change) const;
  bool IsAllowedInTrailer(const ChangeRecord& change) const;
  bool IsAllowedInStructure(const ChangeRecord& change) const;
  bool IsAllowedInPage(const ChangeRecord& change) const;
  bool IsAllowedIfNothingMayChange(const ChangeRecord& change) const;
  bool IsProtected(const SDF::Obj& top) const;
  bool IsLocked(const UString& name) const;
};

}  // namespace qox::PDF
