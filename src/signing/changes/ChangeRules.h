// Judges what was changed in a document since it was signed: which changes the signature allows.
#pragma once

#include <optional>

#include "signing/changes/Changes.h"
#include "signing/changes/NewFonts.h"
#include "signing/changes/RevisionSearch.h"

namespace qox::PDF {

// What a signature allows: its level and the fields that it locks, as it was signed.
struct ChangeRules {
  DocumentPermissions level;
  std::vector<UString> locked_fields;  // sorted
  bool is_strict;
  SDF::Document& current;
  SDF::Document& signed_revision;
  NewFonts& new_fonts;

  // What the change is, when it isn't allowed.
  std::optional<DisallowedChange::Type> Judge(const ChangeRecord& change) const;

private:
  using Verdict = std::optional<DisallowedChange::Type>;
  Verdict JudgeAnnotation(const ChangeRecord& change) const;
  Verdict JudgeList(const ChangeRecord& change) const;
  Verdict JudgeField(const ChangeRecord& change) const;
  Verdict JudgeFreeField(const ChangeRecord& change, const Field& signed_field) const;
  bool IsAllowedInForm(const ChangeRecord& change) const;
  bool IsAllowedInCatalog(const ChangeRecord& change) const;
  bool IsAllowedInTrailer(const ChangeRecord& change) const;
  bool IsAllowedInStructure(const ChangeRecord& change) const;
  bool IsAllowedIfNothingMayChange(const ChangeRecord& change) const;
  bool IsProtected(const SDF::Obj& top) const;
  bool IsLocked(const UString& name) const;
};

}  // namespace qox::PDF
