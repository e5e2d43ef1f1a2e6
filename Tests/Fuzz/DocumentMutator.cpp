/*
 * Cuts a document into lines, changes a value, an attribute or an element with a call of Mutate,
 * and joins the lines again in GetText. The places are found by plain text search: PickLine draws
 * a line, a Span marks a stretch of it, and FindEnd tells where an element stops. When the drawn
 * line does not fit, its Span is false and writing through it does nothing. The same text, keys
 * and seed give the same result.
 */
#include "Fuzz/DocumentMutator.h"

#include <algorithm>

namespace BE::Test {

namespace {

constexpr std::size_t kNowhere = std::string_view::npos;

// clang-format off
constexpr std::string_view kAwkwardValues[] = {
    "", "0", "1", "2", "3", "4", "5", "7", "16", "-1", "-2", "255", "65536", "100000000", "2147483647", "-2147483648",
    "4294967295", "254016000000", "-254016000000", "4611686018427387904", "9223372036854775807",
    "-9223372036854775807", "-9223372036854775808", "18446744073709551615", "0.5", "1e-30", "1e-300", "1e38", "1e308",
    "-1e308", "nan", "inf", "true", "false", "00000000-0000-0000-0000-000000000000"};
// clang-format on

// A stretch of a line.
struct Span {
    std::size_t start = kNowhere, end = kNowhere;

