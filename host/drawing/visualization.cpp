/*
 * Keeps colours, line types, layers and the like on features by geometry type, and sends the model
 * events that tell a display what has changed. A set or reset goes through
 * QORFeatureVisProperties, which puts a new map into the feature's GraphicData and then dispatches
 * through QORDfsVisuEventsToolbox. Stored maps are shared and not edited in place. The toolbox
 * notes an event in a process-wide log before passing it on; that log stays off until
 * QORVisuLog::Clear.
 */
#include "host/drawing/visualization.h"

#include <map>

#include "host/drawing/elements_2d.h"
#include "host/drawing/representation.h"
#include "host/features/fields.h"
#include "host/standard/services.h"
#include "interfaces/annotation.h"

namespace {

struct LogEntry {
  std::string what;
  // Kept only to be compared in Count: it isn't followed and doesn't keep the object alive.
  const QORBaseUnknown* object;
};
// Written only once a test has cleared it.
std::optional<std::vector<LogEntry>>& Log() {
  // Never destroyed, so that events sent while statics are torn down still find it.
  static auto& log = *new std::optional<std::vector<LogEntry>>;
  return log;
}
void Note(const char* what, const QORBaseUnknown_var& object) {
  // Count takes GetImpl of its object too; both sides have to form the address in the same way to
  // match. Callers rule out null first.
  if (Log()) Log()->push_back({what, object->GetImpl()});
}

// The graphic properties of a feature by geometry type.
class GraphicData final : public QORFeatureData {
 public:
  using Properties = std::map<int, QORVisPropertiesValues>;
  // Copies the pointer, not the map. This works because a stored map is const: Set swaps the
  // pointer, and other copies keep the old values.
  std::shared_ptr<QORFeatureData> Copy() const override { return std::make_shared<GraphicData>(*this); }
  // The reference holds until the next Set or SetLayerAlone, which may free the map.
  const Properties& Get() const {
    static const Properties none;
    return properties_ ? *properties_ : none;
  }
  void Set(Properties properties) { properties_ = std::make_shared<const Properties>(std::move(properties)); }
  // Most features only have a layer, which nearly all of a drawing share.
  void SetLayerAlone(int geometryType, int layer) {
    // Weak, so that a map goes away with the last data that uses it; its entry then stays expired
    // until the next use fills it anew. Two features with geometry type 1 and layer 5 point to one
    // map.
    static auto& known = *new std::map<std::pair<int, int>, std::weak_ptr<const Properties>>;
    std::weak_ptr<const Properties>& same = known[{geometryType, layer}];
    properties_ = same.lock();
    if (properties_) return;
    QORVisPropertiesValues values;
    values.SetLayer(layer);
    Set({{geometryType, values}});
    same = properties_;
  }

 private:
  std::shared_ptr<const Properties> properties_;  // copies share them
};

HRESULT Dispatch(const QORBaseUnknown_var& object, const char* what, const QORModelNotification& notification) {
  if (!object) return E_INVALIDARG;
  // Noted before the object is asked for its events: one that has none still counts in the log,
  // though the result is E_FAIL.
  Note(what, object);
  const QORIModelEvents_var events = object;
  return events ? events->Dispatch(notification) : E_FAIL;
}

}  // namespace

// The fourth value is accepted and dropped; opacity has its own setter.
HRESULT QORVisPropertiesValues::SetColor(unsigned r, unsigned g, unsigned b, unsigned) {
  color_ = {r, g, b};
  return S_OK;
}

HRESULT QORVisPropertiesValues::GetColor(unsigned& r, unsigned& g, unsigned& b) const {
  if (!color_) return E_FAIL;
  r = color_->r, g = color_->g, b = color_->b;
  return S_OK;
}

int QORVisPropertiesValues::TakeOver(const QORVisPropertiesValues& others, int property) {
  int taken = 0;
  // A value missing in the source leaves mine as it was, so taking over merges and never clears.
  const auto take = [&](auto& mine, const auto& given, std::initializer_list<int> properties) {
    for (const int each : properties)
      if (given && (property == VisAll || property == each)) mine = given, taken = 1;
  };
  take(color_, others.color_, {VisColor});
  // Two property ids select the one stored opacity.
  take(opacity_, others.opacity_, {VisOpaque7, VisOpaque8});
  take(lineType_, others.lineType_, {VisLineType});
  take(width_, others.width_, {VisWidth});
  take(symbol_, others.symbol_, {VisSymbol});
  take(layer_, others.layer_, {VisLayer});
  return taken;
}

