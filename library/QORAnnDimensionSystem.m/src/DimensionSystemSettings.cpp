// The settings of a dimension system by its kind. What is written is stored, and the members are laid out by it.
#include "host/features/events.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/ChainedValues.h"

namespace {

// Stores a setting, then tells the layout of it. E_FAIL with the failure of the write: nothing is laid out.
template <class Write, class LayOut>
HRESULT Change(QORBaseUnknown* system, Write write, LayOut layOut) {
  // Both interfaces are fetched before the write, so that nothing is stored when the layout can't
  // be told.
  const QORIDrwDimSystemMdl_var model = system;
  const QORIDrwDimLineUp_var layout = system;
  if (!model || !layout) return E_FAIL;
  const HRESULT written = write(*model);
  // E_FAIL combined with the failure is still a failure. After a successful write the result of
  // the layout shows through: if that fails, the caller gets a failure although the setting stays
  // stored.
  return FAILED(written) ? E_FAIL | written : written | layOut(*layout);
}

// Reads a setting that the model keeps as an int and hands it out as its enumeration. The code is
// written in any case: without a model it becomes the value 0, along with E_FAIL.
template <class T>
HRESULT ReadCode(HRESULT (QORIDrwDimSystemMdl::*read)(int&), QORBaseUnknown* system, T& code) {
  const QORIDrwDimSystemMdl_var model = system;
  int stored = 0;
  const HRESULT result = model ? (model->*read)(stored) : E_FAIL;
  code = static_cast<T>(stored);
  return result;
}
// Unlike ReadCode, this leaves the caller's length as it was when there is no model.
HRESULT ReadLength(HRESULT (QORIDrwDimSystemMdl::*read)(double&), QORBaseUnknown* system, double& length) {
  const QORIDrwDimSystemMdl_var model = system;
  return model ? (model->*read)(length) : E_FAIL;
}

}  // namespace

// Holds the settings in one place for the kinds of system below, which reach it through its
// interface. Each setter goes through Change, so the model has the new value before the layout
// works with it.
class QORDrwDimSystemPro : public QORImplements<QORIDrwDimSystemPro> {
  QOR_CLASS(QORDrwDimSystemPro, QORBaseUnknown, QORCodeExtension, "DrwDimSystem")

 public:
  HRESULT SetValueAlignment(QORDrwSystValueAlignment mode) override {
    return Change(
        GetImpl(), [&](auto& model) { return model.SetValueAlignment(mode); },
        [&](auto& layout) {
          // The layout takes mode and offset together, so the one that isn't being set is read
          // back from the model. If the offset can't be read, 10.0 is used for this layout only
          // and isn't stored.
          double offset = 0.0;
          if (FAILED(GetValueOffset(offset))) offset = 10.0;
          layout.SetValueAlignmentData(mode, offset);
          return layout.AlignValues();
        });
  }
  HRESULT GetValueAlignment(QORDrwSystValueAlignment& mode) override {
    return ReadCode(&QORIDrwDimSystemMdl::GetValueAlignment, GetImpl(), mode);
  }
  HRESULT SetValueOffset(double offset) override {
    return Change(
        GetImpl(), [&](auto& model) { return model.SetValueOffset(offset); },
        [&](auto& layout) {
          QORDrwSystValueAlignment mode;
          // The result needn't be checked for the mode to have a value: ReadCode fills it even on
          // failure.
          GetValueAlignment(mode);
          layout.SetValueAlignmentData(mode, offset);
          return layout.AlignValues();
        });
  }
  HRESULT GetValueOffset(double& offset) override {
    return ReadLength(&QORIDrwDimSystemMdl::GetValueOffset, GetImpl(), offset);
  }
  HRESULT SetAddFunnel(unsigned char flag) override {
    return Change(
        GetImpl(), [&](auto& model) { return model.SetAddFunnel(flag); },
        [&](auto& layout) {
          // The funnels come first, because the values are then aligned in the room they leave. If
          // they fail, the values stay where they are, but the flag is already stored.
          const HRESULT added = layout.AddFunnel(flag);
          return FAILED(added) ? added : layout.AlignValues();
        });
  }
  HRESULT GetAddFunnel(unsigned char& flag) override {
    const QORIDrwDimSystemMdl_var model = GetImpl();
    if (!model) return E_FAIL;
    // The flag is filled in for every kind of system, and the result tells whether it means
    // anything: a chained one that reads successfully gives S_FALSE. When the type can't be read,
    // the result of the read stands, as for a stacked or cumulated one.
    const HRESULT result = model->GetAddFunnel(flag);
    QORDrwDimSystemType type;
    const bool mayHaveFunnels =
        FAILED(model->GetSystemType(type)) || type == DimSystemStacked || type == DimSystemCumulated;
    return mayHaveFunnels ? result : S_FALSE;
  }
};
QOR_TIE(QORDrwDimSystemPro, QORIDrwDimSystemPro)

// Hands the settings that every system has on to the class above.
template <class Itf>
class QORDimSystemKindSettings : public QORImplements<Itf> {
  using Settings = QORIDrwDimSystemPro;

