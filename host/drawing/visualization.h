// What the display of a drawing needs: graphic properties of features, layers, representations, and the events that
// tell it what has changed.
#pragma once

#include <map>
#include <optional>

#include "host/features/events.h"
#include "host/features/spec_object.h"
#include "host/standard/enums.h"

class QORRep;

// Colour, line type and the like. Each value may be missing: its getter then fails.
class QORVisPropertiesValues {
 public:
  HRESULT SetColor(unsigned r, unsigned g, unsigned b, unsigned a = 0);
  HRESULT GetColor(unsigned& r, unsigned& g, unsigned& b) const;
  HRESULT SetOpacity(unsigned opacity) { return Set(opacity_, opacity); }
  HRESULT GetOpacity(unsigned& opacity) const { return Get(opacity_, opacity); }
  HRESULT SetLineType(int type, int = 0) { return Set(lineType_, type); }
  HRESULT GetLineType(int& type) const { return Get(lineType_, type); }
  HRESULT SetWidth(int width, int = 0) { return Set(width_, width); }
  HRESULT GetWidth(int& width) const { return Get(width_, width); }
  HRESULT SetSymbolType(int type) { return Set(symbol_, type); }
  HRESULT GetSymbolType(int& type) const { return Get(symbol_, type); }
  HRESULT SetLayer(int layer) { return Set(layer_, layer); }
  HRESULT GetLayer(int& layer) const { return Get(layer_, layer); }

  // Takes over the values that belong to a property (QORVisPropertyType) and are given; VisAll means every one. 1 =
  // some were.
  int TakeOver(const QORVisPropertiesValues& others, int property);

 private:
  struct Color {
    unsigned r, g, b;
  };
  template <class T>
  static HRESULT Set(std::optional<T>& value, const T& given) {
    value = given;
    return S_OK;
  }
  template <class T>
  static HRESULT Get(const std::optional<T>& value, T& out) {
    if (!value) return E_FAIL;
    out = *value;
    return S_OK;
  }
  std::optional<Color> color_;
  std::optional<unsigned> opacity_;
  std::optional<int> lineType_, width_, symbol_, layer_;
};

// Answered by every feature. The geometry type tells to which part of it the properties belong (QORVisGeomType).
QOR_INTERFACE(QORIVisProperties)
class QORIVisProperties : public QORInterface<QORIVisProperties> {
 public:
  virtual HRESULT GetPropertiesAtt(QORVisPropertiesValues& values, int property, int geometryType, unsigned = 0,
                                   unsigned = 0) = 0;  // E_FAIL: never set
  virtual HRESULT SetPropertiesAtt(const QORVisPropertiesValues& values, int property, int geometryType, unsigned = 0,
                                   unsigned = 0) = 0;
  virtual HRESULT ResetPropertiesAtt(int property, int geometryType) = 0;
  virtual HRESULT GetStandardProperties(QORVisPropertiesValues& values, int property, int geometryType) = 0;
  virtual HRESULT IsGeomTypeDefined(int geometryType) = 0;  // negative: nothing is stored for it
  virtual HRESULT GetPropertyState(int& state) = 0;         // 0 on a fresh feature, else 1
};

// Base of objects that answer it in a way of their own: refuses everything.
class QORExtIVisProperties : public QORImplements<QORIVisProperties> {
 public:
  HRESULT GetPropertiesAtt(QORVisPropertiesValues&, int, int, unsigned = 0, unsigned = 0) override { return E_NOTIMPL; }
  HRESULT SetPropertiesAtt(const QORVisPropertiesValues&, int, int, unsigned = 0, unsigned = 0) override {
    return E_NOTIMPL;
  }
  HRESULT ResetPropertiesAtt(int, int) override { return E_NOTIMPL; }
  HRESULT GetStandardProperties(QORVisPropertiesValues&, int, int) override { return E_NOTIMPL; }
  HRESULT IsGeomTypeDefined(int) override { return E_NOTIMPL; }
  HRESULT GetPropertyState(int&) override { return E_NOTIMPL; }
};

// Whether the application shows a 2D element: 1 at the start.
QOR_INTERFACE(QORIGraphicProperties)
class QORIGraphicProperties : public QORInterface<QORIGraphicProperties> {
 public:
  virtual HRESULT SetShowMode(int mode) = 0;
  virtual int GetShowMode() = 0;
};

class QORLayer {
 public:
  static QORLayer* GetCurrentLayer();  // null until one was set. Layers stay as long as the process
  static void SetCurrentLayer(int number);
  int GetNumber() const { return number_; }

 private:
  explicit QORLayer(int number) : number_(number) {}
  int number_;
};
struct QORLayerNumber {
  static int GetNoneLayerNumber() { return 1000; }
};
struct QORVizDisplayContext {
  static float GetThicknessInMM(int pen);
};

// Sends model events to the subscribers of an object and of those above it, and writes each into the log below.
struct QORDfsVisuEventsToolbox {
  static HRESULT Connect(const QORBaseUnknown_var& father, const QORBaseUnknown_var& object);
  static HRESULT DispatchCreate(const QORBaseUnknown_var& object, const QORBaseUnknown_var& father);
  static HRESULT DispatchDelete(const QORBaseUnknown_var& object);
  static HRESULT DispatchModify(const QORBaseUnknown_var& object, const GUID& interfaceId = IID_QORBaseUnknown);
  static HRESULT DispatchMotion(const QORBaseUnknown_var& object, const QORMathTransformation2D& motion);
  static HRESULT DispatchModifyVisProperties(const QORBaseUnknown_var& object, QORVisGeomType geometry,
                                             QORVisPropertyType property, const QORVisPropertiesValues& values);
};
HRESULT QORDoVisuConnections(const QORBaseUnknown_var& object);  // with its father

// What was dispatched since the first Clear, for tests: "create", "delete", "modify", "properties", "connect". A null
// object counts all.
struct QORVisuLog {
  static void Clear();
  static int Count(const char* what, const QORBaseUnknown_var& object);
};
