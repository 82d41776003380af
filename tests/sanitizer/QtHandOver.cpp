// Linked into every test under the thread sanitizer. Qt hands work and signals from thread to thread behind
// locks of its own, which the sanitizer doesn't see: every argument would look like a race. These stand
// before Qt's functions and take a lock that it does see.

#include <QObject>
#include <QRunnable>
#include <QThreadPool>

#include <dlfcn.h>
#include <mutex>

static std::recursive_mutex& handOver()
{
    static auto* const mutex = new std::recursive_mutex;
    return *mutex;
}

/// Everything that the last one to pass has done is done for the next.
static void pass()
{
    const std::lock_guard<std::recursive_mutex> lock(handOver());
}

template <typename Function>
static Function qtsOwn(const char* name)
{
    return reinterpret_cast<Function>(dlsym(RTLD_NEXT, name));
}

void QThreadPool::start(std::function<void()> function, int priority)
{
    class Runnable : public QRunnable
    {
    public:
        explicit Runnable(std::function<void()>&& function) : m_function(std::move(function)) {}
        void run() override
        {
            pass();
            m_function();
        }

    private:
        const std::function<void()> m_function;
    };
    auto* runnable = new Runnable(std::move(function));
    pass();
    start(runnable, priority);
}

void QMetaObject::activate(QObject* sender, const QMetaObject* metaObject, int signal, void** arguments)
{
    static const auto own = qtsOwn<void (*)(QObject*, const QMetaObject*, int, void**)>(
        "_ZN11QMetaObject8activateEP7QObjectPKS_iPPv");
    // Qt's network code waits in such a signal for its D-Bus thread, which would wait for the lock.
    if (qstrncmp(metaObject->className(), "QDBus", 5) == 0)
        return own(sender, metaObject, signal, arguments);
    // The arguments of queued slots are copied in there.
    const std::lock_guard<std::recursive_mutex> lock(handOver());
    own(sender, metaObject, signal, arguments);
}

bool QMetaObject::invokeMethodImpl(QObject* object, QtPrivate::QSlotObjectBase* slot, Qt::ConnectionType type,
                                   void* result)
{
    static const auto own = qtsOwn<bool (*)(QObject*, QtPrivate::QSlotObjectBase*, Qt::ConnectionType,
                                            void*)>(
        "_ZN11QMetaObject16invokeMethodImplEP7QObjectPN9QtPrivate15QSlotObjectBaseEN2Qt14ConnectionTypeEPv");
    pass();
    const bool invoked = own(object, slot, type, result);
    pass();
    return invoked;
}

bool QObject::event(QEvent* event)
{
    static const auto own = qtsOwn<bool (*)(QObject*, QEvent*)>("_ZN7QObject5eventEP6QEvent");
    pass();
    const bool recognized = own(this, event);
    pass();
    return recognized;
}

extern "C" const char* __tsan_default_suppressions();
extern "C" const char* __tsan_default_suppressions()
{
    // What stays inside Qt and GLib, and the slot object that a blocking call deletes behind Qt's semaphore.
    return "race:QWaitCondition\n"
           "mutex:QWaitCondition\n"
           "race:QThreadPoolPrivate\n"
           "race:libglib-2.0.so\n"
           "race:QTest::qRun\n"
           "race:QMetaObject::invokeMethodImpl\n";
}
