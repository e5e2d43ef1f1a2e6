#pragma once
#include "Core/Transaction.h"

namespace BE {

// The edit whose messages the hooks of the calling thread answer, for as long as this object lives. None stands for an
// undo or a redo.
class AnsweredEdit {
public:
    explicit AnsweredEdit(const TransactionRef& inEdit);
    ~AnsweredEdit();
    AnsweredEdit(const AnsweredEdit&) = delete;
    AnsweredEdit& operator=(const AnsweredEdit&) = delete;

    static TransactionRef Get(); // outside an edit a new transaction, which nobody keeps

    static bool IsReplay(); // whether all is as the hooks have left it before

private:
    const TransactionRef mEdit;
    const AnsweredEdit* const mPrevious;
};

// How a hook changes the document: as a part of the edit that it answers, so that undo takes back both. Where there is
// none, as after a load, the change is just made.
template <ActionStruct T>
void AnswerEdit(const T& inChange)
{
    AnsweredEdit::Get()->AddAction(inChange);
}

} // namespace BE
