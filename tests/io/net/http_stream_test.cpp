/*
 * Tests the HTTP client from taking addresses apart up to sending notes. TestServer gives its
 * scripted answers in order and records the requests, so a test can check both what the client
 * made of a reply and the exact bytes it sent. Requests go out as GET through OpenURL and as POST
 * through Open. Failures are compared by their messages, and silent servers are met with short
 * time limits or a stop request. The port is known only at run time, so expected texts carry the
 * word PORT in its place.
 */
#include "io/net/http_stream.h"

#include <gtest/gtest.h>

#include <string>

#include "io/net/note.h"
#include "io/net/url.h"
#include "io/xml/xml_item.h"
#include "support/printers.h"
#include "support/test_server.h"
#include "text/exception.h"

namespace {
using Strings = std::vector<std::string>;

// Replaces the first PORT only. The text must contain one, as std::string::replace throws for a
// position that was not found.
std::string Replaced(std::string text, const TestServer& server) {
  return text.replace(text.find("PORT"), 4, std::to_string(server.Port()));
}

TEST(Url, TakesAddressesApart) {
  const struct {
    YString url, host, path;
    uint16_t port;
  } cases[] = {{"http://srv/a/b.php", "srv", "/a/b.php", 80},
               {"srv:8080", "srv", "/", 8080},
               {"srv:0/x", "srv", "/x", 80},
               {"srv/x?from=http://other/", "srv", "/x?from=http://other/", 80}};
  for (const auto& expected : cases) {
    YString host;
    YString path;
    uint16_t port = 0;
    YURL::Parse(expected.url, host, path, port);
    EXPECT_EQ(host, expected.host);
    EXPECT_EQ(path, expected.path);
    EXPECT_EQ(port, expected.port);
  }
  // The slash inside the query does not count when the directory of the old path is sought.
  EXPECT_EQ(YURL::Resolve("/dir/old.php?a=/b", "next.php"), "/dir/next.php");
  EXPECT_EQ(YURL::Resolve("/old", "next"), "/next");
  EXPECT_EQ(YURL::Resolve("/dir/old", "/new/x"), "/new/x");
}

TEST(Url, EncodesPathsAndValues) {
  // A character up to U+00FF becomes a single byte, so U+00E9 gives %E9, while U+0141 is written
  // as its two UTF-8 bytes. The marks that divide a query stay as they are in a path but are
  // encoded in a form value.
  EXPECT_EQ(YURL::EncodePath(YString::FromWide(u"/a b/\xE9?x&%")), "/a%20b/%E9?x&%");
  EXPECT_EQ(YURL::EncodePath(YString::FromUTF8("/\xC5\x81\n")), "/%C5%81%0A");
  EXPECT_EQ(YURL::EncodeFormValue(YString::FromUTF8("a b&c=d.\xC5\x81")), "a%20b%26c%3Dd%2E%C5%81");
}

TEST(HttpStreamThreads, Gets) {
  // The status line has no text, the header name is written in odd case and its value has spaces
  // around it. The length 5 ends the body after "hello", although more bytes follow.
  TestServer server({"HTTP/1.0 200\r\ncontent-LENGTH:  5 \r\nX: y\r\n\r\nhello and more"});
  YHTTPStream stream;
  stream.OpenURL("localhost", "/check.php", {{"product", "A B"}}, server.Port());
  EXPECT_TRUE(stream.Request());
  EXPECT_EQ(stream.GetStatus(), 200);
  EXPECT_EQ(stream.GetStatusText(), "");
  EXPECT_EQ(stream.GetSize(), 5);
  EXPECT_EQ(stream.GetHeader("x"), "y");
  EXPECT_EQ(MessageOf([&] { stream.GetHeader("z"); }), "Requested HTTP header not found.");
  EXPECT_EQ(stream.ReadAllText(), "hello");
  // The values travel in the query, and Host names the port because it is not 80.
  EXPECT_EQ(server.TakeRequests(),
            Strings{Replaced("GET /check.php?product=A%20B HTTP/1.0\r\nHost: localhost:PORT\r\n"
                             "Connection: Close\r\n\r\n",
                             server)});
}

TEST(HttpStreamThreads, PostsAgainAfterRedirects) {
  const std::string moved = "HTTP/1.1 302 Found\nLocation: ";
  // The three posts below use up two answers each. The lines end in a bare line feed, which the
  // client accepts too.
  TestServer server({moved + "next.php\n\n", "HTTP/1.0 200 OK\n\none",  //
                     moved + "http://127.0.0.1:PORT/x\n\n", "HTTP/1.0 404 Not here\n\ntwo",
                     moved + "/a?from=http://127.0.0.1:1/\n\n", moved + "/b\n\n"});
  // isTaken is what Request returns: true for status 200 and false for 404 or a redirect that is
  // not followed. The body can be read in either case.
  const auto post = [&](bool isTaken, int status, const YString& body) {
    YHTTPStream stream;
    stream.Open("127.0.0.1", "/dir/old.php", {{"email", "a.b"}, {"text", "hi"}}, server.Port());
    EXPECT_EQ(stream.Request(), isTaken);
    EXPECT_EQ(stream.GetStatus(), status);
    EXPECT_EQ(stream.ReadAllText(), body);
  };
  post(true, 200, "one");
  post(false, 404, "two");
  // One redirect is followed; the second is handed back as the reply, so /b is never asked for.
  post(false, 302, "");
  const Strings requests = server.TakeRequests();
  const char* const paths[] = {"/dir/old.php", "/dir/next.php", "/dir/old.php",
                               "/x",           "/dir/old.php",  "/a?from=http://127.0.0.1:1/"};
  // The loop indexes both lists, so their lengths must agree first.
  ASSERT_EQ(requests.size(), std::size(paths));
  for (size_t i = 0; i < requests.size(); ++i) {
    std::string request = "POST ";
    request += paths[i];
    // The form is sent again in full after a redirect. Its length is 19: "email=a%2Eb" has 11
    // bytes, the ampersand 1 and "text=hi" 7.
    request +=
        " HTTP/1.0\r\nContent-Type: application/x-www-form-urlencoded\r\nContent-Length: 19\r\n"
        "Host: 127.0.0.1:PORT\r\nConnection: Close\r\n\r\nemail=a%2Eb&text=hi";
    EXPECT_EQ(requests[i], Replaced(request, server));
  }
}

TEST(HttpStreamThreads, SendsFormsToNobodyElse) {
  // The new address names another host, even if it leads to the same machine, so the form is not
  // sent there and the request counts as failed.
  TestServer server({"HTTP/1.0 307 Moved\nLocation: http://localhost:PORT/x\n\n"});
  YHTTPStream stream;
  stream.Open("127.0.0.1", "/", {{"email", "a.b"}}, server.Port());
  EXPECT_FALSE(stream.Request());
}

TEST(HttpStreamThreads, HasLimits) {
  const std::string ok = "HTTP/1.0 200 OK\n\n";
  // An empty answer makes the server stay silent. The second reply has 1000 bytes of body behind a
  // head of 17, which is too much for a limit of 1000.
  TestServer server({"", ok + std::string(1000, 'x'), ""});
  // Opening, asking and reading are tried together, because a limit may strike at any of these
  // steps.
  const auto ask = [&](YHTTPStream& stream) {
    return MessageOf([&] {
      stream.OpenURL("127.0.0.1", "/", {}, server.Port());
      stream.Request();
      stream.ReadAllText();
    });
  };
  YHTTPStream slow;
  slow.longestTime = std::chrono::milliseconds(100);
  EXPECT_EQ(ask(slow), "The server does not answer.");
  slow.Close();
  YHTTPStream large;
  large.largestReply = 1000;
  EXPECT_EQ(ask(large), "The reply of the server is too long.");

  std::stop_source source;
  YHTTPStream unwanted(source.get_token());
  // Stops the request from outside while it waits for the silent server.
  std::thread user([&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    source.request_stop();
  });
  EXPECT_NE(ask(unwanted), "nothing thrown");
  unwanted.Close();
  // A thread must be joined before it is destroyed. A stop cannot be withdrawn, so the same stream
  // must refuse the next request as well.
  user.join();
  EXPECT_NE(ask(unwanted), "nothing thrown") << "nothing goes out any more";
}

TEST(HttpStream, MakesShortMessages) {
  // The line feed and the tab become one space each, and blanks at both ends are dropped.
  EXPECT_EQ(YHTTPStream::MakeMessage(" No\n\tway.\n"), "No  way.");
  EXPECT_EQ(YHTTPStream::MakeMessage(YString::FromUTF8(std::string(1000, 'x'))).Length(), 303);
}

TEST(HttpStreamThreads, ReportsBrokenReplies) {
  // In order: an empty status line, a head without its closing empty line, a header without a
  // colon, a redirect without a Location, a body of 4 bytes instead of 9, and silence.
  const struct {
    std::string answer;
    YString error;
  } cases[] = {
      {"\n", "Invalid HTTP reply header line."},
      {"HTTP/1.0 200 OK\n", "YHTTPStream reading HTTP reply header."},
      {"HTTP/1.0 200 OK\nX\n\n", "YHTTPStream invalid HTTP reply header line."},
      {"HTTP/1.0 301 Moved\n\n", "Requested HTTP header not found."},
      {"HTTP/1.0 200 OK\nContent-Length: 9\n\nhalf", "Could not read required data from stream."},
      {"", "The server does not answer."}};
  Strings answers;
  for (const auto& broken : cases) answers.push_back(broken.answer);
  TestServer server(answers);
  for (const auto& broken : cases) {
    YHTTPStream stream;
    // Only the silent case has to run into its limit; the others get ten seconds so that a slow
    // machine does not fail them.
    stream.SetTimeLimit(std::chrono::milliseconds(broken.answer.empty() ? 50 : 10'000));
    stream.OpenURL("localhost", "/", {}, server.Port());
    EXPECT_EQ(MessageOf([&] {
                stream.Request();
                stream.ReadAllText();
              }),
              broken.error);
  }
}

TEST(HttpStreamThreads, SurvivesClosedConnections) {
  uint16_t port;
  {
    TestServer server({"x"});
    port = server.Port();
    YTCPClient client;
    EXPECT_NE(MessageOf([&] { client.Write("x", 1); }), "nothing thrown");
    client.Open("127.0.0.1", port);
    client.Write("GET\r\n\r\n", 7);
    char buffer[10];
    EXPECT_EQ(client.Read(buffer, 10), 1);
    // The closed connection is reported as -1, not as 0 bytes.
    EXPECT_EQ(client.Read(buffer, 10), -1);
    EXPECT_NE(MessageOf([&] {
                // The first writes after the other side has closed may still succeed, because the
                // system merely queues them. The error shows once the peer has rejected one, hence
                // the repetition.
                for (int i = 0; i < 100; ++i) client.Write(buffer, 10);
              }),
              "nothing thrown");
  }
  // The server of this port is gone with the block above, so nobody listens there.
  EXPECT_EQ(MessageOf([&] { YTCPClient().Open("127.0.0.1", port); }),
            "Could not connect to a TCP server (host 127.0.0.1, port " +
                YString::FromInteger(port) + ", code -1).");
  // The top-level domain .invalid is reserved and never resolves.
  EXPECT_EQ(MessageOf([&] { YTCPClient().Open("no.such.host.invalid", 80); }),
            "Could not resolve network name \"no.such.host.invalid\".");
}

TEST(NoteThreads, TellsWhetherTheServerTookIt) {
  const std::string ok = "HTTP/1.0 200 OK\n\n";
  // An empty body means that the note was taken. Plain text in the body is the server's complaint,
  // shown without control characters, and for a page of HTML the status line is shown instead.
  TestServer script({ok, ok + "Too long\x07.", "HTTP/1.0 500 Broken\n\n<html>",
                     ok + "\n<html>Log in to our network", ok});
  const YString url = "127.0.0.1:" + YString::FromInteger(script.Port()) + "/submitnoteprog.php";
  const YNote::Receiver server = {url, "12", {}};
  const auto send = [&] { YNote::Send(server, "S", "text", "e"); };
  EXPECT_EQ(MessageOf(send), "nothing thrown");
  EXPECT_EQ(MessageOf(send), "Too long.");
  EXPECT_EQ(MessageOf(send), "500 Broken");
  EXPECT_EQ(MessageOf(send), "200 OK") << "somebody else's page";
  // Refused before anything is sent: the next request recorded is the fifth, that of the preset.
  EXPECT_EQ(MessageOf([&] { YNote::Validate(server, "S", "", "e"); }),
            "You did not specify any note.");
  YNote::AttachPresetXML(server, "S", {"", "e", "", "n"}, YXMLItem("a"), "a.xml");

  const Strings requests = script.TakeRequests();
  // The digest of "12Se".
  const std::string end = "&subject=S&hash=78DF49D88FFDAC6D089AB53A654FCFD1";
  const auto body = [&](size_t i) { return requests[i].substr(requests[i].find("\r\n\r\n") + 4); };
  EXPECT_EQ(body(0), "email=e&text=text" + end);
  // Compares up to 12 characters from "hex=": the name itself and 8 digits, which are the first
  // four bytes of the XML file, "<?xm". Empty fields of the preset leave no line in the text.
  EXPECT_EQ(body(4).substr(0, body(4).find("hex=") + 12),
            "email=e&text=TESTING%20PRESET%0AE%2Dmail%3A%20e%0ANotes%3A%20n%0A" + end +
                "&attachementname=a%2Exml&attachementhex=3C3F786D");
}

}  // namespace
