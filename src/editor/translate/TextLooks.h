// What the text of a page looks like.
//
//   TextLooks looks(page);
//   looks.Get(letter.position).size
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "editor/page/edit/ItemEdits.h"
#include "editor/story/Story.h"
#include "pdf/doc/Page.h"
#include "pdf/font/Font.h"

namespace qox::PDF::Editor {

struct TextLook {
  // By its name: documents have several subsets of one font
  struct Face {
    std::string name{}, plain_name{};  // without the tag of a subset; the second one only has letters and digits
    std::string family{};
    bool is_bold = false, is_italic = false;
  };

  std::shared_ptr<const Face> face = std::make_shared<Face>();
  double size = 0;      // as the page shows it
  double rise = 0;      // of the baseline, on the page
  double width = 100;   // of the letters, in per cent
  Paint paint{};        // of their insides, else of their outlines
  uint32_t colour = 0;  // the same as 0xRRGGBB

  bool LooksLike(const TextLook& other) const;  // readers see no difference
};

// Of a string in the content, where it stands and what it takes from there
struct ShownString {
  Point place{}, along{}, up{};  // on the page: the first code, and the directions of its letters, of length 1
  bool is_plain = false;         // filled with one colour that covers what lies below it
};

class TextLooks {
public:
  explicit TextLooks(const Page& page);
  const TextLook& Get(int32_t position) const;                   // before all edits; see Letter::position
  TextLook Get(const Story& story, const Letter& letter) const;  // with what edits have changed
  const ShownString* FindString(int32_t position) const;         // null for text that no content has yet
  const TextLook::Face& GetFace(const Story& story, const Letter& letter) const { return *FindFace(story, letter); }

private:
  using Face = std::shared_ptr<const TextLook::Face>;
  const Face& FindFace(const Story& story, const Letter& letter) const;

  mutable std::map<const SDF::Obj*, Face> m_new_faces;  // by the fonts of new letters
  std::vector<std::pair<int32_t, TextLook>> m_looks;    // each up to the next one
  std::vector<std::pair<int32_t, ShownString>> m_strings;
};

}  // namespace qox::PDF::Editor
