# How the suite's binaries are declared. A binary's sources are all that lie in its folder, its tests all in the
# folder's "tests"; so a declaration says no more than the name and the libraries.

find_package(Threads REQUIRED)

# Everything that runs lies in one folder, as on the host: libraries, plug-ins and their class lists.
set(SUITE_OUTPUT ${CMAKE_BINARY_DIR}/suite)
# The suite includes the host's headers as it would on the host, where the rooms of platform/ don't exist.
set(SUITE_INCLUDES platform/host platform/libraries common)
list(TRANSFORM SUITE_INCLUDES PREPEND ${CMAKE_SOURCE_DIR}/)

# Adds every folder here that declares something.
function(suite_folders)
    file(GLOB lists CONFIGURE_DEPENDS */CMakeLists.txt)
    foreach(list ${lists})
        get_filename_component(folder ${list} DIRECTORY)
        add_subdirectory(${folder})
    endforeach()
endfunction()

# The sources in this folder and its rooms. Those for tests and measurements, the entry glue and folders with a
# declaration of their own are apart.
function(_suite_sources result)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp *.c)
    list(FILTER sources EXCLUDE REGEX "(^|/)(tests|testing|benchmark|fuzz|entry|posix)/")
    file(GLOB declared RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} */CMakeLists.txt)
    foreach(list ${declared})
        get_filename_component(folder ${list} DIRECTORY)
        list(FILTER sources EXCLUDE REGEX "^${folder}/")
    endforeach()
    set(${result} ${sources} PARENT_SCOPE)
endfunction()

function(_suite_binary name)
    target_include_directories(${name} PUBLIC ${SUITE_INCLUDES})
    set_target_properties(${name} PROPERTIES
        PREFIX ""
        LIBRARY_OUTPUT_DIRECTORY ${SUITE_OUTPUT}
        RUNTIME_OUTPUT_DIRECTORY ${SUITE_OUTPUT}
        BUILD_RPATH_USE_ORIGIN ON)
endfunction()

# suite_library(libNAME [LIBRARY...]): a shared library.
function(suite_library name)
    _suite_sources(sources)
    add_library(${name} SHARED ${sources})
    target_link_libraries(${name} PUBLIC ${ARGN} PRIVATE Threads::Threads)
    target_link_options(${name} PRIVATE -Wl,--no-undefined)
    _suite_binary(${name})
endfunction()

# suite_objects(NAME [LIBRARY...]): code without a binary of its own. Who links it carries all of it, called or not.
function(suite_objects name)
    _suite_sources(sources)
    add_library(${name} OBJECT ${sources})
    target_include_directories(${name} PUBLIC ${SUITE_INCLUDES})
    target_link_libraries(${name} PUBLIC ${ARGN})
endfunction()

# suite_standin(libNAME [LIBRARY...]): a library of the host that answers from the simulated machine. Who links it
# neither links the simulation nor finds its headers.
function(suite_standin name)
    suite_library(${name} ${ARGN})
    target_link_libraries(${name} PRIVATE libSimulatedMachine)
endfunction()

# suite_plugin(TRVNAME [LIBRARY...]): a provider plug-in with the entry glue; its class list is TRVNAME.classes.
# Only the four factory functions are visible outside: each plug-in has its own registry.
function(suite_plugin name)
    _suite_sources(sources)
    set(entry ${CMAKE_SOURCE_DIR}/common/ProviderFramework/entry)
    add_library(${name} MODULE ${sources} ${entry}/PluginEntry.cpp)
    target_link_libraries(${name} PRIVATE libTRVCommon ${ARGN} Threads::Threads)
    target_link_options(${name} PRIVATE -Wl,--no-undefined -Wl,--version-script=${entry}/plugin.map)
    set_target_properties(${name} PROPERTIES LINK_DEPENDS ${entry}/plugin.map)
    _suite_binary(${name})
    suite_classes(${name})
    add_dependencies(${name} ${name}.classes)
    set_property(GLOBAL APPEND PROPERTY SUITE_PLUGINS ${name})
endfunction()

# Puts NAME.classes beside the binaries.
function(suite_classes name)
    set(list ${CMAKE_CURRENT_SOURCE_DIR}/${name}.classes)
    add_custom_command(OUTPUT ${SUITE_OUTPUT}/${name}.classes
        COMMAND ${CMAKE_COMMAND} -E copy ${list} ${SUITE_OUTPUT}/${name}.classes DEPENDS ${list})
    add_custom_target(${name}.classes ALL DEPENDS ${SUITE_OUTPUT}/${name}.classes)
endfunction()

# suite_tests(NAME [CONCURRENT] [APART] [LIBRARY...]): one program of all tests in "tests", which sees the simulated
# machine. CONCURRENT ones run under the thread sanitizer as well. A plug-in among the libraries can't be linked,
# but its objects are: its classes can be tested without loading it. APART makes each test one of ctest's, with a time
# limit of its own.
function(suite_tests name)
    if(NOT SUITE_TESTS)
        return()
    endif()
    cmake_parse_arguments(PARSE_ARGV 1 arg "CONCURRENT;APART" "" "")
    find_package(GTest REQUIRED)
    file(GLOB sources CONFIGURE_DEPENDS tests/*.cpp)
    add_executable(${name}Tests ${sources})
    foreach(library ${arg_UNPARSED_ARGUMENTS})
        set(type "")
        if(TARGET ${library})
            get_target_property(type ${library} TYPE)
        endif()
        if(type STREQUAL MODULE_LIBRARY)
            target_sources(${name}Tests PRIVATE $<TARGET_OBJECTS:${library}>)
            target_link_libraries(${name}Tests PRIVATE $<TARGET_PROPERTY:${library},LINK_LIBRARIES>)
            add_dependencies(${name}Tests ${library})
        else()
            target_link_libraries(${name}Tests PRIVATE ${library})
        endif()
    endforeach()
    target_link_libraries(${name}Tests PRIVATE PosixHost GTest::gmock GTest::gtest_main)
    target_compile_definitions(${name}Tests PRIVATE
        SUITE_OUTPUT="${SUITE_OUTPUT}" SUITE_MACHINES="${CMAKE_SOURCE_DIR}/platform/machines")
    set_target_properties(${name}Tests PROPERTIES ENABLE_EXPORTS ON)
    set(properties TIMEOUT 300)
    if(arg_CONCURRENT)
        list(APPEND properties LABELS concurrent)
    elseif(SUITE_SANITIZE STREQUAL thread)
        set_target_properties(${name}Tests PROPERTIES EXCLUDE_FROM_ALL ON)
    endif()
    if(arg_APART)
        include(GoogleTest)
        gtest_discover_tests(${name}Tests TEST_PREFIX ${name}. NO_PRETTY_VALUES
            DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 300 PROPERTIES ${properties})
    else()
        add_test(NAME ${name} COMMAND ${name}Tests)
        set_tests_properties(${name} PROPERTIES ${properties})
    endif()
endfunction()
