#pragma once

#include <optional>

#include "dsp/envelope/envelope.h"
#include "dsp/envelope/envelope_computer.h"
#include "gui/draw/geometry.h"
#include "gui/graphs/graph.h"

/// What the mouse can take hold of in an envelope, or do there.
struct YEnvelopeHandle {
  enum Kind {
    None,
    Selection,
    Point,
    Curvature,
    Line,
    LeftSmoothing,
    RightSmoothing,
    Stroke,
    Eraser
  };
  Kind kind = None;
  size_t index = 0;  // of the point, or of the first one of two
};

/// An envelope as it lies on the screen. What is drawn and what the mouse finds both come from
/// here.
struct YEnvelopeView {
  YEnvelope envelope;
  YEnvelopeComputer curve;
  YAxisMapping x;
  YAxisMapping y;
  YPointF factor = {1, 1};  // by which the style enlarges

  int32_t GetColumn(double value) const;
  int32_t GetRow(double value) const;
  /// Of a point or another place.
  template <class Place>
  YPoint GetPixel(const Place& place) const {
    return {GetColumn(place.x), GetRow(place.y)};
  }
  YPointF GetValue(YPoint pixel) const { return {x.ToValue(pixel.x), y.ToValue(pixel.y)}; }
  YPoint Scale(YPoint size) const;

  /// The handle for the curve behind a point, for kinds that can be bent.
  std::optional<YPointF> GetCurvatureHandle(size_t index) const;
  /// The columns between which the corner at a point is smoothed, or could be. There are none where
  /// the handle would only hide other points; it is there once the user zooms in.
  struct Columns {
    int32_t first;
    int32_t last;
  };
  std::optional<Columns> GetSmoothingHandle(size_t index) const;

  std::optional<size_t> FindPoint(YPoint place) const;
  std::optional<size_t> FindSmoothing(YPoint place) const;
  /// These two answer with the point at which the curve starts.
  std::optional<size_t> FindCurvature(YPoint place) const;
  std::optional<size_t> FindLine(YPoint place) const;
  /// What the user can change at a place. What is locked or fixed is passed by, so that what lies
  /// beside it can be taken.
  YEnvelopeHandle FindHandle(YPoint place) const;

 private:
  /// Whether there is room for handles between a point and the next one.
  bool HasRoom(size_t index) const;
};
