// Edits the text of a frame that a command names. What is asked for is checked before anything changes.
//
//   FrameEditor editor(run);
//   const TextSpan chosen = editor.Choose();
//   editor.SetFont(chosen, {.is_bold = true});
//   editor.SetLines();
//   editor.Report();
#pragma once

#include <functional>

#include "editor/commands/text/FrameReport.h"
#include "editor/commands/text/TypingTools.h"
#include "editor/reflow/Reflow.h"
#include "editor/story/decoration/Decoration.h"

namespace qox::PDF::Editor {

struct TextSpan {
  size_t begin, end;  // places of the text

  size_t GetLength() const noexcept { return end - begin; }
};

class FrameEditor {
public:
  explicit FrameEditor(CommandRun& run);  // of the frame that its attribute "OID" names

  // What its attributes "Pos" and "GlyphCount" say, which the answer repeats. Without them, all text
  TextSpan Choose();
  size_t GetPlace() const;  // "Pos", which has to be there

  Story& GetStory() noexcept { return m_story; }
  const Frame& GetFrame() const noexcept { return m_story.frames[m_frame]; }
  const FrameText& GetText() const noexcept { return m_text; }
  const Letter* FindLetter(size_t place) const;  // for a blank, the one before it, else the one behind it

  void RequireEditable(TextSpan span) const;  // all that changes letters does so first

  struct Typed {
    size_t count;
    bool has_missing;
  };
  Typed Type(size_t place, const std::vector<TypedRun>& runs);
  void Delete(TextSpan span);
  bool SetFont(TextSpan span, const FontWish& wish);  // false: no font like that has some of the letters
  using ChangeDress = std::function<void(Dress& dress, const Look& look, const TextLine& line)>;
  void Restyle(TextSpan span, const ChangeDress& change);
  void SetBlanks(TextSpan span, const std::function<double(double blank, const TextLine& line)>& get);
  void Decorate(TextSpan span, DecorationKind kind, bool is_on);

  void FitText(std::shared_ptr<const SDF::ObjHolder> mark);  // all lines are set anew, as the mark of the frame says

  void SetLines(const ReflowSettings& settings = {.fitting = {.closest = kUsualClosest}});
  void Report(bool is_whole = false) { m_report.Write(m_run, is_whole); }

private:
  static Story& FindStory(CommandRun& run);
  void JoinWords(uint32_t first, uint32_t second);
  bool SetFont(uint32_t line, size_t begin, size_t end, const FontWish& wish);
  double MeasureLetterSize(size_t paragraph) const;
  void FitParagraph(size_t paragraph, double old_size);
  void Renew() { m_text = FrameText(m_story, GetFrame()); }

  CommandRun& m_run;
  EditSession& m_session;
  TypingTools& m_tools;
  Story& m_story;
  const size_t m_frame;
  FrameText m_text;
  const FrameReport m_report;
  struct Underlined {
    uint32_t begin, end;  // places in Story::added
    DecorationKind kind;
  };
  std::vector<Underlined> m_underlined;  // new text, which gets its lines once it stands in its place
};

}  // namespace qox::PDF::Editor
