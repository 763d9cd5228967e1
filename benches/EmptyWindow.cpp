#include <QApplication>
#include <QWidget>

/// What Qt itself needs to show something.
int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    QWidget window;
    window.resize(1320, 800);
    window.show();
    return QApplication::exec();
}
