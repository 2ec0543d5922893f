#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "gui/draw/cursor.h"
#include "gui/draw/font.h"
#include "gui/style/style_source.h"
#include "gui/window/style.h"

/// The half of a style that is made of tables: icons, fonts, pointers, colours and sizes, and all
/// that follows from them. What is derived from it draws.
class YBaseStyle : public YStyle {
 public:
  void LoadResources(YStream& stream) override;
  void SaveResources(YStream& stream) override;
  /// Colours and sizes alone; the definition stays.
  void ApplySettings(const YXMLItem& settings) override;
  void StoreSettings(YXMLItem& settings) override;
  bool Shrink(YPoint size, YPoint room) override;
  bool Regrow() override;
  void LoadDefinition() override;

  /// What the style draws by now, for those who let the user try something else: it can come back
  /// when its file has gone.
  struct Choice {
    std::shared_ptr<YResourceArchive> definition;
    YXMLItem settings;
  };
  Choice GetChoice();
  virtual void SetChoice(const Choice& choice);

  /// Where the files of this class of styles lie.
  virtual YString GetStylesFolder() const;
  /// Used in place of the usual one, unless it is empty.
  YString stylesFolder;

  const YBitmap& GetStdIcon(YStdIcon icon, const YControl*, uint8_t) override;
  const YBitmap& GetStdBitmap(YStdBitmap bitmap, const YControl*, uint8_t) override;
  YFont& GetStdFont(YStdFont font, const YControl*, uint8_t) override;
  YCursor& GetStdCursor(YStdCursor cursor, const YControl*, uint8_t) override;
  YColor GetStdColor(YStdColor color, const YControl* control, uint8_t state) override;
  int32_t GetStdSize(YStdSize size) override;
  uint8_t GetTextShadowAlpha(const YControl& control) override;
  int32_t ScaleX(int32_t x) override;
  int32_t ScaleY(int32_t y) override;

  YPoint GetMinimalClientSize(const YControl& control) override;
  YPoint GetDefaultSize(const YControl& control) override;
  YPoint GetCollapsedSize(const YControl& control) override;
  int32_t AddBorders(const YControl& control, bool vertical, int32_t clientSize) override;
  int32_t RemoveBorders(const YControl& control, bool vertical, int32_t size) override;
  YPoint ClientToControlSize(const YControl& control, YPoint clientSize) override;
  ClientRects GetClientRects(const YControl& control) override;
  void AdjustClientTop(const YControl& control, YRect& rect) override;
  bool ContainsPoint(const YControl& control, YPoint point) override;
  bool IsInCaption(const YControl& control, YPoint point) override;

  void PrepareControl(YControl& control) override;
  void ReleaseControl(YControl&) override {}
  bool HandleEvent(YControl&, const YSystemEvent&) override { return false; }
  YControl* GetCaptionButton(const YControl&, YCaptionButton&) override { return nullptr; }

 protected:
  template <class Key, class Value, size_t Size>
  struct Table : std::array<Value, Size> {
    using std::array<Value, Size>::operator[];
    Value& operator[](Key key) { return (*this)[static_cast<size_t>(key)]; }
    const Value& operator[](Key key) const { return (*this)[static_cast<size_t>(key)]; }
  };
  template <class Value>
  using ByControlType = Table<YControlType, Value, std::size(kControlTypeNames)>;

  struct Tables {
    explicit Tables(const YStyleSource& source);

    double resizeX;
    double resizeY;
    ByControlType<YPoint> minimalSizes;
    ByControlType<YPoint> defaultSizes;
    Table<YStdSize, int32_t, std::size(kStdSizeNames)> sizes;
    Table<YStdIcon, YBitmap, std::size(kStdIconNames)> icons;
    /// The same for controls that aren't inverted. Dark skins have them, for their light displays.
    Table<YStdIcon, YBitmap, std::size(kStdIconNames)> displayIcons;
    Table<YStdBitmap, YBitmap, std::size(kStdBitmapNames)> bitmaps;
    Table<YStdFont, YFont, std::size(kStdFontNames)> fonts;
    Table<YStdCursor, YCursor, std::size(kStdCursorNames)> cursors;
    Table<YStdColor, YColor, std::size(kStdColorNames)> colors;

    /// How much of its alpha a colour keeps in each state.
    float disabledAlpha = 1;
    float focusedAlpha = 1;
    float highlightedAlpha = 1;
    float clickedAlpha = 1;

    struct ContentRendering {
      /// Whether text and shapes are drawn with their brightness turned round, because the ground
      /// is dark: 1 or 0, or else as in the control around.
      int8_t invert = -1;
      uint8_t textShadowAlpha = 100;
    };
    ByControlType<ContentRendering> contentRendering;

   private:
    void LoadControlSizes(const YXMLItem& root);
    void LoadStandardSizes(const YStyleSource& source);
    void LoadPictures(const YStyleSource& source);
    void LoadFonts(const YStyleSource& source);
    void LoadCursors(const YStyleSource& source);
    void LoadColors(YXMLItem& root);
  };

  static std::shared_ptr<YResourceArchive> OpenDefinition(YStream& stream);
  /// Copies the user's colours and sizes into a definition.
  static void ChangeDefinition(YResourceArchive& definition, const YXMLItem& settings);
  void TakeDefinition(std::shared_ptr<YResourceArchive> definition);
  /// Reads all that the style draws by, and only then lets go of what it drew by until now.
  virtual void ReadDefinition(const YStyleSource& source) = 0;

  /// Weakens what is drawn in a state, such as that of a disabled control.
  YColor Fade(YColor color, uint8_t state) const;

  /// What frame and space around it take up.
  virtual YPoint GetBorders(YControlType type) const = 0;
  /// 0 for what has no caption.
  virtual int32_t GetCaptionHeight(YControlType type, YCaptionType caption,
                                   bool withoutTopBorder) const = 0;

  std::unique_ptr<Tables> tables_;

 private:
  /// Throws without one.
  YResourceArchive& GetDefinition() const;
  YPoint GetBorders(const YControl& control) const;
  int32_t GetCaptionHeight(const YControl& control) const;

  std::shared_ptr<YResourceArchive> definition_;
};
