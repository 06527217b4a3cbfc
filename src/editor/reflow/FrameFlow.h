// Lets the words of paragraphs flow from line to line, within the frame that the paragraphs are in.
#pragma once

#include "editor/recognition/DrawnBoxes.h"
#include "editor/recognition/PictureGaps.h"
#include "editor/reflow/LineChoice.h"
#include "editor/reflow/Reflow.h"

namespace qox::PDF::Editor {

class FrameFlow {
public:
  // All frames of the story share what is drawn on its page, which is only read when one needs it.
  FrameFlow(Story& story, size_t frame, WordDivider& divider, std::optional<DrawnBoxes>& drawn)
      : m_story(story),
        m_number(static_cast<uint32_t>(frame)),
        m_frame(story.frames[frame]),
        m_divider(divider),
        m_drawn(drawn) {
    for (uint32_t i = m_frame.begin; i < m_frame.end; ++i)
      if (story.paragraphs[i].end - story.paragraphs[i].begin > 1) m_longer.push_back(&story.paragraphs[i]);
  }

  // From the line on, as far as needed. All flow together.
  void Add(size_t paragraph, uint32_t line);
  void AddAll();  // paragraphs of the frame, from their first lines on

  // When there is no room for more lines, letters move closer to each other, then all text of the frame becomes
  // smaller. False: even that doesn't help. The lines go into the map by their paragraphs, which still have their old
  // ones. Where text can go on in another frame, this one takes no more room than it has. With a scale, it is that of
  // the text, and stays.
  bool Run(const Fitting& fitting, std::map<size_t, std::vector<TextLine>>& lines, double scale = 1,
           bool has_next = false);

private:
  struct Flow {
    Paragraph* paragraph;
    uint32_t first;  // the line that text flows from
    Pieces text;
    LineRoom room{};
    std::vector<ChosenLine> lines{};

    uint32_t CountOldLines() const noexcept { return paragraph->end - first; }
  };
  // How text is set, so that it fills its frame: see Fitting
  struct Measures {
    double scale = 1, leading = 1;
    double tracking = 0, blank = 0;  // of the size
    double gap = 0;                  // between paragraphs, in points
  };

  void Choose(Flow& flow);
  bool Try(const Measures& measures, bool only_longer, double height);
  bool TryAll(bool only_longer);
  bool ShrinkText(const Fitting& fitting, double height);
  void StretchText(const Fitting& fitting, double height);
  double GetHeight() const;
  double GetOldHeight() const;
  double GetFreeHeight() const;
  size_t CountLines(uint32_t paragraph) const;
  double GetBaseline(const Paragraph& paragraph) const;
  Stretch GetPlace(const Paragraph& paragraph, uint32_t line, double baseline) const;
  double GetNear(const Paragraph& paragraph, uint32_t line) const;
  double FindNextEdge(const Paragraph& paragraph) const;
  double GetFar(const Paragraph& paragraph, uint32_t line) const;
  double FindColumnEnd(const Paragraph& paragraph) const;
  double GetDrop(const Paragraph& paragraph, size_t line) const;
  std::vector<TextLine> MakeLines(Flow& flow);
  void Fill(TextLine& line, const Flow& flow, size_t number);
  void AddPieces(TextLine& line, const Flow& flow, size_t number);
  void RenewDots(TextLine& line, const Piece& piece);
  double PlaceText(double room);
  double Grow(double edge, double room);
  void PlaceLines(double down, std::map<size_t, std::vector<TextLine>>& lines) const;

  Story& m_story;
  const uint32_t m_number;
  Frame& m_frame;
  WordDivider& m_divider;
  std::optional<DrawnBoxes>& m_drawn;
  std::vector<const Paragraph*> m_longer;  // those of the frame that have several lines: they show its edges
  std::optional<PictureGaps> m_gaps;       // while text flows
  std::map<size_t, Flow> m_flows;          // by paragraphs
  Measures m_measures;
  mutable std::map<const Paragraph*, double> m_next_edges;   // where further lines of single ones begin
  mutable std::map<const Paragraph*, double> m_column_ends;  // that lines may reach
};

}  // namespace qox::PDF::Editor
