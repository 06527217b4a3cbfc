#include "sdf/import/ImportObjCloner.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Nesting.h"
#include "sdf/streams/FileStream.h"

namespace qox::SDF {
namespace {

bool IsReadable(const Obj& stream) {
  try {
    const auto data = stream.GetRawStream(true);
    while (const size_t n = data->Size()) data->Consume(n);
    return true;
  } catch (const Common::Exception&) {
    return false;
  }
}

}  // namespace

bool ImportObjClonerMap::ShouldSkip(const Obj* parent, const Obj& object) const {
  if (!m_excluded) return false;
  const auto found = m_excluded->by_parent.find(parent);
  if (found != m_excluded->by_parent.end() && found->second.contains(&object)) return true;
  if (!object.IsIndirect()) return m_excluded->objects.contains(&object);
  const Obj*& copied = m_copied[reinterpret_cast<uintptr_t>(&object) / sizeof(Indirect) % m_copied.size()];
  if (copied == &object) return false;
  if (IsExcluded(object)) return true;
  copied = &object;
  return false;
}

bool ImportObjClonerMap::IsExcluded(const Obj& object) const {
  return m_excluded->objects.contains(&object) ||
         std::ranges::any_of(m_excluded->tests, [&](const auto& test) { return test(object); });
}

const std::vector<uint32_t>* ImportObjClonerMap::FindKeptPlaces(const Obj& array) const {
  if (!m_excluded || m_excluded->kept_places.empty()) return nullptr;
  const auto found = m_excluded->kept_places.find(&array);
  return found == m_excluded->kept_places.end() ? nullptr : &found->second;
}

// A copy may have been deleted since. Then it is free, or has left the document's table and has no number there.
Obj* ImportObjClonerBase::FindClone(const Obj& object) const {
  const auto found = m_copies.find(&object);
  const bool is_there = found != m_copies.end() && !found->second->IsFree() && found->second->GetObjNum() != 0;
  return is_there ? found->second : nullptr;
}

Obj* ImportObjClonerBase::CloneObj(const Obj* parent, Obj& object) {
  // What the destination has already can stay where it is.
  if (ShouldSkip(parent, object)) return object.GetDoc() == &m_destination ? object.Clone() : nullptr;
  if (object.IsIndirect()) return CloneIndirect(static_cast<Indirect&>(object));
  if (object.IsStream()) return CloneIndirect(*object.GetIndirect());
  return CloneContent(object, object).release();
}

Obj* ImportObjClonerBase::CloneIndirect(Indirect& source) {
  if (Obj* copy = FindClone(source)) return copy;
  const bool is_stream = !source.IsFree() && source.IsStream();
  Obj* copy = is_stream ? CopyStreamData(source) : m_destination.AddObj(m_destination.SharedNull());
  m_copies[&source] = copy;
  m_empty.push_back({&source, copy});
  return copy;
}

// As they are stored, but not encrypted. Those of a damaged stream become a null; that the destination can't take them
// is an error.
Obj* ImportObjClonerBase::CopyStreamData(const Obj& source) {
  try {
    const auto data = source.GetRawStream(true);
    Filters::FilterReader reader(*data);
    return m_destination.CreateIndirectStream(reader, nullptr);
  } catch (const Common::Exception&) {
    if (IsReadable(source)) throw;
    return m_destination.AddObj(m_destination.SharedNull());
  }
}

void ImportObjClonerBase::FillCopies() {
  if (m_empty.empty()) return;
  Document& source_doc = m_empty.front().source->GetDocument();
  while (!m_empty.empty()) {
    const auto [source, copy] = m_empty.back();
    m_empty.pop_back();
    if (source->IsFree()) continue;
    if (!source->IsStream()) {
      static_cast<Indirect*>(copy)->SetDirect(CloneContent(*source, *source->GetDirect()));
    } else if (copy->IsStream()) {
      CopyStreamDict(*source, *copy);
    }
  }
  source_doc.parts.Copied(*this);
}

ObjHolder ImportObjClonerBase::CloneContent(const Obj& parent, const Obj& content) {
  if (content.IsArray()) {
    const Nesting level(content);
    const std::vector<uint32_t>* kept = FindKeptPlaces(content);
    auto copy = std::make_unique<Array>(static_cast<uint32_t>(kept ? kept->size() : content.Size()));
    auto add = [&](Obj* element) {
      if (Obj* element_copy = CloneObj(&parent, *element)) copy->Append(element_copy);
    };
    if (kept)
      for (uint32_t place : *kept) add(content.GetAt(place));
    else
      for (Obj* element : static_cast<const Array&>(content).Elements()) add(element);
    return copy;
  }
  if (content.IsDict()) {
    const Nesting level(content);
    auto copy = std::make_unique<Dict>();
    copy->Reserve(static_cast<uint32_t>(content.Size()));
    static_cast<const Dict&>(content).ForEach([&](Name& key, Obj& value) {
      if (Obj* value_copy = CloneObj(&parent, value)) copy->Append(key, value_copy);
    });
    return copy;
  }
  return ObjHolder(content.Clone());
}

// What only claims to be an object stream would be taken for one by others.
void ImportObjClonerBase::CopyStreamDict(const Obj& source, Obj& copy) {
  const Dict& entries = static_cast<const FileStream&>(*source.GetDirect()).GetStreamDict();
  const bool is_object_stream = entries.FindObj(N::N) && entries.FindObj(N::First);
  auto dict = std::make_unique<Dict>();
  dict->Reserve(static_cast<uint32_t>(entries.Size() + 1));
  entries.ForEach([&](const Name& key, Obj& value) {
    if (key.Text() == "Length") return;
    if (!is_object_stream && key.Text() == "Type" && value.IsName(N::ObjStm)) return;
    if (Obj* value_copy = CloneObj(&source, value)) dict->Append(key, value_copy);
  });
  static_cast<FileStream&>(*copy.GetDirect()).SetStreamDict(std::move(dict));
}

}  // namespace qox::SDF
