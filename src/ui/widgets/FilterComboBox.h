#pragma once

#include "CustomBaseComboBox.h"

/// Editable selector whose Return and Enter open the list, so that typed text is never inserted as an item.
class FilterComboBox : public CustomBaseComboBox
{
    Q_OBJECT

public:
    explicit FilterComboBox(QWidget* parent = nullptr);

protected:
    void keyPressEvent(QKeyEvent* event) override;
};
