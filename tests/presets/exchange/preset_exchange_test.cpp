/*
 * Runs the preset exchange against a small local server with prepared answers and then looks at
 * the presets file and at the requests that came in. An exchange first asks for new presets and
 * merges them into the file, and sends the user's own in a second request if there are any. The
 * ExchangeIndex attribute carries the state: on a preset it marks it as known to the exchange, and
 * on the document it tells from which number on an offer is new.
 */
#include "presets/exchange/preset_exchange.h"

#include <ctime>

#include "io/files/memory_stream.h"
#include "io/files/zlib_stream.h"
#include "io/xml/hexa_stream.h"
#include "presets/presets_fixture.h"
#include "support/test_server.h"
#include "text/exception.h"

namespace {

using Occasion = YPresetExchange::Occasion;
using Answers = std::vector<std::string>;

// The loader for compressed documents takes plain text as well.
YXMLItem Parse(const std::string& text) {
  YMemoryStream stream;
  stream.Attach(text.data(), static_cast<int64_t>(text.size()));
  YXMLItem document;
  document.LoadFromCompressed(stream);
  return document;
}

std::string Ok(const std::string& body) {
  return "HTTP/1.0 200 OK\n\n" + body;
}

/// What the server offers, as a reply.
std::string Offer(const std::string& elements, const std::string& attributes = "") {
  YMemoryStream packed;
  Parse("<new" + attributes + ">" + elements + "</new>").SaveToCompressedStream(packed);
  const YDataBlock& bytes = packed.GetDataBlock();
  // Built with its length, since packed data may contain zero bytes.
  return Ok({reinterpret_cast<const char*>(bytes.Data()), bytes.Size()});
}

class Exchange : public Presets {
 protected:
  // Serves one answer per request. The requests are fetched on failure too, before the server
  // goes, so that a test can look at them after an exception.
  std::optional<int32_t> Run(Answers answers, Occasion occasion = Occasion::Request) {
    TestServer server(std::move(answers));
    const YString url = "http://127.0.0.1:" + YString::FromInteger(server.Port()) + "/exchange";
    const YPresetExchange exchange(manager, url);
    try {
      const auto count = exchange.Run(occasion, {{}, [&](int32_t step) {
                                                   if (onStep) onStep(step);
                                                 }});
      requests = server.TakeRequests();
      return count;
    } catch (...) {
      requests = server.TakeRequests();
      throw;
    }
  }

  YXMLItem Read() {
    YXMLItem document;
    document.LoadWholeFile(home / kFile);
    return document;
  }
  /// Each name with its mark behind it.
  std::string Marks() {
    // A preset named Preset 1 with the mark 0 reads "Preset 10 ", and one without a mark reads
    // "Preset 1 ".
    std::string marks;
    const YXMLItem document = Read();
    for (const YXMLItem* preset : YPresetManagerBase::CollectPresets(document)) {
      marks += (preset->GetAttributeOrDefault("name", "unnamed") +
                preset->GetAttributeOrDefault("ExchangeIndex", "") + " ")
                   .ToStdString();
    }
    return marks;
  }
  /// The document that went out with the second request.
  YXMLItem Sent() {
    // Throws if there was no second request. The 22 characters skipped below are the length of the
    // text searched for; behind them comes the packed document in hexadecimal digits.
    const std::string& request = requests.at(1);
    const size_t data = request.find("id=Test&cmd=send&data=");
    EXPECT_NE(data, request.npos);
    YXMLItem item;
    item.SetText(YString::FromUTF8(request.substr(data + 22)));
    YMemoryStream stream;
    YHexaStream::DecodeToStream(item, stream, false);
    YXMLItem document;
    document.LoadFromCompressed(stream);
    return document;
  }

