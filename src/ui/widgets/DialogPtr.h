#pragma once

#include <QPointer>

/// A modal dialog of a page, deleted when this goes. The page can go while its dialog is open and take it
/// along: this is null then, and whoever opened the dialog returns at once.
template <class Dialog>
class DialogPtr
{
public:
    explicit DialogPtr(Dialog* dialog) : m_dialog(dialog) {}
    ~DialogPtr() { delete m_dialog; }
    DialogPtr(const DialogPtr&) = delete;
    DialogPtr& operator=(const DialogPtr&) = delete;

    Dialog* operator->() const { return m_dialog; }
    Dialog* get() const { return m_dialog; }
    explicit operator bool() const { return m_dialog; }

private:
    QPointer<Dialog> m_dialog;
};
