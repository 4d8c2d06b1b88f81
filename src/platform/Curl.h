#pragma once

#include <QString>

#include <functional>
#include <memory>

#include <curl/curl.h>

/// What the network clients of this folder share of libcurl; nothing else includes it.
namespace platform {

using TCurlEasy = std::unique_ptr<CURL, decltype(&curl_easy_cleanup)>;
using TCurlMulti = std::unique_ptr<CURLM, decltype(&curl_multi_cleanup)>;

/// A handle with the settings that every connection needs: no proxy from the environment, no signals, no
/// waiting for a name look-up that was given up.
TCurlEasy CreateCurlEasy();
TCurlMulti CreateCurlMulti();

/// Longest time between two looks at a cancel flag.
constexpr int CancelCheckTime = 50;

/// Runs the one transfer of the handle. `check` is asked at least every CancelCheckTime milliseconds;
/// anything but CURLE_OK from it ends the transfer with that result.
CURLcode RunTransfer(CURLM* multi, const std::function<CURLcode()>& check);

/// One short sentence for the user.
QString DescribeCurlError(CURLcode code);

}  // namespace platform
