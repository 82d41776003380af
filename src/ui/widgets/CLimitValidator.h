#pragma once

#include <QIntValidator>

/// Takes plain digits and refuses a number above the range while it is typed. QIntValidator alone lets 999
/// into a range that ends at 100, as a number that is not finished yet, and editing then never finishes.
class CLimitValidator : public QIntValidator
{
public:
    CLimitValidator(int least, int most, QObject* parent) : QIntValidator(least, most, parent)
    {
        QLocale plain = QLocale::c();
        plain.setNumberOptions(QLocale::RejectGroupSeparator);
        setLocale(plain);
    }

    State validate(QString& text, int& position) const override
    {
        return text.toLongLong() > top() ? Invalid : QIntValidator::validate(text, position);
    }
};
