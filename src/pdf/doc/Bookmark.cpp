/*
 * Reads and edits the outline, a tree of dictionaries linked by /First, /Last, /Next, /Prev and
 * /Parent. Edits check their items first, then relink the neighbours, and at last carry the change
 * in visible items upwards through /Count. Readers go down and forward through Follow, which hides
 * links that lead back to an earlier item. Which links those are is kept in OutlineCuts, a part of
 * the document that threads share under its lock. GetFirstBookmark resets it, so a walk should
 * begin there.
 */
#include "pdf/doc/Bookmark.h"

#include <mutex>
#include <set>
#include <source_location>
#include <vector>

#include "base/core/Exception.h"
#include "pdf/doc/PageDownload.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// The item that a new one follows; null when there is none. In some files /Last is missing, or leads to a copy that no
// other item knows: what came behind it would never be seen.
Obj* FindLastBelow(const Obj& above) {
  Obj *first = SDF::FindDict(&above, N::First), *last = SDF::FindDict(&above, N::Last);
  const Obj* const before = SDF::FindDict(last, N::Prev);
  // /Last is believed when the rest of the chain agrees: the item before it leads to it, or it has
  // none before it and is the first.
  if (!first || (before ? SDF::FindDict(before, N::Next) : first) == last) return last;
  std::set<const Obj*> visited;
  // Otherwise the chain is walked from the front. With A, B and no /Last this gives B. In a loop
  // it stops at the last item not seen before.
  for (Obj* item = first; item && visited.insert(item).second; item = SDF::FindDict(item, N::Next)) last = item;
  return last;
}

// The item whose /Next leads to this one; null for the first one. In some files /Prev leads elsewhere.
Obj* FindBefore(const Obj& item, const Obj& above) {
  Obj *before = SDF::FindDict(&item, N::Prev), *other = SDF::FindDict(&above, N::First);
  // The quick way: the neighbour confirms the link, so the siblings needn't be walked.
  if (before && SDF::FindDict(before, N::Next) == &item) return before;
  if (other == &item) return nullptr;
  std::set<const Obj*> visited;
  for (; other && visited.insert(other).second; other = SDF::FindDict(other, N::Next))
    if (SDF::FindDict(other, N::Next) == &item) return other;
  // No sibling leads here, so the item's own /Prev is the best that is known, and it may be null.
  return before;
}

// The default argument is evaluated where the function is called, so the exception names the
// calling method and not this helper.
Obj& Require(Bookmark item, std::source_location caller = std::source_location::current()) {
  if (!item.GetSDFObj())
    Common::Throw("mp_obj", caller.line(), caller.file_name(), caller.function_name(), "Invalid Bookmark");
  return *item.GetSDFObj();
}

Obj& RequireLinked(Bookmark item, std::source_location caller = std::source_location::current()) {
  // Other items will refer to this one, which only works for an indirect object.
  if (!item.GetSDFObj() || !item.GetSDFObj()->IsIndirect())
    Common::Throw("mp_obj && mp_obj->IsIndirect()", caller.line(), caller.file_name(), caller.function_name(),
                  "Invalid Bookmark");
  return *item.GetSDFObj();
}

void RequireUnlinked(Bookmark place, Bookmark item, std::source_location caller = std::source_location::current()) {
  auto fail = [&](const char* condition, const char* message) {
    // The message goes through "%s" so that it isn't itself read as a format.
    Common::Throw(condition, caller.line(), caller.file_name(), caller.function_name(), "%s", message);
  };
  Obj* new_node = item.GetSDFObj();
  if (!new_node || !place.GetSDFObj() || !place.GetSDFObj()->IsIndirect())
    fail("new_node && mp_obj && mp_obj->IsIndirect()", "Invalid Bookmark");
  // /Parent is what marks an item as linked. Unlink erases it, so an item can be moved by
  // unlinking it and adding it elsewhere.
  if (new_node->FindObj(N::Parent)) fail("itr == new_node->DictEnd()", "Bookmark is linked to the bookmark tree");
  std::set<const Obj*> seen;  // damaged outlines have loops
  // Goes up from the place to the root. If the new item is met on the way, linking it would close
  // a circle.
  for (Obj* above = place.GetSDFObj(); above && seen.insert(above).second; above = above->FindObj(N::Parent)) {
    if (above == new_node) fail("above != new_node", "A bookmark can't lie below itself");
  }
}

