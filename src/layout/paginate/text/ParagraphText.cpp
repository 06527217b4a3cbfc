/*
 * Shapes the text of a paragraph in portions, as lines ask for it, and keeps the result as
 * clusters that point into lists of pieces and glyphs. ShapeUpTo provides clusters and Take hands
 * them to a line; ShapeMore drops the taken ones before it adds a portion. A portion is divided by
 * direction, then by format, objects, control characters, font, script and gaps, until AddPiece
 * can shape what is left. The clusters have to be added in the order of reading, because m_before
 * and m_previous carry the last two characters from one to the next to find where lines may break.
 */
#include "layout/paginate/text/ParagraphText.h"

#include <algorithm>
#include <cmath>

#include "base/core/Rounding.h"
#include "base/text/BIDIwrap.h"
#include "base/text/Unicode.h"
#include "layout/paginate/fonts/Clusters.h"
#include "layout/paginate/inline/LineOrder.h"
#include "layout/paginate/insets/InlineObjects.h"
#include "layout/paginate/text/LineBreaks.h"
#include "layout/paginate/text/TextPieces.h"

namespace qox::Layout {
namespace {

constexpr uint32_t kPortion = 4096;  // of text that is shaped at a time

constexpr Unit kWidestSpacing = 2000, kHighestRaise = 1 << 20;  // glyphs have no room for more
constexpr Unit kWidestObject = 1 << 20;
constexpr uint32_t kEmDash = 0x2014;
constexpr uint32_t kJoiner = 0xFEFF;
constexpr uint32_t kObjectLength = 3;  // of the character that stands for it

void Stretch(std::span<ShapedGlyph> glyphs, double by) {
  for (ShapedGlyph& glyph : glyphs) {
    glyph.x = static_cast<int32_t>(std::lround(glyph.x * by));
    glyph.advance = static_cast<int32_t>(std::lround(glyph.advance * by));
    // The field has 16 bits, so the product is limited before the cast.
    glyph.extra = static_cast<int16_t>(std::clamp(glyph.extra * by, -32767.0, 32767.0));
  }
}

constexpr bool IsEuropeanLetter(uint32_t c) {  // Latin, Greek and Cyrillic ones
  // 0xD7 and 0xF7 are the signs for times and divided by, amid the accented letters.
  return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= 0xC0 && c < 0x250 && c != 0xD7 && c != 0xF7) ||
         (c >= 0x370 && c < 0x530);
}

}  // namespace

Fine SumAdvances(std::span<const ShapedGlyph> glyphs) {
  int32_t width = 0;
  for (const ShapedGlyph& glyph : glyphs)
    if (glyph.glyph != ShapedGlyph::kNoGlyph) width += glyph.advance + glyph.extra;
  return Fine(width);
}

// Nothing is taken, kept or shaped yet, so all positions start at the same byte.
ParagraphText::ParagraphText(PaginationRun& run, std::shared_ptr<const JoinedText> joined, uint32_t position)
    : m_run(run),
      m_joined(std::move(joined)),
      m_text(m_joined->text),
      m_start(position),
      m_kept_from(position),
      m_portion(position),
      m_position(position),
      m_shaped_to(position) {}

// The index counts from the first cluster that is not taken. ShapeMore sets m_taken back to 0 and
// moves the clusters, so the condition is worked out anew each time, and references to clusters
// from before the call must not be used after it.
bool ParagraphText::ShapeUpTo(size_t index) {
  while (m_taken + index >= m_clusters.size())
    if (!ShapeMore()) return false;
  return true;
}

void ParagraphText::Take(size_t count) {
  // With nothing taken at all, the index below would be -1.
  if (count == 0) return;
  m_taken += count;
  m_position = m_clusters[m_taken - 1].end;
}

bool ParagraphText::StartAgain() {
  // Works only while all clusters since the start are still there. Once ForgetTaken has dropped
  // some, m_kept_from lies behind m_start.
  if (m_kept_from != m_start) return false;
  m_taken = 0;
  m_position = m_start;
  return true;
}

ParagraphText ParagraphText::CopyRest() const {
  // Shaped clusters are reused only if the text is shaped to its end and the position lies in the
  // last portion, since m_is_uniform speaks of that portion alone. Otherwise the copy starts at
  // the position with nothing shaped.
  if (!m_is_uniform || m_portion > m_position || m_shaped_to < m_text.size()) return {m_run, m_joined, m_position};
  ParagraphText rest(*this);
  rest.ForgetTaken();
  // Now equal to m_kept_from, so that StartAgain works on the copy as well.
  rest.m_start = m_position;
  return rest;
}

