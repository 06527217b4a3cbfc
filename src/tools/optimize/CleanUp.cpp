#include "tools/optimize/CleanUp.h"

#include <set>
#include <string>
#include <string_view>

#include "base/core/Exception.h"
#include "pdf/doc/Destination.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/NameTree.h"
#include "tools/content/AllObjects.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

// Each key has blanks around it. The last two of the catalog are the library's own.
constexpr std::string_view kOfCatalog =
    " AA AF AcroForm Collection DPartRoot DSS Dests Extensions Lang Legal MarkInfo Metadata Names "
    "NeedsRendering OCProperties OpenAction Outlines OutputIntents PageLabels PageLayout PageMode Pages Perms "
    "Requirements SpiderInfo StructTreeRoot Threads Type URI Version ViewerPreferences __lumosa_private "
    "kavelloUserBookmarks ";
constexpr std::string_view kOfPages =
    " AA AF Annots ArtBox B BleedBox BoxColorInfo Contents CropBox DPart Dur Group ID LastModified MediaBox "
    "Metadata OutputIntents PZ Parent PresSteps Resources Rotate SeparationInfo StructParents Tabs "
    "TemplateInstantiated Trans TrimBox Type UserUnit VP ";
constexpr std::string_view kOfForms =
    " AF BBox DL DecodeParms F FDecodeParms FFilter Filter FormType Group LastModified Length Matrix Measure "
    "Metadata Name OC OPI PtData Ref Resources StructParent StructParents Subtype Type ";

void RemoveOthers(Obj& dictionary, std::string_view known) {
  std::vector<std::string> unknown;
  for (const SDF::DictEntry entry : dictionary.Entries()) {
    const std::string key = entry.key->GetName();
    if (known.find(' ' + key + ' ') == known.npos) unknown.push_back(key);
  }
  for (const std::string& key : unknown) dictionary.Erase(key);
}

}  // namespace

void RemoveUnknownEntries(const PDFDoc& doc) {
  RemoveOthers(*doc.GetRoot(), kOfCatalog);
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    if (page.Current().IsValid()) RemoveOthers(*page.Current().GetSDFObj(), kOfPages);
  }
  ForEachObject(doc.GetImpl(), [](SDF::Indirect& object) {
    if (object.IsStream() && SDF::HasName(&object, N::Subtype, N::Form)) RemoveOthers(object, kOfForms);
  });
}

void RemoveDanglingDests(const PDFDoc& doc) {
  SDF::NameTree names = SDF::NameTree::Find(doc.GetImpl(), N::Dests);
  if (!names.IsValid()) return;
  std::set<const Obj*> pages;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    if (page.Current().IsValid()) pages.insert(page.Current().GetSDFObj()->GetDirect());
  }
  std::vector<std::string> dangling;
  for (SDF::NTreeNode name = names.GetIteratorBegin(); !name.AtEnd(); name.Next()) {
    try {
      Obj* const place = name.Value()->IsDict() ? SDF::FindLive(name.Value(), N::D) : name.Value();
      const Destination destination(place);
      const Obj* const page = destination.IsValid() ? destination.GetPage() : nullptr;
      if (page && page->IsDict() && !pages.contains(page->GetDirect()))
        dangling.push_back(SDF::BytesOf(*name.Key()).ToStdString());
    } catch (const Common::Exception&) {  // a damaged one may still mean something to others
    }
  }
  for (const std::string& name : dangling) names.Erase(name);
}

}  // namespace qox::PDF
