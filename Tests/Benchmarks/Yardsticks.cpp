#include "Yardsticks.h"

#include <xercesc/sax2/DefaultHandler.hpp>
#include <xercesc/sax2/SAX2XMLReader.hpp>
#include <xercesc/sax2/XMLReaderFactory.hpp>
#include <xercesc/util/PlatformUtils.hpp>
#include <xercesc/util/XMLUni.hpp>

#include <malloc.h>
#include <unistd.h>

#include <fstream>
#include <memory>

void PassOverFile(benchmark::State& ioState, const std::string& inFileName)
{
    using namespace xercesc;
    XMLPlatformUtils::Initialize();
    for (auto _ : ioState) {
        const std::unique_ptr<SAX2XMLReader> reader(XMLReaderFactory::createXMLReader());
        for (const XMLCh* feature :
             {XMLUni::fgSAX2CoreValidation, XMLUni::fgSAX2CoreNameSpaces, XMLUni::fgXercesSchema})
            reader->setFeature(feature, false);
        DefaultHandler handler;
        reader->setContentHandler(&handler);
        reader->parse(inFileName.c_str());
    }
    XMLPlatformUtils::Terminate();
}

double GetResidentBytes()
{
    malloc_trim(0);
    double total = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> total >> resident;
    return resident * double(sysconf(_SC_PAGESIZE));
}