class QORFeatureVisProperties : public QORImplements<QORIVisProperties> {
  QOR_CLASS(QORFeatureVisProperties, QORBaseUnknown, QORCodeExtension, "Feature")
 public:
  HRESULT GetPropertiesAtt(QORVisPropertiesValues& values, int property, int geometryType, unsigned,
                           unsigned) override {
    const QORVisPropertiesValues* stored = Find(geometryType);
    // An entry can exist and still lack the property: with only a width stored, asking for
    // VisColor fails and leaves the caller's values alone.
    return stored && values.TakeOver(*stored, property) ? S_OK : E_FAIL;
  }
  HRESULT SetPropertiesAtt(const QORVisPropertiesValues& values, int property, int geometryType, unsigned,
                           unsigned) override {
    QORFeature& record = QORFields(this).Record();
    if (record.IsNull()) return E_FAIL;
    QORVisPropertiesValues stored;
    if (const QORVisPropertiesValues* before = Find(geometryType)) stored = *before;
    // Merging into a copy of the entry keeps the other properties of this geometry type. When the
    // given values lack the property, it ends here with nothing stored and no event sent.
    if (!stored.TakeOver(values, property)) return E_INVALIDARG;
    auto& data = record.ChangeData<GraphicData>();
    int layer = 0;
    // The shared map holds one layer and nothing else, so it fits only while the feature has no
    // entry at all. VisAll takes the general way, even if a layer is all that is given.
    if (data.Get().empty() && property == VisLayer && SUCCEEDED(values.GetLayer(layer))) {
      data.SetLayerAlone(geometryType, layer);
    } else {
      // Changes a copy, as other data may point to the same map.
      GraphicData::Properties all = data.Get();
      all[geometryType] = stored;
      data.Set(std::move(all));
    }
    return QORDfsVisuEventsToolbox::DispatchModifyVisProperties(GetImpl(), static_cast<QORVisGeomType>(geometryType),
                                                                static_cast<QORVisPropertyType>(property), values);
  }
  HRESULT ResetPropertiesAtt(int property, int geometryType) override {
    const QORVisPropertiesValues* stored = Find(geometryType);
    // Nothing to reset counts as success, and no event goes out.
    if (!stored) return S_OK;
    // Rebuilds the entry from the values that stay. With colour and width stored, resetting
    // VisColor keeps the width; resetting VisWidth after that leaves nothing, and the entry is
    // erased.
    QORVisPropertiesValues kept;
    int isAnyKept = 0;
    // VisOpaque8 isn't listed because VisOpaque7 already brings the shared opacity. Resetting
    // either id therefore has to skip VisOpaque7.
    if (property != VisAll)
      for (const int each : {VisColor, VisSymbol, VisLineType, VisWidth, VisLayer, VisOpaque7})
        if (each != property && !(each == VisOpaque7 && property == VisOpaque8))
          isAnyKept |= kept.TakeOver(*stored, each);
    auto& data = QORFields(this).Record().ChangeData<GraphicData>();
    GraphicData::Properties all = data.Get();
    if (isAnyKept)
      all[geometryType] = kept;
    else
      all.erase(geometryType);
    data.Set(std::move(all));
    return QORDfsVisuEventsToolbox::DispatchModifyVisProperties(GetImpl(), static_cast<QORVisGeomType>(geometryType),
                                                                static_cast<QORVisPropertyType>(property), kept);
  }
  HRESULT GetStandardProperties(QORVisPropertiesValues&, int, int) override { return E_FAIL; }
  HRESULT IsGeomTypeDefined(int geometryType) override { return Find(geometryType) ? S_OK : E_FAIL; }
  HRESULT GetPropertyState(int& state) override {
    const GraphicData* data = QORFields(this).Record().GetData<GraphicData>();
    // A reset can leave the data behind with an empty map, which counts as fresh again.
    state = data && !data->Get().empty();
    return S_OK;
  }

 private:
  // The result points into the current map, so it has to be used before the next Set.
  const QORVisPropertiesValues* Find(int geometryType) const {
    const GraphicData* data = QORFields(this).Record().GetData<GraphicData>();
    if (!data) return nullptr;
    const auto found = data->Get().find(geometryType);
    return found == data->Get().end() ? nullptr : &found->second;
  }
};
QOR_TIE(QORFeatureVisProperties, QORIVisProperties)

