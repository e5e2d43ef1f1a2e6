#pragma once
#include "BE/Component/IComponentParam.h"
#include "BE/Core/Action.h"

namespace BE {

// A new curve for a time remapping. It answers ITimeComponentParam, too.
IComponentParamRef CreateTimeComponentParam();

// Lets such a curve go on at normal speed until it has reached the end of a source that has grown:
//
//     half speed, then normal     ~~|--|    ->  ~~|------|
//     half speed to the end       ~~~~~|    ->  ~~~~~|---|
struct ExtendTimeCurveAction {
    IComponentParamRef mCurve;
    kelmediatypes::TickTime mSourceEnd;
    void Commit(ITransaction& transaction) const;
};

void RegisterTimeComponentParamClass();

} // namespace BE