// Drops what lines have taken, and moves the rest to the front.
void ParagraphText::ForgetTaken() {
  m_clusters.erase(m_clusters.begin(), m_clusters.begin() + static_cast<ptrdiff_t>(m_taken));
  m_taken = 0;
  m_kept_from = m_position;
  // These start at the full sizes, so that with no cluster left all pieces and glyphs go.
  uint32_t piece = static_cast<uint32_t>(m_pieces.size()), glyph = static_cast<uint32_t>(m_glyphs.size());
  // The smallest numbers have to be searched for: in text from right to left, the first cluster
  // has the last glyphs of its piece. Clusters without glyphs are passed over, as their
  // first_glyph points to nothing that is needed.
  for (const TextCluster& cluster : m_clusters) {
    piece = std::min(piece, cluster.piece);
    if (cluster.glyph_end > cluster.first_glyph) glyph = std::min(glyph, cluster.first_glyph);
  }
  m_pieces.erase(m_pieces.begin(), m_pieces.begin() + piece);
  m_glyphs.erase(m_glyphs.begin(), m_glyphs.begin() + glyph);
  for (TextCluster& cluster : m_clusters) {
    cluster.piece -= piece;
    if (cluster.glyph_end == cluster.first_glyph) continue;
    cluster.first_glyph -= glyph;
    cluster.glyph_end -= glyph;
  }
}

bool ParagraphText::ShapeMore() {
  if (m_shaped_to == m_text.size()) return false;
  ForgetTaken();
  // FindPortionEnd measures from m_shaped_to, which therefore moves on only when the portion is
  // done.
  const uint32_t begin = m_portion = m_shaped_to, end = FindPortionEnd();
  const LineItem whole{GetText(begin, end), 0, m_joined->right_to_left};
  std::vector<LineItem> stretches = OrderLine({&whole, 1}, m_joined->right_to_left);
  // By address, which is the order of reading, whatever order the stretches were returned in.
  std::ranges::sort(stretches, {}, [](const LineItem& item) { return item.text.data(); });
  m_is_uniform = stretches.size() == 1 && !stretches[0].right_to_left;
  for (const LineItem& stretch : stretches) {
    // The stretches are views into m_text, so the distance between the pointers is the position.
    const auto first = static_cast<uint32_t>(stretch.text.data() - m_text.data());
    AddStretch(first, first + stretch.text.size(), stretch.right_to_left);
  }
  m_shaped_to = end;
  return true;
}

// Behind a space where there is one, so that shaping sees whole words.
uint32_t ParagraphText::FindPortionEnd() const {
  if (m_text.size() - m_shaped_to <= kPortion) return m_text.size();
  const StringRef portion = m_text.SubView(m_shaped_to, kPortion);
  // A space in the first half does not count, as it would make the portion too short. One at 4000
  // ends it 4001 bytes on.
  if (const size_t space = portion.View().rfind(' '); space != std::string_view::npos && space > kPortion / 2)
    return m_shaped_to + static_cast<uint32_t>(space) + 1;
  // Without a fitting space, whole clusters are taken until at least 4096 bytes are reached. The
  // portion may get a little longer, but no cluster is cut in two.
  StringRef rest = m_text.SubView(m_shaped_to);
  while (!rest.empty() && rest.size() > m_text.size() - m_shaped_to - kPortion) TakeCluster(rest);
  return m_text.size() - rest.size();
}

void ParagraphText::AddStretch(uint32_t begin, uint32_t end, bool right_to_left) {
  // The first span that ends behind `begin`: with spans that end at 5 and 9, position 5 belongs to
  // the second. The spans have to cover the text to its end, or the loop would run past the last
  // one.
  auto span = std::ranges::upper_bound(m_joined->spans, begin, {}, &JoinedText::Span::end);
  for (; begin < end; ++span) {
    const uint32_t stop = std::min(end, span->end);
    AddText(begin, stop, span->format, right_to_left);
    begin = stop;
  }
}

void ParagraphText::AddText(uint32_t begin, uint32_t end, const ResolvedFormat* format, bool right_to_left) {
  auto object = std::ranges::lower_bound(m_joined->objects, begin, {}, &JoinedText::Object::position);
  for (; object != m_joined->objects.end() && object->position < end; ++object) {
    // Does nothing if the range is empty, as between two objects in a row.
    AddLetters(begin, object->position, format, right_to_left);
    AddObject(object->position, format, *object->element);
    begin = object->position + kObjectLength;
  }
  AddLetters(begin, end, format, right_to_left);
}

// Objects and marks are letters without glyphs. A line may end in front of an object, and behind it.
void ParagraphText::AddObject(uint32_t begin, const ResolvedFormat* format, const Element& element) {
  m_pieces.push_back({format, nullptr, m_joined->right_to_left});
  TextCluster cluster{begin + kObjectLength, static_cast<uint32_t>(m_pieces.size() - 1)};
  cluster.object = &element;
  cluster.width = ToFine(std::min(MeasureObject(m_run, element).width, kWidestObject));
  // A mark does not go through Describe, so the letters on both sides of it are judged as
  // neighbours when a break is looked for.
  if (IsMark(element))
    m_clusters.push_back(cluster);
  else
    AddCluster(cluster);
}

