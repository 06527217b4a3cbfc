#include "pdf/doc/CustomQuery.h"

#include <cmath>
#include <optional>

#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/SDFDoc.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

constexpr SDF::VariantExport kContent{.include_direct = true};
constexpr SDF::VariantExport kEntry{.full_references = true};

WorkerVar Show(const Obj& object, const SDF::VariantExport& form = kContent) {
  WorkerVar shown;
  object.ToVariant(shown, &form);
  return shown;
}

WorkerVar Change(Obj& object, const WorkerVar& value, SDF::DocImpl& doc) {
  object.FromVariant(value, &doc);
  object.SetDirty(true);
  return Show(object);
}

std::optional<uint32_t> ReadNumber(const WorkerVar& key) {
  double number = key.GetDouble();
  if (key.GetType() == WorkerVar::eString && !key.GetStringRef().ParseDouble(&number)) return std::nullopt;
  number = std::round(number);
  return number >= 0 && number <= UINT32_MAX ? static_cast<uint32_t>(number) : 0;
}

// Null when the document has no such object.
Obj* FindObject(SDF::DocImpl& doc, uint32_t number) {
  SDF::Indirect* object = number && number < doc.xref.GetSize() ? *doc.xref.GetEntry(number) : nullptr;
  return object && !object->IsFree() ? object : nullptr;
}
Obj* FindPage(SDF::DocImpl& doc, uint32_t number) {
  return PDFDoc(RefPtr<SDF::SDFDoc>(&doc.GetOwner())).FindPage(number).GetSDFObj();
}
Obj* FindCatalog(SDF::DocImpl& doc) { return (*doc.xref.GetEntry(0))->FindObj(N::Root); }
Obj* FindPages(SDF::DocImpl& doc) {
  Obj* catalog = FindCatalog(doc);
  return catalog ? catalog->FindObj(N::Pages) : nullptr;
}

WorkerVar ListEntries(SDF::DocImpl& doc) {
  WorkerVar entries = WorkerVar::NewDict();
  for (const SDF::Indirect* entry : doc.xref)
    if (entry && entry->GetNumber()) entries.Put(std::to_string(entry->GetNumber()), Show(*entry, kEntry));
  return entries;
}

// Calls back for what an argument names: its elements or its keys.
template <class Callback>
void ForEachName(const WorkerVar& argument, Callback&& callback) {
  const WorkerVar names = argument.GetDict() ? argument.Keys() : argument;
  for (uint32_t i = 0; i < names.ArraySize(); ++i)
    if (const auto number = ReadNumber(names.GetAt(i))) callback(names.GetAt(i), *number);
}

// Calls back for the names and their new values. An array has them for 0, 1, 2 and so on.
template <class Callback>
void ForEachValue(const WorkerVar& argument, Callback&& callback) {
  if (argument.GetDict()) {
    for (const auto& [name, value] : *argument.GetDict())
      if (const auto number = ReadNumber(name)) callback(name, *number, value);
  }
  for (uint32_t i = 0; i < argument.ArraySize(); ++i)
    if (argument.GetAt(i).GetType() > WorkerVar::eNull) callback(WorkerVar(i), i, argument.GetAt(i));
}

WorkerVar Get(SDF::DocImpl& doc, const WorkerVar& arguments) {
  WorkerVar answer = WorkerVar::NewDict();
  const Obj* catalog = FindCatalog(doc);
  const Obj* pages = FindPages(doc);
  if (arguments.Contains("trailer")) answer.Put("trailer", Show(**doc.xref.GetEntry(0)));
  if (arguments.Contains("xref")) answer.Put("xref", ListEntries(doc));
  if (arguments.Contains("catalog") && catalog) answer.Put("catalog", Show(*catalog));
  if (arguments.Contains("pages") && pages) answer.Put("pages", Show(*pages));
  if (arguments.Contains("objectsByNum")) {
    WorkerVar shown = WorkerVar::NewDict();
    ForEachName(arguments.Get("objectsByNum"), [&](const WorkerVar& name, uint32_t number) {
      if (const Obj* object = FindObject(doc, number)) shown.Put(name, Show(*object));
    });
    answer.Put("objectsByNum", shown);
  }
  if (arguments.Contains("pagesByNum")) {
    WorkerVar shown = WorkerVar::NewDict();
    ForEachName(arguments.Get("pagesByNum"), [&](const WorkerVar& name, uint32_t number) {
      const Obj* page = FindPage(doc, number);
      shown.Put(name, page ? Show(*page) : WorkerVar::Null());
    });
    answer.Put("pagesByNum", shown);
  }
  return answer;
}

WorkerVar Set(SDF::DocImpl& doc, const WorkerVar& arguments) {
  WorkerVar answer = WorkerVar::NewDict();
  if (arguments.Contains("trailer"))
    answer.Put("trailer", Change(**doc.xref.GetEntry(0), arguments.Get("trailer"), doc));
  if (Obj* pages = FindPages(doc); pages && arguments.Contains("pages"))
    answer.Put("pages", Change(*pages, arguments.Get("pages"), doc));
  if (Obj* catalog = FindCatalog(doc); catalog && arguments.Contains("catalog")) {
    answer.Put("catalog", Change(*catalog, arguments.Get("catalog"), doc));
    if (const Obj* pages = FindPages(doc); pages && arguments.Contains("pages")) answer.Put("pages", Show(*pages));
  }
  if (arguments.Contains("objectsByNum")) {
    WorkerVar shown = WorkerVar::NewDict();
    ForEachValue(arguments.Get("objectsByNum"), [&](const WorkerVar& name, uint32_t number, const WorkerVar& value) {
      if (Obj* object = FindObject(doc, number)) shown.Put(name, Change(*object, value, doc));
    });
    answer.Put("objectsByNum", shown);
  }
  if (arguments.Contains("pagesByNum")) {
    WorkerVar shown = WorkerVar::NewDict();
    ForEachValue(arguments.Get("pagesByNum"), [&](const WorkerVar& name, uint32_t number, const WorkerVar& value) {
      Obj* page = FindPage(doc, number);
      shown.Put(name, page ? Change(*page, value, doc) : WorkerVar::Null());
    });
    answer.Put("pagesByNum", shown);
  }
  return answer;
}

// What is changed comes first, so that one command can show the result.
WorkerVar Run(SDF::DocImpl& doc, const WorkerVar& command) {
  WorkerVar answer = WorkerVar::NewDict();
  if (command.Contains("set")) answer.Put("set", Set(doc, command.Get("set")));
  if (command.Contains("get")) answer.Put("get", Get(doc, command.Get("get")));
  return answer;
}

}  // namespace

WorkerVar CustomQuery(SDF::DocImpl& doc, const WorkerVar& request) {
  if (request.GetType() != WorkerVar::eArray) return Run(doc, request);
  WorkerVar answers = WorkerVar::NewArray();
  for (uint32_t i = 0; i < request.ArraySize(); ++i) answers.SetAt(i, Run(doc, request.GetAt(i)));
  return answers;
}

}  // namespace qox::PDF
