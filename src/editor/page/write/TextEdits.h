// What edited text comes to in the content of its page: codes that go, codes that move, and new text beside them.
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "editor/page/edit/ItemEdits.h"
#include "pdf/content/Element.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/font/Font.h"

namespace qox::PDF::Editor {

// In marks and in dictionaries of documents
constexpr char kObjectMark[] = "MirokObject", kFrameType[] = "Galley", kParagraphType[] = "Para", kTabMark[] = "Tab",
               kHyphenMark[] = "LineHyphen";

// What edits have changed in how text is shown: old text, and new one, which else looks like the text around it
struct Dress {
  double size = 1;     // of its size
  double width = 1;    // of that of its letters
  double rise = 0;     // above the line, in units of the page, before the line is made smaller
  double spacing = 0;  // the same, behind each code
  std::optional<Paint> fill{}, stroke{};
  std::optional<double> line_width{};  // of outlines, which are drawn then

  double GetLength() const noexcept { return size * width; }
};

// Says to which frame and paragraph text belongs from here on, or that it stands behind a tab.
struct TextMark {
  std::shared_ptr<const SDF::ObjHolder> frame{};  // its dictionary; null: as before
  std::string paragraph{};                        // by its name in the resources of the page; empty: as before
  bool has_tab = false;
};

// Looks like the text around the code that it belongs to
struct NewText {
  Font font;
  std::string codes;
  std::shared_ptr<const Dress> dress;      // null: nothing
  Point shift{};                           // on the page, from where that code stood to where this begins
  Point end{};                             // on the page, where it ends
  double scale = 1;                        // of its line
  Point tracking{};                        // on the page, how much further its codes stand apart
  bool is_behind = false;                  // in the content; else in front of the code
  bool has_tab = false;                    // in front of it
  bool is_line_hyphen = false;             // where a line divides a word
  std::shared_ptr<const TextMark> mark{};  // in front of it, where another paragraph begins
};

struct CodeChange {
  Point shift{};
  double scale = 1;
  Point tracking{};                      // from this code to the next one
  std::shared_ptr<const Dress> dress{};  // null: nothing
  bool is_gone = false;

  bool IsNothing() const noexcept {
    return !is_gone && shift == Point{} && scale == 1 && tracking == Point{} && !dress;
  }
};

struct CodeEdit : CodeChange {
  // In front of it, which is no change
  bool has_tab = false;
  std::shared_ptr<const TextMark> mark{};
  std::vector<NewText> added{};

  bool IsNothing() const noexcept { return CodeChange::IsNothing() && added.empty(); }
};

// Text that the content doesn't have yet
struct PlacedText {
  Point along{1, 0};  // the direction of its lines on the page
  double size = 0;
  std::vector<NewText> texts{};  // shifted from the origin of the page
};

struct TextEdits {
  std::unordered_map<std::string, TextMark> marks;  // in front of texts, by GetTextKey; others of the kind go
  std::unordered_map<std::string, std::vector<CodeEdit>> texts;  // by GetTextKey, with an edit for each code
  std::unordered_map<std::string, Rect> rooms;                   // of the same texts: what they take on the page now
  std::unordered_map<std::string, Rect> clips;      // by GetClipKey: what these have to show now, on the page
  std::unordered_map<uint32_t, PlacedText> placed;  // by the items that show it
  std::set<std::string> old_texts;                  // that marks in the content say for text which has changed: they go
};

std::string GetClipKey(const Element& clip);
std::optional<Rect> GetClipBox(const Element& clip);  // on the page; none when it is no upright rectangle
void WriteClip(Element& clip, const Rect& box, ElementWriter& out);

bool IsTextMark(const Element& element);
bool IsHyphenMark(const Element& element);  // which belongs to the text before it
void WriteTextMark(const TextMark& mark, ElementWriter& out);
// The edits are as if it still stood at its old place: what has moved it since moves them, too.
void WriteEditedText(Element& text, const Matrix2D& old_place, const std::vector<CodeEdit>& edits, ElementWriter& out);
// In the state and the space that the builder is in. The move is on the page.
void WritePlacedText(const PlacedText& text, const Matrix2D& move, ElementBuilder& builder, ElementWriter& out);
// False when the mark doesn't say an old text.
bool WriteMarkWithoutText(const Element& mark, const TextEdits& edits, ElementWriter& out);
std::string GetReplacementText(const Element& mark);  // empty when there is none

}  // namespace qox::PDF::Editor
