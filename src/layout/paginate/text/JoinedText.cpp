/*
 * Turns a paragraph into one string with spans of formats, and notes at which bytes objects and
 * page-dependent texts stand in it. JoinText does so for the whole paragraph. JoinRest does it
 * again for a later page, where fields before a given position repeat what they said and the
 * others are worked out anew. Both go through Join, which takes a single plain run as it is and
 * leaves the rest to a Joiner. All positions are byte offsets into the joined text, so whatever
 * replaces the text must keep them in step.
 */
#include "layout/paginate/text/JoinedText.h"

#include "base/core/Rounding.h"
#include "base/text/BIDIwrap.h"
#include "base/text/Unicode.h"
#include "layout/elements/insets/Insets.h"
#include "layout/paginate/fields/FieldText.h"
#include "layout/paginate/inline/LineOrder.h"
#include "layout/paginate/insets/InlineObjects.h"
#include "layout/paginate/text/FittedNumber.h"
#include "layout/paginate/text/Ground.h"
#include "layout/paginate/text/TextPieces.h"
#include "layout/values/Contrast.h"
#include "layout/values/Fine.h"

namespace qox::Layout {
namespace {

constexpr Unit kHalfPoint = 20;
constexpr const char *kMark = "\xEF\xBB\xBF", *kObject = "\xEF\xBF\xBC";  // U+FEFF, U+FFFC

// New numbers are underlined, those that are gone are struck through.
ResolvedFormat MarkChange(ResolvedFormat format, ItemChange change, uint32_t color) {
  if (change == ItemChange::none) return format;
  format.color = color;
  if (change == ItemChange::removed) {
    format.flags |= e_strike;
  } else {
    format.underline = Underline::plain;
    format.underline_color = color;
  }
  return format;
}

constexpr bool HasOwnCapitals(const ResolvedFormat& format) {
  return format.flags & (e_all_capitals | e_small_capitals);
}

// In French, word processors leave these accents out.
uint32_t GetFrenchCapital(uint32_t letter) {
  // Letters that aren't listed, such as ç, keep their accents and get their usual capital.
  constexpr std::pair<std::u32string_view, char> kPlain[] = {
      {U"àáâ", 'A'}, {U"èéê", 'E'}, {U"ìíî", 'I'}, {U"òóô", 'O'}, {U"ùúû", 'U'}};
  for (const auto& [accented, plain] : kPlain)
    if (accented.find(letter) != accented.npos) return static_cast<uint8_t>(plain);
  return Uni::UpperCase(letter);
}

Fine MeasureText(PaginationRun& run, const ResolvedFormat* format, StringRef text) {
  return SumAdvances(ShapeText(run, format, text));
}

// A line full of the sign says that the text has no room.
std::string FillWithHashes(PaginationRun& run, const ResolvedFormat* format, int64_t room) {
  // At least 1, so that a sign without width can't lead to a division by zero. Even the narrowest
  // room gets one sign, and none gets more than 1000.
  const int64_t sign = std::max(MeasureText(run, format, "#").value, 1);
  return std::string(static_cast<size_t>(std::clamp<int64_t>(room / sign, 1, 1000)), '#');
}

// Text without a colour of its own is white on dark ground.
class Formats {
public:
  Formats(ResolvedStyles& styles, const Paragraph& paragraph)
      : m_styles(styles), m_ground(FindGround(paragraph, styles)) {}