    // An empty stretch, start == end, is valid and can be filled; without an opening or a closer
    // the span is false. After Set the end may no longer fit the line, so a span has to be looked
    // up anew.
    explicit operator bool() const { return start != kNowhere && end != kNowhere; }
    std::string In(const std::string& inLine) const { return *this ? inLine.substr(start, end - start) : ""; }
    void Set(std::string& ioLine, std::string_view inText) const
    {
        if (*this) ioLine.replace(start, end - start, inText);
    }
};

Span Between(std::string_view inLine, std::string_view inOpening, std::string_view inClosers)
{
    const std::size_t start = inLine.find(inOpening);
    if (start == kNowhere) return {};
    return {start + inOpening.size(), inLine.find_first_of(inClosers, start + inOpening.size())};
}

Span FindValue(std::string_view inLine) { return Between(inLine, ">", "<"); }
Span FindAttribute(std::string_view inLine, std::string_view inName)
{
    return Between(inLine, std::string(inName) + "=\"", "\"");
}
// A closing tag such as </Item> yields an empty key, as the slash follows at once. StartsElement
// relies on that, and its depth above 0 leaves out the root.
std::string GetKey(const std::string& inLine) { return Between(inLine, "<", " />").In(inLine); }
std::size_t GetDepth(std::string_view inLine) { return inLine.find_first_not_of('\t'); }
bool StartsElement(const std::string& inLine) { return GetDepth(inLine) > 0 && !GetKey(inLine).empty(); }

} // namespace

DocumentMutator::DocumentMutator(std::string_view inText, const std::vector<std::string>& inKeys, unsigned inSeed)
    : mKeys(inKeys), mRandom(inSeed)
{
    // Even empty text gives one line, so mLines is not empty and Below(mLines.size()) does not
    // divide by zero.
    for (std::size_t start = 0, end = 0; end != kNowhere; start = end + 1) {
        end = inText.find('\n', start);
        mLines.emplace_back(inText.substr(start, end - start));
    }
}

std::string DocumentMutator::GetText() const
{
    std::string text;
    for (const std::string& line : mLines) text.append(line).push_back('\n');
    text.pop_back();
    return text;
}

void DocumentMutator::Mutate()
{
    // Of 20 draws, 8 change a value, 7 an attribute, 3 remove an element, 1 copies one and 1 adds
    // one.
    switch (Below(20)) {
    case 0:
    case 1:
    case 2: return ChangeAttribute("ObjectRef", "ObjectID");
    case 3: return ChangeAttribute("ObjectURef", "ObjectUID");
    case 4: return Below(2) ? ChangeAttribute("ClassID", "ClassID") : ChangeAttribute("ObjectID", "ObjectID");
    case 5:
    case 6: return ChangeNumber(Below(4) ? "Version" : "Index");
    case 7:
    case 8:
    case 9: return RemoveElement();
    case 10: return CopyElement();
    case 11: return AddElement();
    default: return ChangeValue();
    }
}

// Any line when it finds none that fits.
template <class Predicate>
std::size_t DocumentMutator::PickLine(Predicate inIsFit)
{
    // The last draw is returned unchecked, and a fit line can be missed: if 1 line in 100 fits,
    // 201 draws miss it about 13% of the time. Callers must put up with any line.
    std::size_t line = Below(mLines.size());
    for (std::size_t tries = 2 * mLines.size(); tries > 0 && !inIsFit(mLines[line]); --tries)
        line = Below(mLines.size());
    return line;
}

std::size_t DocumentMutator::FindEnd(std::size_t inLine) const
{
    if (mLines[inLine].ends_with("/>") || FindValue(mLines[inLine])) return inLine + 1;
    const std::string endTag = "</" + GetKey(mLines[inLine]) + '>';
    // The depth test passes over the end of an inner element of the same name, which is indented
    // further.
    for (std::size_t line = inLine + 1; line < mLines.size(); ++line)
        if (GetDepth(mLines[line]) <= GetDepth(mLines[inLine]) && mLines[line].ends_with(endTag)) return line + 1;
    return inLine + 1;
}

// What another element of that name holds is likely to make sense, and to clash.
std::string DocumentMutator::MakeValue(std::string_view inKey)
{
    if (Below(4)) return std::string(kAwkwardValues[Below(std::size(kAwkwardValues))]);
    const bool takesAny = Below(4) == 0;
    const std::string& donor = mLines[PickLine(
        [&](const std::string& line) { return FindValue(line) && (takesAny || GetKey(line) == inKey); })];
    return FindValue(donor).In(donor);
}

// Keyframes, rectangles and ratios are lists in one text, of which one field changes.
void DocumentMutator::ChangeValue()
{
    std::string& line = mLines[PickLine([](const std::string& each) { return bool(FindValue(each)); })];
    Span value = FindValue(line);
    if (value && value.end > value.start && Below(8)) {
        // In <R>1,22,3</R> a place on either 2 gives the field "22", and a place on a comma gives
        // the field after it. The > before the value serves as the separator of the first field.
        const std::size_t place = value.start + Below(value.end - value.start);
        value = {line.find_last_of(">,;:", place) + 1, line.find_first_of("<,;:", place + 1)};
    }
    value.Set(line, MakeValue(GetKey(line)));
}

// Half of the time it takes the target of a reference of the same name, which is of the right class.
void DocumentMutator::ChangeAttribute(std::string_view inName, std::string_view inDonorName)
{
    std::string& line = mLines[PickLine([&](const std::string& each) { return bool(FindAttribute(each, inName)); })];
    const bool takesKin = Below(2);
    const std::string_view name = takesKin ? inName : inDonorName;
    const std::string key = GetKey(line);
    const std::string& donor = mLines[PickLine(
        [&](const std::string& each) { return (!takesKin || GetKey(each) == key) && FindAttribute(each, name); })];
    FindAttribute(line, inName).Set(line, FindAttribute(donor, name).In(donor));
}

void DocumentMutator::ChangeNumber(std::string_view inAttribute)
{
    std::string& line =
        mLines[PickLine([&](const std::string& each) { return bool(FindAttribute(each, inAttribute)); })];
    const Span number = FindAttribute(line, inAttribute);
    // Keeps the number small, so that old + 2 cannot wrap around to 0, by which Below would
    // divide. A 7 mostly becomes something from 0 to 8, one above the old at most.
    const std::size_t old = std::strtoul(number.In(line).c_str(), nullptr, 10) % 1000;
    number.Set(line, Below(10) ? std::to_string(Below(old + 2)) : MakeValue({}));
}

void DocumentMutator::RemoveElement()
{
    const std::size_t line = PickLine(StartsElement), end = FindEnd(line);
    // An element that spans all lines stays, since PickLine and GetText need at least one.
    if (end - line < mLines.size()) mLines.erase(mLines.begin() + line, mLines.begin() + end);
}

// Beside itself as the next of its list, or beside any other element of its depth.
void DocumentMutator::CopyElement()
{
    const bool extendsList = Below(2);
    const std::size_t line = PickLine([&](const std::string& each) {
        return extendsList ? bool(FindAttribute(each, "Index")) : StartsElement(each);
    });
    std::vector<std::string> copy(mLines.begin() + line, mLines.begin() + FindEnd(line));
    const Span index = FindAttribute(copy[0], "Index");
    // An element with Index 4 is copied as 5; a later one that has 5 already keeps it, so the
    // number may occur twice.
    index.Set(copy[0], std::to_string(std::strtoul(index.In(copy[0]).c_str(), nullptr, 10) + 1));
    const auto isAsDeep = [&](const std::string& each) {
        return GetDepth(each) == GetDepth(copy[0]) && StartsElement(each);
    };
    mLines.insert(mLines.begin() + FindEnd(extendsList ? line : PickLine(isAsDeep)), copy.begin(), copy.end());
}

// The keys of a class stand together in the dictionary, so the neighbours of a known one are those that it omits or
// has given up.
void DocumentMutator::AddElement()
{
    constexpr std::size_t kReach = 12;
    const std::size_t line = PickLine(StartsElement);
    const auto known = std::ranges::find(mKeys, GetKey(mLines[line]));
    if (known == mKeys.end()) return;
    // The offset runs from -12 to 11. Adding mKeys.size() first keeps the unsigned sum from going
    // below 0 near the start: of 100 keys, position 3 with a draw of 0 gives 3 + 100 - 12 = 91,
    // near the end.
    const std::size_t place = std::size_t(known - mKeys.begin()) + mKeys.size() + Below(2 * kReach) - kReach;
    const std::string& key = mKeys[place % mKeys.size()];
    const std::string indent(GetDepth(mLines[line]), '\t');
    mLines.insert(mLines.begin() + line, indent + '<' + key + '>' + MakeValue(key) + "</" + key + '>');
}

} // namespace BE::Test
