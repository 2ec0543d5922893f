/*
 * Drives parameters that stand for whole objects (a signal generator, an ADSR and an envelope) and
 * checks both directions of the traffic. Values set through the plugin's parameters must land in
 * the fields of the objects, while edits announced by events must come out in what the host was
 * sent. The fixture ties together one plugin, one host and the effect that owns the three objects,
 * so tests can change an object directly and then ask the parameters about it. Events added as
 * pending need a call of ProcessEvents before the host hears of them, whereas raised ones arrive
 * at once. The rest covers glides while blocks play, and several threads working on the same
 * objects.
 */
#include "plugin/parameters/special_parameters.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "core/random.h"
#include "dsp/envelope/adsr.h"
#include "dsp/signalgenerator/signal_generator.h"
#include "plugin/plugin_fixture.h"
#include "plugin/test_editor.h"

namespace {

using testing::ElementsAre;
using testing::Pair;
using testing::UnorderedElementsAre;

/// Has one of each kind of object, behind its own parameters.
struct ObjectEffect : TestEffect {
  // The descriptions point at members of this same object, so it has to stay where it was built.
  // The ids used by the tests are joined from outer context, name and member: "LFO - Shape -
  // Smoothness" for the generator, but "Note - Attack" for the ADSR, which has no outer context.
  ObjectEffect() {
    specials[0].kind = YSpecialKind::SignalGenerator;
    specials[0].name = "Shape";
    specials[0].outerContext = "LFO";
    specials[0].generator = &generator;
    specials[1].kind = YSpecialKind::ADSR;
    specials[1].name = "Note";
    specials[1].adsr = &adsr;
    specials[1].order = 80;
    specials[2].kind = YSpecialKind::Envelope;
    specials[2].name = "Curve";
    specials[2].envelope = &envelope;
    specials[2].envelopeEvents = &envelopeEvents;
    specials[2].order = 81;
    info.specials = specials;
    envelope.AddEndPoints(0, 1);
    // Goes between the two end points, so points[1] is what the ids call "Point 2", and "Point 4"
    // doesn't exist.
    envelope.points.insert(envelope.points.begin() + 1, {0.5, 0.5});
  }
  // Called by whoever changes a parameter: the thread of the sound for glides, and those of the
  // host.
  void ParameterChanged(int32_t index) override {
    const std::lock_guard guard(changesLock);
    changes.push_back(index);
  }

  YSignalGenerator generator;
  YADSR adsr;
  YEnvelope envelope;
  YModelEvents envelopeEvents;
  YSpecialDescription specials[3];
  std::mutex changesLock;
  // Holds the indices as they were passed in. A change of a special parameter arrives as -1, not
  // as the index that was set.
  std::vector<int32_t> changes;
};

class SpecialParameters : public PluginTest {
 protected:
  // Uses EXPECT because ASSERT can't leave a function that returns a value. A wrong id therefore
  // fails the test, but the caller still goes on with the negative index.
  int32_t Find(const YString& id) {
    const int32_t index = plugin_.parameters.FindParameterIndexByID(id);
    EXPECT_GE(index, 0) << id;
    return index;
  }
  void Set(const YString& id, double value) { plugin_.parameters.SetParameter(Find(id), value); }
  double Get(const YString& id) { return plugin_.parameters.GetParameter(Find(id)); }