// The sign tells the state: 3 is open with three items visible below, -3 is closed and would show
// three when opened.
int32_t GetCount(const Obj& item) {
  Obj* count = item.FindObj(N::Count);
  return count ? static_cast<int32_t>(count->GetNumber()) : 0;
}

// What an item adds to the count of the one above it: itself, and what is visible below it.
int32_t CountVisible(const Obj& item) { return std::max(GetCount(item), 0) + 1; }

// Carries a change upwards as far as it can be seen. An open item with 3 and a change of 2 gets 5,
// and the one above it gets the 2 as well. A closed one with -3 gets -5, and there it ends. An
// item without /Count also ends the walk.
void UpdateOpenCount(Obj* item, int32_t change) {
  std::set<const Obj*> counted;  // damaged outlines have loops
  while (item && change != 0 && item->FindObj(N::Count) && counted.insert(item).second) {
    const int32_t count = GetCount(*item);
    // Closed items count in negative numbers, so growing means subtracting.
    const int32_t updated = count < 0 ? count - change : count + change;
    // Nothing is left below the item, so it is neither open nor closed.
    if (updated == 0)
      item->Erase(N::Count);
    else
      item->PutNumber(N::Count, updated);
    if (count < 0) return;  // what is above a closed item doesn't see the change
    item = item->FindObj(N::Parent);
  }
}

Bookmark NewItem(const Obj& neighbour, const UString& title) {
  Obj* item = neighbour.RequireDoc().CreateIndirectDict();
  item->PutText(N::Title, title);
  return item;
}

// Links that lead back to where they come from, by the items that have them. They count as missing.
struct LinkCuts {
  // An item in children loses its /First, one in next its /Next.
  std::set<const Obj*> children, next;
};

// Walks the whole outline and finds the links that lead back to an item that was there before.
LinkCuts FindLoops(Bookmark first) {
  struct OutlineStep {
    Bookmark parent, previous, item;
  };
  LinkCuts cuts;
  std::set<const Obj*> visited;
  // The start has itself as its parent. That is never used as a cut, since the first item can't
  // have been visited yet.
  std::vector<OutlineStep> to_do{{first, nullptr, first}};
  while (!to_do.empty()) {
    const OutlineStep place = to_do.back();
    to_do.pop_back();
    // Covers the ends of chains as well as links to something that is no dictionary.
    if (!place.item.IsValid()) continue;
    if (!visited.insert(place.item.GetSDFObj()).second) {
      // An item with a predecessor was reached by that one's /Next, one without by its parent's
      // /First. If A has the child B and B's /Next is A, B is entered in next.
      if (place.previous.GetSDFObj())
        cuts.next.insert(place.previous.GetSDFObj());
      else
        cuts.children.insert(place.parent.GetSDFObj());
      continue;
    }
    // The last one pushed is taken first, so children come before siblings. Of two links to one
    // item, the one that comes first in reading order stays.
    to_do.push_back({place.parent, place.item, place.item.GetSDFObj()->FindObj(N::Next)});
    to_do.push_back({place.item, nullptr, place.item.GetSDFObj()->FindObj(N::First)});
  }
  return cuts;
}

// No way along links that are all answered by the item that they lead to comes back to where it was. So the outline is
// searched for loops only when its reader meets another link.
struct OutlineCuts final : SDF::DocPart {
  explicit OutlineCuts(SDF::Document& doc) : doc(doc) {}
  void Search() {
    // One search is enough until GetFirstBookmark asks for a new one. Callers hold the lock.
    if (std::exchange(is_searched, true)) return;
    cuts = FindLoops(SDF::FindDict(SDF::FindDict(doc.GetRoot(), N::Outlines), N::First));
  }

  SDF::Document& doc;
  std::mutex lock;  // another thread may look for loops now
  // Nothing is searched before GetFirstBookmark has set this to false.
  bool is_searched = true;
  LinkCuts cuts;
};

bool IsAnsweredByNext(const Obj& item, const Obj& next) { return SDF::FindDict(&next, N::Prev) == &item; }
// An item with a /Prev is answered for by that one's /Next. Asking for none here leaves each item
// just one link that it can answer.
bool IsAnsweredByFirst(const Obj& above, const Obj& first) {
  return SDF::FindDict(&first, N::Parent) == &above && !first.FindObj(N::Prev);
}