class QORElementGraphics : public QORImplements<QORIGraphicProperties> {
  QOR_CLASS(QORElementGraphics, QORBaseUnknown, QORCodeExtension, "SketchElement")
 public:
  HRESULT SetShowMode(int mode) override { return QORFields(this).SetInt("ShowMode", mode); }
  int GetShowMode() override { return QORFields(this).GetInt("ShowMode"); }
};
QOR_TIE(QORElementGraphics, QORIGraphicProperties)

// Undo and redo bring back another state than the one that is shown.
class QORPictureRedraw : public QORImplements<QORIDrwUndoRedo> {
  QOR_CLASS(QORPictureRedraw, QORBaseUnknown, QORCodeExtension, "AnnRasterImageStream", "AnnVectorImageStream",
            "DrwAnnBroken")
 public:
  // DispatchModify also marks the representation of an object that answers QORI2DGeoVisu, which a
  // bare event would not.
  void AfterUndoRedo() override { QORDfsVisuEventsToolbox::DispatchModify(GetImpl()); }
};
QOR_TIE(QORPictureRedraw, QORIDrwUndoRedo)

static QORLayer* currentLayer = nullptr;
QORLayer* QORLayer::GetCurrentLayer() { return currentLayer; }
void QORLayer::SetCurrentLayer(int number) {
  static auto& layers = *new std::map<int, QORLayer>;
  // An existing layer is kept, so the same number gives the same object. Map elements don't move,
  // so pointers handed out earlier stay valid as layers are added.
  currentLayer = &layers.try_emplace(number, QORLayer(number)).first->second;
}

float QORVizDisplayContext::GetThicknessInMM(int pen) { return QORGetMMThickness(pen, 1); }

HRESULT QORDfsVisuEventsToolbox::Connect(const QORBaseUnknown_var& father, const QORBaseUnknown_var& object) {
  const QORIModelEvents_var events = father;
  if (!events || !object) return E_INVALIDARG;
  // Counts the attempt, whatever ConnectChild returns.
  Note("connect", object);
  return events->ConnectChild(object);
}

HRESULT QORDfsVisuEventsToolbox::DispatchCreate(const QORBaseUnknown_var& object, const QORBaseUnknown_var& father) {
  return Dispatch(object, "create", QORCreate(object, father, 0));
}

HRESULT QORDfsVisuEventsToolbox::DispatchDelete(const QORBaseUnknown_var& object) {
  return Dispatch(object, "delete", QORDelete(object));
}

static HRESULT DispatchChange(const QORBaseUnknown_var& object, const QORModify& change) {
  // Marked before the event goes out, so that a subscriber that reacts at once finds the
  // representation already out of date.
  if (const QORI2DGeoVisu_var shown = object) shown->SetRepNotUpToDate();
  return Dispatch(object, "modify", change);
}

HRESULT QORDfsVisuEventsToolbox::DispatchModify(const QORBaseUnknown_var& object, const GUID& interfaceId) {
  return DispatchChange(object, QORModify(object, interfaceId, 0));
}

HRESULT QORDfsVisuEventsToolbox::DispatchMotion(const QORBaseUnknown_var& object,
                                                const QORMathTransformation2D& motion) {
  // Logged as "modify" too, so Count can't tell a motion from another change.
  return DispatchChange(object, QORModify(object, motion));
}

HRESULT QORDfsVisuEventsToolbox::DispatchModifyVisProperties(const QORBaseUnknown_var& object, QORVisGeomType,
                                                             QORVisPropertyType, const QORVisPropertiesValues&) {
  // Geometry type, property and values aren't passed on: a subscriber learns only the interface
  // and has to ask the object. The representation isn't marked either.
  return Dispatch(object, "properties", QORModify(object, IID_QORI2DProperties, 0));
}

HRESULT QORDoVisuConnections(const QORBaseUnknown_var& object) {
  const QORISpecObject_var feature = object;
  const QORISpecObject_var father = feature ? feature->GetFather() : QORISpecObject_var();
  // E_FAIL covers both an object that is no feature and a feature without a father.
  return father ? QORDfsVisuEventsToolbox::Connect(father, object) : E_FAIL;
}

// Switches the log on the first time and empties it after that.
void QORVisuLog::Clear() { Log().emplace(); }

int QORVisuLog::Count(const char* what, const QORBaseUnknown_var& object) {
  int count = 0;
  if (!Log()) return count;
  for (const LogEntry& entry : *Log()) count += entry.what == what && (!object || entry.object == object->GetImpl());
  return count;
}