  // The order of these members matters: the host is built on the plugin, and the reference below
  // is bound to the effect that the plugin made. The cast holds because the plugin is created with
  // ObjectEffect.
  TestPlugin plugin_{YCallEffect<ObjectEffect>};
  TestHost host_{plugin_};
  ObjectEffect& effect_ = static_cast<ObjectEffect&>(plugin_.effect);
};

TEST_F(SpecialParameters, ShowASignalGenerator) {
  int32_t count = 0;
  for (const YAutomationAdapter* adapter : plugin_.parameters.GetAutomationAdapters()) {
    const auto* special = dynamic_cast<const ParameterSpecialMainBase*>(adapter);
    // Compares addresses, so it also relies on the adapters referring to the effect's own array
    // and not to copies of it.
    if (special && &special->description == &effect_.specials[0]) count += special->parameterCount;
  }
  EXPECT_EQ(count, 224);

  YSignalGenerator& generator = effect_.generator;
  struct Case {
    YString id;
    double value;
    // What the field of the object must hold afterwards, in its own range: 0.5 becomes 7.5 for the
    // shape, and 0 becomes -1 for a step value.
    double stored;
    YString text;
    // What the text must parse back to. Zero means that the result isn't compared, as for names of
    // shapes and for the empty text.
    double read;
  };
  // Finds the field behind an id. Ids count from 1 and arrays from 0, so "Value 32" is
  // stepValues[31]. The last return serves the one id left over, "Phase 64".
  const auto field = [&](const YString& id) -> double {
    if (id == "LFO - Shape - Shape") return generator.shape;
    if (id == "LFO - Shape - Smoothness") return generator.smoothness;
    if (id == "LFO - Shape - Step sequencer - Value 32") return generator.stepValues[31];
    if (id == "LFO - Shape - Step sequencer - Shape 1") return generator.stepTypes[0];
    if (id == "LFO - Shape - Transformations - Halve") return generator.operations.halve;
    if (id == "LFO - Shape - Shape harmonics - Phase 7") {
      return generator.operations.harmonicPhases[6];
    }
    if (id == "LFO - Shape - Post-processor - Sharpen") return generator.harmonics.sharpen;
    return generator.harmonics.phases[63];
  };
  for (const auto& [id, value, stored, text, read] : std::initializer_list<Case>{
           {"LFO - Shape - Shape", 0.5, 7.5, "50% More harmonics, 50% Disharmonics", 0},
           {"LFO - Shape - Smoothness", 0.25, 0.25, "25.0%", 0.25},
           {"LFO - Shape - Step sequencer - Value 32", 0, -1, "-100.0%", 0},
           {"LFO - Shape - Step sequencer - Shape 1", 0.5, 19, "Sine saw", 0},
           {"LFO - Shape - Step sequencer - Shape 1", 1, 37, "", 0},
           {"LFO - Shape - Transformations - Halve", 0.75, 0.5, "50.0%", 0.75},
           {"LFO - Shape - Shape harmonics - Phase 7", 0.5, 0.5, "50.0%", 0.5},
           {"LFO - Shape - Post-processor - Sharpen", 1, 1, "100.0%", 1},
           {"LFO - Shape - Harmonics - Phase 64", 0.5, 0.5, "50.0%", 0.5},
       }) {
    SCOPED_TRACE(id.ToStdString());
    const int32_t index = Find(id);
    plugin_.parameters.SetParameter(index, value);
    EXPECT_EQ(field(id), stored);
    // Whole-numbered fields can't give back exactly what was set. Step shape 1 reaches 37 at the
    // top, so 0.5 means 18.5, is stored as 19 and reads back as 19 / 37, about 0.514.
    EXPECT_NEAR(plugin_.parameters.GetParameter(index), value, 0.02);
    EXPECT_EQ(plugin_.parameters.GetParameterValueName(index), text);
    EXPECT_EQ(plugin_.parameters.GetParameterValueNameFrom01(index, value), text);
    // Parsing runs for all cases, even those whose result is ignored, so that the empty text goes
    // through it as well.
    const double parsed = plugin_.parameters.ParseParameterValueName(index, text);
    if (read > 0) {
      EXPECT_NEAR(parsed, read, 1e-9);
    }
  }
  // One notification for each of the nine cases, even for the step shape that is set twice.
  EXPECT_EQ(effect_.changes.size(), 9);
  EXPECT_EQ(effect_.changes.back(), -1);
}

TEST_F(SpecialParameters, FollowTheEditor) {
  YSignalGeneratorEvents& events = effect_.generator.events;
  effect_.generator.harmonics.magnitudes[3] = 0.5;
  // Only the index travels with the event. The 0.5 is read from the generator, which is why the
  // field is written first.
  events.OnMagnitudeChange.AddPending({{}, 3});
  events.OnMagnitudeChange.AddPending({{}, 200});  // hosts know no such harmonic
  events.OnStepTypeChange.AddPending({{}, 2});
  effect_.envelopeEvents.OnEdit.AddPending({});
  YEventProcessor::ProcessEvents();
  const int32_t type = Find("LFO - Shape - Step sequencer - Shape 3");
  // One value for the level, two for the step shape and twenty for the envelope, whose edit names
  // no point and so sends them all. The harmonic with index 200 adds nothing.
  ASSERT_EQ(host_.sent.size(), 1 + 2 + 20);
  EXPECT_THAT(host_.sent[0], Pair(Find("LFO - Shape - Harmonics - Level 4"), 0.5));
  // The step shape was announced as changed but is still 0. It goes out as a tiny step away and
  // then as the real value, so the host sees a difference.
  EXPECT_THAT(host_.sent[1], Pair(type, 1e-10));
  EXPECT_THAT(host_.sent[2], Pair(type, 0));
  EXPECT_THAT(host_.sent[3], Pair(Find("Curve - Point 1 X"), 0));

  // From then on the host hears of what it doesn't know yet.
  TestEditor::Open(plugin_);
  host_.sent.clear();
  // Setting X through its parameter makes it known already, so the edit below sends Y alone
  // although the event doesn't say what moved.
  Set("Curve - Point 2 X", 0.25);
  effect_.envelope.points[1].y = 0.75;
  effect_.envelopeEvents.OnEdit.Raise({});
  const int32_t level = Find("Curve - Point 2 Y");
  EXPECT_THAT(host_.sent, ElementsAre(Pair(level, 0.75)));
  // While the editor is open, a parameter that was edited there stays held. The host's 0.1 is then
  // ignored, until hiding the editor lets go.
  EXPECT_TRUE(plugin_.parameters.IsHeld(level));
  plugin_.parameters.SetParameterFromHost(level, 0.1);
  EXPECT_EQ(effect_.envelope.points[1].y, 0.75) << "the host plays what it had recorded before";
  plugin_.HideEditor();
  EXPECT_FALSE(plugin_.parameters.IsHeld(level));
  effect_.envelope.points[1].y = 0.25;
  effect_.envelopeEvents.OnEdit.Raise({});
  EXPECT_EQ(host_.sent.size(), 2u);
  EXPECT_FALSE(plugin_.parameters.IsHeld(level)) << "nobody would let go of it";
}

/// Also the harmonics themselves: settings that draw them do nothing when a host plays them back.
TEST_F(SpecialParameters, TellWhatPresetsAndDrawsHaveChanged) {
  YSignalGenerator& generator = effect_.generator;
  // Clears the host's list before it applies the preset, so what remains is the work of this load
  // alone. A failing ASSERT leaves just the lambda, not the test.
  const auto load = [&](const YSignalGenerator& source) {
    host_.sent.clear();
    ASSERT_TRUE(generator.presets.ApplyPresetItem(source.presets.MakePreset("Preset")));
    YEventProcessor::ProcessEvents();
  };
  YSignalGenerator other;
  // The first load sets the starting point. Without it, the second might also report differences
  // that don't come from the three edits.
  load(other);
  other.shape = 3;
  other.stepValues[5] = 0.5;
  other.operations.harmonicLevels[2] = -1;
  load(other);
  // Three fields differ, so three values are sent, each scaled to 0..1: shape 3 of 15 gives 0.2,
  // step value 0.5 in -1..1 gives 0.75, and level -1 gives 0. Their order is left open.
  EXPECT_THAT(host_.sent,
              UnorderedElementsAre(Pair(Find("LFO - Shape - Shape"), 0.2),
                                   Pair(Find("LFO - Shape - Step sequencer - Value 6"), 0.75),
                                   Pair(Find("LFO - Shape - Shape harmonics - Level 3"), 0)));

  // A preset also takes back what was drawn since the last one.
  generator.stepTypes[2] = 12;
  generator.events.OnStepTypeChange.AddPending({{}, 2});
  YEventProcessor::ProcessEvents();
  load(other);
  EXPECT_THAT(host_.sent, ElementsAre(Pair(Find("LFO - Shape - Step sequencer - Shape 3"), 0)));

  host_.sent.clear();
  generator.harmonics.magnitudes[40] = 0.25;
  // This event carries no index, so the one harmonic that changed has to be found by comparing
  // with what was sent before.
  generator.events.OnHarmonicsChange.AddPending({});
  YEventProcessor::ProcessEvents();
  EXPECT_THAT(host_.sent, ElementsAre(Pair(Find("LFO - Shape - Harmonics - Level 41"), 0.25)));
}

TEST_F(SpecialParameters, DrawSignalGenerators) {
  for (YAutomationAdapter* adapter : plugin_.parameters.GetAutomationAdapters()) {
    if (!dynamic_cast<ParameterSpecialMainBase*>(adapter)) continue;
    adapter->Randomize(0.5);
    for (int32_t sub = 0; sub < adapter->parameterCount; ++sub) {
      EXPECT_GE(adapter->GetValue(sub), 0);
      EXPECT_LE(adapter->GetValue(sub), 1);
    }
  }
  // A draw isn't free everywhere: this step ends at -1, the attack stays short, the delay is zero,
  // and the point of the envelope keeps the x it was given by the constructor.
  EXPECT_EQ(effect_.generator.stepValues[1], -1);
  EXPECT_LE(effect_.adsr.attack, 0.1);
  EXPECT_EQ(effect_.adsr.delay, 0);
  EXPECT_EQ(effect_.envelope.points[1].x, 0.5);
}

TEST_F(SpecialParameters, GlideAndArrive) {
  std::vector<double> shapes;
  // Samples the field from within each block, because the values in between can't be seen once
  // Play has returned.
  effect_.onBlock = [&](const auto&, const float* const*, int32_t) {
    shapes.push_back(effect_.generator.smoothness);
  };
  plugin_.Play(0.1f, 512);
  Set("LFO - Shape - Smoothness", 1);
  plugin_.Play(0.1f, 512);
  ASSERT_GT(shapes.size(), 3);
  // The first Play recorded the old value. During the second, the blocks see it climb, the last
  // one still below 1, and the exact target is there once Play returns.
  EXPECT_EQ(shapes[1], 0);
  EXPECT_GT(shapes.back(), 0.5);
  EXPECT_LT(shapes.back(), 1);
  EXPECT_EQ(effect_.generator.smoothness, 1);
}

/// The user may move several points at once, and smooth both sides of one apart.
TEST_F(SpecialParameters, GlidesLeaveAnEnvelopeAsItWasDrawn) {
  // Makes two inner points, at 0.5 and 0.6. The first Play lets the plugin see them there, so that
  // the later positions count as a move to glide through.
  effect_.envelope.points.insert(effect_.envelope.points.begin() + 2, {0.6, 0.5});
  plugin_.Play(0.1f, 512);
  std::vector<YEnvelopePoint>& points = effect_.envelope.points;
  // The new x of this point lies beyond the old x of its right neighbour, 0.6. A glide that kept
  // the points in order one parameter at a time would stop it short of 0.8.
  points[1].x = 0.8;
  points[2].x = 0.9;
  points[1].curvature = 0.05;
  // Lets the two sides differ, so that smoothX1 can change without smoothX2. The smoothness
  // parameter follows smoothX2, so a glide must not copy it over the other side.
  points[1].flags &= ~kEnvelopeLockSides;
  points[1].smoothX1 = 0.5;
  const YEnvelope drawn = effect_.envelope;
  bool glides = false;
  effect_.onBlock = [&](const auto&, const float* const*, int32_t) { glides |= points[1].x < 0.8; };
  plugin_.Play(0.1f, 512);
  EXPECT_TRUE(glides);
  // Compares the whole envelope, so fields without a parameter have to survive as well.
  EXPECT_EQ(effect_.envelope, drawn);
}

TEST_F(SpecialParameters, ShowAnADSR) {
  Set("Note - Attack", 0.5);
  EXPECT_DOUBLE_EQ(effect_.adsr.attack, 0.625);
  EXPECT_DOUBLE_EQ(effect_.adsr.GetEnds().attack, 0.625);
  EXPECT_DOUBLE_EQ(Get("Note - Attack"), 0.5);
  EXPECT_EQ(plugin_.parameters.GetParameterValueName(Find("Note - Attack")), "625 ms");
  // Text without a unit is taken as milliseconds, and 10000 is the top of the delay's range.
  EXPECT_DOUBLE_EQ(plugin_.parameters.ParseParameterValueName(Find("Note - Delay"), "10000"), 1);
  EXPECT_DOUBLE_EQ(plugin_.parameters.ParseParameterValueName(Find("Note - Decay shape"), "-100"),
                   0);

  effect_.changes.clear();
  // A reserved parameter keeps its value for the host but has nothing behind it, so the effect
  // isn't told. The list is cleared first because setting the attack was reported.
  Set("Note - Reserved", 0.25);
  EXPECT_EQ(Get("Note - Reserved"), 0.25);
  EXPECT_TRUE(effect_.changes.empty());
}

TEST_F(SpecialParameters, ShowTheFirstPointsOfAnEnvelope) {
  Set("Curve - Point 2 X", 1);
  // The next point sits at x = 1, and a point must stay just to the left of it.
  EXPECT_EQ(effect_.envelope.points[1].x, 1 - 1e-10);
  Set("Curve - Point 2 curvature", 0.25);
  EXPECT_EQ(effect_.envelope.points[1].curvature, -0.5);
  Set("Curve - Point 2 smoothness", 0.5);
  EXPECT_EQ(effect_.envelope.points[1].smoothX2, 0.5);
  Set("Curve - Point 1 X", 0.5);  // an end point
  EXPECT_EQ(effect_.envelope.points[0].x, 0);
  // The end point didn't move, yet setting it counts as a change like the other three.
  EXPECT_EQ(effect_.changes.size(), 4);

  Set("Curve - Point 4 Y", 0.5);  // there is none
  EXPECT_EQ(Get("Curve - Point 4 Y"), 0);
  EXPECT_EQ(Get("Curve - Point 4 curvature"), 0);
  EXPECT_EQ(plugin_.parameters.GetParameterValueName(Find("Curve - Point 4 Y")), "");
  EXPECT_EQ(effect_.changes.size(), 4);

  // With a range of no width, X can't be scaled by dividing through it, so 0 is returned.
  effect_.envelope.maxX = effect_.envelope.minX;
  EXPECT_EQ(Get("Curve - Point 2 X"), 0);
}

using SpecialParametersThreads = SpecialParameters;

TEST_F(SpecialParametersThreads, PlayThroughAutomationAndEdits) {
  std::atomic<bool> playing = true;
  std::atomic<float> heard = 0;
  effect_.onBlock = [&](const auto&, const float* const*, int32_t) {
    const YLocker locker(effect_.generator.lock);
    // Separate load and store are enough here, since just the audio thread plays blocks and so
    // writes this.
    heard = heard + effect_.generator.GetTable()[100];
  };
  std::thread audio([&] {
    for (int i = 0; i < 200; ++i) plugin_.Play(0.1f, 512);
    // Ends the other two loops, so it has to follow the last block.
    playing = false;
  });
  std::thread automation([&] {
    for (int i = 0; playing; ++i) {
      // Strides of 7 spread the writes over the parameters, with values running through 0, 0.1 and
      // so on up to 1.
      const int32_t index = i * 7 % plugin_.parameters.GetParameterCount();
      plugin_.parameters.SetParameter(index, i % 11 / 10.0);
      plugin_.parameters.GetParameterValueName(index);
    }
  });
  YSignalGenerator other;
  while (playing) {
    {
      // The inner braces release the generator's lock before the shape is computed and before the
      // effect's lock is taken further down.
      const YLocker locker(effect_.generator.lock);
      effect_.generator.shape = 3;
    }
    effect_.generator.ComputeShape();
    other.CopySettings(effect_.generator);
    const YLocker locker(*effect_.lock);
    // Removes the inner points while the automation may be setting them, then adds an end point
    // again.
    effect_.envelope.points.resize(2);
    effect_.envelope.points.push_back({1, 1});
  }
  // Both threads use locals of this test by reference, so they must finish before it returns.
  automation.join();
  audio.join();
  EXPECT_TRUE(std::isfinite(heard));
}

}  // namespace