Obj* Follow(const Obj& item, N key, bool (*is_answered)(const Obj&, const Obj&),
            std::set<const Obj*> LinkCuts::*links) {
  Obj* const target = item.FindObj(key);
  // As long as the document has no OutlineCuts, links are followed as they stand.
  auto* known = target ? item.RequireDoc().FindPart<OutlineCuts>() : nullptr;
  if (!known) return target;
  std::lock_guard lock(known->lock);
  // The search comes before the look at the cuts, which are empty until then. It runs even for a
  // single odd link, since the loop may close somewhere else.
  if (!target->IsDict() || !is_answered(item, *target)) known->Search();
  return (known->cuts.*links).contains(&item) ? nullptr : target;
}

}  // namespace

// Stricter than a test for null: the object may have been freed, or be no dictionary.
bool Bookmark::IsValid() const { return mp_obj && !mp_obj->IsFree() && mp_obj->IsDict(); }

Obj* Bookmark::GetTitleObj() const { return Require(*this).FindObj(N::Title); }

void Bookmark::SetTitle(const UString& title) { Require(*this).PutText(N::Title, title); }

// Asks GetFirstChild and not /First, so a link that was cut counts as no child.
bool Bookmark::HasChildren() const { return GetFirstChild().GetSDFObj(); }

Bookmark Bookmark::GetNext() const { return Follow(Require(*this), N::Next, IsAnsweredByNext, &LinkCuts::next); }

Bookmark Bookmark::GetPrev() const { return Require(*this).FindObj(N::Prev); }

Bookmark Bookmark::GetFirstChild() const {
  return Follow(Require(*this), N::First, IsAnsweredByFirst, &LinkCuts::children);
}

Bookmark Bookmark::GetLastChild() const { return Require(*this).FindObj(N::Last); }
Bookmark Bookmark::GetParent() const { return Require(*this).Get(N::Parent).Value(); }

void Bookmark::AddChild(Bookmark item) const {
  // All checks come before the first change, so a refused item leaves the outline as it was.
  RequireUnlinked(*this, item);
  Obj *above = mp_obj, *added = item.GetSDFObj();
  added->Put(N::Parent, above);
  if (Obj* last = FindLastBelow(*above)) {
    last->Put(N::Next, added);
    added->Put(N::Prev, last);
  } else {
    above->Put(N::First, added);
    // Without a /Count, UpdateOpenCount would stop at once and the new child would go uncounted.
    // From 0 it makes the item an open one.
    above->PutNumber(N::Count, 0);
  }
  // Also mends a /Last that was missing or wrong, as the item found above is the real end.
  above->Put(N::Last, added);
  UpdateOpenCount(above, CountVisible(*added));
}

Bookmark Bookmark::AddNewChild(const UString& title) const {
  Bookmark item = NewItem(RequireLinked(*this), title);
  AddChild(item);
  return item;
}

void Bookmark::AddNext(Bookmark next) const {
  RequireUnlinked(*this, next);
  Obj *place = mp_obj, *added = next.GetSDFObj();
  Obj* parent = place->Get(N::Parent).Value();
  // Read before place gets its new /Next, or the rest of the chain would be lost. The missing
  // /Parent of the line above must also show before anything is changed.
  Obj* behind = place->FindObj(N::Next);
  added->Put(N::Parent, parent);
  added->Put(N::Prev, place);
  place->Put(N::Next, added);
  if (behind) {
    added->Put(N::Next, behind);
    behind->Put(N::Prev, added);
  } else {
    // The new item is now the end of its level.
    parent->Put(N::Last, added);
  }
  UpdateOpenCount(parent, CountVisible(*added));
}

void Bookmark::AddPrev(Bookmark previous) const {
  RequireUnlinked(*this, previous);
  Obj *place = mp_obj, *added = previous.GetSDFObj();
  Obj* parent = place->Get(N::Parent).Value();
  // Has to come before the links change, since it looks for the item whose /Next still leads to
  // place.
  Obj* before = FindBefore(*place, *parent);
  added->Put(N::Parent, parent);
  added->Put(N::Next, place);
  place->Put(N::Prev, added);
  if (before) {
    added->Put(N::Prev, before);
    before->Put(N::Next, added);
  } else {
    parent->Put(N::First, added);
  }
  UpdateOpenCount(parent, CountVisible(*added));
}