  // What they return is good until the next call.
  const ResolvedFormat& Get(const std::shared_ptr<Style>& style) { return Adapt(*style, m_styles.Get(style).text); }
  // The format's own background goes before the ground of the paragraph. The result may be the
  // given format itself or m_light, which the next call overwrites.
  const ResolvedFormat& Adapt(const Style& style, const ResolvedFormat& format) {
    const uint32_t ground = format.background >> 24 ? format.background : m_ground;
    if (!IsDark(ground) || style.IsStated<&ResolvedFormat::color>()) return format;
    m_light = format;
    m_light.color = 0xFFFFFFFF;
    return m_light;
  }

private:
  ResolvedStyles& m_styles;
  const uint32_t m_ground;
  ResolvedFormat m_light;
};

// What these show can differ from page to page, so JoinRest has to be able to work them out again.
bool DependsOnPage(Field::Shows shows) {
  return shows == Field::Shows::page || shows == Field::Shows::running_text || shows == Field::Shows::computed;
}

// Appends to own, spans, objects and page_texts side by side. Everything passes through AddText,
// which keeps the ends of the spans equal to the length of own. The room is widened to 64 bits
// before it is multiplied, as it may be endless.
class Joiner {
public:
  // The fields say what the first ones have said already, and the others what they say on this page.
  Joiner(PaginationRun& run, Formats& formats, JoinedText& joined, Unit room,
         std::span<const JoinedText::PageText> said)
      : m_run(run), m_formats(formats), m_joined(joined), m_room(int64_t{room} * kFinePerUnit), m_said(said) {}

  void Add(const Paragraph& paragraph) {
    if (paragraph.item && !paragraph.item->is_continuation) AddMarker(paragraph);
    for (const Element* element = paragraph.First(); element; element = element->Next()) {
      if (const Field* field = As<Field>(element)) {
        AddField(*field, m_formats.Get(field->style));
        continue;
      }
      if (element->GetKind() == Kind::floating_box) continue;  // stands beside the lines
      // There is no continue here: a note gives its number as text and then also stands as an
      // object behind it.
      if (const Note* note = As<Note>(element)) AddText(m_run.note_numbers.GetText(*note), m_formats.Get(note->style));
      if (element->GetKind() != Kind::text_run) {
        AddObject(*element, m_formats.Get(paragraph.style));
        continue;
      }
      const TextRun& run = *As<TextRun>(element);
      AddRun(run.text, m_formats.Get(run.style));
    }
    // Join reads the first span without asking, so an empty paragraph gets one of length 0.
    if (m_joined.spans.empty()) AddText({}, m_formats.Get(paragraph.style));
    // Only now is own complete, and text has to cover all of it.
    m_joined.text = m_joined.own;
  }

private:
  void AddField(const Field& field, const ResolvedFormat& format) {
    if (DependsOnPage(field.shows)) return AddPageText(field, format);
    if (field.shows != Field::Shows::fitted_number) return AddRun(GetFieldText(m_run, field), format);
    // AddText keeps the same format again, so the number is measured in what it will be shown in.
    const ResolvedFormat* kept = m_run.fonts.Keep(format);
    const auto fits = [&](const std::string& text) { return MeasureText(m_run, kept, text).value <= m_room; };
    AddText(FitNumber(field.otherwise, fits), format);
  }

  void AddPageText(const Field& field, const ResolvedFormat& format) {
    std::vector<JoinedText::PageText>& texts = m_joined.page_texts;
    // Fields are matched by their order. If said holds two texts, the first two fields on this
    // paragraph's way through Add repeat them and the third is worked out.
    const size_t index = texts.size();
    texts.push_back({static_cast<uint32_t>(m_joined.own.size()),
                     index < m_said.size() ? m_said[index].text : GetFieldText(m_run, field)});
    AddRun(texts.back().text, format);
  }

  void AddRun(StringRef text, const ResolvedFormat& format) {
    if (HasOwnCapitals(format))
      AddCapitals(text, format);
    else
      AddText(text, format);
  }

  void AddMarker(const Paragraph& paragraph) {
    const ListLevel* level = paragraph.item->style->FindLevel(paragraph.item->level);
    if (!level) return;
    // A copy, because it is changed below and what Get returns doesn't outlast the next call.
    ResolvedFormat format = m_formats.Get(paragraph.style);
    if (level->style) {
      Style style(*level->style);
      // What the level's style leaves open comes from the paragraph. The adapted format is copied
      // within the next statement, since it may refer to the result of Resolve.
      style.AddBase(paragraph.style);
      format = m_formats.Adapt(style, style.Resolve().text);
    }
    if (level->picture)
      AddMarkerPicture(*level->picture, format);
    else
      AddNumber(paragraph, format);
    // Taken before the separator is added, so that the separator doesn't belong to the marker. It
    // isn't underlined either, even if the number is.
    m_joined.marker_end = static_cast<uint32_t>(m_joined.own.size());
    m_joined.marker_place = level->marker_place;
    m_joined.marker_room = level->marker_room;
    format.underline = Underline::none;
    AddText(level->separator, format);
  }

