/*
 * Takes away what still tells of redacted places beside the page content. RemoveFrom runs for each
 * such page while its text can still be read: it notes the words under the areas, then removes
 * notes, the thumbnail and private entries. The words, the icon names of removed notes and the
 * fonts from AddFonts pile up until Finish. That uses them on what belongs to the whole document,
 * such as bookmarks and fields that no page shows, so it has to run after the last page.
 */
#include "tools/redact/Leftovers.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "pdf/annot/Annot.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/Bookmark.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/field/Field.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldMerge.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/NameTree.h"
#include "text/page/TextExtractor.h"
#include "tools/content/ContentWalk.h"
#include "tools/content/KnownEntries.h"
#include "tools/redact/LostLetters.h"

namespace qox::PDF {
namespace {

using SDF::Indirect;
using SDF::N;
using SDF::Obj;

// Null, objects that are free already and direct ones are passed over, so callers needn't check.
void Free(SDF::Document& doc, Obj* object) {
  if (object && !object->IsFree() && AsIndirect(object)) doc.FreeObj(*AsIndirect(object));
}

// The field itself, or all that was below it
bool IsGone(const Obj& field) {
  const Obj* const kids = field.IsFree() ? nullptr : SDF::FindArray(&field, N::Kids);
  return field.IsFree() || !field.IsDict() || (kids && kids->Size() == 0);
}

}  // namespace

void Leftovers::RemoveFrom(Page page, const Regions& regions) {
  Obj& dictionary = *page.GetSDFObj();
  m_originals.Add(page);
  NoteWords(page, regions);
  RemoveNotes(page, regions);
  // Freed while the page still leads to it. Erasing the key alone would leave the picture behind
  // as an object of its own.
  Free(m_doc.GetDocument(), page.GetThumb());
  for (const N key : {N::Thumb, N::PieceInfo, N::Metadata}) dictionary.Erase(key);
  KeepKnownEntries(dictionary, kPageEntries);
}

void Leftovers::RemoveNotes(Page page, const Regions& regions) {
  std::vector<Obj*> gone;
  const auto goes = [&](Obj* annot) {
    const Annot note(annot);
    if (!note.IsValid() || regions.Judge(note.GetRect()) != Regions::e_keep) return true;
    const Obj* const answered = SDF::FindLive(annot, N::IRT);
    return std::ranges::any_of(gone, [answered](const Obj* other) { return answered && other->IsEqual(answered); });
  };
  // A reply may come before the note that it answers. If C answers B, B answers A, the list is C,
  // B, A and only A lies in an area, the passes find A, then B, then C, and a fourth finds nothing
  // and ends the loop.
  for (size_t known = SIZE_MAX; known != gone.size();) {  // until no further reply goes
    known = gone.size();
    for (uint32_t i = 0; i < page.GetNumAnnots(); ++i) {
      Obj* const annot = page.GetAnnot(i);
      if (std::find(gone.begin(), gone.end(), annot) == gone.end() && goes(annot)) gone.push_back(annot);
    }
  }
  // Only now, since GetAnnot counts by place and a removal during the search would shift the rest.
  for (Obj* const annot : gone) {
    if (annot->IsDict() && SDF::HasName(annot, N::Subtype, "Widget")) UnlinkField(*annot);
    if (annot->IsDict()) m_originals.AddAnnotation(*annot);
    if (const Obj* const icon = annot->IsDict() ? SDF::FindName(annot, N::Name) : nullptr)
      m_icons.emplace(icon->GetName());
    // Asked while the annotation still exists, as a direct one must not be touched after
    // AnnotRemove. Free then gets null and does nothing.
    Indirect* const object = AsIndirect(annot);  // any other goes with its place in the list
    page.AnnotRemove(annot);
    Free(m_doc.GetDocument(), object);
  }
}

void Leftovers::NoteWords(const Page& page, const Regions& regions) {
  constexpr size_t kShortestWord = 4;  // shorter ones are in many titles by chance
  std::vector<std::u16string>& words = m_words[page.GetSDFObj()->GetDirect()];
  for (const uint32_t option : {0U, uint32_t{Text::e_drawn_text}}) {  // what people see, and what it stands for
    Text::TextExtractor text;
    text.Begin(page, nullptr, option);
    for (Text::LineView line = Text::FirstLine(text.GetText()); line.IsValid(); line = line.GetNext()) {
      for (Text::WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext()) {
        if (word.GetText().size() >= kShortestWord && regions.Judge(word.GetBox(), true) != Regions::e_keep)
          words.emplace_back(word.GetText().data(), word.GetText().size());
      }
    }
  }
}

// Looks for the words of all redacted pages as parts of the value, with case: "loan" is found in
// "loans" but not in "Loan". Anything but a string has none.
bool Leftovers::HasRemovedWord(const Obj* value) const {
  if (!value || !value->IsString()) return false;
  const UString text = value->GetAsPDFText();
  return std::ranges::any_of(m_words, [&](const auto& page) {
    return std::ranges::any_of(page.second,
                               [&](const std::u16string& word) { return text.Body().find(word) != text.Body().npos; });
  });
}

// Some programs make fields a part of their pages, and forget them in the form.
void Leftovers::RemoveUnseenFields() {
  Obj* const form = m_doc.GetAcroForm();
  if (!form) return;
  std::set<const Obj*> seen;
  for (PageIterator page = m_doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    for (uint32_t i = 0; page.Current().IsValid() && i < page.Current().GetNumAnnots(); ++i)
      seen.insert(page.Current().GetAnnot(i)->GetDirect());
  }
  // Collected first, so that the tree doesn't change under the iterator.
  std::vector<Obj*> gone;
  for (FieldIterator field(form); !field.AtEnd(); field.Next()) {
    Obj* const node = field.Current().GetSDFObj();
    if (seen.contains(node->GetDirect())) continue;
    if (HasRemovedWord(field.Current().FindAttribute(N::V)) || HasRemovedWord(field.Current().FindAttribute(N::DV)))
      gone.push_back(node);
  }
  for (Obj* const node : gone) {
    Indirect* const object = AsIndirect(node);
    UnlinkField(*node);
    Free(m_doc.GetDocument(), object);
  }
  Obj* const order = SDF::FindArray(form, N::CO);
  // From the back, so that erasing doesn't move the entries still to be looked at.
  for (size_t i = order ? order->Size() : 0; i-- > 0;) {
    if (IsGone(*order->GetAt(i))) order->EraseAt(i);
  }
}

// Walks the outline with a list instead of recursion, and `seen` ends loops of damaged links.
void Leftovers::CleanBookmarks() {
  std::vector<Obj*> waiting{m_doc.GetFirstBookmark()};
  for (std::set<const Obj*> seen; !waiting.empty();) {
    Obj* const item = waiting.back();
    waiting.pop_back();
    if (!item || !item->IsDict() || !seen.insert(item->GetDirect()).second) continue;
    waiting.push_back(SDF::FindLive(item, N::Next));
    waiting.push_back(SDF::FindLive(item, N::First));
    item->Erase("SE");
    Bookmark bookmark(item);
    const Obj* page = nullptr;
    try {
      Obj* const target = bookmark.GetAction();
      if (target) page = (target->IsDict() ? Action(target).GetDest() : Destination(target)).GetPage();
    } catch (const Common::Exception&) {  // leads nowhere
    }
    // Null is no key, so bookmarks that lead to no page keep their titles, as do those to pages
    // without areas.
    const auto words = m_words.find(page ? page->GetDirect() : nullptr);
    if (words == m_words.end()) continue;
    const UString old = SDF::FindText(item, N::Title);
    std::u16string title = old.Body();
    for (const std::u16string& word : words->second) {
      // Starts over after each erase, so a word that the remains form goes too: "loloanan" becomes
      // "loan", then nothing. An empty word would never let this end, but kShortestWord keeps
      // those out.
      for (size_t at; (at = title.find(word)) != std::u16string::npos;) title.erase(at, word.size());
    }
    if (title != old.Body()) bookmark.SetTitle(UString(std::move(title)));
  }
}

// Some programs keep the appearances of icons and stamps for the next one, by names such as
// "~icon+Comment+255:0:0-ENU-0" and "SBApproved-ENU-0". They draw them anew when they need to.
bool Leftovers::IsOfNote(std::string_view look) const {
  constexpr std::string_view kIcon = "icon+";
  // The first example becomes "icon+Comment+255:0:0-ENU-0", then "Comment+255:0:0-ENU-0", and
  // "Comment" is looked up. The second gives "SBApproved".
  if (look.starts_with('~')) look.remove_prefix(1);
  if (look.starts_with(kIcon)) look.remove_prefix(kIcon.size());
  return m_icons.contains(look.substr(0, look.find_first_of("+-")));
}

void Leftovers::RemoveIcons() {
  const SDF::NameTree looks = SDF::NameTree::Find(m_doc.GetDocument(), N::AP);
  if (m_icons.empty() || !looks.IsValid()) return;
  try {
    for (SDF::NTreeNode look = looks.GetIteratorBegin(); !look.AtEnd();) {
      if (IsOfNote(SDF::BytesOf(*look.Key()).View())) {
        look.Erase();
        // The old iterator isn't used past the Erase. Each new walk has one entry less, so this
        // comes to an end.
        look = looks.GetIteratorBegin();
      } else {
        look.Next();
      }
    }
  } catch (const Common::Exception&) {  // damaged, so nobody knows what it has
    SDF::FindDict(m_doc.GetRoot(), N::Names)->Erase(N::AP);
  }
}

void Leftovers::Finish() {
  CleanBookmarks();
  RemoveUnseenFields();
  RemoveIcons();
  ShrinkFonts(m_doc, std::move(m_fonts));
  m_originals.Free();  // glyphs that went had some of them
}

}  // namespace qox::PDF