void ParagraphText::AddLetters(uint32_t begin, uint32_t end, const ResolvedFormat* format, bool right_to_left) {
  while (begin < end) {
    uint32_t stop = begin;
    // Keeps length 0 when the search below reaches `end`, as each control found before would have
    // stopped it.
    Control control{};
    while (stop < end && (!MayBeControl(m_text[stop]) || !(control = FindControl(GetText(stop, end))).length)) ++stop;
    if (stop > begin) {
      uint32_t start = begin;
      for (FontPiece& piece : m_run.fonts.Choose(format, GetText(begin, stop))) {
        // The ends of font pieces count from `begin`, not from the start of the text.
        const uint32_t end_of_face = begin + piece.end;
        while (start < end_of_face) {
          // Each AddPiece updates m_previous, so FindApart compares the first letter of a piece
          // with the last one of the piece before.
          uint32_t next = right_to_left ? end_of_face : FindApart(start, end_of_face);
          next = start + FindScriptEnd(GetText(start, next));
          // Letters that font, script or a gap divide make the portion not uniform, and CopyRest
          // then shapes them again.
          m_is_uniform &= start == begin && next == stop;
          AddPiece(start, next, format, piece.face, right_to_left);
          start = next;
        }
      }
    }
    begin = stop + control.length;
    if (control.length) AddSignal(begin, format, control.signal);
    // In "a-b" with a joiner behind the hyphen, CanBreakLine sees the joiner in front of b and
    // finds no rule that allows a break.
    if (control.is_joiner && m_previous == '-') m_previous = kJoiner;  // the line goes on behind it
  }
}

// Where the next letter stands a little apart from what is before it. So does the first one, from what came last.
uint32_t ParagraphText::FindApart(uint32_t begin, uint32_t end) {
  if (!m_joined->sets_letters_apart && !m_joined->sets_digits_apart) return end;
  StringRef rest = GetText(begin, end);
  uint32_t previous = m_previous;
  while (!rest.empty()) {
    const uint32_t place = end - rest.size(), next = rest.PopFrontCodePoint();
    if (StandApart(previous, next)) {
      // An ideograph and then "a" takes two calls: the first ends the piece in front of the "a",
      // the second begins with it and widens the ideograph, which is the last cluster by then.
      if (place > begin) return place;
      WidenLast();
    }
    previous = next;
  }
  return end;
}

bool ParagraphText::StandApart(uint32_t previous, uint32_t next) const {
  const bool is_first = IsIdeograph(previous);
  // Just one of the two may be an ideograph. The other one then decides which setting applies, and
  // a space or a sign gets no gap.
  if (is_first == IsIdeograph(next)) return false;
  const uint32_t other = is_first ? next : previous;
  if (other >= '0' && other <= '9') return m_joined->sets_digits_apart;
  return m_joined->sets_letters_apart && IsEuropeanLetter(other);
}

// By a quarter of the font's size. What ends a piece has nothing behind it there that would have to move.
void ParagraphText::WidenLast() {
  // Signals and objects have no glyph that could carry the gap.
  if (m_clusters.empty() || m_clusters.back().glyph_end == m_clusters.back().first_glyph) return;
  TextCluster& last = m_clusters.back();
  ShapedGlyph& glyph = m_glyphs[last.glyph_end - 1];
  const int32_t extra = std::min(glyph.extra + m_pieces[last.piece].format->size * kFinePerUnit / 4, 32767);
  // The width of a cluster has to stay the sum of its glyphs, so both grow by the same amount,
  // even where the limit of 16 bits cuts it.
  last.width += Fine(extra - glyph.extra);
  glyph.extra = static_cast<int16_t>(extra);
}

void ParagraphText::AddSignal(uint32_t end, const ResolvedFormat* format, Signal signal) {
  m_pieces.push_back({format, nullptr, m_joined->right_to_left});
  TextCluster cluster{end, static_cast<uint32_t>(m_pieces.size() - 1)};
  cluster.signal = signal;
  m_clusters.push_back(cluster);
  m_clusters.back().can_begin_line = signal == Signal::tab;
  // As if a space had come, so that a line may begin with the next letter. Without a signal, the
  // letters around the control character remain neighbours.
  if (signal != Signal::none) m_before = m_previous = ' ';
}

