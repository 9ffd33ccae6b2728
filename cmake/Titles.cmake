# The program accepts only the list of titles that it was built with: this is the checksum of that list.
set(titles ${CMAKE_SOURCE_DIR}/resources/data/titles.txt)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${titles})
find_package(Python3 REQUIRED COMPONENTS Interpreter)
execute_process(COMMAND_ERROR_IS_FATAL ANY OUTPUT_VARIABLE sum OUTPUT_STRIP_TRAILING_WHITESPACE
  COMMAND ${Python3_EXECUTABLE} -c "import sys, zlib; print(zlib.crc32(open(sys.argv[1], 'rb').read()))" ${titles})
set_source_files_properties(${CMAKE_SOURCE_DIR}/src/search/words/word_table.cpp PROPERTIES
  COMPILE_DEFINITIONS VINEKEEP_TITLES_SUM=${sum}u)