  void AddNumber(const Paragraph& paragraph, const ResolvedFormat& format) {
    const std::string &text = m_run.lists.GetText(paragraph), &old = m_run.lists.GetOldText(paragraph);
    const uint32_t color = m_run.document.renumbered_color;
    // Without an old number, only the change of the item itself is marked. Otherwise both stand
    // side by side: 2. that became 3. reads 2.3., the first struck through and the second
    // underlined.
    if (old.empty()) return AddRun(text, MarkChange(format, paragraph.item->change, paragraph.item->change_color));
    AddRun(old, MarkChange(format, ItemChange::removed, color));
    AddRun(text, MarkChange(format, ItemChange::added, color));
  }

  void AddMarkerPicture(const Picture& picture, const ResolvedFormat& format) {
    constexpr double kHeight = 0.944;  // in font sizes
    // The picture keeps its proportions. At 10 points, an area of 200 by 100 gets the scale 0.0944
    // and becomes 18.88 by 9.44 points. A height of 0 counts as 1, to avoid dividing by it.
    const double scale = ToPoints(format.size) * kHeight / std::max(picture.area.height, 1);
    auto image = std::make_unique<Image>(
        picture.source, Vec{ToUnits({picture.area.width * scale}), ToUnits({picture.area.height * scale})});
    image->is_decorative = true;
    AddObject(*image, format);
    // The objects hold a bare pointer to the image, so it must live as long as they do. Moving the
    // owner leaves the image where it is.
    m_joined.marker_picture = std::move(image);
  }

  void AddObject(const Element& element, const ResolvedFormat& format) {
    // Taken before the sign is added, so it is the offset of the sign's first byte.
    const auto position = static_cast<uint32_t>(m_joined.own.size());
    AddText(IsMark(element) ? kMark : kObject, format);
    m_joined.objects.push_back({position, &element});
    // The sign alone wouldn't end the line; the line feed behind it does.
    if (element.GetKind() == Kind::line_break) AddText("\n", format);
  }

  void AddText(StringRef text, const ResolvedFormat& format) {
    const ResolvedFormat* kept = m_run.fonts.Keep(format);
    m_joined.own += text.View();
    // A span goes on while the kept format is the same one, so letters added one by one needn't
    // each make a span.
    if (m_joined.spans.empty() || m_joined.spans.back().format != kept) m_joined.spans.push_back({0, kept});
    m_joined.spans.back().end = static_cast<uint32_t>(m_joined.own.size());
  }

  // Small capitals are capitals of four fifths of the size, rounded to half points; real ones among them keep theirs.
  void AddCapitals(StringRef text, const ResolvedFormat& format) {
    ResolvedFormat small = format;
    // 11 points give 17.6 half points, rounded to 18, or 9 points. If all letters are to be
    // capitals, the size stays.
    if (!(format.flags & e_all_capitals)) small.size = RoundHalfAway(ToPoints(format.size) * 0.8 * 2) * kHalfPoint;
    const bool is_french = m_run.document.made_for == DocumentKind::text && format.language == "fr-FR";
    while (!text.empty()) {
      const uint32_t code_point = text.PopFrontCodePoint();
      const uint32_t capital = is_french ? GetFrenchCapital(code_point) : Uni::UpperCase(code_point);
      const std::string letter = Uni::FromUTF32(&capital, 1, false);
      // Whatever has no other capital, such as a digit or a letter that is one already, keeps the
      // full size. Spaces go with the small letters: in "Ab 1", B and the space are small, A and 1
      // are not.
      AddText(letter, capital != code_point || code_point == ' ' ? small : format);
    }
  }

