#pragma once

#include <curl/curl.h>

namespace Quillmere {

/// libcurl's functions without their prefix. The library is loaded at the first call, because it brings thirty others
/// for which no window should wait.
struct CurlLibrary
{
#define CURL_FUNCTION(name) decltype(&::curl_##name) name = decltype(name)(Find("curl_" #name));
    CURL_FUNCTION(easy_cleanup)
    CURL_FUNCTION(easy_getinfo)
    CURL_FUNCTION(easy_init)
    CURL_FUNCTION(easy_pause)
    CURL_FUNCTION(easy_setopt)
    CURL_FUNCTION(easy_strerror)
    CURL_FUNCTION(multi_add_handle)
    CURL_FUNCTION(multi_cleanup)
    CURL_FUNCTION(multi_info_read)
    CURL_FUNCTION(multi_init)
    CURL_FUNCTION(multi_perform)
    CURL_FUNCTION(multi_poll)
    CURL_FUNCTION(multi_remove_handle)
    CURL_FUNCTION(multi_wakeup)
    CURL_FUNCTION(share_cleanup)
    CURL_FUNCTION(share_init)
    CURL_FUNCTION(share_setopt)
    CURL_FUNCTION(slist_append)
    CURL_FUNCTION(slist_free_all)
#undef CURL_FUNCTION

private:
    static void (*Find(const char* name))();
};

const CurlLibrary& Curl();

}
