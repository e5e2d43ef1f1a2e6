#pragma once
#include <random>
#include <string>
#include <string_view>
#include <vector>

namespace BE::Test {

// Spoils a document but leaves its markup sound: random bytes would hardly ever get past the readers to the objects.
// It relies on the writer's habit of a tag a line, indented by its depth.
class DocumentMutator {
public:
    // The keys are names for new elements.
    DocumentMutator(std::string_view inText, const std::vector<std::string>& inKeys, unsigned inSeed);

    void Mutate();
    std::string GetText() const;

private:
    void ChangeValue();
    void ChangeAttribute(std::string_view inName, std::string_view inDonorName);
    void ChangeNumber(std::string_view inAttribute);
    void RemoveElement();
    void CopyElement();
    void AddElement();

    std::size_t Below(std::size_t inCount) { return mRandom() % inCount; }
    template <class Predicate>
    std::size_t PickLine(Predicate inIsFit);
    std::size_t FindEnd(std::size_t inLine) const;
    std::string MakeValue(std::string_view inKey);

    std::vector<std::string> mLines;
    const std::vector<std::string>& mKeys;
    std::mt19937 mRandom;
};

} // namespace BE::Test
