/*
 * Aliases standard strings, so UTF8String and std::string are one type.
 */
#pragma once
#include <memory>
#include <string>

namespace kelcore {

using UTF16String = std::u16string;
using UTF8String = std::string;

namespace utility {
template <class T> using SmallBlockAllocator = std::allocator<T>;
}

} // namespace kelcore
