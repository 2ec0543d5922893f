/*
 * Plays the server's side of HTTP exchanges from a script, on a thread started by the constructor.
 * Run() takes one connection after the other, notes the request and sends the next answer. The
 * requests belong to that thread until TakeRequests() has joined it. The destructor joins too, so
 * a test must connect once for each answer or it hangs.
 */
#pragma once

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>
#include <thread>
#include <utility>
#include <vector>

/// A server on this machine that gives one prepared answer to each connection. An empty answer
/// means silence until the client hangs up. "PORT" in an answer becomes the server's port.
class TestServer {
 public:
  explicit TestServer(std::vector<std::string> answers) : answers_(std::move(answers)) {
    listener_ = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    auto* const pointer = reinterpret_cast<sockaddr*>(&address);
    // Port 0 lets the system choose a free port, which getsockname then tells. It must be known
    // before the thread starts, as Run() reads it.
    if (bind(listener_, pointer, size) == 0 && listen(listener_, 8) == 0) {
      getsockname(listener_, pointer, &size);
    }
    port_ = ntohs(address.sin_port);
    thread_ = std::thread([this] { Run(); });
  }
  ~TestServer() { TakeRequests(); }

  uint16_t Port() const { return port_; }
  /// What the clients sent; waits until all answers are given.
  std::vector<std::string> TakeRequests() {
    if (thread_.joinable()) thread_.join();
    return std::move(requests_);
  }

 private:
  static bool IsWhole(const std::string& request) {
    const size_t end = request.find("\r\n\r\n");
    if (end == request.npos) return false;
    const size_t length = request.find("Content-Length: ");
    const size_t body = length == request.npos ? 0 : std::stoul(request.substr(length + 16));
    // With the blank line found at 50 and a length of 5, a request is whole from 50 + 4 + 5 = 59
    // bytes.
    return request.size() >= end + 4 + body;
  }

  void Run() {
    for (std::string answer : answers_) {
      const int client = accept(listener_, nullptr, nullptr);
      std::string request;
      char piece[4096];
      ssize_t count;
      while (!(IsWhole(request) && !answer.empty()) && (count = read(client, piece, 4096)) > 0) {
        request.append(piece, static_cast<size_t>(count));
      }
      requests_.push_back(request);
      const size_t port = answer.find("PORT");
      if (port != answer.npos) answer.replace(port, 4, std::to_string(port_));
      // A client that has gone must not end the test program by SIGPIPE.
      send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
      close(client);
    }
    close(listener_);
  }

  std::vector<std::string> answers_;
  std::vector<std::string> requests_;
  int listener_;
  uint16_t port_;
  std::thread thread_;
};
