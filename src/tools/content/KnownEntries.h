// Which entries the standard knows. All others belong to programs, which keep what they like in them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "sdf/objects/Obj.h"

namespace qox::PDF {

// Each key has blanks around it. The last ones of the catalog and of pages are the library's own.
inline constexpr std::string_view kCatalogEntries =
    " AA AF AcroForm Collection DPartRoot DSS Dests Extensions Lang Legal MarkInfo Metadata Names "
    "NeedsRendering OCProperties OpenAction Outlines OutputIntents PageLabels PageLayout PageMode Pages Perms "
    "Requirements SpiderInfo StructTreeRoot Threads Type URI Version ViewerPreferences __lumosa_private "
    "kavelloUserBookmarks ";
inline constexpr std::string_view kTrailerEntries =
    " DecodeParms Encrypt Filter ID Index Info Length Prev Root Size Type W XRefStm ";
inline constexpr std::string_view kPageEntries =
    " AA AF Annots ArtBox B BleedBox BoxColorInfo Contents CropBox DPart Dur Group ID LastModified MediaBox "
    "Metadata OutputIntents PZ Parent PresSteps Resources Rotate SeparationInfo StructParents Tabs "
    "TemplateInstantiated Trans TrimBox Type UserUnit VP QOX_UserCrop ";
inline constexpr std::string_view kFormEntries =
    " AF BBox DL DecodeParms F FDecodeParms FFilter Filter FormType Group LastModified Length Matrix Measure "
    "Metadata Name OC OPI PtData Ref Resources StructParent StructParents Subtype Type ";

inline void KeepKnownEntries(SDF::Obj& dictionary, std::string_view known) {
  std::vector<std::string> unknown;
  for (const SDF::DictEntry entry : dictionary.Entries()) {
    const std::string key = entry.key->GetName();
    if (known.find(' ' + key + ' ') == known.npos) unknown.push_back(key);
  }
  for (const std::string& key : unknown) dictionary.Erase(key);
}

}  // namespace qox::PDF
