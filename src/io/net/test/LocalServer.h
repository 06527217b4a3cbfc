/*
 * Serves HTTP on a loopback socket from one thread, which takes one connection at a time: it reads
 * the request, asks the callback and sends what that returns. The constructor starts the thread
 * last, once the socket listens and the URL is known.
 */
#pragma once

#include <netinet/in.h>
#include <stdlib.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <string>
#include <thread>
#include <vector>

namespace qox {

// A web server on this machine that answers as it is told, byte for byte, and then closes the connection.
class LocalServer {
public:
  // Gets the whole request. An empty answer keeps the connection open and silent until the server ends.
  using Answer = std::function<std::string(const std::string& request)>;

  explicit LocalServer(Answer answer) : m_answer(std::move(answer)) {
    setenv("no_proxy", "*", 1);
    m_listener = socket(AF_INET, SOCK_STREAM, 0);
    // Port 0 lets the system choose a free one, which getsockname reads back for the URL.
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t size = sizeof address;
    bind(m_listener, reinterpret_cast<sockaddr*>(&address), size);
    listen(m_listener, 8);
    getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size);
    m_url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
    m_thread = std::thread(&LocalServer::Run, this);
  }
  ~LocalServer() {
    // Ends the blocked accept, so that Run returns. Descriptors are closed after the join, when
    // the thread no longer uses them.
    shutdown(m_listener, SHUT_RDWR);
    m_thread.join();
    close(m_listener);
    for (int silent : m_silent) close(silent);
  }

  std::string Url(const std::string& path) const { return m_url + path; }

private:
  void Run() {
    for (int client; (client = accept(m_listener, nullptr, nullptr)) >= 0;) {
      const std::string answer = m_answer(ReadRequest(client));
      if (answer.empty()) {
        m_silent.push_back(client);
        continue;
      }
      send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
      shutdown(client, SHUT_WR);
      // Closing with unread bytes could reset the connection and lose the answer, so this waits
      // for the client to close.
      char rest;
      while (recv(client, &rest, 1, 0) > 0) {
      }
      close(client);
    }
  }

  static std::string ReadRequest(int client) {
    std::string request;
    // Unknown until the headers end. With "\r\n\r\n" at 40 and "Content-Length: 5", it becomes 40
    // + 4 + 5 = 49.
    size_t total = std::string::npos;
    char buffer[4096];
    while (request.size() < total) {
      const ssize_t n = recv(client, buffer, sizeof buffer, 0);
      if (n <= 0) break;
      request.append(buffer, n);
      const size_t end = request.find("\r\n\r\n");
      if (end == std::string::npos) continue;
      const size_t length = request.find("Content-Length: ");
      total = end + 4 + (length < end ? std::stoul(request.substr(length + 16)) : 0);
    }
    return request;
  }

  Answer m_answer;
  int m_listener;
  std::string m_url;
  std::vector<int> m_silent;
  std::thread m_thread;
};

}  // namespace qox
