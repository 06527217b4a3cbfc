/*
 * Gives resources names in a resource dictionary, adding an entry when there is none. Begin() has
 * to come first, as it sets the document and the dictionary that the others write to. A text key
 * made from category and resource finds an existing name. Graphics states also have a table by the
 * text of their settings, which lasts from one dictionary to the next of the same document.
 */
#include "pdf/content/ResourceNames.h"

#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using SDF::N;

std::string GetSyntax(const SDF::Obj& object) {
  // Object 12 as an XObject gets the key "XObject 12 R"; a direct value is written out in full, so
  // equal values share a name.
  if (object.IsIndirect()) return std::to_string(object.GetObjNum()) + " R";
  Filters::MemoryFilter text(256, false);
  Filters::FilterWriter out(text);
  object.Write(out);
  out.ReturnWindow();
  return std::string(reinterpret_cast<const char*>(text.GetBuffer()), text.Count());
}

std::string MakeKey(SDF::Key category, const SDF::Obj& resource) {
  return category.Text().ToStdString() + ' ' + GetSyntax(resource);
}

// The value of an indirect object stands for its object.
SDF::ObjHolder Refer(const SDF::Obj& resource) {
  SDF::Indirect* owner = resource.GetIndirect();
  return SDF::ObjHolder(owner && owner->GetDirect() == resource.GetDirect() ? owner : resource.Clone());
}

}  // namespace

void ResourceNames::Begin(SDF::Document& doc, SDF::Obj& resources, bool reuse) {
  m_names.clear();
  // The table holds object numbers, which mean nothing in another document.
  if (std::exchange(m_doc, &doc) != &doc) m_ext_gstates.clear();
  m_resources = &resources;
  if (!reuse || !resources.IsDict()) return;
  for (const auto [category, names] : resources.Entries()) {
    if (!names->IsDict()) continue;
    for (const auto [name, resource] : names->Entries()) {
      m_names[MakeKey(*category, *resource)] = SDF::GetEscapedNameText(*name);
      if (SDF::Key(*category).Text() == "ExtGState" && resource->IsIndirect() && resource->IsDict())
        NoteExtGState(*resource);
    }
  }
}

void ResourceNames::NoteExtGState(const SDF::Obj& settings) {
  // The clone of the direct value is written out in full instead of as a reference. Of equal
  // objects the first stays.
  m_ext_gstates.emplace(GetSyntax(*SDF::ObjHolder(settings.GetDirect()->Clone())), settings.GetObjNum());
}

std::string ResourceNames::GetName(N category, const char* prefix, const SDF::Obj& resource) {
  SDF::ObjHolder value = Refer(resource);
  // Empty for a new key; the reference lets the last line fill the entry in.
  std::string& name = m_names[MakeKey(category, *value)];
  if (!name.empty()) return name;
  SDF::Obj* names = m_resources->FindObj(category);
  if (!names) {  // in an object of its own when the resources are one
    names = m_resources->IsIndirect() ? m_resources->Put(category, m_doc->CreateIndirectDict()).Value()
                                      : m_resources->PutDict(category);
  }
  std::string free_name = prefix + std::to_string(m_next_number++);
  while (names->FindObj(free_name)) {  // most are numbered from 0
    // With G0 to G9 taken, the first clash moves the number from 1 to 10, and G10 is free at once.
    m_next_number = std::max(m_next_number, static_cast<uint32_t>(names->Size()));
    free_name = prefix + std::to_string(m_next_number++);
  }
  names->Put(free_name, std::move(value));
  return name = free_name;
}

// An object of an earlier page may have changed since, or be gone.
std::string ResourceNames::GetExtGStateName(const SDF::Dict& settings) {
  const std::string text = GetSyntax(settings);
  uint32_t& number = m_ext_gstates[text];
  // Number 0 means that no object is known for these settings yet.
  const SDF::Obj* made = number ? m_doc->GetObj(number) : nullptr;
  if (!made || made->IsFree() || !made->IsDict() || GetSyntax(*SDF::ObjHolder(made->GetDirect()->Clone())) != text) {
    SDF::Obj* dictionary = m_doc->CreateIndirectDict();
    for (const auto [key, value] : settings.Entries()) dictionary->PutCopy(*key, *value);
    number = dictionary->GetObjNum();
    made = dictionary;
  }
  return GetName(N::ExtGState, "G", *made);
}

}  // namespace qox::PDF
