// Who fills or signs fields adds their fonts and pictures to resources that pages may use, too. That changes nothing as
// long as no signed content calls for one of such a name: it had to do without until then.
#pragma once

#include <map>
#include <set>
#include <string>
#include <tuple>

#include "sdf/doc/Document.h"

namespace qox::PDF {

class NewNames {
public:
  explicit NewNames(SDF::Document& signed_revision) : m_signed(signed_revision) {}

  // Whether no signed content calls for the fonts that `resources` has and `old_resources`, of the signed revision,
  // lacks. There may have been none. Also false when an old font changed. The same of another `kind`, "XObject".
  bool AreUnused(const SDF::Obj& resources, const SDF::Obj* old_resources, const std::string& kind = "Font");
  // Whether a default appearance that comes to the form would change what signed fields show.
  bool DoFieldsLackDefault() const;
  // Of the appearances of annotations, which may have the same resources. False when anything else changed.
  static bool ShowSame(const SDF::Obj& appearances, const SDF::Obj& old_appearances, int levels = 2);

private:
  using Names = std::set<std::string, std::less<>>;
  bool DoesFormUse(const std::string& kind, const Names& names, const Names& unusual);  // where viewers draw texts
  bool DoPagesUse(const std::string& kind, const Names& names, const SDF::Obj* resources);

  SDF::Document& m_signed;
  std::map<std::tuple<std::string, const SDF::Obj*, const SDF::Obj*>, bool> m_known;  // many fields share theirs
  std::map<std::tuple<std::string, Names, Names>, bool> m_in_form;  // those that have their own often get the same
  std::multimap<const SDF::Obj*, SDF::Obj*> m_pages;                // by their resources, once somebody asks
};

}  // namespace qox::PDF
