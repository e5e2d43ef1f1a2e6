#pragma once
#include <cstring>
#include <memory>
#include <memory_resource>
#include <string>

#include "Core/Archive.h"

namespace BE {

// What an object read from the stream still waits for until all objects of the file are there. It is gathered on the
// stack and then packed into one block, since nearly every object of a file has some.
class Unresolved {
public:
    enum class Kind : ORX::UInt32 { Reference, Item, Step, Done, End };
    struct Entry {
        void* field; // of a step, what it has captured
        FillFunction fill;
        Kind kind;
        ORX::UInt32 idSize = 0; // the text follows the entry
    };
    using Block = std::unique_ptr<char[]>;

    Unresolved() { mBytes.reserve(sizeof mRoom - 1); }

    void Add(Kind inKind, void* inField, FillFunction inFill, std::string_view inID = {})
    {
        const Entry entry{inField, inFill, inKind, ORX::UInt32(inID.size())};
        mBytes.append(reinterpret_cast<const char*>(&entry), sizeof entry).append(inID.data(), entry.idSize);
    }

    // Null when there is nothing to wait for.
    Block Pack()
    {
        if (mBytes.empty()) return nullptr;
        Add(Kind::End, nullptr, nullptr);
        Block block = std::make_unique_for_overwrite<char[]>(mBytes.size());
        mBytes.copy(block.get(), mBytes.size());
        return block;
    }

    // Hands each entry with its ID to the visitor, which may change its kind.
    template <class Visitor> static void ForEach(const Block& inBlock, Visitor inVisitor)
    {
        Entry entry;
        for (char* at = inBlock.get(); at; at += sizeof entry + entry.idSize) {
            std::memcpy(&entry, at, sizeof entry);
            if (entry.kind == Kind::End) return;
            inVisitor(entry, std::string_view(at + sizeof entry, entry.idSize));
            std::memcpy(at, &entry, sizeof entry);
        }
    }

private:
    char mRoom[1024];
    std::pmr::monotonic_buffer_resource mMemory{mRoom, sizeof mRoom};
    std::pmr::string mBytes{&mMemory};
};

} // namespace BE
