#pragma once

#include "benches/Figures.h"

#include <QCoreApplication>
#include <QThread>

#include <functional>
#include <string>

namespace Quillmere {

/// How long the program is busy at a stretch: by the clock, and by its own work without what other programs take.
class UiTurns
{
public:
    void Measure(const std::function<void()>& action)
    {
        const double start = Milliseconds(), workStart = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
        action();
        QCoreApplication::processEvents();
        m_turns.push_back(Milliseconds() - start);
        m_work.push_back(Milliseconds(CLOCK_THREAD_CPUTIME_ID) - workStart);
        QThread::msleep(1);
    }
    void PrintAs(const std::string& name)
    {
        Print((name + "_turn").c_str(), m_turns);
        Print((name + "_turn_work").c_str(), m_work);
    }

private:
    std::vector<double> m_turns, m_work;
};

}
