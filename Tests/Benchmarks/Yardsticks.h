#pragma once
#include <string>

#include <benchmark/benchmark.h>

// A bare pass of Xerces-C over a file: it checks the markup and keeps nothing.
void PassOverFile(benchmark::State& ioState, const std::string& inFileName);

template <class Document>
void PassOver(benchmark::State& ioState)
{
    PassOverFile(ioState, Document::Get().name);
}

double GetResidentBytes(); // what the process really holds, without the memory that it has freed
