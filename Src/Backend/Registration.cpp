#include "Backend/Registration.h"

#include "Clip/ClipRegistration.h"
#include "Component/ComponentRegistration.h"
#include "Content/ContentRegistration.h"
#include "Core/CoreRegistration.h"
#include "DVD/DVDRegistration.h"
#include "FileCache/FileCacheRegistration.h"
#include "Marker/MarkerRegistration.h"
#include "Media/MediaRegistration.h"
#include "Project/ProjectRegistration.h"
#include "Sequence/SequenceRegistration.h"
#include "Stream/StreamRegistration.h"
#include "Utils/StoredDependencies.h"
#include "Video/VideoRegistration.h"
#include "XML/XMLClasses.h"

void BE::RegisterClasses()
{
    RegisterCoreClasses();
    RegisterXMLClasses();
    RegisterComponentClasses();
    RegisterMediaClasses();
    RegisterFileCacheClasses();
    RegisterStreamClasses();
    RegisterContentClasses();
    RegisterMarkerClasses();
    RegisterClipClasses();
    RegisterSequenceClasses();
    RegisterVideoClasses();
    RegisterProjectClasses();
    RegisterDVDClasses();
    RegisterDependencyClass();
}

void BE::RegisterMessagePoolers()
{
    RegisterCorePoolers();
    RegisterComponentPoolers();
    RegisterMediaPoolers();
    RegisterContentPoolers();
    RegisterMarkerPoolers();
    RegisterClipPoolers();
    RegisterVideoPoolers();
    RegisterSequencePoolers();
    RegisterProjectPoolers();
    RegisterDVDPoolers();
}
