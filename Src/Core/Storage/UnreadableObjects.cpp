#include "Core/UnreadableObjects.h"

#include "Core/ReferenceDepth.h"
#include "Core/StorageResults.h"
#include "Core/Stored.h"

namespace BE {

// To be asked in a handler.
static bool IsFaultOfObject()
{
    try {
        throw;
    } catch (const exIncomingObjectVersion&) { // all of the document is as old or as new
        return false;
    } catch (const exOperationCanceled&) {
        return false;
    } catch (const exChainTooLong&) {
        return false;
    } catch (const std::bad_alloc&) {
        return false;
    } catch (...) {
        return true;
    }
}

void UnreadableObjects::Note(Place inPlace, const ORX::ORXUnknownRef& inObject)
{
    const StoredObjectRef stored(inObject);
    mStaysShut = mStaysShut || !stored || stored->GetStoredClass().isVital || !IsFaultOfObject();
    if (mStaysShut) throw;
    if (!mFirstFault) mFirstFault = std::current_exception();
    mPlaces.insert(inPlace);
    mIsAnyNew = true;
    LogFault(std::string(stored->GetClassName().View()) + ": " + DescribeBadData());
}

} // namespace BE
