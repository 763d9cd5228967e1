#pragma once

#include <pthread.h>

namespace Quillmere {

/// As long as it lives, the system has no thread left for anybody: none has room for the stack that each would get.
class ThreadShortage
{
public:
    ThreadShortage()
    {
        pthread_getattr_default_np(&m_usual);
        pthread_attr_t none;
        pthread_attr_init(&none);
        pthread_attr_setstacksize(&none, size_t(1) << 50);
        pthread_setattr_default_np(&none);
        pthread_attr_destroy(&none);
    }
    ~ThreadShortage()
    {
        pthread_setattr_default_np(&m_usual);
        pthread_attr_destroy(&m_usual);
    }
    ThreadShortage(const ThreadShortage&) = delete;

private:
    pthread_attr_t m_usual;
};

}
