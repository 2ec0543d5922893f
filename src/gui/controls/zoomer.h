#pragma once

#include "gui/window/control.h"

class YButton;
class YScrollBar;
struct YOnClickParams;

/// Chooses which part of a range another view shows: a scroll bar with buttons that zoom. Graphs
/// have one along each axis.
class YZoomer : public YControl {
 public:
  enum Buttons : uint8_t { ZoomInButton = 1, ZoomOutButton = 2, ZoomDefaultButton = 4, All = 7 };
  YZoomer(YControl* parent, const YString& name, YAxis axis, double minimum = 0, double maximum = 1,
          uint8_t buttons = All, double minimumPageSize = 0.1);

  double GetStart() const { return start_; }
  double GetPageSize() const { return pageSize_; }

  // Each of these keeps the part within the range. Those who listen to `OnNotify` and the view hear
  // of it when `notify` is set.

  void SetParameters(double minimum, double maximum, double start, double pageSize, bool notify);
  void SetStart(double start, bool notify);
  void SetLength(double pageSize, bool notify);
  /// Shows this share of the range, around the same centre.
  void SetZoom(double ratio, bool notify);
  void ZoomIn(bool notify) { ZoomInAt(start_ + pageSize_ / 2, notify); }
  void ZoomOut(bool notify) { ZoomOutAt(start_ + pageSize_ / 2, notify); }
  /// A value keeps its place in the view.
  void ZoomInAt(double value, bool notify);
  void ZoomOutAt(double value, bool notify);
  void ZoomDefault();
  void ScrollBackward(bool notify);
  void ScrollForward(bool notify);

  /// Written after each change, if set. Both live as long as the zoomer.
  double* boundStart = nullptr;
  double* boundEnd = nullptr;
  /// Repainted after each change that notifies.
  YControl* view = nullptr;

  void LoadProperties(const YXMLItem& element) override;
  void GetHelpDescription(YXMLItem& item) const override;
  bool HasOwnHelp() const override { return true; }
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

 private:
  void MakeParts(YAxis axis, uint8_t buttons);
  void Show(double start, double pageSize, bool notify);
  void UpdateScrollBar(bool notify);
  void OnScroll(const YOnNotifyParams&);
  void OnZoomIn(const YOnClickParams&) { ZoomIn(true); }
  void OnZoomOut(const YOnClickParams&) { ZoomOut(true); }
  void OnZoomDefault(const YOnClickParams&) { ZoomDefault(); }

  double minimum_;
  double maximum_;
  double minimumPageSize_;
  double start_;
  double pageSize_;
  YScrollBar* scrollBar_ = nullptr;
  YButton* zoomIn_ = nullptr;
  YButton* zoomOut_ = nullptr;
  YButton* zoomDefault_ = nullptr;
};
