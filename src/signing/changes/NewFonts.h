// Who fills or signs fields adds their fonts to resources that pages may use, too. That changes nothing as long as no
// signed text calls for a font of such a name: it had to do without until then.
#pragma once

#include <map>
#include <set>
#include <string>

#include "sdf/objects/Objects.h"

namespace qox::PDF {

class NewFonts {
public:
  explicit NewFonts(SDF::Document& signed_revision) : m_signed(signed_revision) {}

  // Whether no signed text calls for the fonts that `resources` has and `old_resources`, of the signed revision, lacks.
  // There may have been none. Also false when an old font changed.
  bool AreUnused(const SDF::Obj& resources, const SDF::Obj* old_resources);
  // Whether a default appearance that comes to the form would change what signed fields show.
  bool DoFieldsLackDefault() const;
  // Of the appearances of annotations, which may have the same resources. False when anything else changed.
  static bool ShowSame(const SDF::Obj& appearances, const SDF::Obj& old_appearances, int levels = 2);

private:
  using Names = std::set<std::string, std::less<>>;
  bool DoesFormUse(const Names& names, const Names& unusual);  // the latter count where viewers draw texts
  bool DoPagesUse(const Names& names, const SDF::Obj* resources);

  SDF::Document& m_signed;
  std::map<std::pair<const SDF::Obj*, const SDF::Obj*>, bool> m_known;  // many fields share theirs
  std::map<std::pair<Names, Names>, bool> m_in_form;  // those that have their own often get the same fonts
  std::multimap<const SDF::Obj*, SDF::Obj*> m_pages;  // by their resources, once somebody asks
};

}  // namespace qox::PDF
