#pragma once

#include "benches/Figures.h"

#include <QCoreApplication>
#include <QThread>

#include <functional>
#include <string>

namespace Quillmere {

/// How long the program is busy at a stretch: by the clock, and by its own work without what other programs take.
class Turns
{
public:
    void Take(const std::function<void()>& begin = [] {})
    {
        const double start = Milliseconds(), workStart = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
        begin();
        QCoreApplication::processEvents();
        m_times.push_back(Milliseconds() - start);
        m_work.push_back(Milliseconds(CLOCK_THREAD_CPUTIME_ID) - workStart);
        QThread::msleep(1);
    }

    void Print(const std::string& name) const
    {
        Quillmere::Print(name.c_str(), m_times);
        Quillmere::Print((name + "_work").c_str(), m_work);
    }

private:
    std::vector<double> m_times;
    std::vector<double> m_work;
};

}