Bookmark Bookmark::AddNewNext(const UString& title) const {
  RequireLinked(*this).Get(N::Parent);  // fails before anything is made
  Bookmark next = NewItem(*mp_obj, title);
  AddNext(next);
  return next;
}

Bookmark Bookmark::AddNewPrev(const UString& title) const {
  RequireLinked(*this).Get(N::Parent);
  Bookmark previous = NewItem(*mp_obj, title);
  AddPrev(previous);
  return previous;
}

void Bookmark::Unlink() const {
  Obj& node = RequireLinked(*this);
  Obj* parent = node.Get(N::Parent).Value();
  // The real neighbour, even where /Prev is wrong: otherwise some item would go on leading to the
  // one taken out.
  Obj *before = FindBefore(node, *parent), *behind = node.FindObj(N::Next);
  if (before && behind) {
    before->Put(N::Next, behind);
    behind->Put(N::Prev, before);
  } else if (behind) {
    behind->Erase(N::Prev);
    parent->Put(N::First, behind);
  } else if (before) {
    before->Erase(N::Next);
    parent->Put(N::Last, before);
  } else {
    parent->Erase(N::First);
    parent->Erase(N::Last);
  }
  // Takes off the item and what is visible below it: with a /Count of 2 that is 3, so 5 above
  // becomes 2. Its own /Count and children stay, so the whole branch can be added again.
  UpdateOpenCount(parent, -CountVisible(node));
  node.Erase(N::Prev);
  node.Erase(N::Next);
  // Without its /Parent the item passes RequireUnlinked again.
  node.Erase(N::Parent);
}

uint32_t Bookmark::GetIndent() const {
  // The item itself is in the set from the start, so a loop that leads back to it is found too.
  std::set<const Obj*> loop_preventer{&Require(*this)};
  uint32_t indent = 0;
  for (Obj* parent = mp_obj; (parent = parent->FindObj(N::Parent)); ++indent)
    QOX_REQUIRE_AS("loop_preventer.insert(itr->second).second == true", loop_preventer.insert(parent).second,
                   "Bookmark tree is corrupted and contains a loop when traversing /Parent entries");
  // The outline's root counts as a level: its direct items have an indent of 1.
  return indent;
}

bool Bookmark::IsOpen() const {
  Obj* count = Require(*this).FindObj(N::Count);
  return count && count->IsNumber() && count->GetNumber() > 0;
}

void Bookmark::SetOpen(bool open) const {
  Obj& node = Require(*this);
  Obj* value = node.FindObj(N::Count);
  const int32_t count = value && value->IsNumber() ? GetCount(node) : 0;
  // Nothing to do for an item without children, or for one that is already in that state.
  if (count == 0 || (count > 0) == open) return;
  node.PutNumber(N::Count, -count);
  // Closing an item with 4 makes it -4 and takes 4 from above; opening it gives them back.
  UpdateOpenCount(node.FindObj(N::Parent), -count);
}

int32_t Bookmark::GetOpenCount() const { return GetCount(Require(*this)); }

Obj* Bookmark::GetAction() const {
  Obj* destination = Require(*this).FindObj(N::Dest);
  // /Dest goes before /A. The result may thus be a bare destination, which an Action takes for a
  // GoTo.
  return destination ? destination : mp_obj->FindObj(N::A);
}

void Bookmark::SetAction(Obj* target) const {
  Obj& node = Require(*this);
  QOX_REQUIRE(target, "Invalid Action");
  const bool is_action = target->IsDict();
  node.PutCopy(is_action ? N::A : N::Dest, *target);  // it may belong to another item
  // An old /Dest would hide the new /A in GetAction. It is erased after the copy, since the target
  // may be that very entry.
  node.Erase(is_action ? N::Dest : N::A);
}

void Bookmark::RemoveAction() const {
  Obj& node = Require(*this);
  node.Erase(N::A);
  node.Erase(N::Dest);
}

int32_t Bookmark::GetFlags() const {
  Obj* flags = Require(*this).FindObj(N::F);
  return flags ? static_cast<int32_t>(flags->GetNumber()) : 0;
}

