/*
 * Drives a view through a random walk over its undo history and reports whether an exception came
 * out of it. RunUndoExercise saves the source, opens that copy and hands it to UndoExercise, whose
 * one generator feeds both the walk and the edits. The walk ends by undoing all that can be undone
 * and saving once more. The log is made outside the try block, so that a failure can still be
 * written to it and its name can tell the result.
 */
#include "convert/context/exercise/UndoExercise.h"

#include <filesystem>
#include <fstream>

#include "convert/context/data/DocumentFiles.h"
#include "convert/context/exercise/RandomEdits.h"
#include "os/Random.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"

namespace qox::PDF {

namespace {

// Each line is in the file before the next step, which may end the process.
class ExerciseLog {
public:
  ExerciseLog() {
    std::erase(m_name, '-');
    m_name += ".txt";
    m_file.open("Working_cmd_" + m_name);
  }
  void Add(const std::string& line) { m_file << line << std::endl; }
  void Finish(const char* result) {
    std::error_code error;  // a log that can't be written is no fault of the history
    std::filesystem::rename("Working_cmd_" + m_name, result + ("_cmd_" + m_name), error);
  }

private:
  std::string m_name = os::MakeUUIDText();
  std::ofstream m_file;
};

class UndoExercise {
public:
  UndoExercise(const PDFDoc& doc, int seed, ExerciseLog& log)
      : m_doc(doc), m_numbers(static_cast<uint32_t>(seed)), m_log(log) {
    m_view.OnSize(1024, 1024);
    m_view.SetDoc(m_doc.GetHandle());
    m_view.EnableUndo();
  }
  ~UndoExercise() { m_view.CloseDoc(); }

  void Run() {
    constexpr int kSteps = 150;
    const UString begin(u"Begin");
    m_view.TakeSnapshot(begin);
    Save();
    int direction = 0;  // back, edit, forward
    for (int i = 0; i < kSteps; ++i) {
      Step(direction);
      // The draw may give the same direction again, so it really changes in about 13 of 100 steps
      // (0.2 * 2 / 3).
      if (Chance(0.2)) direction = static_cast<int>(m_numbers() % 3) - 1;
      if (Chance(0.2)) Save();
      // direction is already that of the next step here. An edit that gets no snapshot shares the
      // next one with later edits.
      if (Chance(direction ? 0.09 : 0.9)) Snap();
    }
    while (m_view.CanUndo()) m_view.Undo();
    Save();
  }

private:
  bool Chance(double share) { return m_numbers() < share * std::mt19937::max(); }

  // These steps are logged once done, as the label comes from the call; Snap and Save write their
  // line first.
  void Step(int direction) {
    if (direction == 0) {
      m_label = m_edits.Apply();
      m_log.Add(m_label);
    } else if (direction < 0) {
      m_log.Add("Undo " + m_view.Undo().ConvertToUtf8());
    } else {
      m_log.Add("Redo " + m_view.Redo().ConvertToUtf8());
    }
  }

  void Snap() {
    m_log.Add("Snap " + m_label);
    m_view.TakeSnapshot(UString(StringRef(m_label)));
  }

  void Save() {
    m_log.Add("Save");
    m_view.Edit([this] {
      const std::span<const unsigned char> saved =
          SDF::SaveToBuffer(m_doc.GetDocument(), SDF::e_incremental, "%PDF-1.7");
      // The count is not used; asking for it has the copy opened and its pages looked up.
      PDFDoc::CreateFromBuffer(saved.data(), saved.size()).GetPageCount();
    });
  }

  PDFDoc m_doc;
  std::mt19937 m_numbers;
  ExerciseLog& m_log;
  View::View m_view;
  // Keeps references to m_view and m_numbers, so it has to be declared after them.
  RandomEdits m_edits{m_doc, m_view, m_numbers};
  std::string m_label = "Unlabeled";
};

}  // namespace

JSONValue RunUndoExercise(const OperationInput& input) {
  // The shift clears the top bit, so a drawn seed fits into an int and is not negative.
  const int seed =
      input.args.Contains("seed") ? input.args.Get("seed").GetInt() : static_cast<int>(std::random_device{}() >> 1);
  const PDFDoc source = OpenSource(input);
  const std::span<const unsigned char> bytes =
      SDF::SaveToBuffer(source.GetDocument(), SDF::e_prune_unreachable, "%PDF-1.7");
  PDFDoc doc = PDFDoc::CreateFromBuffer(bytes.data(), bytes.size());
  doc.InitStdSecurityHandler(input.password);

  JSONValue result = JSONValue::NewDict();
  result.Put("seed", seed);
  ExerciseLog log;
  log.Add("Seed " + std::to_string(seed));
  try {
    UndoExercise(doc, seed, log).Run();
    result.Put("passed", 1);
    log.Finish("Success");
  } catch (const std::exception& error) {
    result.Put("passed", 0);
    result.Put("failure", error.what());
    log.Add(error.what());
    log.Finish("Failure");
  }
  return result;
}

}  // namespace qox::PDF
