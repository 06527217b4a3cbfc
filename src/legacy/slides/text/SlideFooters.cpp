/*
 * Finds out which date, number and footer a slide shows and with what texts. The settings come
 * from one record, the slide's own or else one of the document, and are never mixed from both.
 * Texts are filled before the flags are, so a title slide that leaves these parts out still
 * carries its texts.
 */
#include "legacy/slides/text/SlideFooters.h"

#include "base/format/DataFormatter.h"
#include "legacy/cfb/TextDecode.h"

namespace qox::Legacy {

namespace {

const OfficeRecord* FindSettings(const OldSlide& slide) {
  if (const OfficeRecord* own = slide.GetRecord().Child(SlideRecord::footers)) return own;
  constexpr uint16_t kOfSlides = 3, kOfNotes = 4;
  const bool is_notes = slide.GetRecord().type == SlideRecord::notes;
  // Instance 3 holds the settings of slides, 4 those of notes; the first match counts.
  for (const OfficeRecord& settings : slide.GetDeck().GetDocument().Children(SlideRecord::footers))
    if (settings.instance == (is_notes ? kOfNotes : kOfSlides)) return &settings;
  return nullptr;
}

// Some presentations have none of these on their title slides.
bool LeavesOut(const OldSlide& slide) {
  // The byte of the document matters just for title slides without settings of their own; with
  // their own, their flags decide.
  const OfficeRecord* data = slide.GetDeck().GetDocument().Child(SlideRecord::document_data);
  constexpr size_t kPlace = 37;
  return slide.IsTitleSlide() && data && ByteFields(data->body).Get<uint8_t>(kPlace) &&
         !slide.GetRecord().Child(SlideRecord::footers);
}

}  // namespace

// Without settings or their data, the result has no texts and shows nothing. Flags of 41 (1 + 8 +
// 32) show date, number and footer, with today's date, as 4 is not set.
SlideFooters SlideFooters::Read(const OldSlide& slide) {
  enum Flag : uint16_t { date_flag = 1, fixed_date = 4, number_flag = 8, footer_flag = 32 };
  SlideFooters footers;
  const OfficeRecord* settings = FindSettings(slide);
  const OfficeRecord* data = settings ? settings->Child(SlideRecord::footers_data) : nullptr;
  if (!data) return footers;
  const ByteFields fields(data->body);
  const auto flags = fields.Get<uint16_t>(2);
  std::string* const texts[] = {&footers.date, &footers.header, &footers.footer};
  for (const OfficeRecord& text : settings->Children(SlideRecord::string))
    if (text.instance < std::size(texts)) *texts[text.instance] = CleanText(DecodeText(text.body, e_page_utf16));
  // Must follow the loop, since today's date replaces a stored one unless the date is fixed.
  if (!(flags & fixed_date)) footers.date = FormatToday(fields.Get<uint16_t>(0));
  if (LeavesOut(slide)) return footers;
  footers.has_date = flags & date_flag;
  footers.has_number = flags & number_flag;
  footers.has_footer = flags & footer_flag;
  return footers;
}

// The code is an index, so the order of the table must stay: 3 gives "mmmm dd, yyyy". Codes from
// 13 on use the first entry. The result depends on the moment of the call.
std::string FormatToday(uint32_t format) {
  constexpr StringRef kCodes[] = {"m/d/yyyy",
                                  "dddd, mmmm dd, yyyy",
                                  "d mmmm yyyy",
                                  "mmmm dd, yyyy",
                                  "d-mmm-yy",
                                  "mmmm yy",
                                  "mmm-yy",
                                  "m/d/yyyy h:mm AM/PM",
                                  "m/d/yyyy h:mm:ss AM/PM",
                                  "h:mm",
                                  "h:mm:ss",
                                  "h:mm AM/PM",
                                  "h:mm:ss AM/PM"};
  Common::DataFormatter formatter;
  return formatter
      .Format(Common::SerialDateTime::Now().serial, Common::DataFormatter::kDateTime,
              kCodes[format < std::size(kCodes) ? format : 0])
      .text;
}

}  // namespace qox::Legacy
