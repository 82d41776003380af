/*
 * Checks the two XML classes: CProperties, which maps the paths of elements to values and saves
 * them, and CXmlDocHelper, which builds and reads documents. Their lookups differ, and the tests
 * pin this down: CProperties takes the first of several equal paths and tells depths apart,
 * whereas CXmlDocHelper searches at any depth. Both must refuse input that would keep a parser
 * busy for long. The files lie in one temporary folder that the tests share, each under a name of
 * its own.
 */
#include "base/CProperties.h"
#include "base/CXmlDocHelper.h"
#include "support/Files.h"

#include <QDir>
#include <QTemporaryDir>
#include <QtTest>

class XmlTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;

    QString write(const char* name, const QByteArray& content) const
    {
        QFile file(m_folder.filePath(name));
        // A short write counts as a failure too. The file is closed when the function returns, so
        // its content is complete before a test loads it.
        if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size())
            qFatal("Cannot write %s", name);
        return file.fileName();
    }

private slots:
    void propertiesByPath()
    {
        CProperties properties;
        // The file name, a comment and a value outside ASCII are part of the test. Paths start
        // below the root element, hence "a/b" and not "x/a/b".
        QVERIFY(properties.load(
            write("\u00fc.xml", "<x><!-- n --><a><b>first</b><b>second</b></a><c>\u00fc</c></x>")));
        QByteArray value = "before";
        QCOMPARE(properties.getValue("a/b", value), int(CProperties::Ok));
        QCOMPARE(value, QByteArray("first"));
        QCOMPARE(properties.getValue("c", value), int(CProperties::Ok));
        QCOMPARE(value, QByteArray("\u00fc"));
        // "b" is not directly below the root. Such a failed lookup leaves the value as it was,
        // while the last argument true also finds the name at a deeper level.
        QCOMPARE(properties.getValue("b", value), int(CProperties::NotFound));
        QCOMPARE(value, QByteArray("\u00fc"));
        QCOMPARE(properties.getValue("b", value, true), int(CProperties::Ok));
        QCOMPARE(value, QByteArray("first"));
        // The overload with a default fills it in but still returns NotFound, so a caller can tell
        // it from a stored value.
        QCOMPARE(properties.getValue("d", "default", value), int(CProperties::NotFound));
        QCOMPARE(value, QByteArray("default"));

        QVERIFY(!properties.load(m_folder.filePath("missing.xml")));
        // A failed load also drops what an earlier one had read.
        QCOMPARE(properties.getValue("c", value), int(CProperties::NotFound));
    }

    void savesPropertiesInKeyOrder()
    {
        const QString path = write("ranges.xml", "<old><IPAddress2>10.0.0.1-10.0.0.9</IPAddress2></old>");
        CProperties properties;
        QVERIFY(properties.load(path));
        properties.setValue("IPAddress10", "a<b");
        QVERIFY(properties.save());
        QFile file(path);
        QVERIFY(file.open(QIODevice::ReadOnly));
        // Keys are sorted as text, so IPAddress10 comes before IPAddress2, because '1' is less
        // than '2'. The root is written as <root> whatever it was called before.
        QCOMPARE(file.readAll(), QByteArray("<?xml version=\"1.0\" encoding=\"utf-8\" ?>\n"
                                            "<root>\n"
                                            "    <IPAddress10>a&lt;b</IPAddress10>\n"
                                            "    <IPAddress2>10.0.0.1-10.0.0.9</IPAddress2>\n"
                                            "</root>\n"));
    }

    void failedSaveIsReported()
    {
        CProperties properties;
        // The folder doesn't exist, so there is nothing to read here and no place for save() to
        // write to.
        QVERIFY(!properties.load(m_folder.filePath("no/folder/x.xml")));
        properties.setValue("a", "b");
        QVERIFY(!properties.save());

        // A name that no element can have would make the whole file unreadable.
        const QString path = write("kept.xml", "<root><a><b>1</b></a></root>");
        QVERIFY(properties.load(path));
        // The nested element has the key "a/b", and a slash can't be part of an element name.
        // save() has to notice this before it touches the file, which the load after it proves.
        QVERIFY(!properties.save());
        QVERIFY(properties.load(path));
    }

    void documentIsWritten()
    {
        CXmlDocHelper document;
        document.newDocument("root");
        document.addTextElement("t", "Query");
        document.addTextElement("n", "a<b");
        // The argument is the number of spaces for each level of indentation.
        QCOMPARE(document.toString(1), QString("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
                                               "<root>\n <t>Query</t>\n <n>a&lt;b</n>\n</root>\n"));
    }

    void documentIsRead()
    {
        CXmlDocHelper document;
        const QString xml = "<r><n>1</n><deep><n>2</n></deep><t>x</t><c><![CDATA[y]]></c></r>";
        QCOMPARE(document.loadString(xml), int(CXmlDocHelper::Ok));
        QString text = "before";
        QCOMPARE(document.getString("t", text), int(CXmlDocHelper::Ok));
        QCOMPARE(text, QString("x"));
        // Text in a CDATA section is not found, and here a failed lookup clears the string, unlike
        // CProperties.
        QCOMPARE(document.getString("c", text), int(CXmlDocHelper::NotFound));
        QCOMPARE(text, QString());
        int value = -1;
        QCOMPARE(document.getInt("n", 7, value), int(CXmlDocHelper::Ok));
        // Of the two <n> elements the later, deeper one counts: 2 and not 1.
        QCOMPARE(value, 2);
        QCOMPARE(document.getInt("t", 7, value), int(CXmlDocHelper::Ok));
        // The element exists but holds "x". The result is then Ok with 0, and the default of 7
        // serves just for a missing element.
        QCOMPARE(value, 0);
        QCOMPARE(document.getInt("none", 7, value), int(CXmlDocHelper::NotFound));
        QCOMPARE(value, 7);

        QCOMPARE(document.loadString(""), int(CXmlDocHelper::Unreadable));
        QCOMPARE(document.loadFile(write("bad.xml", "<r><n>1</r>")), int(CXmlDocHelper::Unreadable));
        // The failed load has dropped the document before, so the default comes back instead of
        // the old 2.
        QCOMPARE(document.getIntValue("n", 7), 7);
        QCOMPARE(document.loadFile(m_folder.filePath("missing.xml")), int(CXmlDocHelper::Unreadable));
    }

    void refusesDocumentsThatWouldExhaustTheParser()
    {
        // Nesting this deep would exhaust the stack of a parser that calls itself for each level.
        const QByteArray deep = QByteArray("<a>").repeated(30000) + QByteArray("</a>").repeated(30000);
        // The entity b unfolds to "aaaa". It does no harm at this size, but each further level
        // would double it, so it is refused for its form.
        const QByteArray unfolding = R"(<!DOCTYPE r [<!ENTITY a "aa"><!ENTITY b "&a;&a;">]><r>&b;</r>)";
        QByteArray attributes, declarations;
        for (int number = 0; number < 100000; ++number) {
            // The '>' inside the value stands in the way of a scan that takes the first '>' for
            // the end of the tag.
            attributes += " a" + QByteArray::number(number) + "='>'";
            declarations += "<!ATTLIST r a" + QByteArray::number(number) + " CDATA ''>";
        }
        const QByteArray wide = "<r" + attributes + "/>";
        // The quoted '>' comes before the bracket, so a scan that ends there would miss the
        // declarations.
        const QByteArray declaring = "<!DOCTYPE r SYSTEM '>' [" + declarations + "]><r/>";
        QElapsedTimer timer;
        timer.start();
        const QTemporaryDir folder;
        for (const QByteArray& xml :
             {deep, unfolding, wide, declaring, "<r>" + QByteArray(5 << 20, 'a') + "</r>"}) {
            writeFile(folder.filePath("hostile.xml"), xml);
            QCOMPARE(CXmlDocHelper().loadString(xml), int(CXmlDocHelper::Unreadable));
            QCOMPARE(CXmlDocHelper().loadFile(folder.filePath("hostile.xml")),
                     int(CXmlDocHelper::Unreadable));
            QVERIFY(!CProperties().load(folder.filePath("hostile.xml")));
        }
        // Covers the five documents with three readers each, and the writing of the files.
        QVERIFY2(timer.elapsed() < 5000, "The window would stand still meanwhile");
        // A plain DOCTYPE stays allowed, and brackets in an attribute must not be taken for
        // declarations.
        QCOMPARE(CXmlDocHelper().loadString("<!DOCTYPE r><r a='[]'/>"), int(CXmlDocHelper::Ok));
    }
};

QTEST_GUILESS_MAIN(XmlTest)
#include "Xml.moc"
