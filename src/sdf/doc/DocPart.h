// The parts of a document: what a feature has to remember about it lies with the feature, not in the document.
//   struct PageIndex : SDF::DocPart { explicit PageIndex(SDF::Document& doc); ... };
//   doc.Part<PageIndex>()      made when it is first asked for
//   doc.FindPart<PageIndex>()  null while nobody needed it
//
// Whoever may read the document may ask for its parts. A part does its work at the first question, under a lock of its
// own. Saving, undoing and closing have the document for themselves, so the calls below need no lock.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <mutex>

namespace qox::SDF {

class Document;
class ImportObjClonerBase;

// What happens before a document is written, in this order, and whose work it is.
enum class SaveStep : uint8_t {
  signature,  // room for the signature. Then it is decided whether a copy, an update or a whole file is written
  pictures,   // those that share their letters are compressed
  fonts,      // embedded with the letters that are in use
  trailer,    // identifier, encryption, metadata
  history,    // before updates only: takes in what the steps above changed
};

class DocPart {
public:
  DocPart() = default;
  DocPart(const DocPart&) = delete;
  // The document closes: the youngest part goes first, while the objects and the file are still there.
  virtual ~DocPart() = default;

  virtual void BeforeSave(SaveStep) {}
  virtual void Reopened() {}  // the document reads from what was saved, where objects may have new numbers
  virtual void Unlocked() {}  // the document has its password now, and can be read
  virtual void Restored() {}  // an earlier or later state is back: direct objects are new
  virtual void Copied(const ImportObjClonerBase&) {}  // objects, into another document or in this one

private:
  friend class DocParts;
  const void* m_type = nullptr;
  DocPart* m_next = nullptr;
};

// Few documents have more than ten, so a list is quick enough, and can be read while it grows.
class DocParts {
public:
  DocParts() = default;
  DocParts(const DocParts&) = delete;
  ~DocParts() { Close(); }

  template <class T>
  T* Find() const noexcept {
    for (DocPart* part = m_last.load(std::memory_order_acquire); part; part = part->m_next)
      if (part->m_type == &kType<T>) return static_cast<T*>(part);
    return nullptr;
  }
  // The constructor must not ask for other parts.
  template <class T>
  T& Get(Document& doc) {
    if (T* known = Find<T>()) return *known;
    std::lock_guard lock(m_making);
    if (T* known = Find<T>()) return *known;
    T* made = new T(doc);
    DocPart& part = *made;
    part.m_type = &kType<T>;
    part.m_next = m_last.load(std::memory_order_relaxed);
    m_last.store(&part, std::memory_order_release);  // complete before others see it
    return *made;
  }

  void BeforeSave(SaveStep step) {
    ForEach([step](DocPart& part) { part.BeforeSave(step); });
  }
  void Reopened() { ForEach(&DocPart::Reopened); }
  void Unlocked() { ForEach(&DocPart::Unlocked); }
  void Restored() { ForEach(&DocPart::Restored); }
  void Copied(const ImportObjClonerBase& copies) {
    ForEach([&copies](DocPart& part) { part.Copied(copies); });
  }
  void Close() {
    while (DocPart* last = m_last.load(std::memory_order_relaxed)) {
      m_last.store(last->m_next, std::memory_order_relaxed);
      delete last;
    }
  }

private:
  template <class T>
  static inline char kType = 0;  // its address stands for the type

  template <class Call>
  void ForEach(Call call) {
    for (DocPart* part = m_last.load(std::memory_order_acquire); part; part = part->m_next) std::invoke(call, *part);
  }

  std::atomic<DocPart*> m_last = nullptr;
  std::mutex m_making;
};

}  // namespace qox::SDF
