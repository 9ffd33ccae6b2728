# One folder in src/ is one library.
#
#   vinekeep_library(storage DEPENDS platform_base)
#
# A library's headers are included by their path below src/ ("storage/family_file.h"). They are
# reachable only for those who name the library in DEPENDS: each library exports an include
# folder of its own that holds nothing but a link to it. So an arrow to a higher level doesn't
# compile.
#
# Files that end in _view, _dialog, _dialogs, _control or _commands talk to windows. Where a folder
# has some beside its plain code, UI_DEPENDS makes them a second library, <name>_ui.

# Reading these takes most of the time that a small file needs, so they are read once for all.
set(VINEKEEP_STANDARD_HEADERS <algorithm> <array> <chrono> <cmath> <filesystem> <functional> <map> <memory>
  <optional> <ranges> <set> <span> <string> <string_view> <unordered_map> <unordered_set> <utility> <variant>
  <vector>)
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/standard_headers.cpp CONTENT "")
add_library(standard_headers OBJECT ${CMAKE_BINARY_DIR}/standard_headers.cpp)
target_precompile_headers(standard_headers PRIVATE ${VINEKEEP_STANDARD_HEADERS})

find_package(Python3 REQUIRED COMPONENTS Interpreter)

function(vinekeep_export_headers target folder scope)
  set(root ${CMAKE_BINARY_DIR}/include/${folder})
  get_filename_component(parent ${root}/${folder} DIRECTORY)
  file(MAKE_DIRECTORY ${parent})
  file(CREATE_LINK ${CMAKE_SOURCE_DIR}/src/${folder} ${root}/${folder} SYMBOLIC)
  target_include_directories(${target} ${scope} ${root})
endfunction()

# Tables give their names to the code: tools/<tool>.py makes a header from each table, when it has changed.
set(name_headers)
function(vinekeep_names tool table header)
  set(header ${CMAKE_BINARY_DIR}/names/${header})
  set(tool ${CMAKE_SOURCE_DIR}/tools/${tool}.py)
  cmake_path(GET table FILENAME rows)
  add_custom_command(OUTPUT ${header} DEPENDS ${table} ${tool}
    COMMAND ${Python3_EXECUTABLE} ${tool} ${table} ${header} VERBATIM COMMENT "Names in ${rows}")
  set(name_headers ${name_headers} ${header} PARENT_SCOPE)
endfunction()
# resources/texts/user/books.tsv becomes "texts/books.h".
set(texts ${CMAKE_SOURCE_DIR}/resources/texts)
file(GLOB tables CONFIGURE_DEPENDS ${texts}/user/*.tsv)
foreach(table ${tables} ${texts}/labels.tsv ${texts}/batch.tsv ${texts}/help.tsv ${texts}/kinship.tsv)
  get_filename_component(name ${table} NAME_WE)
  vinekeep_names(text_names ${table} texts/${name}.h)
endforeach()
vinekeep_names(gedcom_tags ${CMAKE_SOURCE_DIR}/resources/data/gedcom_tags.tsv gedcom_tags.inc)
add_custom_target(names DEPENDS ${name_headers})
include_directories(${CMAKE_BINARY_DIR}/names)

function(vinekeep_library folder)
  cmake_parse_arguments(ARG "" "" "DEPENDS;PRIVATE;UI_DEPENDS;PRECOMPILE" ${ARGN})
  string(REPLACE "/" "_" name ${folder})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${folder}/*.cpp)
  set(windows)
  if(ARG_UI_DEPENDS)
    set(windows ${sources})
    list(FILTER windows INCLUDE REGEX "_(view|dialogs?|control|commands)\\.cpp$")
    list(FILTER sources EXCLUDE REGEX "_(view|dialogs?|control|commands)\\.cpp$")
  endif()
  if(sources)
    add_library(${name} STATIC ${sources})
    add_dependencies(${name} names)
    target_link_libraries(${name} PUBLIC ${ARG_DEPENDS} PRIVATE ${ARG_PRIVATE})
    vinekeep_export_headers(${name} ${folder} PUBLIC)
    if(ARG_PRECOMPILE)
      target_precompile_headers(${name} PRIVATE ${VINEKEEP_STANDARD_HEADERS} ${ARG_PRECOMPILE})
    else()
      target_precompile_headers(${name} REUSE_FROM standard_headers)
    endif()
  else()
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE ${ARG_DEPENDS})
    vinekeep_export_headers(${name} ${folder} INTERFACE)
  endif()
  if(ARG_UI_DEPENDS AND VINEKEEP_UI)
    if(windows)
      add_library(${name}_ui STATIC ${windows})
      add_dependencies(${name}_ui names)
      target_link_libraries(${name}_ui PUBLIC ${name} ${ARG_UI_DEPENDS})
      target_precompile_headers(${name}_ui REUSE_FROM standard_headers)
    else()
      add_library(${name}_ui INTERFACE)
      target_link_libraries(${name}_ui INTERFACE ${name} ${ARG_UI_DEPENDS})
    endif()
  endif()
endfunction()

# The tests of a folder: one program from all sources below tests/<folder>, run case by case. Where the folder's
# windows are a library of their own, so are their tests a program, <name>_ui_tests, by the same ends of their files.
function(vinekeep_tests folder)
  string(REPLACE "/" "_" name ${folder})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/*.cpp)
  if(TARGET ${name}_ui OR NOT VINEKEEP_UI)
    set(windows ${sources})
    list(FILTER windows INCLUDE REGEX "_(view|dialogs?|control|commands)_test\\.cpp$")
    list(FILTER sources EXCLUDE REGEX "_(view|dialogs?|control|commands)_test\\.cpp$")
    if(windows AND VINEKEEP_UI)
      vinekeep_test_program(${name}_ui_tests "${windows}" driver ${name}_ui)
    endif()
  endif()
  if(sources)
    vinekeep_test_program(${name}_tests "${sources}" ${ARGN})
  endif()
endfunction()

function(vinekeep_test_program name sources)
  add_executable(${name} ${sources})
  target_link_libraries(${name} PRIVATE ${ARGN} test_support test_told GTest::gtest_main)
  target_precompile_headers(${name} REUSE_FROM test_support)
  gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST PROPERTIES TIMEOUT 300)
endfunction()

# A check of the tree that every build runs: tools/check_<subject>.py, when one of the files has changed.
function(vinekeep_check subject comment)
  file(GLOB_RECURSE checked CONFIGURE_DEPENDS ${ARGN})
  set(tool ${CMAKE_SOURCE_DIR}/tools/check_${subject}.py)
  set(stamp ${CMAKE_BINARY_DIR}/${subject}_checked)
  add_custom_command(OUTPUT ${stamp} DEPENDS ${checked} ${tool}
    COMMAND ${Python3_EXECUTABLE} ${tool} ${CMAKE_SOURCE_DIR}
    COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
    VERBATIM COMMENT "Checking ${comment}")
  add_custom_target(check_${subject} ALL DEPENDS ${stamp})
endfunction()
