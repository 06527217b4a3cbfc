/*
 * Converts objects of a document to JSON and writes JSON values back into them. CustomQuery passes
 * each command to Run, which runs Set before Get, and both find their objects through the same
 * Find helpers and show them through Show. Names arrive as numbers or as text, and ReadNumber
 * turns both into object or page numbers. The document is the only state the commands share, so a
 * command sees what those before it changed.
 */
#include "pdf/doc/CustomQuery.h"

#include <cmath>
#include <optional>

#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

constexpr SDF::VariantExport kContent{.include_direct = true};
constexpr SDF::VariantExport kEntry{.full_references = true};

JSONValue Show(const Obj& object, const SDF::VariantExport& form = kContent) {
  JSONValue shown;
  object.ToVariant(shown, &form);
  return shown;
}

// The answer is read back from the object after the change, so it shows what the object holds now
// and not an echo of the request.
JSONValue Change(Obj& object, const JSONValue& value, SDF::Document& doc) {
  object.FromVariant(value, &doc);
  object.SetDirty(true);
  return Show(object);
}

// Text that is no number gives nullopt, and the callers pass over such a name. A number that
// doesn't fit gives 0: "2.6" becomes 3, while "-3" becomes 0.
std::optional<uint32_t> ReadNumber(const JSONValue& key) {
  double number = key.GetDouble();
  if (key.GetType() == JSONValue::eString && !key.GetStringRef().ParseDouble(&number)) return std::nullopt;
  number = std::round(number);
  // The range is checked before the cast because casting a double that doesn't fit is undefined.
  // NaN fails both comparisons and ends as 0 too.
  return number >= 0 && number <= UINT32_MAX ? static_cast<uint32_t>(number) : 0;
}

// Null when the document has no such object.
Obj* FindObject(SDF::Document& doc, uint32_t number) {
  // Entry 0 is the trailer, so 0 counts as no object here. The size is checked before the entry is
  // dereferenced, and an entry within the table may still be null.
  SDF::Indirect* object = number && number < doc.xref.GetSize() ? *doc.xref.GetEntry(number) : nullptr;
  return object && !object->IsFree() ? object : nullptr;
}
Obj* FindPage(SDF::Document& doc, uint32_t number) {
  return PDFDoc(RefPtr<SDF::Document>(&doc)).FindPage(number).GetSDFObj();
}
Obj* FindCatalog(SDF::Document& doc) { return (*doc.xref.GetEntry(0))->FindObj(N::Root); }
Obj* FindPages(SDF::Document& doc) {
  Obj* catalog = FindCatalog(doc);
  return catalog ? catalog->FindObj(N::Pages) : nullptr;
}

JSONValue ListEntries(SDF::Document& doc) {
  JSONValue entries = JSONValue::NewDict();
  for (const SDF::Indirect* entry : doc.xref)
    if (entry && entry->GetNumber()) entries.Put(std::to_string(entry->GetNumber()), Show(*entry, kEntry));
  return entries;
}

// Calls back for what an argument names: its elements or its keys.
template <class Callback>
void ForEachName(const JSONValue& argument, Callback&& callback) {
  // A dictionary stands for its keys, so the argument of a set, such as {"3": {"Rotate": 90}},
  // also works in a get and shows object 3.
  const JSONValue names = argument.GetDict() ? argument.Keys() : argument;
  for (uint32_t i = 0; i < names.ArraySize(); ++i)
    if (const auto number = ReadNumber(names.GetAt(i))) callback(names.GetAt(i), *number);
}

// Calls back for the names and their new values. An array has them for 0, 1, 2 and so on.
template <class Callback>
void ForEachValue(const JSONValue& argument, Callback&& callback) {
  if (argument.GetDict()) {
    for (const auto& [name, value] : *argument.GetDict())
      if (const auto number = ReadNumber(name)) callback(name, *number, value);
  }
  // Nulls are gaps: [null, null, {"Rotate": 90}] reaches the callback once, for number 2. A null
  // under a key of a dictionary is passed on, though.
  for (uint32_t i = 0; i < argument.ArraySize(); ++i)
    if (argument.GetAt(i).GetType() > JSONValue::eNull) callback(JSONValue(i), i, argument.GetAt(i));
}

