// What parts tell about how they are made: holes, threads, and the technological results of a tool.
#pragma once

#include "host/math/math3d.h"
#include "host/part/product.h"

QOR_INTERFACE(QORITTRS)
class QORITTRS : public QORInterface<QORITTRS> {};  // answered by surfaces that tolerances refer to

// --------------------------------------------------------------------------------- Technological results

QOR_INTERFACE(QORITerTechRes)
class QORITerTechRes : public QORInterface<QORITerTechRes> {};
QOR_INTERFACE(QORITerTechResBase, "{57ACDF38-106F-4E09-83F5-CF4CCFE131B7}")
class QORITerTechResBase : public QORInterface<QORITerTechResBase> {
 public:
  virtual HRESULT GetName(QORUnicodeString& name) = 0;
  // By its name, or without one. E_FAIL: it has none.
  virtual HRESULT GetAxis(const QORUnicodeString& name, QORMathAxis& axis) = 0;
};

QOR_INTERFACE(QORIPrtTechResThread)
class QORIPrtTechResThread : public QORInterface<QORIPrtTechResThread> {
 public:
  virtual HRESULT GetDiameter(double& diameter) = 0;
  virtual HRESULT GetDepth(double& depth) = 0;
  virtual HRESULT GetKeyFlag(unsigned char& flag) = 0;
  virtual HRESULT GetKeyText(QORUnicodeString& text) = 0;
  virtual HRESULT GetDescription(QORUnicodeString& text) = 0;
};
QOR_INTERFACE(QORIPrtTechResHole)
class QORIPrtTechResHole : public QORInterface<QORIPrtTechResHole> {};
QOR_INTERFACE(QORIPrtTechResUserFeature)
class QORIPrtTechResUserFeature : public QORInterface<QORIPrtTechResUserFeature> {};

// Answered by part documents.
QOR_INTERFACE(QORITerDocument)
class QORITerDocument : public QORInterface<QORITerDocument> {
 public:
  virtual HRESULT ListBodies(QORIUnknownList** bodies) = 0;  // a new list of its tools, positions from 0
};

// Answered by tools.
QOR_INTERFACE(QORITerTechResBody)
class QORITerTechResBody : public QORInterface<QORITerTechResBody> {};
QOR_INTERFACE(QORIBodyRequest)
class QORIBodyRequest : public QORInterface<QORIBodyRequest> {
 public:
  virtual HRESULT ListResults(const char* context, QORListValQORBaseUnknown_var& results) = 0;  // the tool itself
};

QOR_INTERFACE(QORIListQORITerTechRes)
class QORIListQORITerTechRes : public QORInterface<QORIListQORITerTechRes> {
 public:
  virtual HRESULT Count(int* count) = 0;
  virtual HRESULT Item(int index0, QORITerTechResBase_var& result) = 0;
  virtual HRESULT Add(const QORITerTechResBase_var& result) = 0;
};
QORIListQORITerTechRes_var QORCreateQORIListQORITerTechRes();

QOR_INTERFACE(QORITerTechnoResultServices)
class QORITerTechnoResultServices : public QORInterface<QORITerTechnoResultServices> {
 public:
  virtual HRESULT ListByLabel(const QORITerTechResBody_var& body, const char* label,
                              const QORIListQORITerTechRes_var& results) = 0;  // appended
  // The result of the same label and kind in the new body. E_FAIL when there is none.
  virtual HRESULT Reconcile(const QORITerTechResBase_var& oldResult, const QORITerTechResBody_var& newBody,
                            const QORISpecObject_var& resultBody, QORBaseUnknown_var& newResult) = 0;
};
QORITerTechnoResultServices_var QORCreateQORITerTechnoResultServices();

QOR_INTERFACE(QORIDrwTechnoResultServices)
class QORIDrwTechnoResultServices : public QORInterface<QORIDrwTechnoResultServices> {
 public:
  // Among the tools of the part behind the product. E_FAIL when there is none.
  virtual HRESULT FindByName(const QORUnicodeString& name, const QORIProduct_var& product,
                             QORISpecObject_var& result) = 0;
};
QORIDrwTechnoResultServices_var QORCreateQORIDrwTechnoResultServices();

// --------------------------------------------------------------------------------- Features with a meaning

QOR_INTERFACE(QORIPrtHole)
class QORIPrtHole : public QORInterface<QORIPrtHole> {
 public:
  virtual QORMathTransformation GetTransformation() = 0;  // identity
};
QOR_INTERFACE(QORINewHole)
class QORINewHole : public QORInterface<QORINewHole> {
 public:
  virtual int GetType() = 0;  // 1
  virtual double GetDiameter() = 0;
  virtual double GetDepth() = 0;  // of what has that diameter: it begins below a counterbore
  virtual void GetPosition(QORMathPoint& origin, QORMathDirection& direction) = 0;  // where the counterbore begins
  virtual void GetModes(int& first, int& second) = 0;  // 2 and 0 when counterbored, else 0 and 0
};
QOR_INTERFACE(QORICounterBoredHole)
class QORICounterBoredHole : public QORInterface<QORICounterBoredHole> {
 public:
  virtual double GetCounterboreDepth() = 0;
};
QOR_INTERFACE(QORIPrtThreadStandard)
class QORIPrtThreadStandard : public QORInterface<QORIPrtThreadStandard> {
 public:
  virtual int GetDefinitionFlag() = 0;                     // 1
  virtual HRESULT GetKeyText(QORUnicodeString& text) = 0;  // "M10"; E_FAIL without key
  virtual QORUnicodeString GetDescription() = 0;
  virtual QORBaseUnknown_var GetParameter() = 0;  // what a constraint on the thread measures
};

// Threads that are features of their own: holes tell theirs themselves.
QOR_INTERFACE(QORIThread)
class QORIThread : public QORInterface<QORIThread> {
 public:
  virtual double GetDiameter() = 0;
  virtual double GetDepth() = 0;
  virtual QORBaseUnknown_var GetSupport() = 0;  // the surface that it is cut into; null when that is gone
};
QOR_INTERFACE(QORIPrtThread)
class QORIPrtThread : public QORInterface<QORIPrtThread> {
 public:
  virtual QORMathPoint GetOrigin() = 0;
  virtual QORMathDirection GetDirection() = 0;
};

QOR_INTERFACE(QORIPrtPattern)
class QORIPrtPattern : public QORInterface<QORIPrtPattern> {
 public:
  virtual QORBaseUnknown_var GetPatterned() = 0;  // its first member
};
QOR_INTERFACE(QORIUdfFeature)
class QORIUdfFeature : public QORInterface<QORIUdfFeature> {
 public:
  virtual void ListMembers(QORListValQORBaseUnknown_var& members) = 0;  // appended
};
