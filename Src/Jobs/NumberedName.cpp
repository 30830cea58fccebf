/*
 * Numbers names so that records with different values can stand side by side, and recognises such
 * names again. The searches go through the systems of a database and compare names without their
 * numbers.
 */
#include "NumberedName.h"

#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_Transfer.h"

namespace FWK {

namespace {

constexpr int NAME_LENGTH = 16;

StringC WithoutNumber(const StringC& name)
{
    const size_t bracket = name.Str().rfind(L'(');
    int number = 0;
    // The number must end the name and be written as Numbered writes it: "A(01)" and "A(1)x" keep
    // their brackets, and so does "(1)", which has nothing before it.
    const bool isNumbered = bracket != std::wstring::npos && bracket > 0 &&
                            name.Mid(long(bracket)).Scan(L"(%d)", number) == 1 &&
                            name.Mid(long(bracket)) == StringC().Format(L"(%d)", number);
    return isNumbered ? name.Left(long(bracket)) : name;
}

/** Whether two names differ only in their numbers. A long name has lost its end to the number. */
bool AreOfOneName(const StringC& a, const StringC& b)
{
    const StringC stemA = WithoutNumber(a), stemB = WithoutNumber(b);
    // A name of 16 characters loses three to "(1)", so its first 13 are compared. "AB" and "ABC"
    // stay different, since the shorter one is not full.
    const int common = std::min(stemA.GetLength(), stemB.GetLength());
    const StringC& shorter = stemA.GetLength() == common ? a : b;
    return stemA.Left(common) == stemB.Left(common) &&
           (stemA.GetLength() == stemB.GetLength() || shorter.GetLength() == NAME_LENGTH);
}

}  // namespace

StringC Numbered(const StringC& name, int number)
{
    if (!number)
        return name;
    const StringC suffix = StringC().Format(L"(%d)", number);
    return name.Left(NAME_LENGTH - suffix.GetLength()) + suffix;
}

ODM::DbTransformationSetRefC FindUnderOtherNumber(const ODM::DbDatabaseC* systems,
                                                  const ODM::DbTransformationSetC& system)
{
    for (const auto& other : AllRecordsByName<ODM::DbTransformationSetC>(systems))
        if (other->GetName() != system.GetName() && AreOfOneName(other->GetName(), system.GetName()) &&
            HasSameValues(*other, system))
            return other;
    return {};
}

StringC FreeNumber(const ODM::DbDatabaseC* systems, const StringC& name)
{
    const StringC stem = WithoutNumber(name);
    int number = 1;
    while (FindRecordByName<ODM::DbTransformationSetC>(systems, Numbered(stem, number)).IsInDB())
        ++number;
    return Numbered(stem, number);
}

}  // namespace FWK