 public:
  HRESULT SetValueAlignment(QORDrwSystValueAlignment mode) override { return Ask(&Settings::SetValueAlignment, mode); }
  HRESULT GetValueAlignment(QORDrwSystValueAlignment& mode) override { return Ask(&Settings::GetValueAlignment, mode); }
  HRESULT SetValueOffset(double offset) override { return Ask(&Settings::SetValueOffset, offset); }
  HRESULT GetValueOffset(double& offset) override { return Ask(&Settings::GetValueOffset, offset); }
  HRESULT SetAddFunnel(unsigned char flag) override { return Ask(&Settings::SetAddFunnel, flag); }
  HRESULT GetAddFunnel(unsigned char& flag) override { return Ask(&Settings::GetAddFunnel, flag); }

 private:
  // Asks the object itself for the common settings and runs the given operation on them, or gives
  // E_FAIL when it has none. The value is passed on as the caller's own variable, so a getter
  // called this way fills it directly.
  template <class Operation, class T>
  HRESULT Ask(Operation operation, T&& value) {
    const QORIDrwDimSystemPro_var settings = this->GetImpl();
    return settings ? (settings->*operation)(value) : E_FAIL;
  }
};

// Adds nothing of its own: all its settings are the common ones.
class QORDrwCumulatedDimSystem : public QORDimSystemKindSettings<QORIDrwCumulatedDimSystem> {
  QOR_CLASS(QORDrwCumulatedDimSystem, QORBaseUnknown, QORCodeExtension, "DrwDimSystem")
};
QOR_TIE(QORDrwCumulatedDimSystem, QORIDrwCumulatedDimSystem)

class QORDrwStackedDimSystem : public QORDimSystemKindSettings<QORIDrwStackedDimSystem> {
  QOR_CLASS(QORDrwStackedDimSystem, QORBaseUnknown, QORCodeExtension, "DrwDimSystem")

 public:
  HRESULT SetOffset(double offset) override {
    return Change(
        GetImpl(), [&](auto& model) { return model.SetOffset(offset); },
        [&](auto& layout) {
          // The layout must have the new offset before it lines up, or it would work with the
          // former one.
          layout.SetOffset(offset);
          return layout.LineUp(nullptr);
        });
  }
  HRESULT GetOffset(double& offset) override { return ReadLength(&QORIDrwDimSystemMdl::GetOffset, GetImpl(), offset); }
  HRESULT SetOffsetMode(QORDrwSystOffsetMode mode) override {
    return Change(
        GetImpl(), [&](auto& model) { return model.SetOffsetMode(mode); },
        [&](auto& layout) { return layout.SetOffsetMode(mode); });  // which lines up
  }
  HRESULT GetOffsetMode(QORDrwSystOffsetMode& mode) override {
    return ReadCode(&QORIDrwDimSystemMdl::GetOffsetMode, GetImpl(), mode);
  }
};
QOR_TIE(QORDrwStackedDimSystem, QORIDrwStackedDimSystem)

class QORDrwChainedDimSystem : public QORImplements<QORIDrwChainedDimSystem> {
  QOR_CLASS(QORDrwChainedDimSystem, QORBaseUnknown, QORCodeExtension, "DrwDimSystem")

 public:
  // Doesn't go through Change, since no layout is involved: the symbol is stored, shown, and only
  // then announced, so that those who hear of the change find it done. A failed write stops both
  // later steps.
  HRESULT SetInnerSymbol(int symbol) override {
    const QORIDrwDimSystemMdl_var model = GetImpl();
    const HRESULT written = model ? model->SetInnerSymbol(symbol) : E_FAIL;
    const QORIModelEvents_var events = GetImpl();
    if (SUCCEEDED(written)) ShowInnerSymbol(GetImpl());
    // An object without events still gets its symbol stored and shown, and the write's result is
    // returned.
    if (SUCCEEDED(written) && events) events->Dispatch(QORModify(GetImpl(), 1));
    return written;
  }
  HRESULT GetInnerSymbol(int& symbol) override {
    return ReadCode(&QORIDrwDimSystemMdl::GetInnerSymbol, GetImpl(), symbol);
  }
};
QOR_TIE(QORDrwChainedDimSystem, QORIDrwChainedDimSystem)

// ------------------------------------------------------------------------------------------------------------------
// What the platform asks about an object: 1 when it is a system of that kind

namespace {

int IsSystem(QORBaseUnknown* object, QORDrwDimSystemType wanted) {
  const QORIDrwDimSystem_var system = object;
  QORDrwDimSystemType type;
  // The order matters: type has a value only once GetSystemType has succeeded. A null object, or
  // one that isn't a system, gives 0.
  return system && SUCCEEDED(system->GetSystemType(&type)) && type == wanted;
}

}  // namespace

// C linkage keeps the names of these functions free of C++ decoration, so they can be looked up by
// name; renaming one breaks such a lookup.
extern "C" QOR_EXPORT int QORAnnChainedDimSystPreCond(QORBaseUnknown* object) {
  return IsSystem(object, DimSystemChained);
}
extern "C" QOR_EXPORT int QORAnnStackedDimSystPreCond(QORBaseUnknown* object) {
  return IsSystem(object, DimSystemStacked);
}
extern "C" QOR_EXPORT int QORAnnCumulatedDimSystPreCond(QORBaseUnknown* object) {
  return IsSystem(object, DimSystemCumulated);
}
extern "C" QOR_EXPORT int QORAnnSymmetricDimSystPreCond(QORBaseUnknown* object) {
  return IsSystem(object, DimSystemSymmetric);
}
