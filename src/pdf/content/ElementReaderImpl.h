// The interpreter of content streams.
//
// Each level of content, be it the page, a form or a pattern, has an element of its own, which is filled again for each
// that Next returns. Operators that only set something change it or its state; the others complete it.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "pdf/content/ContentInput.h"
#include "pdf/content/ContentRecord.h"
#include "pdf/content/ContentResources.h"
#include "pdf/content/ElementBuilderImpl.h"
#include "pdf/content/IPDFElementReader.h"
#include "sdf/read/PDFAComplianceImpl.h"
#include "sdf/read/Parser.h"

namespace qox::PDF {

class ElementReaderImpl : public IPDFElementReader, private SDF::Parser {
public:
  ElementReaderImpl();

  bool repairs_fonts = false;  // resources get a font for one that is missing
  bool keeps_content = false;  // what was read stays with the document, for the next who reads it: see ContentRecord.h

  void Begin(const Page& page, OCG::Context* context = nullptr) override;
  void Begin(SDF::Obj& stream, SDF::Obj* resources, OCG::Context* context = nullptr,
             bool ignore_matrix = false) override;
  Element* Next() override;
  Element* Current() override;
  bool End() override;

  void FormBegin() override;
  void TransparencyGroupBegin() override;
  void PatternBegin(const GState& state, bool fill, bool reflect = false) override;
  void SoftMaskBegin(bool ignore_transform = false) override;
  void Type3FontBegin(const CharData& character, SDF::Obj* resources = nullptr) override;
  // Reads the procedure of a glyph that no text shows.
  void GlyphBegin(SDF::Obj& procedure, SDF::Obj& font, SDF::Obj* resources);
  bool IsFormEmpty() override;

  const ChangeList& GetChanges() const override;
  bool IsChanged(GState::Attribute attribute) const override { return GetChanges().Contains(attribute); }
  void ClearChangeList() override;
  GState* GetCurrentGState() const override;
  SDF::Obj* GetCurrentResources() const override;
  int GetOperatorIndex() const override { return m_operator_index; }
  Matrix2D GetPatternBaseMatrix(const GState& state, bool fill) const override;

  // How "q" and "Q" match from here to the end of the content. Nothing else is executed, so that it doesn't matter what
  // is missing or damaged.
  struct Groups {
    int open = 0;                // "q" that lack their "Q"
    int open_marks = 0;          // the same of marked content
    std::vector<size_t> closed;  // "Q" that lack their "q", by their place in the content
  };
  Groups MatchGroups();

  const ContentResources& GetResources() const noexcept { return m_resources; }
  // More of them for the content that is open, which count before its own.
  void AppendResources(SDF::Obj& resources) { m_resources.stack.push_back(&resources); }

protected:
  // Reads and executes one operator; false at the end of the content.
  virtual bool ProcessNextOperator();
  ElementBuilderImpl* GetElement() const { return m_depth ? &Top().element : nullptr; }  // ready or not

private:
  enum class Kind : uint8_t { content, form, group, pattern, soft_mask, glyph };
  struct Level {
    ElementBuilderImpl element;
    std::unique_ptr<ContentInput> input;          // none at the end of the content
    std::shared_ptr<const ContentRecord> record;  // what is read in its place
    size_t next_in_record = 0;
    std::unique_ptr<ContentRecords::Recording> recording;
    Kind kind = Kind::content;
    int parent = -1;                   // the level that it belongs to
    Matrix2D base;                     // from its space to the page
    const SDF::Obj* object = nullptr;  // which is not opened again meanwhile
    int marks = 0;                     // that are open, also those that don't put content on layers
    bool marks_object = false;         // the last of them is that of the form or image that was just read
    size_t first_resources = 0;        // its own ones in the stack
  };
  struct Opening {
    Kind kind;
    int parent;
    const SDF::Obj* object;
    SDF::Obj* resources;
  };