// For trailer, xref, catalog and pages it matters only that the key is there; the value under it
// is not read.
JSONValue Get(SDF::Document& doc, const JSONValue& arguments) {
  JSONValue answer = JSONValue::NewDict();
  const Obj* catalog = FindCatalog(doc);
  const Obj* pages = FindPages(doc);
  if (arguments.Contains("trailer")) answer.Put("trailer", Show(**doc.xref.GetEntry(0)));
  if (arguments.Contains("xref")) answer.Put("xref", ListEntries(doc));
  if (arguments.Contains("catalog") && catalog) answer.Put("catalog", Show(*catalog));
  if (arguments.Contains("pages") && pages) answer.Put("pages", Show(*pages));
  if (arguments.Contains("objectsByNum")) {
    JSONValue shown = JSONValue::NewDict();
    ForEachName(arguments.Get("objectsByNum"), [&](const JSONValue& name, uint32_t number) {
      // A number without an object is left out of the answer, whereas a page that isn't found is
      // shown as null under its name.
      if (const Obj* object = FindObject(doc, number)) shown.Put(name, Show(*object));
    });
    answer.Put("objectsByNum", shown);
  }
  if (arguments.Contains("pagesByNum")) {
    JSONValue shown = JSONValue::NewDict();
    ForEachName(arguments.Get("pagesByNum"), [&](const JSONValue& name, uint32_t number) {
      const Obj* page = FindPage(doc, number);
      shown.Put(name, page ? Show(*page) : JSONValue::Null());
    });
    answer.Put("pagesByNum", shown);
  }
  return answer;
}

// The order matters: the trailer leads to the catalog and the catalog to the pages, so the catalog
// and the pages are looked up only after the trailer has changed.
JSONValue Set(SDF::Document& doc, const JSONValue& arguments) {
  JSONValue answer = JSONValue::NewDict();
  if (arguments.Contains("trailer"))
    answer.Put("trailer", Change(**doc.xref.GetEntry(0), arguments.Get("trailer"), doc));
  if (Obj* pages = FindPages(doc); pages && arguments.Contains("pages"))
    answer.Put("pages", Change(*pages, arguments.Get("pages"), doc));
  if (Obj* catalog = FindCatalog(doc); catalog && arguments.Contains("catalog")) {
    answer.Put("catalog", Change(*catalog, arguments.Get("catalog"), doc));
    // The new catalog may name another page tree than the one changed above, so the answer for
    // pages is replaced by the tree that the catalog leads to now.
    if (const Obj* pages = FindPages(doc); pages && arguments.Contains("pages")) answer.Put("pages", Show(*pages));
  }
  if (arguments.Contains("objectsByNum")) {
    JSONValue shown = JSONValue::NewDict();
    ForEachValue(arguments.Get("objectsByNum"), [&](const JSONValue& name, uint32_t number, const JSONValue& value) {
      if (Obj* object = FindObject(doc, number)) shown.Put(name, Change(*object, value, doc));
    });
    answer.Put("objectsByNum", shown);
  }
  if (arguments.Contains("pagesByNum")) {
    JSONValue shown = JSONValue::NewDict();
    ForEachValue(arguments.Get("pagesByNum"), [&](const JSONValue& name, uint32_t number, const JSONValue& value) {
      Obj* page = FindPage(doc, number);
      shown.Put(name, page ? Change(*page, value, doc) : JSONValue::Null());
    });
    answer.Put("pagesByNum", shown);
  }
  return answer;
}

// What is changed comes first, so that one command can show the result.
JSONValue Run(SDF::Document& doc, const JSONValue& command) {
  JSONValue answer = JSONValue::NewDict();
  if (command.Contains("set")) answer.Put("set", Set(doc, command.Get("set")));
  if (command.Contains("get")) answer.Put("get", Get(doc, command.Get("get")));
  return answer;
}

}  // namespace

JSONValue CustomQuery(SDF::Document& doc, const JSONValue& request) {
  if (request.GetType() != JSONValue::eArray) return Run(doc, request);
  JSONValue answers = JSONValue::NewArray();
  // The answers keep the order of the commands. When one throws, nothing here takes back the
  // changes of those before it.
  for (uint32_t i = 0; i < request.ArraySize(); ++i) answers.SetAt(i, Run(doc, request.GetAt(i)));
  return answers;
}

}  // namespace qox::PDF
