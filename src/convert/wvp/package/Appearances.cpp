/*
 * Builds a scratch document with a page for each appearance, as large as its annotation, and gives
 * it to a WvpStream to be made into a package. Wanted annotations are found by object number,
 * imported together, switched to the wanted state and put on pages; custom appearance dictionaries
 * follow as stamps. Pages and identifiers are matched by position alone, so both lists must grow
 * in step.
 */
#include "convert/wvp/package/Appearances.h"

#include <set>

#include "base/core/Exception.h"
#include "base/text/XmlEscape.h"
#include "convert/wvp/package/WvpStream.h"
#include "forms/fdf/xfdf/AppearanceXML.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/objects/Lookup.h"

namespace qox::WVP {

using PDF::Annot;
using PDF::PDFDoc;
using SDF::N;
using SDF::Obj;

namespace {

class AppearancePages {
public:
  void Add(Annot annot, const Rect& rect, const std::string& id) {
    PDF::Page page = m_doc.PageCreate(rect);
    // The page is later drawn with its annotations, and a hidden one would leave it blank.
    for (const Annot::Flag flag : {Annot::e_hidden, Annot::e_no_view}) annot.SetFlag(flag, false);
    page.AnnotInsert(0, annot.GetSDFObj(), false);
    m_doc.PagePushBack(page);
    m_ids.push_back(XMLEscapeAttribute(id));
  }

  // A form, or a dictionary of forms, which may hold further ones.
  void Add(const Obj& appearance, const CustomAppearance& custom, const std::string& id, int depth = 0) {
    // Dictionaries at depths 0 to 4 are opened and deeper ones dropped, which also ends the
    // recursion when a dictionary holds itself.
    constexpr int kMostDepth = 4;
    if (appearance.IsStream()) {
      // A bare form can't be put on a page as an annotation, so a stamp with the given rectangle
      // carries it.
      const Annot stamp = Annot::Create(m_doc.GetDocument(), Annot::e_stamp, custom.rect);
      Annot(stamp).SetAppearance(const_cast<Obj&>(appearance));
      return Add(stamp, custom.rect, id);
    }
    if (!appearance.IsDict() || depth > kMostDepth) return;
    for (const SDF::DictEntry entry : appearance.Entries()) {
      const std::string key = entry.key->GetName();
      // Gives the same endings as GetId: for the name "X", the entry On within D becomes
      // "X_Down-On", and On within N becomes "X-On".
      const std::string suffix = key == "N" ? "" : key == "D" ? "_Down" : key == "R" ? "_Rollover" : "-" + key;
      Add(*entry.value, custom, id + suffix, depth + 1);
    }
  }

  const PDFDoc& GetDoc() const noexcept { return m_doc; }
  std::vector<std::string> TakeIds() { return std::move(m_ids); }

private:
  PDFDoc m_doc;
  std::vector<std::string> m_ids;
};

struct Found {
  const WantedAppearance* wanted;
  Obj* annot;
};

// Numbers out of range, free objects and those that are no dictionary with a subtype are passed
// over silently. The results point into both arguments, which must outlive them.
std::vector<Found> FindAnnots(const PDFDoc& doc, const WantedAppearances& wanted) {
  SDF::Document& objects = doc.GetDocument();
  std::vector<Found> found;
  for (const auto& [page, appearances] : wanted) {
    for (const WantedAppearance& it : appearances) {
      Obj* const annot = it.number > 0 && it.number < objects.xref.GetSize() ? objects.GetObj(it.number) : nullptr;
      if (annot && !annot->IsFree() && annot->IsDict() && annot->FindObj(N::Subtype)) found.push_back({&it, annot});
    }
  }
  return found;
}

// All at once, so that they share their fonts, and without the pages that they lie on.
std::vector<Obj*> CopyAnnots(const PDFDoc& doc, const std::vector<Found>& found, const PDFDoc& target) {
  std::set<const Obj*> pages;
  for (PDF::PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) pages.insert(page.Current().GetSDFObj());
  std::vector<Obj*> annots;
  for (const Found& it : found) annots.push_back(it.annot);
  std::vector<Obj*> copies = SDF::ImportObjs(target.GetDocument(), annots, &pages);
  std::set<const Obj*> used;
  // An annotation wanted in two states comes twice in the list; the first use keeps the imported
  // object and later ones get a clone.
  for (Obj*& copy : copies) {  // each appearance changes its own annotation
    if (used.insert(copy).second) continue;
    copy = target.GetDocument().AddObj(copy->GetDirect()->Clone());
    // A clone may still refer to the same appearance dictionary, so it gets its own; otherwise
    // setting the normal appearance of one would change the other.
    if (const Obj* const appearance = SDF::FindDict(copy, N::AP)) copy->PutCopy(N::AP, *appearance->GetDirect());
  }
  return copies;
}

std::string GetId(const WantedAppearance& wanted) {
  const char* const state = wanted.state == Annot::e_normal     ? ""
                            : wanted.state == Annot::e_rollover ? "_Rollover"
                                                                : "_Down";
  return std::to_string(wanted.number) + "-" + std::to_string(wanted.generation) + state +
         (wanted.name ? "-" + *wanted.name : "");
}

}  // namespace

std::unique_ptr<Filters::Filter> WriteAppearances(const PDFDoc& doc, const WantedAppearances& wanted,
                                                  const WvpSettings& settings, std::span<const CustomAppearance> more) {
  const std::vector<Found> found = FindAnnots(doc, wanted);
  AppearancePages pages;
  const std::vector<Obj*> copies = CopyAnnots(doc, found, pages.GetDoc());
  // Relies on the copies having the order of the found annotations.
  for (size_t i = 0; i < found.size(); ++i) {
    const WantedAppearance& it = *found[i].wanted;
    Annot annot(copies[i]);
    if (it.name) annot.SetActiveAppearanceState(*it.name);
    // The page shows the normal appearance, so the one for another state is moved into its place.
    // Without such an appearance the annotation stays as it is.
    if (it.state != Annot::e_normal) {
      if (Obj* const appearance = annot.GetAppearance(it.state, it.name ? it.name->c_str() : nullptr))
        annot.SetAppearance(*appearance, Annot::e_normal, it.name ? it.name->c_str() : nullptr);
    }
    pages.Add(annot, annot.GetRect(), GetId(it));
  }
  for (const CustomAppearance& custom : more) {
    if (const SDF::ObjHolder appearance = FDF::ReadAppearances(custom.text, pages.GetDoc().GetDocument()))
      pages.Add(*appearance, custom, custom.name);
  }
  WvpSettings plain = settings;
  // The annotations are the only content of these pages. Drawing them also keeps the inner
  // conversion from asking for a further package of appearances.
  plain.annots = WvpSettings::drawn;
  plain.has_thumbnails = plain.has_early_thumbnails = false;
  plain.flattening = WvpSettings::off;
  plain.password.clear();
  plain.page_ids = pages.TakeIds();
  QOX_REQUIRE_AS("!import_list.empty() || !strings.empty()", !plain.page_ids.empty(), "Can not find any annotation.");
  return std::make_unique<WvpStream>(pages.GetDoc(), plain);
}

}  // namespace qox::WVP
