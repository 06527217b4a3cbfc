// Rewrites the content of a page element by element. What others share with it, such as forms, stays as it is for them.
#pragma once

#include <string>
#include <vector>

#include "pdf/content/ElementWriter.h"
#include "pdf/doc/Page.h"

namespace qox::PDF {

namespace OCG {
class Context;
}

enum class Fate : uint8_t {
  keep,
  drop,
  replace,  // what stands for it was written
  insert,   // what was written stands in front of the element, which stays
  mark      // the same for marks, which change nothing about the element
};

// The cell of a pattern is drawn again and again. Its steps are in the space that the matrix leads from.
struct Tiling {
  Matrix2D to_page;
  double x_step, y_step;
  Rect painted;  // what the pattern fills, on the page; without area when the element doesn't show it
};

// Is asked about all that the reader returns, marks too. Elements are on the page wherever their content is. What a
// judge writes begins with the transformation that the elements before have left.
class ContentJudge {
public:
  // False: the element stays, with all that it shows and paints with.
  virtual bool IsTouched(const Element& element) = 0;
  virtual Fate Decide(Element& element, ElementWriter& out) = 0;  // about one that is touched
  // Text that is touched may lose some of its characters: which stay. Empty: Decide tells.
  virtual std::vector<bool> ChooseGlyphs(const Element& /*text*/) { return {}; }
  // Text that stays may get other codes, which take the same room. True when it does.
  virtual bool Recode(const Element& /*text*/, std::string& /*codes*/) { return false; }

  // Around the elements of the page, and of each form, cell or mask at each place where it is drawn. The matrix leads
  // from there to the page.
  virtual void BeginContent(const SDF::Obj& /*content*/, const Matrix2D& /*place*/) {}
  virtual bool EndContent(ElementWriter& /*out*/) { return false; }  // true: it has written something
  // Of a form, cell or mask that changes, for who keeps numbers of marks or shares copies between pages
  virtual void OnCopy(SDF::Obj& /*copy*/) {}

  const Tiling* tiling = nullptr;  // of the pattern that the element is in
  // Then the page is written anew even when all that it shows stays, and what the judge fails at is gone.
  bool keeps_nothing_unread = false;
  // Then a page fails whose text would be lost, as its font can't be read. Other readers may show it.
  bool loses_no_text = false;
  // Then a form that is touched is judged each time it is drawn, even twice in one place; patterns and masks are not.
  bool judges_each_drawing = false;
  bool packs_content = true;  // a waste for pages that are read at once and never saved

protected:
  ~ContentJudge() = default;
};

// Forms, the cells of patterns and soft masks are content, too: a copy is made for each place where it changes. What
// can't be read is gone. False: all was kept, and nothing is written. After an error the page is as before. The layers,
// which may be null, decide what elements say of their visibility.
bool RewritePage(Page page, ContentJudge& judge, OCG::Context* layers = nullptr);

// For an element that a judge decides about: a pattern that it no longer paints with would stay in the file. The
// elements after it have theirs.
void LeaveOutPattern(GState& state, bool fill);

// Some characters of shown text, each where it stands now
void WriteGlyphs(Element& text, const std::vector<bool>& are_kept, ElementWriter& out);
void WriteGlyphs(Element& text, const CharData& first, const CharData& last, ElementWriter& out);  // and all between

}  // namespace qox::PDF