  // Levels
  Level& Top() const { return *m_levels[m_depth - 1]; }
  Level& CheckedTop() const;                    // an error when nothing is open
  ElementBuilderImpl* GetReadyElement() const;  // null when it isn't
  int TopIndex() const noexcept { return static_cast<int>(m_depth) - 1; }
  void Start(SDF::Obj& content, OCG::Context* context);
  Level& Open(const Opening& opening, std::unique_ptr<ContentInput> input, const GStateImpl& state);
  void UseDefaultColorSpaces(ElementBuilderImpl& element);
  SDF::Obj* FindStructParents(const SDF::Obj& content) const;
  bool IsOpen(const SDF::Obj* object) const;
  int LevelOfResources(int index) const;  // by their place in the stack; -1 for those that were given from outside
  GStateImpl MakePatternState(int level) const;

  // Marks that put content on layers. Content closes none but its own, whatever it says.
  void PushMark(const SDF::Obj* layer);
  void PopMark();

  // Operators
  bool ContainerOperator(StringRef token) override;
  bool EndsContainer(StringRef token) const override;
  void PushNumber(double value) override;
  bool ReadOperator();  // into the token; false at the end of the content
  bool ReadRecorded();
  void UseRecord(Level& level, const SDF::Obj& content);
  void Execute(StringRef keyword);
  const double* Numbers(size_t count);  // the last operands; null, and a finding, when they are missing
  bool HasOperands(size_t count);
  SDF::ObjHolder PopOperand() { return SDF::ObjHolder(m_operand_stack.Pop()); }
  void SetDeviceColor(bool fill, DeviceSpace device, size_t components);
  void SetColorSpace(bool fill);
  void SetColor(bool fill);
  void SetDashes();
  void SetFont();
  const Font& FindFont(SDF::Obj* dictionary);  // empty when it can't be read
  void ApplyExtGState();
  void ShowText(bool on_new_line);
  void ShowXObject();
  void ShowShading();
  void MarkContent(bool is_point, bool has_properties);
  const ColorSpace& GetColorSpace(SDF::Obj& object);

  // Inline images
  struct ImageFilters {
    const SDF::Obj* names = nullptr;
    const SDF::Obj* parameters = nullptr;
  };
  void ReadInlineImage();
  void ReadInlineImageDict(InlineImage& image, ImageFilters& filters);
  void ReadInlineImageEntry(SDF::N key, size_t index, InlineImage& image, ImageFilters& filters);
  int FindComponents(InlineImage& image);
  std::unique_ptr<Filters::Filter> CreateDecoder(const ImageFilters& filters);
  void SkipImageEnd(bool may_be_damaged);
  void SkipImageData();  // to behind its end

  // Findings of a check for PDF/A, by their codes in its report
  static constexpr int kCorruptFile = 11, kCorruptContent = 12, kUnknownOperator = 2101;
  void Report(int code, const SDF::Obj* object = nullptr, int last_level = 12) const;
  void ReportSyntaxError() const { Report(kCorruptContent, m_resources.content); }
  void NoteDeviceColor(int family) const;
  void NoteColorSpace(const SDF::Obj& space) const;
  PDFA::PDFAComplianceImpl* FindLog(int last_level) const;  // null unless the document is checked for such a level
  void ReportUnknownOperator() const { Report(kUnknownOperator, m_resources.content, 11); }

  std::vector<std::unique_ptr<Level>> m_levels;  // those beyond the open ones are spare
  size_t m_depth = 0;
  uint32_t m_inner_count = 0;  // contents that were opened deep within others
  int m_operator_index = 0;    // on the page
  double m_numbers[6];
  size_t m_used_operands = 0;         // by the operator that was executed last
  mutable bool m_is_damaged = false;  // an array of operands had operators in it
  ContentResources m_resources;
  OCG::Context* m_context = nullptr;
  std::unordered_map<const SDF::Obj*, ColorSpace> m_color_spaces;  // else those of direct objects would be made anew
  std::unordered_map<const SDF::Obj*, Font> m_fonts;
};

}  // namespace qox::PDF
