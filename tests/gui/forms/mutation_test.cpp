/*
 * Feeds damaged form definitions to the loader to see that each ends as a shown window or as a
 * YException. Mutator copies a page of a good form, edits it at random and writes it as text; the
 * test parses that text, loads it into a window and draws it. The seed alone decides the edits, so
 * a failure can be repeated from the seed in its trace.
 */
#include <cstdlib>
#include <random>

#include "gui/dialogs/skinned_windows.h"
#include "gui/forms/form_services.h"

namespace {

/// Writes definitions that mix what is in a good one, with strange numbers among it.
class Mutator {
 public:
  explicit Mutator(const YXMLItem& form) : form_(form), elements_(List(form_)) {
    for (YXMLItem* const element : elements_) {
      if (element->GetName() == "container" && element->GetFirst()) pages_.push_back(element);
    }
  }

  std::string Make(uint32_t seed) {
    random_.seed(seed);
    YXMLItem changed = PickFrom(pages_);
    changed.RemoveAttribute("visible");
    for (size_t edits = 1 + Pick(20); edits > 0; --edits) Edit(changed);
    YMemoryStream stream;
    changed.SaveToStream(stream);
    const std::span bytes = stream.GetDataBlock().Bytes();
    std::string text(bytes.begin(), bytes.end());
    // One text in four loses up to 19 characters somewhere, which can leave it malformed.
    if (Pick(4) == 0) text.erase(Pick(text.size()), Pick(20));
    return text;
  }

 private:
  using Elements = std::vector<YXMLItem*>;

  static Elements List(YXMLItem& root) {
    Elements elements = {&root};
    YXMLTreeIterator all(root);
    while (YXMLItem* const element = all.Next()) elements.push_back(element);
    return elements;
  }
  // The count must not be 0, as the remainder would be undefined; hence the check for an empty
  // attribute list in Edit.
  size_t Pick(size_t count) { return random_() % count; }
  YXMLItem& PickFrom(const Elements& elements) { return *elements[Pick(elements.size())]; }

  void Edit(YXMLItem& changed) {
    static const YString kStrange[] = {"2000000000", "-2000000000", "99999999999999999999",
                                       "-1",         "0",           "1",
                                       "1000",       "nan",         "1e999",
                                       "",           "{0;+.99}",    "-1e308"};
    // Listed anew for each edit, because earlier ones may have added or removed elements. The list
    // is a temporary, but the reference leads to the element inside changed.
    YXMLItem& element = PickFrom(List(changed));
    const YXMLItem& other = PickFrom(elements_);
    switch (Pick(5)) {
      case 0:
        element.SetName(other.GetName());
        break;
      case 1:
        element.AddSubItem(other.GetName()) = other;
        break;
      case 2:
        element.Remove();
        break;
      // Takes two of the five picks, so attributes are edited more often than names or structure.
      default: {
        const YAttributeList& keys = other.GetAttributes();
        if (keys.Count() == 0) break;
        const auto& key = keys[static_cast<int32_t>(Pick(static_cast<size_t>(keys.Count())))];
        element.SetAttribute(key.name,
                             Pick(2) == 0 ? key.value : kStrange[Pick(std::size(kStrange))]);
      }
    }
  }

  // The lists below point into this copy, so it must be declared before them, and a copied Mutator
  // would still point into the original.
  YXMLItem form_;
  Elements elements_;
  Elements pages_;  // by themselves they are seen and drawn, whatever the form begins with
  std::minstd_rand random_;
};

/// Whatever a definition says, it ends as a window or as an exception. `MUTATIONS` asks for more of
/// them, best with AddressSanitizer.
TEST(Forms, BearAnyDefinition) {
  const SkinnedWindows windows("Silver", 1, {1280, 800}, std::make_unique<YFormServices>());
  YXMLItem everything;
  everything.LoadFromFile(FORM);
  Mutator mutator(everything);
  const char* const wanted = std::getenv("MUTATIONS");
  const uint32_t count = wanted ? static_cast<uint32_t>(std::atoi(wanted)) : 50;
  uint32_t shown = 0;
  for (uint32_t seed = 1; seed <= count; ++seed) {
    SCOPED_TRACE(seed);
    const std::string text = mutator.Make(seed);
    try {
      YMemoryStream stream(YDataBlock::Borrow(text.data(), text.size()));
      YXMLItem form;
      form.LoadFromStream(stream);
      YControl window(nullptr, "form");
      window.InitializeWindow(nullptr, "Form", {600, 400});
      window.LoadProperties(form);
      // Set after LoadProperties, so the definition doesn't have the last word on it.
      window.autoSaveState = false;
      window.ShowModeless();
      windows.desktop->Run();
      // Reached when nothing has thrown. With 50 seeds at least 13 must get here, since 50 / 4 is
      // 12 in integers.
      ++shown;
    } catch (const YException& refused) {
      if (wanted) std::puts(refused.what());
    }
  }
  EXPECT_GT(shown, count / 4) << "most must get far enough to be of use";
}

}  // namespace