  PaginationRun& m_run;
  Formats& m_formats;
  JoinedText& m_joined;
  const int64_t m_room;  // in 1/16 unit
  const std::span<const JoinedText::PageText> m_said;
};

// They begin with higher bytes than all letters of Europe.
bool MayHaveIdeographs(StringRef text) {
  // In UTF-8, the first byte 0xE3 begins at U+3000, and bytes inside a character stay below 0xC0.
  // Other high characters are found too, hence only "may".
  return std::any_of(text.begin(), text.end(), [](char byte) { return static_cast<uint8_t>(byte) >= 0xE3; });
}

std::shared_ptr<const JoinedText> Join(PaginationRun& run, const Paragraph& paragraph, Unit room,
                                       std::span<const JoinedText::PageText> said) {
  const auto joined = std::make_shared<JoinedText>();
  const TextRun* only = paragraph.First() == paragraph.Last() ? As<TextRun>(paragraph.First()) : nullptr;
  Formats formats(run.styles, paragraph);
  const ResolvedFormat* format = only ? &formats.Get(only->style) : nullptr;
  // Capitals change the text and list items may put a marker before it, so these have to be joined
  // even when there is a single run.
  if (format && !HasOwnCapitals(*format) && !paragraph.item) {
    joined->text = only->text;
    joined->spans.push_back({joined->text.size(), run.fonts.Keep(*format)});
  } else {
    Joiner(run, formats, *joined, room, said).Add(paragraph);
  }
  const ResolvedParagraph& style = run.styles.Get(paragraph.style);
  const ResolvedFormat* first = joined->spans[0].format;
  constexpr int64_t kFreedom = 40;
  // The whole text is measured in its first format, and up to 40 units, one point, may stick out
  // before the signs replace it.
  if (style.overflow == Overflow::hashes &&
      MeasureText(run, first, joined->text).value > (room + kFreedom) * kFinePerUnit) {
    joined->own = FillWithHashes(run, first, int64_t{room} * kFinePerUnit);
    joined->text = joined->own;
    joined->spans = {{joined->text.size(), first}};
    // Their positions were in the text that the signs have just replaced.
    joined->objects.clear();
  }
  const bool is_stated = run.document.made_for == DocumentKind::text;
  // In text documents the style alone decides the direction; elsewhere the beginning of the text
  // can also turn it.
  joined->right_to_left = style.right_to_left || (!is_stated && BeginsRightToLeft(joined->text));
  if ((style.sets_letters_apart || style.sets_digits_apart) && MayHaveIdeographs(joined->text)) {
    joined->sets_letters_apart = style.sets_letters_apart;
    joined->sets_digits_apart = style.sets_digits_apart;
  }
  return joined;
}

}  // namespace

std::shared_ptr<const JoinedText> JoinText(PaginationRun& run, const Paragraph& paragraph, Unit room) {
  return Join(run, paragraph, room, {});
}

std::shared_ptr<const JoinedText> JoinRest(PaginationRun& run, const Paragraph& paragraph,
                                           const std::shared_ptr<const JoinedText>& whole, uint32_t position) {
  constexpr uint32_t kLongest = 1 << 16;  // some 30 pages: joining longer ones for each page would take too long
  if (whole->text.size() > kLongest) return whole;
  const std::span<const JoinedText::PageText> texts = whole->page_texts;
  // The search needs rising positions, which they have as fields are added in order. With fields
  // at 2, 9 and 30 and the position 10, two repeat their text and the third is new.
  const auto first = std::ranges::lower_bound(texts, position, {}, &JoinedText::PageText::position);
  // No field from here on depends on the page, so the whole text still holds.
  if (first == texts.end()) return whole;
  auto joined = Join(run, paragraph, kEndless, {texts.begin(), first});
  // Callers go on at the same position, so everything before it must be equal byte for byte. A
  // number that was fitted to a narrow room may come out longer in the endless one; then the old
  // text is kept.
  return joined->text.StartsWith(whole->text.SubView(0, position)) ? joined : whole;
}

}  // namespace qox::Layout