void Bookmark::SetFlags(int32_t flags) const { Require(*this).PutNumber(N::F, flags); }

void Bookmark::GetColor(double* r, double* g, double* b) const {
  // An item without /C is black.
  Obj* color = Require(*this).FindObj(N::C);
  *r = color ? color->GetAt(0)->GetNumber() : 0;
  *g = color ? color->GetAt(1)->GetNumber() : 0;
  *b = color ? color->GetAt(2)->GetNumber() : 0;
}

void Bookmark::SetColor(double r, double g, double b) const {
  Obj* color = Require(*this).PutArray(N::C);
  for (double part : {r, g, b}) color->PushBackNumber(part);
}

// Searches in reading order: the start, what is below it, then the siblings behind it with all
// below them, but nothing above the start. The own stack keeps deep outlines off the call stack.
Bookmark FindBookmark(Bookmark start, const UString& title) {
  std::vector<Bookmark> above;  // whose siblings are still to be searched
  std::set<const Obj*> visited;
  for (Bookmark item = start;;) {
    // At an end or an item seen before, goes back to the innermost item whose siblings are still
    // open. An empty stack means that nothing was found.
    while (!item.IsValid() || !visited.insert(item.GetSDFObj()).second) {
      if (above.empty()) return {};
      item = above.back().GetNext();
      above.pop_back();
    }
    Obj* text = item.GetTitleObj();
    // An item without /Title matches an empty title.
    if ((text ? text->GetAsPDFText() : UString()) == title) return item;
    above.push_back(item);
    item = item.GetFirstChild();
  }
}

namespace {

Obj* FindOutlines(const PDFDoc& doc) {
  try {
    // While the document is being downloaded, the download knows where the outline is, so it is
    // asked before the catalog.
    if (PageDownload* const download = PageDownload::Find(doc.GetDocument())) return download->GetOutlines();
    return doc.GetRoot()->FindObj(N::Outlines);
  } catch (const Common::Exception&) {
    // An outline that can't be read counts as none.
    return nullptr;
  }
}

}  // namespace

Obj* PDFDoc::GetFirstBookmark() const {
  Obj* outlines = FindOutlines(*this);
  if (!outlines || !outlines->IsDict()) return nullptr;
  const Bookmark first = outlines->FindObj(N::First);
  if (!first.IsValid()) return nullptr;
  auto& known = GetDocument().Part<OutlineCuts>();
  std::lock_guard lock(known.lock);
  // The outline may have been edited since the last walk, so old cuts are dropped. The new search
  // waits until a link makes it necessary.
  known.cuts = {};
  known.is_searched = false;
  // A root with a /Parent or /Prev may itself lie within the tree. The rule for answered links
  // needs a clean start, so such an outline is searched at once.
  const bool is_root = !outlines->FindObj(N::Parent) && !outlines->FindObj(N::Prev);
  if (!is_root || !IsAnsweredByFirst(*outlines, *first.GetSDFObj())) known.Search();
  return first.GetSDFObj();
}

void PDFDoc::AddRootBookmark(Obj* item, bool as_first) {
  QOX_REQUIRE(item, "Invalid Bookmark");
  Obj* outlines = GetRoot()->FindObj(N::Outlines);
  // With items there, the neighbour's own method does the linking, checking and counting. The last
  // one is looked up with FindLastBelow, as /Last may be wrong.
  if (Obj* end = !outlines ? nullptr : as_first ? outlines->FindObj(N::First) : FindLastBelow(*outlines))
    return as_first ? Bookmark(end).AddPrev(item) : Bookmark(end).AddNext(item);
  if (!outlines) outlines = GetRoot()->Put(N::Outlines, GetDocument().CreateIndirectDict()).Value();
  if (!outlines->IsIndirect())  // its items refer to it
    outlines = GetRoot()->Put(N::Outlines, GetDocument().AddObj(outlines->Clone())).Value();
  // The only item is both first and last.
  outlines->Put(N::First, item);
  outlines->Put(N::Last, item);
  item->Put(N::Parent, outlines);
  // There was nothing to add to, so the count is set outright: 1 for a plain item, 3 for an open
  // one with two visible below.
  outlines->PutNumber(N::Count, CountVisible(*item));
}

}  // namespace qox::PDF
