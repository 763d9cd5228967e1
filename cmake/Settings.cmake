# The deployment: to whom the programs talk. README.md lists these. The default names resolve nowhere.
set(SERVICE_ORIGIN "https://library.tarvane.test" CACHE STRING "Origin of the library's web service")
