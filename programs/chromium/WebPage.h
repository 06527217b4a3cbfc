// One web page of a browser, from its address to its PDF file.
#pragma once

#include <map>
#include <set>

#include "Browser.h"
#include "Job.h"

class WebPage {
public:
  WebPage(Browser& browser, const Job& job);

  void Load();
  void Print();

private:
  struct Request {
    std::string server;
    Clock::time_point last_sign;
  };

  void HandleEvent(const std::string& method, const Json& event);
  void DecideRequest(const Json& event);
  const char* FindReasonToFail(const std::string& address, const std::string& type, bool is_whole_page);
  void SignIn(const Json& event);
  void SetHeaders();
  void Navigate(Clock::time_point end);
  void WaitForParts(Clock::time_point end);
  bool FindSilentServers();
  void StopEndlessScripts();
  void Rest(int milliseconds);
  Clock::time_point GetEnd() const;

  Browser& m_browser;
  const Job& m_job;
  std::string m_frame;
  bool m_is_loaded = false, m_has_begun = false, m_has_web = true;
  std::map<std::string, Request> m_requests;  // that aren't finished, but for the page itself
  std::set<std::string> m_silent, m_signed_in;
  int m_question = 0;  // that the page answers when no script keeps it
  Clock::time_point m_asked;
};
