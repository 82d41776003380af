#pragma once

#include <QPointer>

/// Owns a modal dialog of a page and deletes it at the end of the scope. When the page is deleted while the
/// dialog is open, the pointer becomes null, and whoever opened the dialog has to return at once.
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
