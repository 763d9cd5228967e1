# The deployment: whom the programs talk to. README.md lists these. The default names resolve nowhere.
set(SERVICE_ORIGIN "https://library.tarvane.test" CACHE STRING "Origin of the library's web service")
set(FILE_SERVER_SUFFIX_1 ".files.tarvane.test" CACHE STRING "Domain suffix of the file servers, with its leading dot")
set(FILE_SERVER_SUFFIX_2 ".cdn.tarvane.test" CACHE STRING "A second such suffix")
set(FILE_SERVER_USER_AGENT "drive.tarvane.test" CACHE STRING "User agent that the file servers expect")
set(BAIDU_SHARE_HOST "baidu.share.tarvane.test" CACHE STRING "Host of the Baidu drive's public share links")
set(QUARK_SHARE_HOST "quark.share.tarvane.test" CACHE STRING "Host of the Quark drive's public share links")
