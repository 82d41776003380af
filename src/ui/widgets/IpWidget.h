#pragma once

#include <QWidget>

#include <array>

class IpPartLineEdit;
class QFrame;

/// Entry of an IPv4 address, a mask or a gateway: four boxes inside one border.
class IpWidget : public QWidget
{
    Q_OBJECT

public:
    explicit IpWidget(QWidget* parent = nullptr);

    /// Anything but a dotted address empties the boxes.
    void setText(const QString& address);
    /// The address as four numbers; empty boxes read as 0. With `emptyWhenUnset`, an address that begins with
    /// 0 gives an empty text.
    QString text(bool emptyWhenUnset) const;
    QString ipAddress() const { return text(false); }
    /// The address as a number, in host byte order.
    quint32 toIpv4() const;

    /// True when the first number can begin the address of a device.
    bool isValidFirstOctet() const;
    /// True when the bits are ones and then only zeros; 0.0.0.0 and 255.255.255.255 pass.
    bool isValidMask() const;

    void setPartText(const QString& text, int index);
    QString partText(int index) const;
    void setAllPartsText(const QString& text);
    void clear();

    void setReadOnly(bool readOnly);
    void setNoFocus();
    void setPartsEnabled(bool enabled);
    void setPartsStyleSheet(const QString& styleSheet);
    void setErrorStyle(bool error);
    void setEditableStyle(bool editable);

public slots:
    void onTextChanged(const QString& text);

protected:
    void mousePressEvent(QMouseEvent* event) override;

signals:
    /// The texts of the boxes as typed, joined by dots.
    void textChanged(const QString& text);
    void allTextChanged(const QString& a, const QString& b, const QString& c, const QString& d);

private:
    QFrame* m_frame;
    std::array<IpPartLineEdit*, 4> m_parts;
};