  Answers requests;
  std::function<void(int32_t step)> onStep;
};

TEST_F(Exchange, BringsPresetsAndSendsTheUsersOwn) {
  WriteFile(R"(<preset name="Delivered" ExchangeIndex="0"/><preset name="Preset 1"/>
               <Directory Name="Mine"><preset name="Warm"/><preset name="Theirs"/><preset/>
               </Directory>)");
  EXPECT_EQ(Run({Offer(R"(<preset name="New" ExchangeIndex="3"/><Directory Name="Mine">
                          <preset name="theirs" ExchangeIndex="2"/></Directory>)"),
                 Ok(" ok \n")}),
            1);
  // The server's number 3 is stored as 4, both on the new preset and on the document. The offered
  // "theirs" is not added, as the same folder has that name already in another case. What was
  // there without a mark gets 0.
  EXPECT_EQ(Marks(), "Delivered0 Preset 10 New4 Warm0 Theirs0 unnamed0 ");
  EXPECT_EQ(Read().GetRequiredAttribute("ExchangeIndex"), "4");
  EXPECT_NE(requests[0].find("POST /exchange HTTP/1.0\r\n"), std::string::npos);
  EXPECT_TRUE(requests[0].ends_with("\r\n\r\nid=Test&cmd=receive")) << requests[0];
  const YXMLItem sent = Sent();
  EXPECT_FALSE(sent.FindSubItem("preset"));
  const auto presets = YPresetManagerBase::CollectPresets(sent);
  ASSERT_EQ(presets.size(), 2u);
  EXPECT_EQ(presets[0]->GetRequiredAttribute("name"), "Warm");

  // Now all are known, and what the user has deleted doesn't come back, whatever the server says
  // meanwhile.
  EXPECT_EQ(Run({Offer("", R"( a="1")")}), 0);
  // Number 3 lies below the document's 4, so the preset is taken for one that was there before.
  EXPECT_EQ(Run({Offer(R"(<preset name="Old" ExchangeIndex="3"/>)")}), 0);
  EXPECT_EQ(requests.size(), 1u);
}

/// Opening the preset window packs what is in the file. Older versions have packed the marks, too.
TEST_F(Exchange, SeesMarksOfPackedPresets) {
  YXMLItem packed = Parse(R"(<p><preset name="Old" ExchangeIndex="0"/></p>)");
  YPresetManagerBase::CompressPresets(packed);
  EXPECT_EQ(packed.GetFirst()->GetRequiredAttribute("ExchangeIndex"), "0");
  // Leaves the mark in the packed data alone. If it were overlooked, the preset would be sent, and
  // there would be a second request.
  packed.GetFirst()->RemoveAttribute("ExchangeIndex");
  std::filesystem::create_directory(home.Path() / "Kestova");
  packed.SaveToFile(home / kFile);
  EXPECT_EQ(Run({Offer("", R"( a="1")")}), 0);
  EXPECT_EQ(requests.size(), 1u);
  EXPECT_EQ(Read().GetRequiredAttribute("ExchangeIndex"), "1");
}

TEST_F(Exchange, LosesNothingThatIsKeptMeanwhile) {
  WriteFile(R"(<preset name="Warm"/>)");
  // Saves a preset at every step of the exchange. Kept1 and Kept2 are there in time and get the
  // mark 0; Kept3 to Kept5 come too late, but they stay in the file without a mark and can go out
  // next time.
  onStep = [&](int32_t step) { manager.SaveNewPreset("Kept" + YString::FromInteger(step)); };
  EXPECT_EQ(Run({Offer(R"(<preset name="New" ExchangeIndex="0"/>)"), Ok("OK")}), 1);
  EXPECT_EQ(Marks(), "Warm0 Kept10 Kept20 New1 Kept3 Kept4 Kept5 ");
}

TEST_F(Exchange, RunsByItselfOnceAWeek) {
  // Runs the exchange twice. If it is due, the first run fails for want of a server, and the
  // second one must keep quiet because the attempt has been noted. If it isn't due, neither run
  // throws.
  const auto isDue = [&](const YString& last) {
    WriteFile("");
    YPresetManagerBase::ChangePresetsFile(home / kFile, [&](YXMLItem& document) {
      document.SetAttribute("LastOnlineExchange", last);
      return true;
    });
    // There is no server, but an attempt counts.
    const auto run = [&] { return MessageOf([&] { Run({}, Occasion::Weekly); }); };
    const bool tries = run() == "Could not access the preset exchange server.";
    EXPECT_EQ(run(), "nothing thrown");
    return tries;
  };
  const auto daysAgo = [](int days) {
    const std::time_t then = std::time(nullptr) - 86400 * days;
    char text[32];
    std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", std::localtime(&then));
    return YString::FromCString(text);
  };
  EXPECT_FALSE(isDue(daysAgo(0)));
  EXPECT_FALSE(isDue(daysAgo(6)));
  EXPECT_TRUE(isDue(daysAgo(8)));
  // A date in the future or one that can't be read counts as due. Otherwise a wrong clock or a
  // damaged file could put the exchange off for long.
  EXPECT_TRUE(isDue(daysAgo(-2)));
  EXPECT_TRUE(isDue("yesterday"));
  EXPECT_TRUE(isDue(daysAgo(1) + "?"));
}

TEST_F(Exchange, LeavesTheFileWholeWhateverTheServerSays) {
  // 65 MiB of zeros, which pack into a small fraction of that.
  const std::string zeros(65 << 20, 0);
  YMemoryStream bomb;
  YZLibStream packer(bomb, true);
  packer.Write(zeros.data(), static_cast<int64_t>(zeros.size()));
  packer.Finish();
  const YDataBlock& bytes = bomb.GetDataBlock();

  const YString unreachable = "Could not access the preset exchange server.";
  // Pairs each answer with the message expected. The last two raise no error, but their presets
  // are left out: 2147483647 is the largest 32-bit number, so adding 1 for the mark would
  // overflow, and the other one's packed data ends after two bytes.
  const struct {
    std::string answer;
    YString error;
  } cases[] = {
      {"HTTP/1.0 500 Broken\n\n", unreachable},
      {Ok("<html>Please log in</html>"), unreachable},
      {Ok({reinterpret_cast<const char*>(bytes.Data()), bytes.Size()}), unreachable},
      {Offer(""), unreachable},
      {Offer(R"(<preset ExchangeIndex="5"/>)"), "Could not find required attribute (name)."},
      {Offer(R"(<Directory Name="A"><Directory/></Directory>)"),
       "Could not find required attribute (Name)."},
      {Offer(R"(<preset name="A" ExchangeIndex="2147483647"/>)"), "nothing thrown"},
      {Offer(R"(<preset name="A" ExchangeIndex="1" compressed="1">789C</preset>)"),
       "nothing thrown"},
  };
  for (const auto& [answer, error] : cases) {
    WriteFile(R"(<preset name="Preset 1"/>)");
    EXPECT_EQ(MessageOf([&] { Run({answer}); }), error);
    // Neither an added preset nor a mark may be left behind, whether the run threw or not.
    EXPECT_EQ(Marks(), "Preset 1 ");
  }
}

/// The server's collection grows from year to year, but nobody wants all of it at once.
TEST_F(Exchange, TakesWhatIsNewButNoFlood) {
  std::string many;
  for (int i = 0; i < 10'001; ++i) {
    many += "<preset name=\"" + std::to_string(i) + "\" ExchangeIndex=\"1\"/>";
  }
  WriteFile(R"(<preset name="Preset 1"/>)");
  EXPECT_EQ(MessageOf([&] { Run({Offer(many)}); }), "Could not access the preset exchange server.");
  EXPECT_EQ(Marks(), "Preset 1 ");
  // With the document at 2, the 10001 presets numbered 1 are old, and a single new one remains.
  // The limit thus concerns what is new and not the size of the offer.
  YPresetManagerBase::ChangePresetsFile(home / kFile, [](YXMLItem& document) {
    document.SetAttributeInt("ExchangeIndex", 2);
    return true;
  });
  EXPECT_EQ(Run({Offer(many + R"(<preset name="New" ExchangeIndex="2"/>)")}), 1);
  EXPECT_EQ(Marks(), "Preset 1 New3 ");
}

TEST_F(Exchange, SendsAgainWhatWasRefused) {
  WriteFile(R"(<preset name="Warm"/>)");
  const std::string offer = Offer(R"(<preset name="New" ExchangeIndex="0"/>)");
  // The first line of the refusal becomes the message. What was received stays, but Warm gets no
  // mark and so goes out again with the next run.
  EXPECT_EQ(MessageOf([&] { Run({offer, Ok("Too many.\n<b>")}); }), "Too many.");
  EXPECT_EQ(Marks(), "Warm New1 ");
  EXPECT_EQ(Run({offer, Ok("OK")}), 0);
  EXPECT_EQ(Marks(), "Warm0 New1 ");
}

TEST_F(Exchange, KeepsImportedPresetsToTheUser) {
  YXMLItem folder = Parse(R"(<f><preset name="A" ExchangeIndex="3"/><preset name="B"/></f>)");
  // Existing marks stay, and presets without one get 0, which keeps them from being sent as the
  // user's own.
  YPresetExchange::MarkImported(folder);
  EXPECT_EQ(folder.GetFirst()->GetRequiredAttribute("ExchangeIndex"), "3");
  EXPECT_EQ(folder.GetFirst()->GetNext()->GetRequiredAttribute("ExchangeIndex"), "0");
}

}  // namespace
