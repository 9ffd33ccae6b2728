# The table of places becomes one read-only block in the program, so that nothing is parsed when it runs.
# The compiler links none of our libraries: the block is made anew only when the table or the keys change.
set(location ${CMAKE_SOURCE_DIR}/src/search/location)
set(places ${CMAKE_SOURCE_DIR}/resources/places)
set(block ${CMAKE_BINARY_DIR}/places.block)
find_program(XZ xz REQUIRED)

add_executable(compile_places ${CMAKE_SOURCE_DIR}/tools/places/compile_places.cpp ${location}/place_key.cpp)
target_include_directories(compile_places PRIVATE ${CMAKE_SOURCE_DIR}/src)
target_compile_options(compile_places PRIVATE -O1)
target_link_libraries(compile_places PRIVATE ICU::uc)

add_custom_command(OUTPUT ${block} DEPENDS compile_places ${places}/places.tsv.xz ${places}/regions.txt
  COMMAND ${XZ} -dc ${places}/places.tsv.xz | $<TARGET_FILE:compile_places> ${places}/regions.txt ${block}
  VERBATIM COMMENT "Compiling the table of places")
set_source_files_properties(${location}/place_block.cpp PROPERTIES
  OBJECT_DEPENDS ${block} COMPILE_DEFINITIONS VINEKEEP_PLACE_BLOCK="${block}" SKIP_PRECOMPILE_HEADERS ON)
