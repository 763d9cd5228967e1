#include "ui/icons/SvgPath.h"

#include "base/Errors.h"

#include <QPaintEngine>
#include <QPainter>
#include <QSvgRenderer>

namespace Quillmere {
namespace {

// Qt Svg reads path data but hands no path out. It draws into this device, which keeps the path.
class PathKeeper final : public QPaintDevice, private QPaintEngine
{
public:
    PathKeeper() : QPaintEngine(AllFeatures) {}
    QPaintEngine* paintEngine() const override { return const_cast<PathKeeper*>(this); }

    QPainterPath Path;

private:
    bool begin(QPaintDevice*) override { return true; }
    bool end() override { return true; }
    void updateState(const QPaintEngineState&) override {}
    void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}
    void drawPath(const QPainterPath& path) override { Path = path; }
    Type type() const override { return QPaintEngine::User; }
    int metric(PaintDeviceMetric metric) const override { return metric == PdmDevicePixelRatioScaled ? 0x10000 : 24; }
};

}

QPainterPath ReadSvgPath(const QString& data)
{
    QSvgRenderer svg("<svg viewBox='0 0 24 24'><path d='" + data.toUtf8() + "'/></svg>");
    PathKeeper keeper;
    QPainter painter(&keeper);
    svg.render(&painter, QRectF(0, 0, 24, 24));
    painter.end();
    if (keeper.Path.isEmpty())
        throw Exception(ErrorKind::Argument, u"No shape in the path data: "_qs + data);
    return keeper.Path;
}

}
