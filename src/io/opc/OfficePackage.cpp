/*
 * Builds a package from an archive, keeps its parts in a map sorted by name, and writes them to a
 * new ZIP. Three things have to agree: the parts, the relationships that lead to them and the
 * content types. So adding and removing go through AddPart and RemovePart, which update the types
 * as well, and RemovePart also clears relationships. Lookups by relationship pass through
 * FindTarget, GetTarget and FindLinked down to Find.
 */
#include "io/opc/OfficePackage.h"

#include <algorithm>
#include <set>

#include "base/core/Exception.h"
#include "base/core/StringStream.h"
#include "base/sys/Path.h"
#include "io/opc/LinkedPart.h"
#include "io/packages/PartsMergerFilter.h"
#include "io/packages/ZIPEncode.h"

namespace qox::opc {

// Types are read before the parts, since AddPart asks them what is declared and suggests a type
// only where nothing is. Errors in these two entries reach the caller, unlike those in ReadParts.
Package::Package(std::shared_ptr<Filters::AbstractPackage> archive) {
  if (const auto stream = OpenEntry(*archive, "/[Content_Types].xml")) {
    Filters::FilterReader reader(*stream);
    m_types = ContentTypes(reader);
  }
  if (const auto stream = OpenEntry(*archive, GetRelationshipsPartName({}))) {
    Filters::FilterReader reader(*stream);
    m_relationships = Relationships({}, reader);
  }
  ReadParts(archive);
}

namespace {

// "x.fpage/[0].piece" begins the part "x.fpage".
void DropPiece(StringRef& name) {
  if (!name.ConsumeSuffix("/[0].piece")) name.ConsumeSuffix("/[0].last.piece");
}

}  // namespace

// A part that can't be had costs itself, and one whose relationships are damaged has none.
void Package::ReadParts(const std::shared_ptr<Filters::AbstractPackage>& archive) {
  for (const Filters::FileEntry& entry : archive->GetEntries()) {
    StringRef whole = entry.name;
    DropPiece(whole);
    std::string name = "/" + whole.ToStdString();
    std::replace(name.begin(), name.end(), '\\', '/');
    if (!IsValidPartName(name)) continue;
    // Tells the handler below how far it got: null when AddPart refused the name, as for a second
    // entry of the same name, and set when the relationships failed.
    Part* added = nullptr;
    try {
      Part& part = *(added = &AddPart(name, {}, PartConflict::fail, true));
      // Holds the archive, so the bytes can still be opened when the package is gone. Nothing is
      // read until somebody calls it.
      part.m_source = std::make_shared<const Part::Source>([archive, name] { return OpenEntry(*archive, name); });
      // When DropPiece cut the name, the entry is just the first piece, and its checksum says
      // nothing about the whole part.
      if (whole.size() == entry.name.size()) part.m_checksum = entry.crc;
      if (const auto stream = OpenEntry(*archive, GetRelationshipsPartName(name))) {
        Filters::FilterReader reader(*stream);
        part.m_relationships = Relationships(part.m_name, reader);
      }
    } catch (const Common::Exception&) {
      if (added) added->m_lacks_relationships = true;
    }
  }
}

Part* Package::Find(StringRef name) const {
  const auto found = m_parts.find(name);
  return found == m_parts.end() ? nullptr : found->second.get();
}

std::vector<Part*> Package::GetParts() const {
  std::vector<Part*> parts;
  for (const auto& [name, part] : m_parts) parts.push_back(part.get());
  return parts;
}

Part* FindLinked(const Package& package, StringRef from, StringRef link) {
  const std::string name = ResolveTarget(from, link);
  Part* const found = package.Find(name);
  // The name as written goes first, so a part really called "a%20b.png" wins over "a b.png".
  if (found || !StringRef(name).Contains('%')) return found;
  StdStringStream plain;
  return package.Find(StringRef(name).PercentDecoded(plain));
}

Part* Package::GetTarget(const Relationships& from, const Relationship& relationship) const {
  return relationship.external ? nullptr : FindLinked(*this, from.Source(), relationship.target);
}

Part* Package::FindTarget(const Relationships& from, StringRef id_or_type) const {
  if (id_or_type.empty()) return nullptr;
  // Types are given by their end, such as "/styles", and the leading slash tells them from ids.
  const bool is_type = id_or_type.StartsWith("/");
  const Relationship* found = from.Find(
      {.id = is_type ? StringRef() : id_or_type, .type = is_type ? id_or_type : StringRef(), .type_is_suffix = true});
  return found ? GetTarget(from, *found) : nullptr;
}

// The next number after the greatest one that a part of this name has, whatever its ending. Names sort by their
// numbers, so that part stands right before the name with ":", the character after "9".
std::string Package::GetFreeName(StringRef name) const {
  const auto [stem_view, extension] = SplitNumberedName(name);
  const std::string stem = stem_view.ToStdString();
  uint64_t number = 1;
  // With "/slide2.xml" and "/slide10.xml", the name before "/slide:" is "/slide10.xml", so the
  // result is "/slide11.xml".
  if (auto after = m_parts.lower_bound(StringRef(stem + ":")); after != m_parts.begin()) {
    StringRef last = std::prev(after)->first;
    uint32_t value = 0;
    if (last.ConsumePrefixIgnoreCase(stem) &&
        last.TakeWhile([](char c) { return c >= '0' && c <= '9'; }).ParseUInt32(&value))
      number = uint64_t{value} + 1;
  }
  std::string free;
  do free = stem + std::to_string(number++) + extension.ToStdString();
  while (m_parts.contains(free));
  return free;
}

Part* Package::FindFolder(StringRef name) const {
  // For "/a/b/c" this tries "/a/b", then "/a". It stops before index 0, as the first slash has no
  // name in front of it.
  for (uint32_t end = name.size(); end-- > 1;)
    if (name[end] == '/')
      if (Part* part = Find(name.SubView(0, end))) return part;
  return nullptr;
}

// All checks come before the first change, which is what keeps the package intact on an error.
Part& Package::AddPart(StringRef name, StringRef content_type, PartConflict conflict, bool replace_folders) {
  QOX_REQUIRE(IsValidPartName(name), "Part name '%s' is invalid.\n", name.ToStdString().c_str());
  Part* existing = Find(name);
  if (existing && conflict == PartConflict::return_existing) return *existing;
  QOX_REQUIRE(!existing || conflict != PartConflict::fail,
              "Part name '%s' conflicts with existing part of the same name.", name.ToStdString().c_str());
  const std::string path = existing && conflict == PartConflict::number_new ? GetFreeName(name) : name.ToStdString();

  Part* folder = FindFolder(path);
  // The first name not before "/a/" shows whether anything lies inside "/a", in which case "/a"
  // can't become a part.
  const auto inside = m_parts.lower_bound(StringRef(path + "/"));
  const bool is_folder = inside != m_parts.end() && StringRef(inside->first).ConsumePrefixIgnoreCase(path + "/");
  if ((folder && !replace_folders) || is_folder)
    QOX_FAIL("Part name '%s' conflicts with existing part '%s'.\n", path.c_str(),
             (is_folder ? inside->first : folder->m_name).c_str());

  // Takes the old part's own type and all relationships to it along, so the new part starts
  // without them.
  if (existing && conflict == PartConflict::replace_existing) RemovePart(*existing);
  if (existing && conflict == PartConflict::number_existing) RenamePart(*existing);
  if (folder) RemovePart(*folder);
  // The map holds pointers, so parts keep their address while others come and go. The constructor
  // is private, which rules out make_unique.
  Part& part = *m_parts.emplace(path, std::unique_ptr<Part>(new Part(*this, path))).first->second;
  m_types.Set(path, content_type);
  return part;
}

// `from` must outlive AddPart, so it can't belong to a part that gets replaced here.
Part& Package::AddRelatedPart(Relationships& from, StringRef type, StringRef name, StringRef content_type,
                              PartConflict conflict, std::string* id) {
  Part& part = AddPart(ResolveTarget(from.Source(), name), content_type, conflict);
  const Relationship& added = from.Add(part.Name(), type, false);
  if (id) *id = added.id;
  return part;
}

void Package::RemovePart(Part& part) {
  // A copy, because the comparison still needs the name while relationships are removed, and
  // erasing destroys the part along with its own. The caller's reference is dead afterwards.
  const std::string name = part.m_name;
  const auto is_it = [&](StringRef target) { return IsSamePart(target, name); };
  m_types.Remove(name);
  m_relationships.RemoveInternal(is_it);
  for (const auto& [other, one] : m_parts) one->m_relationships.RemoveInternal(is_it);
  m_parts.erase(name);
}

void Package::RemoveUnreachableParts() {
  // Each part enters the list once, when it is first reached, so parts that point to each other
  // don't loop forever.
  std::set<const Part*> reached;
  std::vector<const Relationships*> pending{&m_relationships};
  while (!pending.empty()) {
    const Relationships& from = *pending.back();
    pending.pop_back();
    for (const Relationship& relationship : from.All())
      if (const Part* part = GetTarget(from, relationship); part && reached.insert(part).second)
        pending.push_back(&part->m_relationships);
  }
  std::erase_if(m_parts, [&](const auto& entry) { return !reached.contains(entry.second.get()); });
  // Asks the map, so the parts have to be erased first. Relationships to parts that never existed
  // go as well.
  const auto is_gone = [this](StringRef name) { return !Find(name); };
  m_relationships.RemoveInternal(is_gone);
  for (const auto& [name, part] : m_parts) part->m_relationships.RemoveInternal(is_gone);
  m_types.RemoveIf(is_gone);
}

void Package::Save(std::unique_ptr<Filters::Filter> out) const {
  // Taken before the pointer moves into the archive, for the last steps need the target.
  Filters::Filter& target = *out;
  Filters::zipencode::ZIPEncode archive;
  archive.AttachFilter(std::move(out));
  const auto write = [&](StringRef name, const auto& content) {
    name.ConsumePrefix("/");
    archive.BeginEntry(name.ToStdString());
    Filters::FilterWriter writer(archive);
    content.Write(writer);
    // The writer buffers, and its bytes have to be out before the next entry begins.
    writer.Flush();
  };
  write("[Content_Types].xml", m_types);
  if (!m_relationships.IsEmpty()) write(GetRelationshipsPartName({}), m_relationships);
  for (const auto& [name, part] : m_parts) {
    write(name, *part);
    if (!part->m_relationships.IsEmpty()) write(GetRelationshipsPartName(name), part->m_relationships);
  }
  // Cuts off what a longer file may have left behind the archive.
  if (const uint64_t length = archive.Finish()) target.Truncate(length);
  target.FlushAll();
}

}  // namespace qox::opc
