// The fields of a document's form by their names: finds them and makes new ones.
//
// The names below each node are read once, so that thousands of fields can come in one after the other. They are read
// again when a list has another length or another end than it had, and when a node isn't called as it was. Whoever
// gives names to nodes that stay in their places has to tell by Forget.
#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <utility>

#include "pdf/field/Field.h"
#include "sdf/doc/DocPart.h"

namespace qox::PDF::acroforms {

// Takes the widget out of a field that is one dictionary with it. The field, which is new, has it below itself.
SDF::Obj& SplitWidgetFromField(SDF::Obj& node);
// The order of calculation, /CO, has another node in the place of this one, once.
void ReplaceInCalculationOrder(const SDF::Obj& node, SDF::Obj& other);
// Another place for the field, or its widget, to show.
SDF::Obj& AddWidget(const Field& field);
// A new field; also one that is there, but shows nowhere. An error when the name belongs to anything else.
Field CreateField(SDF::Document& doc, const UString& name, Field::Type type);

class FieldTree final : public SDF::DocPart {
public:
  explicit FieldTree(SDF::Document& doc) noexcept : m_doc(doc) {}
  void Forget() { m_names.clear(); }
  // The node has left its list, but still has its name, and its parent.
  void Remove(const SDF::Obj& node);
  // Another node takes the place and the name of one that was made here.
  void Replace(const SDF::Obj& made, SDF::Obj& other);
  void Restored() override { Forget(); }
  void Reopened() override { Forget(); }

  // The deepest node on the way to a name, and what remains of the name below it. Null when there is none.
  SDF::Obj* FindDeepest(const UString& name, UString& remaining);
  // How many nodes at the top are called so, with nothing but digits behind: "Text" and "Text12" for "Text".
  size_t CountNumbered(std::string_view name);
  // The node for a field or widget of this name, made with all that is missing above it. `joins_other` tells that it
  // became a widget of a field that was there before in another form.
  Field Create(const UString& name, Field::Type type, bool& joins_other);

private:
  struct Named {
    SDF::Obj* node;
    size_t order;  // grows towards the end of a list
  };
  struct Names {
    std::unordered_map<std::string, Named> nodes;
    size_t size = 0;  // of the list that they were read from
    const SDF::Obj* last = nullptr;
  };

  void ForgetDirectNodes() {  // they may be gone since the last question, and their memory with them
    if (std::exchange(m_has_direct_nodes, false)) Forget();
  }
  Named* Find(const UString& name, UString& remaining);
  Named* FindBelow(const SDF::Obj* parent, const UString& name);
  SDF::Obj* FindList(const SDF::Obj* parent) const;  // null: that at the top
  Names& NamesBelow(const SDF::Obj* parent);
  bool IsTerminal(const SDF::Obj& node) { return NamesBelow(&node).nodes.empty(); }
  void Add(const SDF::Obj* parent, const UString& name, SDF::Obj* node);
  Names* AddNameless(const SDF::Obj* parent, const SDF::Obj* node);  // to what is known; null when that is nothing
  SDF::Obj* CreateNodes(SDF::Obj& root, UString name, Field::Type type);
  SDF::Obj* Join(Named& known, Field::Type type, bool& joins_other);

  SDF::Document& m_doc;
  std::map<const SDF::Obj*, Names> m_names;
  size_t m_next_order = 0;
  bool m_has_direct_nodes = false;
};

}  // namespace qox::PDF::acroforms
