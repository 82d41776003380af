#pragma once

#include <QDomDocument>
#include <QFile>
#include <QProcess>
#include <QRegularExpression>
#include <QSet>
#include <QTemporaryDir>
#include <QTranslator>

/// A translation of exactly those texts that lupdate finds in the sources. Each is a third longer and has an
/// accent on every small vowel, so a word with a plain vowel is one that no translator could reach.
class MadeUpLanguage : public QTranslator
{
public:
    MadeUpLanguage(const QString& lupdate, const QString& sources)
    {
        const QTemporaryDir folder;
        QFile file(folder.filePath("texts.ts"));
        QProcess::execute(lupdate, {"-silent", sources, "-ts", file.fileName()});
        QDomDocument document;
        document.setContent(&file);
        const QDomNodeList texts = document.elementsByTagName("source");
        for (int i = 0; i < texts.size(); ++i) {
            const QDomNode context = texts.at(i).parentNode().parentNode();
            m_known.insert({context.firstChildElement("name").text(), texts.at(i).toElement().text()});
        }
    }

    bool isEmpty() const override { return m_known.isEmpty(); }
    bool knows(const QString& context, const QString& text) const
    {
        return m_known.contains(qMakePair(context, text));
    }
    QString translate(const char* context, const char* text, const char*, int) const override
    {
        return knows(context, text) ? of(text) : QString();
    }

    static QString of(const QString& english)
    {
        // Markup, placeholders and file patterns stay.
        static const QRegularExpression pieces(R"(<[^>]*>|&\w+;|%\w|\*\.\w+|[\s\S])");
        static const QString plain = "aeiou";
        static const QString accented = QStringLiteral("áéíóú");
        QString text;
        int length = 0;
        for (auto matches = pieces.globalMatch(english); matches.hasNext();) {
            QString piece = matches.next().captured();
            if (piece.size() == 1 && plain.contains(piece))
                piece = accented[plain.indexOf(piece)];
            text += piece;
            length += piece.size();
            if (piece.size() == 1 && piece[0].isLetter() && 3 * (text.size() + 1) <= 4 * length + 1)
                text += piece;
        }
        return text;
    }
    static bool hasEnglish(const QString& text)
    {
        static const QRegularExpression vowel("[aeiou]");
        return text.contains(vowel);
    }

private:
    QSet<QPair<QString, QString>> m_known; ///< context and text
};
