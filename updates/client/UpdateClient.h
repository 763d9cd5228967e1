#pragma once

#include "base/Deployment.h"
#include "base/Http.h"
#include "updates/UpdateManifest.h"

#include <functional>

namespace Quillmere {

class UpdateInstallation;

/// Finds and downloads new releases. To install them is the launcher's part. The calls block; what breaks a rule is
/// `ErrorKind::InvalidData`.
class UpdateClient
{
public:
    /// `http` keeps no cookies, and gives up on a silent server.
    UpdateClient(std::shared_ptr<HttpClient> http, const Deployment& deployment)
        : m_http(std::move(http)), m_deployment(deployment)
    {
    }

    struct Offer
    {
        UpdateManifest Manifest;
        QByteArray SignedText; // for `Download`
    };

    /// What the feed offers, be it new or not. Takes 20 seconds at most.
    Offer Check(std::stop_token stop) const;

    /// Downloads the release of a signed text into an installation, and returns the id by which the launcher installs
    /// it. `progress` gets whole percents. Takes 10 minutes at most; whatever ends it early leaves nothing.
    QString Download(const QByteArray& signedText, const QString& root,
                     const std::function<void(int percent)>& progress, std::stop_token stop) const;

private:
    std::unique_ptr<HttpReply> Get(const QByteArray& address, const std::stop_token& stop) const;
    void Fetch(const UpdateManifest& manifest, const QString& staging, const std::function<void(int percent)>& progress,
               const std::stop_token& stop) const;

    const std::shared_ptr<HttpClient> m_http;
    const Deployment m_deployment;
};

}