// Glyphs come from left to right, clusters in the order of reading.
void ParagraphText::AddPiece(uint32_t begin, uint32_t end, const ResolvedFormat* format,
                             std::shared_ptr<FT::FreeTypeFace> face, bool right_to_left) {
  ShapeSettings settings{.features = ChooseFeatures(*format), .right_to_left = right_to_left};
  // Limited before it is multiplied, so that the product stays small.
  settings.spacing = std::clamp(format->spacing, -kWidestSpacing, kWidestSpacing) * kFinePerUnit;
  const Unit raise = m_run.fonts.GetHeight(format, face).raise + format->raise;
  // Negated, since a raise is counted upwards and the origin downwards.
  settings.origin_y = -std::clamp(raise, -kHighestRaise, kHighestRaise) * kFinePerUnit;
  // The text around the piece goes along, because in joined scripts such as Arabic the form of a
  // letter depends on its neighbours.
  settings.before = GetText(0, begin);
  settings.behind = m_text.SubView(end);
  const TimedSection timed(m_run.info.timer, SectionTimer::e_text_shaping);
  const std::span<const ShapedGlyph> glyphs = m_run.shaper.Shape(GetText(begin, end), *face, settings).glyphs;
  const auto piece = static_cast<uint32_t>(m_pieces.size()), first = static_cast<uint32_t>(m_glyphs.size());
  m_pieces.push_back({format, std::move(face), right_to_left});
  m_glyphs.insert(m_glyphs.end(), glyphs.begin(), glyphs.end());
  if (format->stretch != 100) Stretch(std::span(m_glyphs).subspan(first), format->stretch / 100.0);

  const size_t first_cluster = m_clusters.size();  // `end` holds their length at first
  size_t count = first_cluster;
  // Room for one cluster per glyph, the most there can be; what is left over is cut off below.
  m_clusters.resize(first_cluster + std::max<size_t>(glyphs.size(), 1), {0, piece});
  Fine pen;
  for (uint32_t i = 0; i < glyphs.size(); ++i) {
    const ShapedGlyph& glyph = m_glyphs[first + i];
    // A glyph with 0 bytes belongs to the cluster before it: glyphs with 1, 0 and 2 bytes make two
    // clusters, the first with two glyphs.
    if (glyph.cluster_bytes || i == 0) m_clusters[count++] = {glyph.cluster_bytes, piece, first + i, first + i, pen};
    TextCluster& cluster = m_clusters[count - 1];
    cluster.glyph_end = first + i + 1;
    if (glyph.glyph == ShapedGlyph::kNoGlyph) continue;
    pen += Fine(glyph.advance + glyph.extra);
    cluster.width = pen - cluster.x;
  }
  m_clusters.resize(std::max(count, first_cluster + 1));  // text without glyphs is one, too
  const std::span clusters = std::span(m_clusters).subspan(first_cluster);
  // Has to come before the lengths are added up, as they are summed in the order of reading.
  if (right_to_left) std::ranges::reverse(clusters);
  for (TextCluster& cluster : clusters) {
    // Turns lengths into positions: from 10, lengths of 1 and 3 give the ends 11 and 14. The last
    // cluster takes all up to `end`, so that no byte of the piece is left without one.
    cluster.end = &cluster == &clusters.back() ? end : std::min(begin + cluster.end, end);
    Describe(cluster, begin);
    begin = cluster.end;
  }
}

void ParagraphText::AddCluster(const TextCluster& cluster) {
  // ForgetTaken leaves m_position at the end of what it dropped, so an empty list still tells
  // where the cluster begins.
  const uint32_t begin = m_clusters.empty() ? m_position : m_clusters.back().end;
  m_clusters.push_back(cluster);
  Describe(m_clusters.back(), begin);
}

// By its text, which begins here
void ParagraphText::Describe(TextCluster& cluster, uint32_t begin) {
  const bool is_first = begin == 0;
  StringRef text(m_text.data() + begin, cluster.end - begin);
  // Only the first character sets the properties; the others just move m_before and m_previous on.
  // An e with a combining accent counts as an e, but the next cluster has the accent before it.
  for (bool first = true; !text.empty(); first = false) {
    uint32_t code_point = text.Bytes()[0];
    if (code_point < 0x80)
      text.TakeFront(1);
    else if (!Uni::TryCodePointFromUTF8(text.Bytes(), text.size(), &code_point))
      text = {};
    else
      text.PopFrontCodePoint();
    if (first) {
      cluster.is_space = IsSpace(code_point);
      cluster.takes_room = TakesRoom(code_point);
      cluster.is_measured_space = IsMeasuredSpace(code_point);
      cluster.is_soft_hyphen = code_point == kSoftHyphen;
      // Unless the document allows it, no line ends behind a hyphen or an em dash, whatever
      // CanBreakLine says.
      const bool may_break = m_run.document.breaks_behind_dashes || (m_previous != '-' && m_previous != kEmDash);
      cluster.can_begin_line = !is_first && may_break && CanBreakLine(m_before, m_previous, code_point);
    }
    // Only now, as the test above needs the two characters in front of this one.
    m_before = m_previous;
    m_previous = code_point;
  }
}

}  // namespace qox::Layout
