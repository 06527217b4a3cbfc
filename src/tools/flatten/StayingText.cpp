/*
 * Finds texts that can be lifted above everything else on a page without a visible change.
 * TextWalk lists the texts and rules out those whose state forbids it, such as blended or masked
 * ones. FindStayingText then draws the page as it is and with the remaining texts on top, compares
 * both within the box of each text, and repeats this while texts drop out. A text that has dropped
 * out never comes back.
 */
#include "tools/flatten/StayingText.h"

#include <optional>
#include <vector>

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"
#include "tools/content/PagePicture.h"
#include "tools/content/TextKey.h"

namespace qox::PDF {
namespace {

constexpr uint32_t kFilled = 0, kInvisible = 3;

struct Text {
  std::string key;
  Rect box;
  bool stays;
};

bool IsPlain(const GState& state) {
  const BlendMode mode = state.GetBlendMode();
  // The opacity of strokes doesn't matter, since text in a stroking mode is ruled out in Add.
  return !state.GetSoftMask() && state.GetFillOpacity() >= 1 &&
         (mode == BlendMode::normal || mode == BlendMode::compatible);
}

class TextWalk {
public:
  explicit TextWalk(const FlattenSettings& settings) : m_settings(settings) { m_reader.keeps_content = true; }

  std::vector<Text> Read(const Page& page, OCG::Context* layers) {
    const IPDFElementReader::Scope content = m_reader.ScopedBegin(page, layers);
    Walk(true);
    return std::move(m_texts);
  }

private:
  void Walk(bool is_plain) {
    for (bool has_more = true; has_more;) {
      try {
        const Element* const element = m_reader.Next();
        has_more = element;
        if (!element || !element->IsOCVisible()) continue;
        if (element->GetType() == Element::e_text) Add(*element, is_plain);
        if (element->GetType() == Element::e_form) Enter(*element, is_plain);
      } catch (const Common::Exception&) {  // what is damaged shows nothing
      }
    }
  }

  void Add(const Element& text, bool is_plain) {
    const GState& state = text.GetGState();
    if (!state.GetFont() || text.GetCharIterator() == text.GetCharIteratorEnd()) return;
    const uint32_t mode = state.GetTextRenderMode();
    const bool is_glyph_content = state.GetFont().GetType() == Font::e_Type3;
    const ColorSpace& space = state.GetFillColorSpace();
    // This is only a first verdict; the comparison of pictures can withdraw it but not grant it.
    const bool stays = is_plain && IsPlain(state) && (mode == kFilled || mode == kInvisible) &&
                       !(is_glyph_content && m_settings.has_hard_glyphs) &&
                       !(space && space.GetType() == ColorSpace::e_pattern);
    Rect box;
    text.GetBBox(box);
    m_texts.push_back({GetTextKey(text), box, stays});
  }

  void Enter(const Element& element, bool is_plain) {
    const SDF::Obj* const form = element.GetXObject();
    // Guards against a form that draws itself, which would recurse without end.
    if (!m_open.insert(form).second) return;
    bool is_isolated = false, is_knockout = false;
    // A group is composed as a whole, so its own opacity, blending and mask apply to all texts in
    // it. A form that is no group passes on the verdict from outside.
    if (element.GetFormXObj().GetTransparencyGroup(is_isolated, is_knockout))
      is_plain = is_plain && !is_knockout && IsPlain(element.GetGState());
    try {
      const IPDFElementReader::Scope content = m_reader.ScopedFormBegin();
      Walk(is_plain);
    } catch (const Common::Exception&) {  // it can't be opened
    }
    // Stands behind the catch, so that a form that failed to open is closed here, too, and can be
    // tried again at its next use.
    m_open.erase(form);
  }

  const FlattenSettings& m_settings;
  ElementReaderImpl m_reader;
  std::vector<Text> m_texts;
  std::set<const SDF::Obj*> m_open;
};

// Equal texts, which lie in one place, have one fate.
std::set<std::string> GetKeys(const std::vector<Text>& texts) {
  std::set<std::string> keys;
  for (const Text& text : texts)
    if (text.stays) keys.insert(text.key);
  // Needs a pass of its own after the first: one text that leaves withdraws the key for all its
  // equals, wherever they are in the list.
  for (const Text& text : texts)
    if (!text.stays) keys.erase(text.key);
  return keys;
}

}  // namespace

std::set<std::string> FindStayingText(const Page& page, const FlattenSettings& settings, OCG::Context* layers,
                                      RenderPage& renderer) {
  constexpr int kRounds = 3;  // texts below one that leaves would cover it
  std::vector<Text> texts = TextWalk(settings).Read(page, layers);
  std::set<std::string> keys = GetKeys(texts);
  // Without candidates, nothing has to be drawn.
  if (keys.empty()) return keys;
  const std::set<std::string> nothing;
  // The page as it should look, with no text left out; it serves all rounds.
  const PagePicture wanted(page, layers, renderer, {nothing});
  for (int round = 0; round < kRounds && !keys.empty(); ++round) {
    std::optional<PagePicture> ground;  // only seldom needed
    // Drawn anew in each round, since the texts that dropped out are now part of the ground below
    // the others.
    const PagePicture shown(page, layers, renderer,
                            {.left_out = keys, .is_on_top = true, .is_clipped = settings.clips_text});
    bool has_changed = false;
    for (Text& text : texts) {
      if (!text.stays) continue;
      const PagePicture::Box box = wanted.ToPixels(text.box);
      const auto different = static_cast<double>(wanted.CountDifferences(shown, box));
      if (different == 0) continue;
      if (!ground) ground.emplace(page, layers, renderer, PagePicture::Choice{keys});
      // The ground lacks the texts that shown has on top, so the pixels that differ between them
      // are the visible ink.
      const auto ink = static_cast<double>(ground->CountDifferences(shown, box));
      // Both limits must hold. With a share of 0.1 and 150 pixels, 80 different pixels of 1,000
      // inked ones pass, while 200 of 4,000 are within the share but too many. Without any ink, a
      // single different pixel is too much.
      text.stays = different <= settings.covered_share * ink && different <= settings.covered_pixels;
      has_changed |= !text.stays;
    }
    if (!has_changed) break;
    // Taken from the whole list again, so that the equals of a text that dropped out lose their
    // key with it.
    keys = GetKeys(texts);
  }
  return keys;
}

}  // namespace qox::PDF
