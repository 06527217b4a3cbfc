// Content in a document of its own, and what it reads as: a word for each element.
#pragma once

#include <string>

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

// Holds a document together with one resource dictionary, which Add fills and Read passes to the
// reader. What a test adds is therefore found by content that it reads later.
struct ContentDoc {
  SDF::Obj* Stream(StringRef content) { return doc->CreateIndirectStream(content.data(), content.size(), nullptr); }
  // A form, whose entries the caller may add to.
  SDF::Obj* Form(StringRef content) {
    SDF::Obj* form = Stream(content);
    form->PutName("Subtype", "Form");
    return form;
  }
  SDF::Obj* Add(const char* category, const char* name, SDF::Obj* resource) {
    // The dictionary of a category is made when its first resource arrives.
    SDF::Obj* names = resources->FindObj(category);
    (names ? names : resources->PutDict(category))->Put(name, resource);
    return resource;
  }
  // The font gets no Subtype, so a test that needs a certain kind has to put it in.
  SDF::Obj* AddFont(const char* name) {
    SDF::Obj* font = doc->CreateIndirectDict();
    font->PutName("Type", "Font");
    return Add("Font", name, font);
  }

  // The reference keeps the document after the temporary PDFDoc is gone. It must stay declared
  // before resources, whose initializer uses it.
  RefPtr<SDF::Document> doc = PDFDoc().GetHandle();
  SDF::Obj* resources = doc->CreateIndirectDict();
};

inline std::string Describe(const Element& e) {
  switch (e.GetType()) {
    case Element::e_null:
      return "null";
    case Element::e_path: {
      std::string text;
      // The code of a segment is its index in the string, from 1 for m to 6 for h. A filled and
      // stroked triangle reads as mllh:fS.
      for (const uint8_t code : e.GetPathTypes()) text += "?mlcCrh"[code];
      text += ':';
      if (e.IsFilled()) text += e.IsWindingFill() ? "f" : "f*";
      if (e.IsStroked()) text += 'S';
      if (e.IsClippingPath()) text += e.IsClipWindingFill() ? "W" : "W*";
      return text;
    }
    case Element::e_text_begin:
      return "BT";
    case Element::e_text_end:
      return "ET";
    case Element::e_text: {
      // The fraction is cut off, so an adjustment between -1 and 1 does not show: 120.7 after A
      // reads as (A)120, and 0.5 as (A).
      const auto adjustment = static_cast<int>(e.GetPosAdjustment());
      return "(" + e.GetTextData().ToStdString() + ")" + (adjustment ? std::to_string(adjustment) : "");
    }
    case Element::e_text_new_line: {
      double x, y;
      e.GetNewTextLineOffset(x, y);
      return "Td" + std::to_string(static_cast<int>(x)) + "," + std::to_string(static_cast<int>(y));
    }
    case Element::e_image:
      return "image";
    case Element::e_inline_image:
      // The number is the size of the image data, which shows where the reader found its end.
      return "inline" + std::to_string(e.GetImageDataSize());
    case Element::e_shading:
      return "sh";
    case Element::e_form:
      return "form";
    case Element::e_group_begin:
      return "q";
    case Element::e_group_end:
      return "Q";
    case Element::e_marked_content_begin:
      return std::string("/") + e.GetMCTag()->GetName();
    case Element::e_marked_content_end:
      return "EMC";
    case Element::e_marked_content_point:
      return std::string("/") + e.GetMCTag()->GetName() + "!";
  }
  // Other kinds of elements give an empty word, which ReadOn passes over without a space.
  return {};
}

// All elements up to the end of the level. An error reads as its message.
inline std::string ReadOn(IPDFElementReader& reader) {
  std::string text;
  for (bool at_end = false; !at_end;) {
    std::string word;
    try {
      const Element* element = reader.Next();
      // Set before the element is described, and left false when Next throws, so reading goes on
      // after an error. The loop ends only if the reader gets past the faulty place by itself.
      at_end = !element;
      if (element) word = Describe(*element);
    } catch (const Common::Exception& error) {
      word = "<" + error.GetMessage() + ">";
    }
    if (!text.empty() && !word.empty()) text += ' ';
    text += word;
  }
  return text;
}

// Makes a new stream and a new reader for each call, so no state carries over but the resources of
// the document.
inline std::string Read(ContentDoc& doc, StringRef content) {
  ElementReaderImpl reader;
  reader.Begin(*doc.Stream(content), doc.resources);
  return ReadOn(reader);
}

}  // namespace qox::PDF
