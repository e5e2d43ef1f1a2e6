#include "Core/AnsweredEdit.h"

namespace BE {

namespace {

thread_local const AnsweredEdit* sCurrent = nullptr;

} // namespace

AnsweredEdit::AnsweredEdit(const TransactionRef& inEdit) : mEdit(inEdit), mPrevious(std::exchange(sCurrent, this)) {}
AnsweredEdit::~AnsweredEdit() { sCurrent = mPrevious; }

TransactionRef AnsweredEdit::Get()
{
    return sCurrent && sCurrent->mEdit ? sCurrent->mEdit : ORX::NewInstance<Transaction>();
}

bool AnsweredEdit::IsReplay() { return sCurrent && !sCurrent->mEdit; }

} // namespace BE
