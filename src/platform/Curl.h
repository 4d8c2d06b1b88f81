#pragma once

#include <QString>

#include <functional>
#include <memory>

#include <curl/curl.h>

/// What the network clients of this folder share for libcurl. Not to be included elsewhere.
namespace platform {

using TCurlEasy = std::unique_ptr<CURL, decltype(&curl_easy_cleanup)>;
using TCurlMulti = std::unique_ptr<CURLM, decltype(&curl_multi_cleanup)>;

/// Creates a handle with the settings that every connection needs: no proxy from the environment, no signals,
/// and no waiting for a name look-up after a cancel.
TCurlEasy CreateCurlEasy();
TCurlMulti CreateCurlMulti();

/// Longest time between two checks of a cancel flag, in milliseconds.
constexpr int CancelCheckTime = 50;

/// Runs the only transfer of the handle. `check` is called at least every `CancelCheckTime` milliseconds; if
/// it returns anything but CURLE_OK, the transfer ends with that result.
CURLcode RunTransfer(CURLM* multi, const std::function<CURLcode()>& check);

/// Describes an error to the user in a few words.
QString DescribeCurlError(CURLcode code);

}  // namespace platform
