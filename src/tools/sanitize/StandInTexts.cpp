/*
 * Walks the content of a page while it keeps a stack of the marks that are open, and asks the
 * caller's predicate about what is shown. Where something goes, the texts of the marks around it
 * are noted as strings, and the structure elements that have it lose theirs at once, up to the
 * top. The rewrite of the page meets the same marks anew and knows them by these strings, so the
 * collecting has to come before the content changes.
 */
#include "tools/sanitize/StandInTexts.h"

#include "base/core/Exception.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementReaderImpl.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/NumberTree.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

constexpr const char* kTexts[] = {"ActualText", "Alt", "E", "T"};  // a title has the words of what it is for

void RemoveTexts(Obj& dictionary) {
  for (const char* const key : kTexts) dictionary.Erase(key);
}

// Elements above have texts for all that is in them.
void RemoveFromStructure(Obj* element) {
  // The insert fails for an element that was met before, and that ends the way up.
  std::set<const Obj*> seen;  // damaged elements may lead round
  for (; element && SDF::IsLiveDictOrStream(element) && seen.insert(element->GetDirect()).second;
       element = SDF::FindDict(element, N::P))
    RemoveTexts(*element);
}

// Empty for a mark without texts
std::string GetTexts(const Element& mark) {
  const Obj* const properties = mark.GetMCPropertyDict();
  std::string texts;
  for (const char* const key : kTexts) {
    const Obj* const text = SDF::FindLive(properties, key);
    if (text && text->IsString()) texts.append(key).append(1, ' ').append(SDF::BytesOf(*text).ToStdString());
  }
  // The MCID keeps marks with the same words apart: /ActualText (Secret) gives "ActualText Secret
  // 0" under MCID 0 and another string under MCID 1.
  if (!texts.empty()) texts += ' ' + std::to_string(mark.GetStructMCID());
  return texts;
}

// The element that has an object as a whole, such as an annotation or a form
Obj* FindElement(const Obj& object) {
  // The number is a key of the parent tree, whose value for a whole object is the element itself.
  const Obj* const key = SDF::FindNumber(&object, N::StructParent);
  if (!key || !object.GetDoc()) return nullptr;
  const Obj* const root = SDF::FindDict(object.RequireDoc().GetRoot(), N::StructTreeRoot);
  const SDF::NumberTree parents(SDF::FindDict(root, N::ParentTree));
  return parents.IsValid() ? parents.GetValue(SDF::ToInt(key->GetNumber())) : nullptr;
}

Obj* FindElementOf(const Element& shown) {
  const Obj* const object = shown.GetXObject();
  return object ? FindElement(*object) : nullptr;
}

class Finder {
public:
  Finder(const StandInTexts::Goes& goes, std::set<std::string>& lost) : m_goes(goes), m_lost(lost) {}

  void Run(const Page& page, OCG::Context* layers) {
    const IPDFElementReader::Scope content = m_reader.ScopedBegin(page, layers);
    Read();
  }

private:
  struct Mark {
    std::string texts;
    Obj* element;  // of the structure, or null
  };

  void Read() {
    // Marks below this index were opened outside of the stream that is read now. An end without a
    // begin must not close one of them.
    const size_t outer = m_marks.size();
    for (bool has_more = true; has_more;) {
      // An exception leaves has_more true, so reading goes on behind what is damaged.
      try {
        const Element* const element = m_reader.Next();
        has_more = element;
        if (element) Add(*element, outer);
      } catch (const Common::Exception&) {  // what is damaged shows nothing
      }
    }
    // Marks that the stream left open end with it.
    m_marks.resize(outer);
  }

  void Add(const Element& element, size_t outer) {
    if (element.GetType() == Element::e_marked_content_begin) {
      m_marks.push_back({GetTexts(element), element.GetParentStructElement()});
    } else if (element.GetType() == Element::e_marked_content_end) {
      if (m_marks.size() > outer) m_marks.pop_back();
    } else if (m_goes(element)) {
      // This is asked before forms are entered, so one that goes as a whole isn't read.
      RemoveAround();
      RemoveFromStructure(FindElementOf(element));
    } else if (element.GetType() == Element::e_form) {
      Obj* const whole = FindElementOf(element);
      // The marks outside of the form stay on the stack, so what goes within it takes their texts
      // along, too.
      const IPDFElementReader::Scope form = m_reader.ScopedFormBegin();
      // The element that has the form as a whole stands around its content like a mark without
      // texts.
      m_marks.push_back({{}, whole});
      Read();
      m_marks.pop_back();
    }
  }

  void RemoveAround() {
    for (const Mark& mark : m_marks) {
      if (!mark.texts.empty()) m_lost.insert(mark.texts);
      RemoveFromStructure(mark.element);
    }
  }

  const StandInTexts::Goes& m_goes;
  std::set<std::string>& m_lost;
  ElementReaderImpl m_reader;
  std::vector<Mark> m_marks;  // that are open
};

}  // namespace

StandInTexts::StandInTexts(const Page& page, const Goes& goes, OCG::Context* layers) {
  Finder(goes, m_lost).Run(page, layers);
}

bool StandInTexts::Has(const Element& mark) const {
  return mark.GetType() == Element::e_marked_content_begin && !m_lost.empty() && m_lost.contains(GetTexts(mark));
}

Fate StandInTexts::LeaveOut(Element& mark, ElementWriter& out) const {
  // The mark must be one that Has accepts: it has a text, and so it has properties.
  Obj& properties = *mark.GetMCPropertyDict();
  // Properties that belong to no document are changed in place, and the mark stays. Otherwise a
  // new mark with a changed copy is written instead.
  if (!properties.GetDoc()) return RemoveTexts(properties), Fate::keep;
  Obj* const rest = properties.RequireDoc().AddObj(properties.GetDirect()->Clone());  // others may use it
  // Other entries, such as the MCID, stay in the copy, so the structure still finds its content.
  RemoveTexts(*rest);
  ElementBuilder builder;
  builder.Reset(&mark.GetGState());
  const Obj* const tag = mark.GetMCTag();
  out.WriteElement(builder.CreateMarkedContentBegin(tag ? tag->GetName() : "Span", rest));
  return Fate::replace;
}

void RemoveStandInTexts(const Obj& annot) { RemoveFromStructure(FindElement(annot)); }

}  // namespace qox::PDF
