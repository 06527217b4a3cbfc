// The state of a document's scripts: the interpreter, made when the first event needs it, and what it knows of the
// form.
#pragma once

#include <memory>
#include <mutex>
#include <thread>

#include "forms/script/FormattedValue.h"
#include "forms/script/ScriptEngine.h"
#include "sdf/doc/DocPart.h"

namespace qox::js {

class DocJSContext : public SDF::DocPart {
public:
  explicit DocJSContext(SDF::Document& doc) noexcept : m_doc(doc) {}

  bool IsAlive() const noexcept { return m_host.is_alive; }
  bool IsLoaded() const noexcept { return m_is_loaded; }
  // A script that this thread runs has called the program, which now calls back.
  bool IsRunningHere() const noexcept { return m_running_thread == std::this_thread::get_id(); }
  // A document with scripts of its own runs them at once.
  void SetEventCallback(ScriptEngine::Listener callback, void* custom_data);

private:
  friend class ScriptEvent;
  void Load();
  void DescribeForm();
  uint32_t GetRevision() const;

  SDF::Document& m_doc;
  std::mutex m_mutex;
  std::atomic<std::thread::id> m_running_thread;
  ScriptEngine::Host m_host;
  std::unique_ptr<ScriptEngine> m_engine;
  std::atomic<bool> m_is_loaded = false;
  uint32_t m_known_revision = 0;  // of the form, as the runtime has it
};

// Makes the interpreter and runs the scripts of the document as a whole, if scripts are active.
void Initialize(SDF::Document& doc);
// Whether scripts may depend on any value of the form: it has an order of calculation, or they run already.
bool HasFormScripts(SDF::Document& doc);

// While it lives, its thread has the interpreter of the document for itself. Only for documents whose scripts are
// active.
class ScriptEvent {
public:
  explicit ScriptEvent(SDF::Document& doc, ScriptLimits::Clock::duration time = std::chrono::seconds(10));
  ScriptEvent(const ScriptEvent&) = delete;
  ~ScriptEvent();
  ScriptEngine* operator->() const noexcept { return m_context.m_engine.get(); }

  // What changes in the form while this lives, the runtime knows already.
  class KnownChanges {
  public:
    explicit KnownChanges(ScriptEvent& event) : m_context(event.m_context), m_begin(m_context.GetRevision()) {}
    KnownChanges(const KnownChanges&) = delete;
    ~KnownChanges() { m_context.m_known_revision += m_context.GetRevision() - m_begin; }

  private:
    DocJSContext& m_context;
    uint32_t m_begin;
  };

private:
  DocJSContext& m_context;
  std::lock_guard<std::mutex> m_lock;
};

}  // namespace qox::js
